#include "scene/parts/PartsPictureFixture.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Scene.h"
#include "render/pipeline/DescribePipeline.h"
#include "render/settings/QevRenderPipelineAsset.h"

namespace client {

PartsPictureFixture::PartsPictureFixture() {
    EXPECT_TRUE(Graphics::Initialize({.width = size, .height = size, .isHeadless = true, .cache = Path(BUILD_DIR) / "shaders"}));
    DescribePipeline();
    RenderPipelineAsset::SetActive(MakeAsset<QevRenderPipelineAsset>());
    Camera& camera = *SceneObject::Create("Camera").AddComponent<Camera>();
    camera.owner.tag = "MainCamera";
    camera.clearMode = CameraClear::Color;
    camera.background = black;
    RenderSettings::Current() = {};
    RenderSettings::Current().ambient = white;
}

PartsPictureFixture::~PartsPictureFixture() {
    RenderPipelineAsset::SetActive(nullptr);
    Scene::Clear();
    RenderSettings::Current() = {};
    Graphics::ShutDown();
}

int PartsPictureFixture::AddPicture(const std::string& bundle, Color32 left, Color32 right) {
    std::string picture = "P6 2 1 255\n";
    for (const Color32& color : {left, right})
        picture.append({static_cast<char>(color.r), static_cast<char>(color.g), static_cast<char>(color.b)});
    Publish(bundle, {{"picture", "Texture", {{"image", {{"block", 0}}}, {"filter", "Point"}, {"wrap", "Clamp"}}, {picture}}});
    return NumberOf(bundle, "picture");
}

std::int16_t PartsPictureFixture::ColorOf(Vector4 color) {
    data->float4Pool.push_back(color);
    return static_cast<std::int16_t>(data->float4Pool.size() - 1);
}

Ref<Shader> PartsPictureFixture::ReadShader(const std::string& path) {
    return Shader::Create(*ReadFile(Path(SOURCE_DIR) / path));
}

void PartsPictureFixture::LoadSkyMaterial() {
    Publish("misc/material", {{"skybox.mat", "Material", {{"shader", "@dome.shader"}}},
                              {"dome.shader", "Shader", {{"source", {{"block", 0}}}}, {skyShader}}});
    WebGLLoadUtility::DownloadAssetBundle("misc/material", nullptr, LoadPriority::WxSync);    // stays loaded
    Frame();
}

Color32 PartsPictureFixture::PixelAt(int x, int y) {
    Graphics::Render();
    return Screen::ReadPixels()[static_cast<std::size_t>(y * size + x)];
}

}    // namespace client
