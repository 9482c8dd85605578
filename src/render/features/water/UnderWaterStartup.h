#pragma once

#include "engine/object/SceneObject.h"
#include "render/features/water/JxBubbleBehaviour.h"
#include "render/features/water/UnderWater.h"

namespace client {

/// The view below the surface, as long as it is enabled: everything is seen through `material`, and bubbles rise from
/// around its object. First comes a burst of them, then one now and then.
class UnderWaterStartup final : public Component {
public:
    static void Describe();

    Ref<Material> material;
    int maximumBubbleCount = 10;    // of the burst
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
    float time = 0, bubbleSpawnTimer = 0;    // now, and when the next one comes
    int maxBubbleCount = 0, bubbleCount = 0;
};

}    // namespace client
