#include "screens/UITables.h"

#include "GameBuilder.h"
#include "engine/content/AssetBundle.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Text.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

using namespace std::string_literals;

/// Templates whose texts, colours and fonts are stored in tables.
class UITablesTest : public UIFixture {
protected:
    UITablesTest() : UIFixture(false) {
        DescribeAll();
        UIData::isAssetBundle = true;
        std::filesystem::remove_all(root);
        Write("game.json", "{}");
    }
    ~UITablesTest() override {
        UIData::isAssetBundle = false;
        std::filesystem::remove_all(root);
    }

    void Write(const std::string& name, std::string_view content) { ASSERT_TRUE(WriteFile(root / "game" / name, content)); }
    void Build() { builder::GameBuilder(root / "game").Build(root / "out"); }
    Path FindBundle(const std::string& name) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(root / "out/server"))
            if (entry.path().filename().string().starts_with(name + "_")) return entry.path();
        return {};
    }

    const Path root = std::filesystem::temp_directory_path() / ("ui_tables_" + std::to_string(getpid()));
};

TEST_F(UITablesTest, ATemplateMayUseATableWrittenByHand) {
    Write("bundles/a/table.bin", "\2\0\0\0\2\0Hi\3\0You"s);
    Write("bundles/a/view.template.json", R"({"components": [
        {"type": "UIDataAttach", "stringBuffer": "$file:table.bin", "colors": ["#ff0000"]},
        {"type": "Text", "uiData": ".", "textStrId": 1, "fontDataIndex": -1}]})");
    Build();
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(FindBundle("a"));
    EXPECT_EQ(bundle->GetAssetNames(), std::vector<std::string>{"view.template"});
    Text& text = *Clone(*bundle->Load<SceneObject>("view.template"), &canvas->owner).GetComponent<Text>();
    EXPECT_EQ(text.GetText(), "You");
    EXPECT_EQ(text.GetColor(), Color(1, 0, 0, 1));
    bundle->Unload(true);

    Write("bundles/a/other.bin", "nobody's");
    EXPECT_THROW(Build(), builder::SourceError);
}

TEST_F(UITablesTest, AScreenFromTablesLooksLikeOneWithPlainFields) {
    // The sample's login, which has a table, and its twin without one.
    const Path sample = Path(SOURCE_DIR) / "sample", screens = "bundles/uis/screens";
    std::filesystem::copy(sample, root / "game",
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    std::filesystem::copy(sample / screens, root / "game/bundles/uis/plain");
    std::string plain = ReadFile(sample / screens / "login.template.json").value();
    const std::string line = "{\"type\": \"UIDataAttach\"},";
    ASSERT_NE(plain.find(line), plain.npos);
    Write("bundles/uis/plain/login.template.json", plain.erase(plain.find(line), line.size()));
    Build();
    const Ref<AssetBundle> fonts = AssetBundle::LoadFromFile(FindBundle("fonts_bundle"));

    Screen::Resize(540, 960);
    SceneObject::Create("Camera").AddComponent<Camera>()->clearMode = CameraClear::Color;
    std::vector<Color32> pictures[2];
    for (const bool isPlain : {false, true}) {
        const Path file = FindBundle(isPlain ? "plain" : "screens");
        // Records are stored as readable text.
        EXPECT_EQ(ReadFile(file)->find("\"text\":\"Go ashore\"") != std::string::npos, isPlain);
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(file);
        SceneObject& screen = Clone(*bundle->Load<SceneObject>("login.template"));
        EXPECT_EQ(screen.Find("Panel/Enter/Label")->GetComponent<Text>()->GetText(), "Go ashore");
        // Shows also the texts that wait for a font.
        for (Graphic* graphic : screen.GetComponentsInChildren<Graphic>()) graphic->SetIsForceRenderingOff(false);
        UI::Update();
        Graphics::Render();
        pictures[isPlain] = Screen::ReadPixels();
        const Path folder = Path(BUILD_DIR) / "pictures";
        std::filesystem::create_directories(folder);
        Screen::SavePicture(folder / (isPlain ? "login plain.png" : "login tables.png"));
        DestroyNow(&screen);
        bundle->Unload(true);
    }
    fonts->Unload(true);
    EXPECT_EQ(pictures[0], pictures[1]);
}

TEST_F(UITablesTest, AWrongFieldIsNamedWhereTheAuthorWroteIt) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"type": "Text", "text": 5})", "components[1].text: text expected, found 5"},
        {R"({"type": "Text", "fontData": {"fontsize": 5}})", "components[1].fontData.fontsize: "},
        {R"({"type": "Image", "text": "a"})", "components[1].text: "},
        {R"({"type": "Shadow", "effectColor": "red"})", "components[1].effectColor: "},
        {R"({"type": 3})", "components[1]: component with a \"type\" expected"},
    };
    for (const auto& [component, message] : cases) {
        Write("bundles/a/view.template.json", R"({"components": [{"type": "UIDataAttach"}, )" + std::string(component) + "]}");
        try {
            Build();
            ADD_FAILURE() << "no error for " << component;
        } catch (const std::exception& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(message));
        }
    }
}

}    // namespace
}    // namespace client
