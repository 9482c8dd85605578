#include "actors/cutscene/CGNext.h"

#include <cmath>

#include "engine/base/Log.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void CGNext::Describe() {
    Description<CGNext>("CGNext").Base<Component>().Field("current", &CGNext::current).Field("next", &CGNext::next);
}

void CGNext::OnFrame() {
    if (!current || !next || !current->IsPlaying()) return;
    if (!(std::abs(current->GetTime() - current->GetDuration()) <= 0.0001)) return;
    current->Stop();
    next->Play();
    Log::Info("Play: {0}", next->owner.name);
}

}    // namespace client
