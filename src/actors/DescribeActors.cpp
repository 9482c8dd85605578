#include "actors/DescribeActors.h"

#include "actors/render/ActorRender.h"
#include "actors/render/effects/ActorFadeout.h"
#include "actors/render/effects/ActorGhost.h"

namespace client {

void DescribeActors() {
    ActorFadeout::Describe();
    ActorGhost::Describe();
    ActorRender::Describe();
}

}    // namespace client
