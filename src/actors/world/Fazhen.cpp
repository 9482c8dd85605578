/*
 * Fits a ground effect to a wanted size, angle and duration. `OnCreated` keeps the animator's
 * initial speed and length, from which `Play` derives the playback speed; without an animator,
 * `Play` sets the speed of the legacy clips below the object instead.
 */
#include "actors/world/Fazhen.h"

#include "engine/animation/LegacyAnimation.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void Fazhen::Describe() {
    Description<Fazhen>("Fazhen")
        .Base<Component>()
        .Stored("originalSize", &Fazhen::originalSize)
        .Stored("animator", &Fazhen::animator)
        .Method("SetSize", &Fazhen::SetSize)
        .Method("SetRotateY", &Fazhen::SetRotateY)
        .Method("SetInitSpeed", &Fazhen::SetInitSpeed)
        .Method("Play", &Fazhen::Play);
}

void Fazhen::OnCreated() {
    if (!animator) return;
    const AnimatorStateInfo state = animator->GetCurrentState(0);
    originalSpeed = state.speed;
    originalTime = state.length;
}

void Fazhen::SetSize(Vector2 size) {
    if (IsSame(size, Vector2()) || IsSame(originalSize, Vector2())) return;
    const Vector2 factor = size / originalSize;
    // Depth follows the second factor: an original size of 2 by 4 set to 4 by 4 gives the scale
    // (2, 1, 1).
    GetTransform().SetLocalScale({factor.x, factor.y, factor.y});
}

void Fazhen::SetRotateY(float angle) {
    const Vector3 turn = GetTransform().GetEuler();
    GetTransform().SetEuler({turn.x, angle, turn.z});
}

void Fazhen::Play(float elapseTime, float totalTime) {
    if (animator) {
        if (!(totalTime > 0)) return;
        // Starting from the stored values keeps repeated calls from compounding: length 2 at speed
        // 1 over 4 seconds gives 0.5.
        animator->speed = originalSpeed * originalTime / totalTime;
        animator->Play(animator->GetCurrentState(0).nameHash, 0, elapseTime > 0 ? elapseTime / totalTime : 0);
        return;
    }
    if (totalTime == 0) return;
    for (LegacyAnimation* animation : owner.GetComponentsInChildren<LegacyAnimation>()) {
        for (const std::shared_ptr<LegacyAnimationState>& state : animation->GetStates()) {
            // Kept for later calls too, since the next line overwrites the clip's own speed.
            if (initSpeed < 0) initSpeed = state->speed;
            state->speed = state->length / totalTime * initSpeed;
        }
        animation->Play();
    }
}

}    // namespace client
