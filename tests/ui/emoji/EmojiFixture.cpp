#include "ui/emoji/EmojiFixture.h"

#include "core/host/SystemInfos.h"
#include "engine/content/BundleWriter.h"

namespace client {

const std::array<Color32, 8> EmojiFixture::atlasColors{Color32(255, 0, 0),   Color32(0, 255, 0),   Color32(0, 0, 255),
                                                       Color32(255, 255, 0), Color32(0, 255, 255), Color32(255, 0, 255),
                                                       Color32(255, 128, 0), Color32(0, 128, 128)};

EmojiFixture::EmojiFixture(bool isSilent) : UIFixture(isSilent) {
    SystemInfos::s_isAssetBundle = true;
    shaders.push_back(Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders/UIEmoji.shader").value()));
    LoadSettings();

    PublishAtlas();

    Camera& camera = *SceneObject::Create("UI camera").AddComponent<Camera>();
    camera.clearMode = CameraClear::Color;
    camera.background = black;
    camera.isOrthographic = true;
    canvas->SetMode(CanvasMode::Camera);
    canvas->SetWorldCamera(&camera);
}

EmojiFixture::~EmojiFixture() {
    Scene::Clear();
    EmojiTexts::OnGameStop();
    content = nullptr;
    SystemInfos::s_isAssetBundle = false;
}

void EmojiFixture::PublishAtlas() {
    std::string picture = "P6 128 128 255\n";    // rows from top to bottom; the upper half is black
    for (int y = 127; y >= 0; --y)
        for (int x = 0; x < 128; ++x) {
            const Color32 color = y < 64 ? atlasColors[static_cast<std::size_t>(y / 32 * 4 + x / 32)] : Color32(black);
            picture.append({static_cast<char>(color.r), static_cast<char>(color.g), static_cast<char>(color.b)});
        }
    content->Publish("uis/emoji_atlas", {{"emoji_tex.png", "Texture", {{"image", {{"block", 0}}}}, {picture}}});
}

void EmojiFixture::LoadSettings() {
    std::string table = "number\tkey\tcells\tx\ty\twidth\theight\tkind\n";
    const auto add = [&](const std::string& key, int cells, int place, int kind) {
        table += Format("0\t{0}\t{1}\t{2}\t{3}\t0.25\t0.25\t{4}\n", key, cells, place % 4 * 0.25f, place / 4 * 0.25f, kind);
    };
    for (int i = 0; i < 8; ++i) add(std::string(1, static_cast<char>('a' + i)), 1, i, 1);
    add("A", 1, 0, 2);
    add("long", 3, 2, 4);
    BundleWriter writer("misc/bundle");
    writer.Add("emoji.txt", "TextAsset", {{"file", {{"block", 0}}}}, {table});
    writer.Add("uiemoji.mat", "Material", {{"shader", "@emoji.shader"}});
    writer.Add("emoji.shader", "Shader", {{"source", {{"block", 0}}}},
               {ReadFile(Path(SOURCE_DIR) / "shaders/UIEmoji.shader").value()});
    EmojiTexts::LoadAndBuildEmojiSetting(AssetBundle::LoadFromMemory(writer.Write()));
}

EmojiText& EmojiFixture::AddText(const std::string& markup, Vector2 bottomLeft, int fontSize) {
    SceneObject& object = SceneObject::Create("Text", &canvas->owner);
    RectTransform& rect = *object.AddComponent<RectTransform>();
    rect.SetAnchors({0, 0}, {0, 0});
    rect.SetPivot({0, 0});
    rect.SetAnchoredPosition(bottomLeft);
    EmojiText& text = *object.AddComponent<EmojiText>();
    text.SetFontSize(fontSize);
    text.SetText(markup);
    return text;
}

void EmojiFixture::LoadAtlas() {
    for (int pass = 0; pass < 10 && !EmojiTexts::HasTexture(); ++pass) content->Pass();
    ASSERT_TRUE(EmojiTexts::HasTexture());
}

}    // namespace client
