#include "render/features/water/ProjectorStartup.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "render/features/Features.h"

namespace client {

void ProjectorStartup::Describe() {
    Description<ProjectorStartup>("ProjectorStartup")
        .Base<Component>()
        .Stored("fps", &ProjectorStartup::fps)
        .Stored("frames", &ProjectorStartup::frames)
        .Stored("waterLevel", &ProjectorStartup::waterLevel);
}

void ProjectorStartup::OnEnabled() {
    projector = owner.GetComponent<Projector>();
    if (!projectorEx) projectorEx = std::make_unique<ProjectorEx>(projector);
    Features::Instance().AddFeature(projectorEx.get(), CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, false);
    NextFrame();
    shownFor = 0;
}
void ProjectorStartup::OnDisabled() { Features::Instance().RemoveFeature(projectorEx.get()); }

void ProjectorStartup::OnFrame() {
    shownFor += Clock::FrameTime();
    if (!(fps > 0) || shownFor * fps < 1) return;
    // Carry the remaining time over, so that the animation does not run late. After a long frame, it
    // catches up by one picture at most.
    shownFor = std::min(shownFor - 1 / fps, 1 / fps);
    NextFrame();
}

void ProjectorStartup::NextFrame() {
    if (frames.empty() || !projector || !projector->material) return;
    frameIndex %= frames.size();
    projector->material->properties.SetTexture("_Texture", frames[frameIndex++]);
}

}    // namespace client
