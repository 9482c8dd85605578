#include "actors/render/ActorTest.h"
#include "engine/object/SceneObject.h"

namespace client {
namespace {

class RenderEffectsTest : public ActorTest {
protected:
    RenderEffectsTest() { Frames(10); }
    Callback<void()> Note(const std::string& what) {
        return [this, what] { heard += what; };
    }
    Ref<Material> Look() const { return RendererOf(actor).GetMaterial(); }

    ActorRender& actor = Make({Stone});
    std::string heard;
};

TEST_F(RenderEffectsTest, EachFadeCallsBackOnce) {
    const Ref<Material> shared = Look();
    actor.PlayFadeEffect(false, 1, Note("a"));
    for (int i = 0; i < 4; ++i) Frame(0.25);    // the time ends exactly at 0
    EXPECT_EQ(heard, "");
    Frame(0.25);
    EXPECT_EQ(heard, "a");
    EXPECT_EQ(Look(), shared) << "its clone is gone again";

    actor.PlayFadeEffect(false, 1, Note("b"));
    actor.PlayFadeEffect(true, 1, Note("c"));
    EXPECT_EQ(heard, "ab") << "cut short";
    for (int i = 0; i < 6; ++i) Frame(0.25);
    EXPECT_EQ(heard, "abc");

    actor.PlayFadeEffect(true, 1, Note("d"));
    actor.StopAllRenderEffects();
    Frames(6, 0.25);
    EXPECT_EQ(heard, "abc") << "a stopped one never does";

    actor.PlayFadeEffect(false, 0, [this] {
        heard += "e";
        actor.PlayFadeEffect(true, 0.5f, Note("f"));
    });
    Frames(2, 0.25);
    EXPECT_EQ(heard, "abce");
    Frames(3, 0.25);
    EXPECT_EQ(heard, "abcef") << "one that begins in a callback runs";

    for (const float wild : {-1.0f, std::nanf(""), std::numeric_limits<float>::infinity()})
        actor.PlayFadeEffect(true, wild, nullptr);
    actor.PlayFadeEffect(false, 0.1f, [this] { DestroyNow(&actor.owner); });
    Frames(3, 0.25);
}

TEST_F(RenderEffectsTest, ABlinkRisesHoldsAndFalls) {
    actor.PlayBlinkEffect();
    std::vector<float> strengths;
    for (int i = 0; i < 4; ++i) {
        Frame(0.1);
        strengths.push_back(Look()->GetFloat("_RimIntensity"));
    }
    EXPECT_THAT(strengths, testing::Pointwise(testing::FloatNear(1e-4f), {0, 10, 10, 6}));
    EXPECT_TRUE(Look()->IsKeywordEnabled("ENABLE_RIM"));
    Frame(0.1);
    EXPECT_FALSE(Look()->IsKeywordEnabled("ENABLE_RIM"));
}

}    // namespace
}    // namespace client
