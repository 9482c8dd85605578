#include "AnimationFixture.h"

namespace engine {
namespace {

class AnimatorTest : public AnimationTest {
protected:
    /// Stands at x 0, walks at x 10 while "speed" is above 0; "hit" leads from anywhere to x 20, which ends by itself.
    static Ref<Controller> MakeController() {
        Ref<Controller> controller = MakeAsset<Controller>();
        controller->parameters = {{"speed"}, {"hit", AnimatorParameterType::Trigger}};
        Controller::Layer& base = controller->layers.emplace_back();
        base.states = {{"stand", MakeClip("hips", 0, 0)}, {"walk", MakeClip("hips", 10, 10)}, {"hit", MakeClip("hips", 20, 20, false)}};
        base.states[0].transitions = {{"walk", 1, -1, {{"speed", AnimatorCompare::Greater}}}};
        base.states[1].transitions = {{"stand", 0, -1, {{"speed", AnimatorCompare::IsNotSet}}}};
        base.states[2].transitions = {{"stand", 0, 1}};
        base.fromAnyState = {{"hit", 0, -1, {{"hit"}}}};
        return controller;
    }
};

TEST_F(AnimatorTest, AStateFadesIntoTheNextAsItsParametersSay) {
    Animator& animator = Play(MakeController());
    RunFrames(1);
    EXPECT_EQ(XOf("hips"), 0);
    animator.SetFloat("speed", 2);
    RunFrames(1);
    EXPECT_TRUE(animator.IsInTransition(0));
    EXPECT_EQ(animator.GetNextState(0).nameHash, HashOf("walk"));
    RunFrames(2);
    EXPECT_FLOAT_EQ(XOf("hips"), 5);
    RunFrames(2);
    EXPECT_FALSE(animator.IsInTransition(0));
    EXPECT_EQ(animator.GetCurrentState(0).nameHash, HashOf("walk"));
    EXPECT_FLOAT_EQ(animator.GetCurrentState(0).normalizedTime, 1);
    EXPECT_FLOAT_EQ(XOf("hips"), 10);
    animator.SetTrigger("hit");
    RunFrames(1);
    EXPECT_FLOAT_EQ(XOf("hips"), 20);
    EXPECT_FALSE(animator.GetBool("hit")) << "used up";
    animator.SetFloat("speed", 0);
    RunFrames(4);
    EXPECT_FLOAT_EQ(XOf("hips"), 0);
}

}    // namespace
}    // namespace engine
