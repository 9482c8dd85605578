// The loaders of a complete scene when the requested assets can't be loaded.

#include "core/host/SystemInfos.h"
#include "engine/graphics/RenderSettings.h"
#include "scene/optimize/SceneLightmap.h"
#include "scene/optimize/SceneMaterialLoader.h"
#include "scene/optimize/SceneSkybox.h"
#include "scene/optimize/WholeSceneFixture.h"

namespace client {
namespace {

// Drives the loaders for lightmaps, sky and materials directly and records the answers as a row of
// plus and minus signs. `Note` supplies the callback that adds a sign, and `Finish` runs frames
// until one arrives. All three loaders keep the same order: the small textures are requested
// first, and a request for the full ones before that is logged and gets no answer. The lightmaps
// are global state, which the fixture clears at the end.
class SceneLoadersTest : public WholeSceneFixture {
protected:
    ~SceneLoadersTest() override { RenderSettings::Current().lightmaps.clear(); }

    LowFirstAssets::CompleteCallback Note() {
        return [this](bool ok) { completions += ok ? "+" : "-"; };
    }
    /// Runs frames until one more callback has been called.
    template <class Loader>
    void Finish(Loader& loader) {
        // Must be called after the request and only if the answer is still to come. An answer
        // given at once is already counted here, and the loop would then run through all 30
        // frames. It ends without an error, so the test has to check `completions` itself.
        const std::size_t before = completions.size();
        for (int frame = 0; frame < 30 && completions.size() == before; ++frame) {
            Step();
            loader.Update();
        }
    }

    // A number without an asset, for entries that cannot be loaded.
    static constexpr int unknown = -777;
};

TEST_F(SceneLoadersTest, LightmapsKeepTheirIndicesInTheList) {
    const int full = AddPicture("light", {200, 0, 0}), small = AddPicture("light_lod1", {100, 0, 0});
    std::vector<Ref<Texture>>& lightmaps = RenderSettings::Current().lightmaps;
    const Ref<Texture> other = Texture::White();
    // The loader's list has the unknown number first, so entry 0 must keep `other`, while entry 1
    // gets the small picture.
    lightmaps = {other, nullptr};
    SceneLightmap lightmap;
    lightmap.LoadLightmaps("cove", true, Note());
    EXPECT_EQ(completions, "-") << "it has no list yet";
    lightmap.Initialize({unknown, full}, {unknown, small});
    lightmap.LoadLightmaps("cove", false, Note());
    EXPECT_EQ(log.Count("[SceneLightmap] LoadLightmaps失败，清晰图必须在LOD加载完成后才能启动, cove, 0"), 1);
    EXPECT_EQ(completions, "-") << "the small ones come first";

    lightmap.LoadLightmaps("cove", true, Note());
    Finish(lightmap);
    // One loaded texture is enough for success; the unknown number beside it does not turn the
    // answer into a failure.
    EXPECT_EQ(completions, "-+");
    EXPECT_EQ(lightmaps[0], other);
    const Ref<Texture> first = lightmaps[1];
    ASSERT_TRUE(first);
    // The scene now has fewer lightmaps than the loader's list. This is logged, the load still
    // succeeds, and the vector is not extended.
    lightmaps.resize(1);
    lightmap.LoadLightmaps("cove", false, Note());
    Finish(lightmap);
    EXPECT_EQ(completions, "-++");
    EXPECT_EQ(log.Count("[SceneLightmap] ApplyLightmaps失败，请重新提取场景光照贴图数据, cove"), 1);
    EXPECT_EQ(lightmaps.size(), 1u);
    lightmap.OnDestroy();
    // After `OnDestroy` the loader has no list, as before `Initialize`, and it refuses at once.
    lightmap.LoadLightmaps("cove", true, Note());
    EXPECT_EQ(completions, "-++-");
}

TEST_F(SceneLoadersTest, ASkyNeedsADomeAndItsSmallTextureFirst) {
    SkyboxData sky{.textureGuidStrId = AddPicture("sky", {0, 0, 200}), .textureGuidStrIdLod = AddPicture("sky_lod1", {0, 0, 90})};
    SceneSkybox skybox;
    skybox.Initialize(sky);
    // Without a dome there is nothing to put the texture on, so the answer is an immediate
    // failure.
    skybox.LoadSkyboxAsset("cove", true, Note());
    EXPECT_EQ(completions, "-");
    auto* dome = SceneObject::Create("Sky").AddComponent<BackgroundDome>();
    sky.backgroundDome = dome;
    // Only `Initialize` runs without bundles. The flag is back before the request, so the failure
    // that follows comes from what `Initialize` saw.
    SystemInfos::s_isAssetBundle = false;
    skybox.Initialize(sky);
    SystemInfos::s_isAssetBundle = true;
    skybox.LoadSkyboxAsset("cove", true, Note());
    EXPECT_EQ(completions, "--") << "without bundles the scene has its sky";

    skybox.Initialize(sky);
    skybox.LoadSkyboxAsset("cove", false, Note());
    EXPECT_EQ(log.Count("[SceneSkybox] LoadSkyboxAsset失败，清晰图必须在LOD加载完成后才能启动, cove, 0"), 1);
    skybox.LoadSkyboxAsset("cove", true, Note());
    Finish(skybox);
    // Holding the small texture keeps it alive, so the later comparison is with a real object and
    // not with one that was released.
    const Ref<Texture> small = dome->texture;
    EXPECT_TRUE(small);
    skybox.LoadSkyboxAsset("cove", false, Note());
    Finish(skybox);
    EXPECT_EQ(completions, "--++");
    EXPECT_NE(dome->texture, small);
    // The dome goes first, so `OnDestroy` must cope with a dome that no longer exists.
    DestroyNow(&dome->owner);
    skybox.OnDestroy();
}

TEST_F(SceneLoadersTest, FullTexturesWaitForTheSmallOnesOfAllThatTheSceneLists) {
    // The two small textures are in different bundles, so `IsLoaded` can tell them apart. `rock`
    // is used by a mesh of the scene, while `flag` appears only in the list of `MaterialAttach`.
    const int rock = AddMaterial(AddPicture("rock", {200, 0, 0}), AddPicture("env_textures_lod1", {100, 0, 0}));
    const int flag = AddMaterial(AddPicture("flag", {0, 200, 0}), AddPicture("b_env_textures_lod1", {0, 100, 0}));
    StartMaterials();
    Json listed = Json::array();
    for (const int id : {rock, flag}) listed.push_back({{"materialId", id}, {"isAutoEnable", false}});
    Enter({{"name", "Main"},
           {"components",
            {{{"type", "MaterialAttach"}, {"materials", listed}},
             {{"type", "SceneOptimize"}, {"materialIds", Json::array({rock})}}}},
           {"children", Json::array({Group("Models", {Thing("Rock", {0, 0, 12})})})}});
    const auto& scene = *At("Models").GetComponentInParents<SceneOptimize>();
    std::vector<Ref<MeshFilter>> filters;
    scene.GetCullingMeshFilters(filters);
    // A loader of the test's own, apart from that of the scene, so that its steps can be
    // controlled one by one.
    SceneMaterialLoader loader;
    ASSERT_TRUE(loader.InitializeMeshRenderers(scene, filters, "cove", scene.owner.GetComponent<MaterialAttach>()));

    loader.StartLoadMaterial(false, Note());
    EXPECT_EQ(log.Count("[SceneMaterialLoader] LoadMaterials失败，清晰图必须在LOD加载完成后才能启动"), 1);
    EXPECT_EQ(completions, "");
    loader.StartLoadMaterial(true, Note());
    Finish(loader);
    EXPECT_TRUE(IsLoaded("b_env_textures_lod1")) << "though no mesh of the lists has that material";
    loader.StartLoadMaterial(false, Note());
    // The request for the full textures is answered at once, without another frame.
    EXPECT_EQ(completions, "++");
    loader.Release();
    Leave();
    // The loader and the scene have both given back their materials; a count above 0 would mean
    // that one was still held.
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 0);
}

}    // namespace
}    // namespace client
