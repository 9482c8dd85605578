/*
 * Checks how an attach component brings a pooled effect under its object and takes it away again.
 * The tests get an inactive object from Make, usually switch it on, and let passes run because
 * loading is not immediate. They then compare Probe::enabled, the shared number of visible
 * effects, after delays, asset changes, a failed load and visibility switches. The last test mixes
 * such switches at random and allows no more than one effect at a time.
 */
#include "assets/pools/attach/SceneObjectAttach.h"

#include <random>

#include "assets/delivery/tables/StringPool.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "render/optimize/SRPEffect.h"
#include "support/AttachFixture.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

class SceneObjectAttachTest : public AttachFixture {
protected:
    SceneObjectAttachTest() {
        fire = NumberOf("effects/fire");
        // This finds small.template: case does not matter in names, and the extension may be left
        // out.
        small = NumberOf("Small");
        Publish("effects/fire", {{"small.template"}, {"large.template"}});
    }

    // The object is returned inactive with its fields set, so nothing loads until the caller
    // activates the owner.
    SceneObjectAttach& Make(float delayTime = 0, bool isAutoEnable = true) {
        SceneObject& object = SceneObject::Create("Torch");
        object.SetActive(false);
        auto* attach = object.AddComponent<SceneObjectAttach>();
        attach->bundleNameStrId = fire;
        attach->assetNameStrId = small;
        attach->delayTime = delayTime;
        attach->isAutoEnable = isAutoEnable;
        return *attach;
    }
    /// The number of visible effects after enough passes to create them.
    static int Count() {
        Pass(10);
        return Probe::enabled;
    }

    int fire = 0, small = 0;
};

TEST_F(SceneObjectAttachTest, AnEffectComesAfterItsDelayAndGoesWithItsObject) {
    SceneObjectAttach& attach = Make(1);
    attach.owner.SetActive(true);
    EXPECT_EQ(Count(), 0);
    EXPECT_FALSE(attach.AttachIsLoaded());
    Wait(1);
    EXPECT_EQ(Count(), 1);
    EXPECT_TRUE(attach.AttachIsLoaded());
    ASSERT_EQ(attach.owner.GetChildren().size(), 1u);
    attach.owner.SetActive(false);
    EXPECT_EQ(Count(), 0);
    EXPECT_EQ(attach.owner.GetChildren().size(), 0u) << "it is back in the pool";

    // On for 0.5 and off for 1 makes 1.5 seconds, longer than the delay of 1, so a delay still
    // running would show an effect here.
    attach.owner.SetActive(true);
    Wait(0.5);
    attach.owner.SetActive(false);
    Wait(1);
    EXPECT_EQ(Count(), 0) << "the delay must end with the component";
    attach.owner.SetActive(true);
    Destroy(&attach.owner);
    Wait(2);
    EXPECT_EQ(Count(), 0);
}

TEST_F(SceneObjectAttachTest, WithoutAutoEnableItWaitsForStartLoad) {
    SceneObjectAttach& attach = Make(0, false);
    // A StartLoad on an inactive object is remembered and takes effect on activation. Repeating it
    // later adds no second effect.
    attach.StartLoad();
    EXPECT_EQ(Count(), 0) << "it is not active";
    attach.owner.SetActive(true);
    EXPECT_EQ(Count(), 1);
    attach.StartLoad();
    EXPECT_EQ(Count(), 1);

    SceneObjectAttach& other = Make(0, false);
    // Activation alone loads nothing here, so the one effect counted still belongs to the first
    // object.
    other.owner.SetActive(true);
    EXPECT_EQ(Count(), 1);
    other.StartLoad();
    EXPECT_EQ(Count(), 2);
}

TEST_F(SceneObjectAttachTest, ScriptsChangeTheEffect) {
    SceneObjectAttach& attach = Make();
    attach.owner.SetActive(true);
    EXPECT_EQ(Count(), 1);
    std::vector<std::pair<int, bool>> calls;
    const auto change = [&](const char* bundle, const char* asset) {
        attach.ChangeAsset(StringPool::LuaStringToId(bundle), StringPool::LuaStringToId(asset),
                           [&](int id, SceneObject* effect) { calls.emplace_back(id > 0, effect != nullptr); });
        return Count();
    };
    EXPECT_EQ(change("effects/fire", "Small"), 1);
    EXPECT_TRUE(calls.empty()) << "it is already shown";
    EXPECT_EQ(change("Effects/Fire", "LARGE.Template"), 1);
    EXPECT_EQ(calls, (std::vector<std::pair<int, bool>>{{true, true}}));
    // A name that the bundle lacks still leads to a callback, without a valid id or an effect, and
    // the former effect is gone.
    EXPECT_EQ(change("effects/fire", "none"), 0);
    EXPECT_EQ(calls.size(), 2u);
    EXPECT_EQ(calls.back(), (std::pair<int, bool>{false, false}));
    EXPECT_EQ(change("effects/fire", "small"), 1);
    EXPECT_EQ(change("", ""), 0);
    // The changes to large, none and small gave one call each; the first and the last change gave
    // no call.
    EXPECT_EQ(calls.size(), 3u);
    EXPECT_FALSE(attach.AttachIsLoaded());
}

TEST_F(SceneObjectAttachTest, AfterAnOutageTheEffectComesByItself) {
    const Path file = data / "effects/fire_m";
    const std::string bundle = ReadFile(file).value();
    std::filesystem::remove(file);
    SceneObjectAttach& attach = Make();
    attach.owner.SetActive(true);
    const auto pass = [] { Pass(); };
    // The failure must be logged before the file returns, or the first attempt could succeed and
    // no retry would be tested.
    ASSERT_TRUE(WaitUntil([&] { return log.Count("加载失败, effects/fire, small.template") > 0; }, pass));
    EXPECT_FALSE(attach.AttachIsLoaded());
    WriteFile(file, bundle);
    ASSERT_TRUE(WaitUntil([&] { return attach.AttachIsLoaded(); }, pass));
    EXPECT_EQ(Probe::enabled, 1);
}

TEST_F(SceneObjectAttachTest, AnEffectReplacedByItsCallbackDoesNotCountAsLoaded) {
    SceneObjectAttach& attach = Make();
    attach.owner.SetActive(true);
    const auto change = [&](const char* asset, const SceneObjects::CompleteCallback& complete) {
        attach.ChangeAsset(StringPool::LuaStringToId("effects/fire"), StringPool::LuaStringToId(asset), complete);
    };
    int calls = 0;
    // The callback asks for another effect while the first load is still completing. That load
    // must not mark the component as loaded afterwards, as the small effect is still on its way.
    change("large", [&](int, SceneObject*) {
        ++calls;
        change("small", nullptr);
    });
    while (calls == 0) Pass();
    EXPECT_FALSE(attach.AttachIsLoaded());
    EXPECT_EQ(Count(), 1);
    EXPECT_TRUE(attach.AttachIsLoaded());
}

TEST_F(SceneObjectAttachTest, HidingTheOwnerDisablesTheEffect) {
    SceneObjectAttach& attach = Make();
    attach.owner.SetActive(true);
    EXPECT_EQ(Count(), 1);
    attach.SetIsSceneOptimize(true);
    EXPECT_TRUE(attach.IsSceneOptimize());
    // Read directly, because Count would run passes first and hide a late reaction.
    EXPECT_EQ(Probe::enabled, 0) << "at once";
    attach.SetIsForceRenderingOff(true);
    // Enabling the effect shows nothing while the owner is hidden. Once the owner is visible the
    // effect returns, although SetIsSceneOptimize is never called with false.
    attach.SetIsDisableEffect(false);
    EXPECT_EQ(Count(), 0) << "the owner is hidden";
    attach.SetIsForceRenderingOff(false);
    EXPECT_EQ(Count(), 1);
}

TEST_F(SceneObjectAttachTest, TheEffectGetsTheQualityOfItsOwner) {
    SceneObject& effect = SceneObject::Create("Sparks");
    auto& renderer = *SceneObject::Create("Glow", &effect).AddComponent<MeshRenderer>();
    renderer.renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::DefaultLimitInNQ);
    effect.AddComponent<SRPEffect>()->cullingRendererList = {{&renderer, 1}};
    SceneObjectAttach& attach = Make();
    // The call must cope with no effect at all and with an object that has no SRPEffect.
    attach.OnLoadComplete(nullptr);
    attach.OnLoadComplete(&attach.owner);
    // OnLoadComplete applies the current level to the effect. Level 3 forces the renderer off; 2
    // and -1 each follow a 3, so they show that it comes on again.
    for (const int level : {3, 2, 3, -1}) {
        attach.SetIsSceneOptimize(false, level);
        attach.OnLoadComplete(&effect);
        EXPECT_EQ(renderer.isForcedOff, level == 3);
    }
}

TEST_F(SceneObjectAttachTest, HoweverOftenItIsSwitchedOneEffectRemains) {
    // The fixed seed gives the same numbers on every run.
    std::mt19937 random(1);
    // The delay outlasts two waits of 0.02, so switches can fall into a running delay.
    SceneObjectAttach& attach = Make(0.05f);
    attach.owner.SetActive(true);
    // Declared before it is filled, because act and actAgain refer to each other: a finished load
    // can switch things again from inside its callback.
    std::function<void()> act;
    const SceneObjects::CompleteCallback actAgain = [&](int, SceneObject*) { act(); };
    act = [&] {
        const bool isOn = random() % 2 == 0;
        // The values 4 and 5 change nothing, so about a third of the steps leave the state alone.
        switch (random() % 6) {
            case 0:
                attach.owner.SetActive(isOn);
                break;
            case 1:
                attach.SetIsDisableEffect(isOn);
                break;
            case 2:
                attach.SetIsForceRenderingOff(isOn);
                break;
            case 3:
                attach.ChangeAsset(StringPool::LuaStringToId("effects/fire"), StringPool::LuaStringToId(isOn ? "small" : "large"),
                                   actAgain);
                break;
        }
    };
    for (int step = 0; step < 3000; ++step) {
        act();
        if (random() % 2 == 0) Wait(0.02);
        ASSERT_LE(Probe::enabled, 1);
    }
    // Turns on whatever the random steps left off; either of the two effects counts as one.
    attach.owner.SetActive(true);
    attach.SetIsForceRenderingOff(false);
    attach.SetIsDisableEffect(false);
    EXPECT_EQ(Count(), 1);
    Destroy(&attach.owner);
    EXPECT_EQ(Count(), 0);
    EXPECT_EQ(log.Count("BigBug"), 0);
}

}    // namespace
}    // namespace client
