#include "render/features/water/UnderWaterStartup.h"

#include "engine/base/Clock.h"
#include "engine/base/Random.h"
#include "engine/object/Describe.h"
#include "render/features/Features.h"

namespace client {

void UnderWaterStartup::Describe() {
    Description<UnderWaterStartup>("UnderWaterStartup")
        .Base<Component>()
        .Stored("material", &UnderWaterStartup::material)
        .Stored("maximumBubbleCount", &UnderWaterStartup::maximumBubbleCount)
        .Stored("spawnBubbles", &UnderWaterStartup::spawnBubbles)
        .Stored("bubble", &UnderWaterStartup::bubble)
        .Stored("waterLevel", &UnderWaterStartup::waterLevel);
}

void UnderWaterStartup::OnCreated() {
    underWater = std::make_unique<UnderWater>(material);
    if (bubble) bubbleBehaviour = bubble->GetComponent<JxBubbleBehaviour>();
    const int fewest = maximumBubbleCount / 2;
    maxBubbleCount = fewest + Random::Below(maximumBubbleCount - fewest);
}

void UnderWaterStartup::OnEnabled() {
    Features::Instance().AddFeature(underWater.get(), CameraTagFlag::MainCamera, PassEvent::AfterRenderingTransparents, true);
}
void UnderWaterStartup::OnDisabled() { Features::Instance().RemoveFeature(underWater.get()); }

void UnderWaterStartup::OnFrame() {
    if (!spawnBubbles) return;
    time += Clock::FrameTime();
    BubbleSpawner();
}

void UnderWaterStartup::BubbleSpawner() {
    // Without a behaviour, bubbles would neither rise nor disappear.
    if (!bubble || !bubbleBehaviour || !(time > bubbleSpawnTimer)) return;
    if (!bubbleContainer) bubbleContainer = &SceneObject::Create("Bubble Container");
    const float growth = Random::Between(0, 0.06f);
    bubbleBehaviour->waterLevel = waterLevel;
    bubbleBehaviour->averageUpdrift = 1 + Random::Between(-0.3f, 0.3f);
    // The clone copies the template's current values.
    Transform& pattern = bubble->GetTransform();
    pattern.SetLocalScale(pattern.GetLocalScale() + growth);

    const bool isBurst = bubbleCount < maxBubbleCount;
    const float spread = isBurst ? 3.0f : 0.5f;
    const float x = Random::Between(-spread, spread), z = Random::Between(-spread, spread);
    Clone(*bubble, GetTransform().GetPosition() + Vector3(x, -0.4f, z), noRotation, bubbleContainer.Get());
    bubbleSpawnTimer += Random::Between(0.02f, isBurst ? 0.1f : 0.2f);
    if (isBurst) ++bubbleCount;
    pattern.SetLocalScale(Vector3(0.06f));
}

}    // namespace client
