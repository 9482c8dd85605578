#include "engine/animation/LegacyAnimation.h"

#include "engine/object/Describe.h"

namespace engine {

void LegacyAnimationState::Describe() {
    Description<LegacyAnimationState>("LegacyAnimationState")
        .Variable("name", &LegacyAnimationState::name)
        .Variable("time", &LegacyAnimationState::time)
        .Variable("length", &LegacyAnimationState::length)
        .Variable("speed", &LegacyAnimationState::speed)
        .Variable("weight", &LegacyAnimationState::weight)
        .Variable("enabled", &LegacyAnimationState::isEnabled);
}

void LegacyAnimation::Describe() {
    Description<LegacyAnimation>("LegacyAnimation")
        .Base<Component>()
        .Field("clip", &LegacyAnimation::clip)
        .Field("playsAutomatically", &LegacyAnimation::playsAutomatically);
}

void LegacyAnimation::AddClip(const Ref<AnimationClip>&, const std::string&) {}
std::shared_ptr<LegacyAnimationState> LegacyAnimation::GetState(std::string_view) { return nullptr; }
const std::vector<std::shared_ptr<LegacyAnimationState>>& LegacyAnimation::GetStates() { return states; }
bool LegacyAnimation::Play() { return false; }
bool LegacyAnimation::Play(std::string_view) { return false; }
void LegacyAnimation::Stop() {}
bool LegacyAnimation::IsPlaying() const { return false; }
void LegacyAnimation::OnEnabled() {}
void LegacyAnimation::OnDisabled() {}

}    // namespace engine
