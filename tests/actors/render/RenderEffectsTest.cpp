/*
 * Checks the fade, blink and dissolve effects of a figure, the ghosts baked from a skinned mesh,
 * and the fading of a list of renderers. The tests start an effect, advance the game by frames of
 * a chosen length, and read the result from the material or property block that the renderer has
 * at that moment. Callbacks append letters to one string, so that their order and their number can
 * both be compared. Ghosts are followed by their address, from creation through the pool to reuse.
 */
#include "actors/render/ActorFixture.h"
#include "actors/render/effects/ActorFadeout.h"
#include "actors/render/effects/ActorGhost.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "support/AllocationCounter.h"

namespace client {
namespace {

class RenderEffectsTest : public ActorFixture {
protected:
    // The figure is made by a member initialiser, which runs before this body, so its assets can
    // arrive during these frames.
    RenderEffectsTest() { Frames(10); }
    Callback<void()> Note(const std::string& what) {
        return [this, what] { heard += what; };
    }
    // Asks the renderer again on each call, because a running effect may have put a clone in place
    // of the shared material.
    Ref<Material> Look() const { return RendererOf(actor).GetMaterial(); }

    ActorRender& actor = Make({Stone});
    std::string heard;
};

TEST_F(RenderEffectsTest, EachFadeCallsBackOnce) {
    const Ref<Material> shared = Look();
    actor.PlayFadeEffect(false, 1, Note("a"));
    // A fade ends in the first frame that finds no time left: four frames of 0.25 s use up the
    // whole second, and the fifth calls back.
    for (int i = 0; i < 4; ++i) Frame(0.25);    // the remaining time is exactly 0
    EXPECT_EQ(heard, "");
    Frame(0.25);
    EXPECT_EQ(heard, "a");
    EXPECT_EQ(Look(), shared) << "its clone is gone again";

    actor.PlayFadeEffect(false, 1, Note("b"));
    // Starting a fade ends the running one within the call, so "b" is heard before another frame
    // has run.
    actor.PlayFadeEffect(true, 1, Note("c"));
    EXPECT_EQ(heard, "ab") << "cut short";
    for (int i = 0; i < 6; ++i) Frame(0.25);
    EXPECT_EQ(heard, "abc");

    actor.PlayFadeEffect(true, 1, Note("d"));
    EXPECT_EQ(Look()->GetColor("_Diffuse_color").a, 0) << "it does not flash up first";
    actor.StopAllRenderEffects();
    Frames(6, 0.25);
    EXPECT_EQ(heard, "abc") << "a stopped fade does not call back";

    actor.PlayFadeEffect(false, 0, [this] {
        heard += "e";
        actor.PlayFadeEffect(true, 0.5f, Note("f"));
    });
    Frames(2, 0.25);
    EXPECT_EQ(heard, "abce");
    Frames(3, 0.25);
    EXPECT_EQ(heard, "abcef") << "a fade started in a callback runs";

    for (const float wild : {-1.0f, std::nanf(""), std::numeric_limits<float>::infinity()})
        actor.PlayFadeEffect(true, wild, nullptr);
    // The callback destroys the figure whose fade is just ending. The reference to the actor is
    // dangling afterwards, so this must remain its last use.
    actor.PlayFadeEffect(false, 0.1f, [this] { DestroyNow(&actor.owner); });
    Frames(3, 0.25);
}

TEST_F(RenderEffectsTest, ABlinkRisesHoldsAndFalls) {
    actor.PlayBlinkEffect();
    std::vector<float> strengths;
    // With frames of 0.1 s the rim starts at 0, stays at 10 for two frames and has fallen to 6 in
    // the fourth. The fifth frame switches the keyword off.
    for (int i = 0; i < 4; ++i) {
        Frame(0.1);
        strengths.push_back(Look()->GetFloat("_RimIntensity"));
    }
    EXPECT_THAT(strengths, testing::Pointwise(testing::FloatNear(1e-4f), {0, 10, 10, 6}));
    EXPECT_TRUE(Look()->IsKeywordEnabled("ENABLE_RIM"));
    Frame(0.1);
    EXPECT_FALSE(Look()->IsKeywordEnabled("ENABLE_RIM"));
}

TEST_F(RenderEffectsTest, AFigureDissolvesStepByStep) {
    actor.PlayDissolveEffect(nullptr);
    EXPECT_FALSE(Look()->properties.Has("_PostEffectParam"));
    actor.PlayDissolveEffect(Look()->GetTexture("_MainTex"));
    int steps = 0;
    // The limit of 100 ends the loop if the value never reaches 1.
    while (Look()->GetVector("_PostEffectParam").x < 1 && steps < 100) {
        Frame(steps % 2 ? 0.01 : 0.5);    // the duration of a frame makes no difference
        ++steps;
    }
    EXPECT_EQ(steps, 59);
    EXPECT_EQ(Look()->GetInt("_PostEffectType"), 8);
    actor.StopAllRenderEffects();
    EXPECT_EQ(Look()->GetInt("_PostEffectType"), 0);
}

TEST_F(RenderEffectsTest, AnIdleFigureAllocatesNothing) {
    // These frames let one-time allocations happen before the count is taken.
    Frames(5);
    const int allocations = CountAllocations();
    FrameCalls::RunFrame();
    EXPECT_EQ(CountAllocations(), allocations);
}

TEST_F(RenderEffectsTest, SomeGhostsAreKeptForReuse) {
    const auto count = [] {
        const SceneObject* pool = Scene::Find("GhostPool");
        return pool ? pool->GetChildren().size() : 0;
    };
    SceneObject& figure = SceneObject::Create("Figure");
    auto& skin = *figure.AddComponent<SkinnedMeshRenderer>();
    skin.mesh = Mesh::Cube();
    figure.SetLayer(5);
    std::vector<ActorGhost*> ghosts;
    for (int i = 0; i < 25; ++i) {
        ghosts.push_back(&ActorGhost::CreateActorGhost(skin));
        ghosts.back()->owner.SetParent(&figure, false);
        EXPECT_TRUE(ghosts.back()->Bake());
        EXPECT_EQ(ghosts.back()->owner.GetLayer(), 5) << "for the same cameras";
    }
    skin.SetMaterial(Look());
    FrameCalls::RunLateFrame();
    EXPECT_EQ(ghosts[24]->owner.GetComponent<MeshRenderer>()->GetMaterial(), Look())
        << "another figure may use the old one by now";
    // Of 22 returned ghosts the pool keeps 21 and the last, number 21, is destroyed. The next
    // request gets the one stored last, ghosts[20].
    for (int i = 0; i < 22; ++i) ActorGhost::DestoryActorGhost(ghosts[i]);
    FinishDestroys();
    EXPECT_EQ(count(), 21u);
    ActorGhost& again = ActorGhost::CreateActorGhost(skin);
    EXPECT_EQ(&again, ghosts[20]);
    again.owner.SetParent(&figure, false);
    // The destruction is only scheduled here. Ghost 24 is still a child of the figure and will go
    // with it, so the pool must not hand it out again.
    Destroy(&figure);
    ActorGhost::DestoryActorGhost(ghosts[24]);
    EXPECT_NE(&ActorGhost::CreateActorGhost(skin), ghosts[24]) << "it is destroyed with its figure at the end of the frame";
}

TEST_F(RenderEffectsTest, ActorFadeoutFadesRenderersByTheirColour) {
    SceneObject& lamp = SceneObject::Create("Lamp");
    // Inactive until the list is filled, so that the component does not start with an empty one.
    lamp.SetActive(false);
    auto& renderer = *lamp.AddComponent<MeshRenderer>();
    const Ref<Material> plain = Look(), glass = MakeAsset<Material>();
    renderer.SetMaterial(plain);
    auto& fadeout = *lamp.AddComponent<ActorFadeout>();
    // The second entry has no renderer and must be skipped.
    fadeout.renderList = {{&renderer, glass}, {}};
    lamp.SetActive(true);
    const auto alpha = [&] { return renderer.GetPropertyBlock()->GetColor("_MainColor").a; };
    fadeout.Fadeout(1, Note("out"));
    EXPECT_EQ(renderer.GetMaterial(), glass);
    Frame(0.25);
    Frame(0.25);
    // Two frames of 0.25 s give 0.75 and not 0.5, since the first one still shows the full colour.
    EXPECT_FLOAT_EQ(alpha(), 0.75f);
    fadeout.Fadein(0.5, Note("in"));
    EXPECT_EQ(heard, "out") << "cut short";
    EXPECT_EQ(renderer.GetMaterial(), plain);
    EXPECT_EQ(alpha(), 0);
    Frames(4, 0.25);
    EXPECT_EQ(heard, "outin");
    EXPECT_EQ(alpha(), 1);
}

}    // namespace
}    // namespace client
