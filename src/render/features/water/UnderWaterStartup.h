#pragma once

#include "engine/object/SceneObject.h"
#include "render/features/water/JxBubbleBehaviour.h"
#include "render/features/water/UnderWater.h"

namespace client {

/// While enabled, shows the view under water: the picture is drawn through `material`, and bubbles rise around its object. They
/// start with a burst, then appear now and then.
class UnderWaterStartup final : public Component {
public:
    static void Describe();

    Ref<Material> material;
    int maximumBubbleCount = 10;    // upper limit of the first burst
    bool spawnBubbles = false;
    Ref<SceneObject> bubble;    // a template with a `JxBubbleBehaviour`
    float waterLevel = 0;

    void BubbleSpawner();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    std::unique_ptr<UnderWater> underWater;
    Ref<JxBubbleBehaviour> bubbleBehaviour;
    Ref<SceneObject> bubbleContainer;
    float time = 0, bubbleSpawnTimer = 0;    // the current time, and when the next bubble appears
    int maxBubbleCount = 0, bubbleCount = 0;
};

}    // namespace client
