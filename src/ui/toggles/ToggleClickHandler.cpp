#include "ui/toggles/ToggleClickHandler.h"

#include "engine/object/Describe.h"

namespace client {

void ToggleClickHandler::Describe() {
    Description<ToggleClickHandler>("Zolten.ToggleClickHandler")
        .Base<Component>()
        .Method("AddClickListener", &ToggleClickHandler::AddClickListener)
        .Method("RemoveAllListeners", &ToggleClickHandler::RemoveAllListeners);
}

}    // namespace client
