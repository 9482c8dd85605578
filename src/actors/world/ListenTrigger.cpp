/*
 * Gives scripts the enter callback of a 2D trigger as the variable `triggerenter`, and describes
 * its delegate type first.
 */
#include "actors/world/ListenTrigger.h"

#include "engine/object/Describe.h"

namespace client {

void ListenTrigger::Describe() {
    lua::DescribeCallback<TriggerEnterDelegate>("ListenTrigger.TriggerEnterDelegate");
    Description<ListenTrigger>("ListenTrigger").Base<Trigger2D>().Variable("triggerenter", &ListenTrigger::triggerenter);
}

}    // namespace client
