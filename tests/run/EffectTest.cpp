#include "engine/object/Scene.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"

namespace client {
namespace {

using EffectTest = GameFixture;

/// A template names an effect in its source, and a script replaces it later.
TEST_F(EffectTest, ATemplateBringsItsEffectAndScriptsChangeIt) {
    constexpr int mostFrames = 500;
    Start("function ExecuteGm(command) assert(loadstring(command))() end", Json::object(),
          {{"bundles/props/torch.template.json", R"({"name": "Torch", "components": [{"type": "SceneObjectAttach",
                "bundleNameStrId": "$text:effects", "assetNameStrId": "$text:flame", "delayTime": 0.5}]})"},
           {"bundles/effects/flame.template.json", R"({"name": "Flame"})"},
           {"bundles/effects/smoke.template.json", R"({"name": "Smoke"})"}});
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    GameRoot& root = *GameRoot::Instance();
    root.ExecuteGm(R"(SceneObjects.Create("props", "torch.template", true, function(_, made)
                          torch = made:GetComponent("SceneObjectAttach")
                      end, LoadPriority.High))");
    EXPECT_TRUE(RunUntil([] { return Scene::Find("Torch(Clone)/Flame(Clone)") != nullptr; }, mostFrames));

    root.ExecuteGm(
        R"(torch:ChangeAsset(StringPool.LuaStringToId("effects"), StringPool.LuaStringToId("smoke"), function(id, effect)
                          torch:OnLoadComplete(effect)
                          print_log(torch.BundleName, torch.AssetName, effect.name)
                      end))");
    EXPECT_TRUE(RunUntil([] { return Scene::Find("Torch(Clone)/Smoke(Clone)") != nullptr; }, mostFrames));
    EXPECT_FALSE(Scene::Find("Torch(Clone)/Flame(Clone)"));
    EXPECT_THAT(log.Last(), testing::HasSubstr("Smoke(Clone)"));

    root.ExecuteGm("torch:SetIsSceneOptimize(true)");
    EXPECT_FALSE(Scene::Find("Torch(Clone)/Smoke(Clone)"));
    root.ExecuteGm("torch:SetIsDisableEffect(false)");
    EXPECT_TRUE(RunUntil([] { return Scene::Find("Torch(Clone)/Smoke(Clone)") != nullptr; }, mostFrames));
}

}    // namespace
}    // namespace client
