#pragma once

#include "engine/object/Component.h"
#include "render/features/water/ProjectorEx.h"

namespace client {

/// Enables the projector on its object and plays an animation with it, such as moving light on the ground.
class ProjectorStartup final : public Component {
public:
    static void Describe();

    float fps = 0;    // pictures a second; at 0 the first picture stays
    std::vector<Ref<Texture>> frames;
    float waterLevel = 0;

    void NextFrame();

    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    Ref<Projector> projector;
    std::unique_ptr<ProjectorEx> projectorEx;
    std::size_t frameIndex = 0;
    float shownFor = 0;    // seconds
};

}    // namespace client
