/*
 * Follows figures from their creation to their destruction: when they load and show, which
 * material each quality, effect or override puts on their renderers, and whether everything is
 * given back. Loading takes several frames and begins only after the camera has seen a figure, so
 * the tests run `Frames` before they look at materials. Effects work on a copy of a material,
 * because other figures share the original. The last test repeats such steps in random order and
 * compares the numbers of living objects.
 */
#include <random>

#include "actors/render/ActorFixture.h"
#include "assets/pools/materials/MaterialMgr.h"
#include "assets/pools/typed/TypedPools.h"
#include "core/util/GameLayers.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/SceneObject.h"
#include "render/optimize/RendererVisibles.h"

namespace client {
namespace {

const PropertyId postEffectType = "_PostEffectType";

using ActorRenderTest = ActorFixture;

TEST_F(ActorRenderTest, NothingIsLoadedForAFigureUntilTheCameraHasSeenIt) {
    std::vector<ActorRender*> behind;
    // The camera looks along z, so figures at z = -10 are behind it.
    for (int i = 0; i < 5; ++i) behind.push_back(&Make({Roof}, None, {0, 0, -10}));
    Frames(50);
    EXPECT_EQ(ActorRender::GetTotalWaitPlaneTestCount(), 5);
    EXPECT_FALSE(TexturePools::Instance().IsExistsTexture("env_textures", "stone.png"));
    EXPECT_FALSE(IsShown(*behind[0]));

    behind[2]->GetTransform().SetPosition({0, 0, 10});
    Frames(20);
    EXPECT_TRUE(IsShown(*behind[2]));
    EXPECT_TRUE(RendererOf(*behind[2]).GetMaterial()->GetTexture("_MainTex")) << "it never shows without its texture";
    EXPECT_FALSE(IsShown(*behind[1]));
    EXPECT_EQ(ActorRender::GetTotalWaitPlaneTestCount(), 4);

    behind[1]->SetIgnorePlaneTest(true);
    Frames(20);
    EXPECT_TRUE(IsShown(*behind[1]));
    behind[0]->owner.SetActive(false);
    // Of the five, one has been seen, one ignores the test and one is inactive, which leaves two
    // waiting.
    EXPECT_EQ(ActorRender::GetTotalWaitPlaneTestCount(), 2);
    behind[0]->SetIgnorePlaneTest(true);    // no longer counted, so the count must not drop again
    behind[0]->owner.SetActive(true);
    EXPECT_EQ(ActorRender::GetTotalWaitPlaneTestCount(), 2);
}

TEST_F(ActorRenderTest, TheLogTellsWhenTheCameraOnlyLacksItsTag) {
    camera.owner.tag = "";
    ActorRender& actor = Make({Roof});
    Frames(20);
    EXPECT_FALSE(IsShown(actor));
    // It is logged once, although the figure has waited for 20 frames.
    EXPECT_EQ(log.Count("Figure(Clone) stays hidden: no camera has the tag \"MainCamera\""), 1);
}

TEST_F(ActorRenderTest, TheQualityChoosesMaterialsAndTheirTexturesFollow) {
    ActorRender& actor = Make({Stone, Roof}, Sign);
    ActorRender& plain = Make({Stone});
    const auto shown = [](ActorRender& figure) { return figure.GetMaterialsByQuality(figure.GetMaterialQuality()).front(); };
    Frames(10);
    // These references keep both materials at hand after the renderers have changed to others.
    const Ref<Material> stone = actor.renderList[0].highMaterial, sign = actor.renderList[0].uiMaterial;
    ASSERT_TRUE(stone && sign);
    EXPECT_EQ(RendererOf(actor).GetMaterial(), stone);
    // Only 0 to 3 are qualities, and other numbers leave the current one as it is.
    for (const int wrong : {-1, 4, 1000}) actor.SetMaterialQuality(wrong);
    EXPECT_EQ(actor.GetMaterialQuality(), 0);
    // Quality 3 asks for the UI material, and the others fall back to the high one here because
    // the figure has nothing else. The list ends with 3, so that the stone material is out of use
    // when its textures are checked.
    for (const int quality : {1, 2, 3, 0, 3}) {
        actor.SetMaterialQuality(quality);
        plain.SetMaterialQuality(quality);
        EXPECT_EQ(RendererOf(actor).GetMaterial(), quality == 3 ? sign : stone);
        EXPECT_EQ(shown(actor), RendererOf(actor).GetMaterial());
        EXPECT_EQ(RendererOf(plain).GetMaterial(), stone) << "it has no other";
    }
    Frames(10);
    EXPECT_TRUE(IsShown(actor));
    // The figure as a whole no longer uses the stone material, so it may give the textures back,
    // even though `plain` still shows the same material.
    EXPECT_FALSE(actor.materialAttach->IsMaterialCanRendering(stone)) << "its textures have been given back";

    actor.SetIsCastShadow(true);
    EXPECT_EQ(RendererOf(actor).owner.GetLayer(), static_cast<int>(GameLayers::UI3D));
    EXPECT_TRUE(RendererOf(actor).castsShadows);
}

TEST_F(ActorRenderTest, SmallTexturesAreReplacedWhenTheFigureIsShownAgain) {
    ActorRender& actor = Make({Stone});
    actor.SetUseMaterialLODLevel(1);
    for (const char* name : {"small.png", "stone.png"}) {
        Frames(10);
        EXPECT_EQ(RendererOf(actor).GetMaterial()->GetTexture("_MainTex")->name, name);
        // The first round expects the small texture. It then asks for the full level and shows the
        // figure again, so the second round must find the large one.
        actor.SetUseMaterialLODLevel(0);
        actor.owner.SetActive(false);
        actor.owner.SetActive(true);
    }
}

TEST_F(ActorRenderTest, ANewRendererListLoadsItsMaterials) {
    ActorRender& actor = Make({Stone, Roof});
    Frames(10);
    std::vector<ActorRender::RenderItem> list = actor.GetRenderList();
    list.pop_back();
    list[0].highMaterialId = Sign;
    // Reasons to hide a renderer are kept apart: loading the new material ends its own reason, but
    // `Split` lasts until it is taken back.
    actor.SetRenderingValue(true, static_cast<int>(RendererVisibles::RenderingReason::Split));
    actor.SetRenderList(list);
    Frames(10);
    EXPECT_EQ(RendererOf(actor).GetMaterial(), actor.renderList[0].highMaterial);
    EXPECT_FALSE(IsShown(actor)) << "another reason still hides it";
    actor.SetRenderingValue(false, static_cast<int>(RendererVisibles::RenderingReason::Split));
    EXPECT_TRUE(IsShown(actor));
}

TEST_F(ActorRenderTest, AFigureDisabledAfterItsFadeLoadsNothingMore) {
    ActorRender& actor = Make({Stone});
    SceneObjectAttach& effect = *actor.owner.AddComponent<SceneObjectAttach>();
    // The figure switches its attached effects on when it shows, and must switch them off again
    // when it is disabled.
    actor.allAttachEffects = {&effect};
    Frames(10);
    EXPECT_TRUE(effect.isAutoEnable);
    // The callback disables the figure from inside its own fade, so the fade must not start any
    // loading afterwards.
    actor.PlayFadeEffect(false, 0, [&] { actor.owner.SetActive(false); });
    Frames(3);
    EXPECT_FALSE(actor.owner.IsActive());
    EXPECT_FALSE(effect.isAutoEnable);
}

/// After the change, each renderer uses the material that the other one used before.
TEST_F(ActorRenderTest, AMaterialThatIsStillUsedKeepsItsTextures) {
    ActorRender& actor = Make({Stone, Roof});
    // With the materials swapped, the change of quality makes each one unused by one renderer and
    // used by the other. Releasing the old material without looking at the other renderer would
    // take away textures that are still shown.
    actor.renderList[0].uiMaterial = actor.renderList[1].highMaterial;
    actor.renderList[1].uiMaterial = actor.renderList[0].highMaterial;
    Frames(10);
    actor.SetMaterialQuality(3);
    Frames(10);
    EXPECT_TRUE(IsShown(actor));
    for (const Ref<Renderer>& renderer : actor.GetRenderers())
        EXPECT_TRUE(actor.materialAttach->IsMaterialCanRendering(renderer->GetMaterial()));
    // Full memory and 1000 seconds, 100 frames of 10, give the pools every reason to drop textures
    // that nobody uses.
    UseMemory(900);
    Frames(100, 10);
    for (const Ref<Renderer>& renderer : actor.GetRenderers()) EXPECT_TRUE(renderer->GetMaterial()->GetTexture("_MainTex"));
}

TEST_F(ActorRenderTest, ColoursStayWhenMaterialsChange) {
    ActorRender &actor = Make({Stone}, Sign), &other = Make({Stone});
    const auto effects = [](ActorRender& figure) { return RendererOf(figure).GetMaterial()->GetInt(postEffectType); };
    // The colour is asked for before anything has loaded, so it must be remembered and applied to
    // the material that arrives later.
    actor.SetIsGray(true);    // before it has a material
    Frames(10);
    EXPECT_EQ(effects(actor), 1);
    EXPECT_EQ(effects(other), 0) << "they share the material";
    actor.SetMaterialQuality(3);
    EXPECT_EQ(effects(actor), 1);
    actor.PlayFadeEffect(true, 0.02f, nullptr);
    Frames(10);
    EXPECT_EQ(effects(actor), 1);
    actor.SetIsMultiColor(true, {1, 0, 0, 1});
    EXPECT_EQ(effects(actor), 4) << "only the last one shows";
    // Gray is no longer the effect on show, so switching it off must not remove the colour.
    actor.SetIsGray(false);
    actor.SetMaterialQuality(0);
    EXPECT_EQ(effects(actor), 4) << "it is still coloured";

    // A material of its own stands in for one that several figures use as an override.
    const Ref<Material> shadow = RendererOf(other).GetMaterial()->Copy();
    actor.SetRenderOverrideMaterial(shadow);
    // The shared material is the override itself, while the renderer shows a coloured copy of it.
    // That is why the override still has 0 below.
    EXPECT_EQ(MaterialMgr::Instance().GetSharedMaterial(&RendererOf(actor)), shadow);
    EXPECT_EQ(effects(actor), 4);
    EXPECT_EQ(shadow->GetInt(postEffectType), 0) << "other figures may use it, too";
    actor.SetRenderOverrideMaterial(nullptr);
    EXPECT_EQ(effects(actor), 4);
    actor.SetRenderQueue(3100);
    EXPECT_EQ(RendererOf(actor).GetMaterial()->GetRenderQueue(), 3100);
    actor.SetRenderQueue(2999);
    // The request for 2999 does not keep the earlier 3100 and is not taken literally either: the
    // queue becomes 2000.
    EXPECT_EQ(RendererOf(actor).GetMaterial()->GetRenderQueue(), 2000);

    actor.Clear();
    Frames(3);
    // Clearing drops the copies with their colour and queue, and the figure is back on the
    // material it shares with `other`.
    EXPECT_EQ(RendererOf(actor).GetMaterial(), RendererOf(other).GetMaterial()) << "as new";
}

TEST_F(ActorRenderTest, AFigureWithoutAnAttachMayBeDestroyedDuringAnEffect) {
    // Lambdas without captures convert to plain function pointers, so they fit into one array.
    void (*const effects[])(ActorRender&) = {
        [](ActorRender& figure) { figure.SetIsGray(true); },
        [](ActorRender& figure) { figure.PlayBlinkEffect(); },
        [](ActorRender& figure) { figure.PlayDissolveEffect(Texture::White()); },
    };
    for (const auto& begin : effects) {
        SceneObject& object = SceneObject::Create("Statue");
        // The object stays inactive until its renderer list is filled, so the figure does not
        // start with an empty one.
        object.SetActive(false);
        object.AddComponent<MeshFilter>()->mesh = Mesh::Cube();
        Renderer* renderer = object.AddComponent<MeshRenderer>();
        ActorRender& figure = *object.AddComponent<ActorRender>();
        figure.renderList = {{.renderer = renderer, .highMaterialId = Stone}};
        object.SetActive(true);
        Frames(3);
        const Ref<Material> shared = renderer->GetMaterial();
        ASSERT_TRUE(shared);
        begin(figure);
        Frames(2);
        // The effect has put a copy in place of the shared material. The object is destroyed while
        // that copy is in use and the effect may still be running.
        EXPECT_NE(renderer->GetMaterial(), shared);
        Destroy(&object);
        Frames(5);
    }
    EXPECT_EQ(log.Count("BigBug"), 0);
}

TEST_F(ActorRenderTest, FiguresReleaseEverythingWheneverTheyAreDestroyed) {
    const auto count = [] {
        Frames(500, 1);    // clones of destroyed renderers are released one by one
        // Materials in the pool are meant to stay alive, so they are taken off the number of
        // living objects.
        return std::array{MaterialDatas::GetUsingMaterialCount(), Object::CountAlive() - MaterialDatas::GetMaterialPoolCount(),
                          ActorRender::GetTotalWaitPlaneTestCount()};
    };
    // Creates the template for `Stone` alone before anything is counted. Otherwise it might first
    // appear in the long round, which uses it when no figure is left, and would look like a leak.
    Make({Stone}).owner.SetActive(false);
    const auto play = [&](int rounds) {
        // A fixed seed gives the same steps in each run, so a failure can be repeated.
        std::mt19937 random(7);
        std::vector<Ref<ActorRender>> figures;
        for (int i = 0; i < rounds; ++i) {
            // Every third figure starts behind the camera, so some are changed or destroyed while
            // they still wait to be seen.
            figures.push_back(&Make({Stone, Sign}, Roof, {0, 0, i % 3 == 0 ? -10 : 10}));
            ActorRender& one = *figures[random() % figures.size()];
            switch (random() % 8) {
                case 0:
                    // The callback holds a `Ref` rather than a plain pointer, since another step
                    // may destroy the figure before its fade ends.
                    one.PlayFadeEffect(random() % 2, 0.03f, [owner = Ref<SceneObject>(&one.owner)] { Destroy(owner); });
                    break;
                case 1:
                    one.SetIsGray(true);
                    break;
                case 2:
                    one.SetMaterialQuality(3);
                    break;
                case 3:
                    one.PlayBlinkEffect();
                    break;
                case 4:
                    one.owner.SetActive(!one.owner.IsActiveSelf());
                    break;
                case 5:
                    one.SetRenderList(one.GetRenderList());
                    break;
                case 6:
                    one.Clear();
                    break;
                case 7:
                    DestroyNow(&one.owner);
                    break;
            }
            // A `Ref` tests as false once its object is destroyed. The list is cleaned before the
            // frame because of `DestroyNow`, and again after it because a fade may have ended with
            // `Destroy`.
            std::erase_if(figures, [](const Ref<ActorRender>& figure) { return !figure; });
            Frame();
            std::erase_if(figures, [](const Ref<ActorRender>& figure) { return !figure; });
            if (figures.empty()) figures.push_back(&Make({Stone}));
        }
        for (const Ref<ActorRender>& figure : figures) Destroy(&figure->owner);
    };
    // The short round fills the templates and pools, which stay for good. After that, ten times as
    // many steps must not change any of the three numbers.
    play(20);
    const auto before = count();
    play(200);
    EXPECT_EQ(count(), before);
}

}    // namespace
}    // namespace client
