/*
 * Builds the sample game into a folder, loads its bundles and tables from there straight into the
 * client's caches, and assembles the isle in the scene. StartDrawing prepares the type
 * descriptions and the graphics, the constructor fills the caches and starts the asset pools, and
 * Show reads the map whose path the constructor has kept. Show then drives the loading by hand for
 * a fixed number of frames, because no application loop runs here. LoadAsset works only after the
 * constructor has cached the bundles.
 */
#pragma once

#include <filesystem>

#include "GameBuilder.h"
#include "SharedMaterial.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/packs/MemoryStreamUtility.h"
#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/materials/MaterialPools.h"
#include "assets/pools/meshes/SceneMeshPools.h"
#include "assets/pools/typed/TypedPools.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Clock.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/Camera.h"
#include "maps/MapSource.h"
#include "render/kernel/SRPEngine.h"
#include "scene/RScene.h"
#include "script/DescribeAll.h"

namespace client {

/// Shows the sample's isle with all its content, but without scripts and servers.
///     Isle::StartDrawing(1334, 750);
///     Isle isle(folder);
///     isle.Show();
class Isle {
public:
    /// False when there is no usable GPU.
    static bool StartDrawing(int width, int height) {
        // The client's types and those of the builder are described before the constructor builds
        // and loads any content made of them.
        DescribeAll();
        builder::GamePlan::Describe();
        builder::MapSource::Describe();
        builder::SharedMaterial::Describe();
        Log::SetErrorsOnly(true);
        // Stops here without a GPU, so the render engine below starts only on working graphics.
        if (!Graphics::Initialize({.width = width, .height = height, .isHeadless = true, .cache = Path(BUILD_DIR) / "shaders"}))
            return false;
        SRPEngine::StartUpEngine();
        return true;
    }

    explicit Isle(const Path& folder) {
        builder::GameBuilder(Path(SOURCE_DIR) / "sample").Build(folder);
        WebGLSharedBuffers::Initialize();
        WebGLBundleCache::Initialize();
        WebGLLoadUtility::Initialize("");
        // The iterator gives the files in no fixed order, so each one is recognized by its name
        // and folder alone.
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder / "server")) {
            const std::string name = file.path().filename().string();
            if (!file.is_regular_file() || name.find('.') != std::string::npos) continue;    // not a bundle or pack
            // Files outside the lzmas folder are tried as bundles, and those that don't load are
            // skipped. Inside it, only the tables and the map matter.
            if (file.path().string().find("/lzmas/") == std::string::npos) {
                if (const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(file.path()))
                    WebGLBundleCache::CacheAssetBundle(bundle->name, bundle, 1);
            } else if (name.starts_with("initcfg")) {
                WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", "1",
                                                 WebGLSharedBuffers::Wrap(*ReadFile(file.path()), "isle"), "none");
            } else if (name.starts_with("isle_main")) {
                // Only the path is kept; Show reads the file later.
                map = file.path();
            }
        }
        // Other code checks this flag before it uses bundles: ActorAnimController, for example,
        // doesn't initialize without it.
        SystemInfos::s_isAssetBundle = true;
        AssetLoadPools::Initialize();
        TexturePools::Instance().Initialize();
        MeshPools::Instance().Initialize();
        MaterialPools::Instance().Initialize();
        SceneMeshPools::Instance().Initialize();
        // Needs the shaders bundle, which the loop above must have cached by now.
        MaterialDatas::Initialize(AssetBundle::FindLoaded("shaders"));
    }

    template <class T>
    static Ref<T> LoadAsset(std::string_view bundle, std::string_view name) {
        // The bundle is used without a check, so it must already be loaded.
        return AssetBundle::FindLoaded(bundle)->Load<T>(name);
    }

    /// Puts the isle into the scene, with everything that is visible from its middle, and with the sea and the
    /// sun's flare, which scripts usually add.
    void Show() {
        const std::string file = *ReadFile(map);
        const Ref<RSceneData> data = MakeAsset<RSceneData>();
        // The map data begins after a header of fixed size. The view points into `file`, which
        // therefore has to outlive this call.
        data->ReadDataInBuffer(std::string_view(file).substr(MemoryStreamUtility::LzmaHeadByteSize));
        scene.Initialize(&SceneObject::Create("Main"), data, data->sceneName);
        scene.StartLoadBaseAssets([](bool) {});
        Add("scenes/water", "sea.template", nullptr);
        // Loading is spread over many frames, so this plays 200 frames of 0.02 s, which is 4
        // seconds of game time. The pools and the scene are updated in each of them, as their
        // requests finish step by step.
        for (int frame = 0; frame < 200; ++frame) {
            Clock::Advance(0.02);
            Clock::BeginFrame();
            SRPEngine::ExecuteUpdate();
            WebGLAssetPools::ClearInEveryFrame();
            AssetLoadPools::Update();
            MaterialPools::Instance().Update();
            TexturePools::Instance().Update();
            MeshPools::Instance().Update();
            WebGLLoadUtility::Update();
            scene.Update();
        }
        // Uses the scene's light, so it waits until the loading above is done.
        scene.GetHeroLight()->shadows = ShadowMode::Soft;
        // The flare becomes a child of the light's object and follows it.
        Add("effects/flare", "sun.template", &scene.GetHeroLight()->owner);
    }

    // The tag also serves as the object's name. The camera belongs to its object in the scene, so
    // the reference is valid only as long as that object.
    static Camera& AddCamera(const char* tag, float depth) {
        SceneObject& object = SceneObject::Create(tag);
        object.tag = tag;
        auto* camera = object.AddComponent<Camera>();
        camera->depth = depth;
        return *camera;
    }

private:
    void Add(std::string_view bundle, std::string_view name, SceneObject* parent) {
        parts.push_back(LoadAsset<SceneObject>(bundle, name));
        // Prepares the materials on the template before Clone, so that the copy is made from the
        // finished state.
        if (auto* materials = parts.back()->GetComponent<MaterialAttach>()) materials->OnLoadTemplate();
        Clone(*parts.back(), parent);
    }

    Path map;
    RScene scene;
    std::vector<Ref<SceneObject>> parts;    // the templates that `Add` has copied
};

}    // namespace client
