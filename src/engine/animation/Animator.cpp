#include "engine/animation/Animator.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {

struct Animator::Run {
    Skeleton skeleton;
};

Animator::Animator() : run(std::make_unique<Run>()) {}
Animator::~Animator() = default;

void Animator::Describe() {
    DescribeEnum<AnimatorCullingMode>("AnimatorCullingMode", {{"Always", AnimatorCullingMode::Always},
                                                              {"PoseWhenSeen", AnimatorCullingMode::PoseWhenSeen},
                                                              {"StopWhenUnseen", AnimatorCullingMode::StopWhenUnseen}});
    Description<Animator>("Animator")
        .Base<Component>()
        .Field("controller", &Animator::controller)
        .Field("overrides", &Animator::overrides)
        .Field("avatar", &Animator::avatar)
        .Field("cullingMode", &Animator::cullingMode)
        .Field("speed", &Animator::speed);
}

bool Animator::IsInitialized() const { return false; }
float Animator::GetFloat(NameHash) const { return 0; }
int Animator::GetInteger(NameHash) const { return 0; }
bool Animator::GetBool(NameHash) const { return false; }
void Animator::SetFloat(NameHash, float) {}
void Animator::SetInteger(NameHash, int) {}
void Animator::SetBool(NameHash, bool) {}
void Animator::SetTrigger(NameHash) {}
void Animator::ResetTrigger(NameHash) {}
int Animator::GetLayerCount() const { return 0; }
float Animator::GetLayerWeight(int) const { return 0; }
void Animator::SetLayerWeight(int, float) {}
void Animator::Play(NameHash, int, float) {}
void Animator::CrossFade(NameHash, float, int, float) {}
AnimatorStateInfo Animator::GetCurrentState(int) const { return {}; }
AnimatorStateInfo Animator::GetNextState(int) const { return {}; }
bool Animator::IsInTransition(int) const { return false; }
AnimationClip* Animator::GetCurrentClip(int) const { return nullptr; }
AnimationClip* Animator::GetNextClip(int) const { return nullptr; }
std::vector<std::shared_ptr<StateBehaviour>> Animator::GetAllBehaviours() const { return {}; }
Skeleton& Animator::GetSkeleton() { return run->skeleton; }
void Animator::Update(float) {}
void Animator::Rebind() {}
void Animator::OnEnabled() {}
void Animator::OnDisabled() {}

}    // namespace engine
