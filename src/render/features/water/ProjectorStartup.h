#pragma once

#include "engine/object/Component.h"
#include "render/features/water/ProjectorEx.h"

namespace client {

/// Lets the projector on its object draw, and shows one picture after the other with it: light that plays on the ground.
class ProjectorStartup final : public Component {
public:
    static void Describe();

    float fps = 0;    // pictures a second; none is shown after the first one at 0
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
