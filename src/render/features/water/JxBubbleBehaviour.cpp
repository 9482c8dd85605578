#include "render/features/water/JxBubbleBehaviour.h"

#include "engine/base/Clock.h"
#include "engine/base/Random.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

void Rise(SceneObject& bubble, float speed) { bubble.GetTransform().Translate({0, speed * Clock::FrameTime(), 0}, true); }
void BurstAbove(SceneObject& bubble, float waterLevel) {
    if (!(bubble.GetTransform().GetPosition().y <= waterLevel)) Destroy(&bubble);
}

}    // namespace

void JxSmallBubbleBehaviour::Describe() {
    Description<JxSmallBubbleBehaviour>("JxSmallBubbleBehaviour")
        .Base<Component>()
        .Stored("averageUpdrift", &JxSmallBubbleBehaviour::averageUpdrift)
        .Stored("waterLevel", &JxSmallBubbleBehaviour::waterLevel);
}

void JxSmallBubbleBehaviour::OnStart() { updriftFactor = 0.75f * averageUpdrift * Random::Between(-1, 1); }

void JxSmallBubbleBehaviour::OnFrame() {
    Rise(owner, averageUpdrift + updriftFactor);
    BurstAbove(owner, waterLevel);
}

void JxBubbleBehaviour::Describe() {
    Description<JxBubbleBehaviour>("JxBubbleBehaviour")
        .Base<Component>()
        .Stored("averageUpdrift", &JxBubbleBehaviour::averageUpdrift)
        .Stored("waterLevel", &JxBubbleBehaviour::waterLevel)
        .Stored("smallBubble", &JxBubbleBehaviour::smallBubble);
}

void JxBubbleBehaviour::OnStart() {
    maxSmallBubbleCount = 1;
    smallBubbleCount = 0;
    if (smallBubble) smallBubbleBehaviour = smallBubble->GetComponent<JxSmallBubbleBehaviour>();
}

void JxBubbleBehaviour::OnFrame() {
    Rise(owner, averageUpdrift);
    SmallBubbleSpawner();
    BurstAbove(owner, waterLevel);
}

/// Spawns one small bubble a frame, until there are `maxSmallBubbleCount` + 1.
void JxBubbleBehaviour::SmallBubbleSpawner() {
    if (!smallBubble || !smallBubbleBehaviour || smallBubbleCount > maxSmallBubbleCount) return;
    smallBubble->GetTransform().SetLocalScale(GetTransform().GetLocalScale() * Random::Between(0.05f, 0.2f));
    smallBubbleBehaviour->averageUpdrift = averageUpdrift * 0.5f;
    smallBubbleBehaviour->waterLevel = waterLevel;
    const float x = Random::Between(-0.1f, 0.1f), depth = Random::Between(0.01f, 1), z = Random::Between(-0.1f, 0.1f);
    Clone(*smallBubble, GetTransform().GetPosition() + Vector3(x, -depth, z), noRotation, owner.GetParent());
    ++smallBubbleCount;
}

}    // namespace client
