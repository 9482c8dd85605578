// Draws the sample's village from some places at every quality level: village_0_square.png and so on, in the folder that is
// named (else here).
// Not a measurement, but what the measured code is for.
#include <filesystem>

#include "GameBuilder.h"
#include "MapSource.h"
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
#include "engine/base/Clock.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Text.h"
#include "render/kernel/SRPEngine.h"
#include "render/kernel/SystemInfos.h"
#include "render/pipeline/QualityConfig.h"
#include "scene/RScene.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

struct View {
    const char* name;
    Vector3 position, turns;
};
const View views[] = {
    {"square", {9, 9.5f, -21}, {19, -22, 0}}, {"street", {-1.5f, 2.2f, -12}, {3, 8, 0}}, {"island", {-34, 26, -46}, {24, 38, 0}}};

/// The sample as its players have it, with all that they download.
class Sample {
public:
    explicit Sample(const Path& folder) {
        builder::GameBuilder(Path(SOURCE_DIR) / "sample").Build(folder);
        WebGLSharedBuffers::Initialize();
        WebGLBundleCache::Initialize();
        WebGLLoadUtility::Initialize("");
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder / "server")) {
            if (!file.is_regular_file() || file.path().filename() == "version.txt") continue;
            const std::string name = file.path().filename().string();
            if (file.path().parent_path().filename() != "lzmas") {
                if (const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(file.path()))
                    WebGLBundleCache::CacheAssetBundle(bundle->name, bundle, 1);
            } else if (name.starts_with("initcfg")) {
                WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", "1",
                                                 WebGLSharedBuffers::Wrap(*ReadFile(file.path()), "village"), "none");
            } else if (name.starts_with("isle_main")) {
                map = file.path();
            }
        }
        SystemInfos::s_isAssetBundle = true;
        AssetLoadPools::Initialize();
        TexturePools::Instance().Initialize();
        MeshPools::Instance().Initialize();
        MaterialPools::Instance().Initialize();
        SceneMeshPools::Instance().Initialize();
        MaterialDatas::Initialize(AssetBundle::FindLoaded("shaders"));
    }

    /// Puts the isle into the scene, with all that is seen from its middle.
    void ShowIsle() {
        const std::string file = *ReadFile(map);
        const Ref<RSceneData> data = MakeAsset<RSceneData>();
        data->ReadDataInBuffer(std::string_view(file).substr(MemoryStreamUtility::LzmaHeadByteSize));
        isle.Initialize(&SceneObject::Create("Main"), data, data->sceneName);
        isle.StartLoadBaseAssets([](bool) {});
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
            isle.Update();
        }
        isle.GetHeroLight()->shadows = ShadowMode::Soft;
    }

private:
    Path map;
    RScene isle;
};

template <class T>
Ref<T> LoadAsset(std::string_view bundle, std::string_view name) {
    return AssetBundle::FindLoaded(bundle)->Load<T>(name);
}

// Something to look through.
void AddBubbles() {
    const Ref<Material> glass = Material::Create(LoadAsset<Shader>("shaders", "unlit.shader"));
    glass->properties.SetColor("_Color", {0.55f, 0.85f, 1, 0.35f});
    for (const Vector3& place : {Vector3(-1.5f, 3.4f, -1), Vector3(1.2f, 4.2f, 0.5f), Vector3(0.2f, 5.4f, 1.5f)}) {
        SceneObject& bubble = SceneObject::Create("Bubble");
        bubble.GetTransform().SetPosition(place);
        bubble.AddComponent<MeshFilter>()->mesh = Mesh::Sphere();
        bubble.AddComponent<MeshRenderer>()->SetMaterial(glass);
    }
}

Camera& AddCamera(const char* tag, float depth) {
    SceneObject& object = SceneObject::Create(tag);
    object.tag = tag;
    auto* camera = object.AddComponent<Camera>();
    camera->depth = depth;
    return *camera;
}

Text& AddScreen() {
    constexpr int uiLayer = 5;
    Camera& camera = AddCamera("UICamera", 1);
    camera.clearMode = CameraClear::Depth;
    camera.isOrthographic = true;
    camera.cullingMask = {1 << uiLayer};
    SceneObject& screen = SceneObject::Create("Screen");
    screen.SetLayer(uiLayer);
    auto* canvas = screen.AddComponent<Canvas>();
    canvas->SetMode(CanvasMode::Camera);
    canvas->SetWorldCamera(&camera);

    const auto add = [&](const char* name, SceneObject& parent, Vector2 place, Vector2 size) -> SceneObject& {
        SceneObject& object = SceneObject::Create(name, &parent);
        object.SetLayer(uiLayer);
        object.AddComponent<RectTransform>()->SetPlace(place, size);
        return object;
    };
    SceneObject& panel = add("Panel", screen, {24, 24}, {330, 92});
    panel.AddComponent<Image>()->SetColor({0.08f, 0.12f, 0.2f, 0.72f});
    SceneObject& bar = add("Bar", panel, {16, 62}, {220, 12});
    bar.AddComponent<Image>()->SetColor({0.9f, 0.35f, 0.25f, 1});
    auto* text = add("Name", panel, {16, 10}, {300, 44}).AddComponent<Text>();
    text->owner.AddComponent<Shadow>();
    text->SetFontSize(26);
    text->SetColor(white);
    return *text;
}

int Draw(const Path& folder) {
    DescribeAll();
    builder::GamePlan::Describe();
    builder::MapSource::Describe();
    builder::SharedMaterial::Describe();
    Log::SetErrorsOnly(true);
    if (!Graphics::Initialize({.width = 1334, .height = 750, .isHeadless = true, .cache = Path(BUILD_DIR) / "shaders"})) return 1;
    SRPEngine::StartUpEngine();

    Sample sample(Path(BUILD_DIR) / "village");
    sample.ShowIsle();
    AddBubbles();
    Camera& camera = AddCamera("MainCamera", 0);
    camera.fieldOfView = 48;
    Text& text = AddScreen();

    const Ref<QualityConfig> levels = LoadAsset<QualityConfig>("misc/bundle", "qualityconfig.asset");
    for (int level = 0; level < levels->GetLevelCount(); ++level) {
        QualityConfig::SetQualityLevel(level);
        text.SetText(Format("画质 {0}  {1}", level, levels->GetLevel(level).name));
        for (const View& view : views) {
            camera.GetTransform().SetPosition(view.position);
            camera.GetTransform().SetRotation(FromEuler(view.turns));
            for (int i = 0; i < 2; ++i) {
                Clock::BeginFrame();
                UI::Update();
                Graphics::Render();
            }
            if (!Screen::SavePicture(folder / Format("village_{0}_{1}.png", level, view.name))) return 1;
            const Graphics::FrameFigures& figures = Graphics::GetFigures();
            std::printf("%d %s: %d draws, %d triangles\n", level, view.name, figures.draws, figures.triangles);
        }
    }
    return 0;
}

}    // namespace
}    // namespace client

int main(int count, char** arguments) { return client::Draw(count > 1 ? arguments[1] : "."); }
