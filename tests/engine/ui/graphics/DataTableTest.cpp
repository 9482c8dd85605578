#include "engine/base/Format.h"
#include "engine/lua/Modules.h"
#include "engine/object/Json.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Text.h"
#include "support/Evaluate.h"

namespace engine {
namespace {

class TestTable final : public UIData {
public:
    std::string GetString(int index) override { return "text " + std::to_string(index); }
    Color GetColor(int index) override { return {0, 0, static_cast<float>(index), 1}; }
    FontData GetFontData(int index) override {
        FontData data = FontData::Default();
        data.fontSize = 100 + index;
        return data;
    }
};

/// Elements that take their values from a table.
class DataTableTest : public UIFixture {
protected:
    DataTableTest() {
        Description<TestTable>("TestTable").Base<UIData>();
        UIData::isAssetBundle = true;
        // Sets fields as content does, on a template that has never been active.
        pattern = SceneObject::CreateTemplate("label");
        const Ref<UIData> table = pattern->AddComponent<TestTable>();
        pattern->AddComponent<Text>()->uiData = table;
        pattern->AddComponent<Shadow>()->uiData = table;
        ReadFields(pattern->GetComponent<Text>(), TypeOf<Text>(),
                   {{"text", "old"}, {"textStrId", 7}, {"colorIndex", 1}, {"fontDataIndex", 3}}, NoReferences());
        ReadFields(pattern->GetComponent<Shadow>(), TypeOf<Shadow>(), {{"effectColorIndex", 1}}, NoReferences());
    }
    ~DataTableTest() override { UIData::isAssetBundle = false; }

    SceneObject& Make() { return Clone(*pattern, &canvas->owner); }
    /// An object that has never been active, so that nothing has read the table yet.
    SceneObject& MakeHidden() {
        pattern->SetActive(false);
        SceneObject& made = Make();
        pattern->SetActive(true);
        return made;
    }

    Ref<SceneObject> pattern;
};

TEST_F(DataTableTest, GraphicsShowTheValuesOfTheTable) {
    SceneObject& made = Make();
    UI::Update();
    Text& text = *made.GetComponent<Text>();
    EXPECT_EQ(text.GetText(), "text 7");
    EXPECT_EQ(text.GetColor(), Color(0, 0, 1, 1));
    EXPECT_EQ(text.GetFontSize(), 103);
    EXPECT_EQ(made.GetComponent<Shadow>()->GetEffectColor(), Color(0, 0, 1, 1));
    UIData::isAssetBundle = false;
    EXPECT_EQ(Make().GetComponent<Text>()->GetText(), "old") << "a client without bundles has the plain fields";
}

TEST_F(DataTableTest, TheTableNeverOverwritesWhatAScriptHasReadOrSet) {
    lua::ScriptReader noFiles;
    lua::State state(noFiles);
    lua::Modules modules(state);
    modules.AddClass<Color>();
    modules.AddEnum<FontStyle>();
    modules.AddEnum<TextAnchor>();
    modules.AddEnum<HorizontalWrapMode>();
    modules.AddEnum<VerticalWrapMode>();
    const char* members[][3] = {{"Text", "text", "'mine'"},
                                {"Text", "color", "Color(1, 0, 0, 1)"},
                                {"Text", "fontSize", "9"},
                                {"Text", "fontStyle", "FontStyle.Bold"},
                                {"Text", "resizeTextForBestFit", "true"},
                                {"Text", "resizeTextMinSize", "3"},
                                {"Text", "resizeTextMaxSize", "77"},
                                {"Text", "alignment", "TextAnchor.LowerRight"},
                                {"Text", "alignByGeometry", "true"},
                                {"Text", "supportRichText", "false"},
                                {"Text", "horizontalOverflow", "HorizontalWrapMode.Overflow"},
                                {"Text", "verticalOverflow", "VerticalWrapMode.Overflow"},
                                {"Text", "lineSpacing", "2"},
                                {"Shadow", "effectColor", "Color(1, 0, 0, 1)"}};
    state.SetGlobal("shown", &Make());
    for (const auto& [type, member, value] : members) {
        state.SetGlobal("asked", &MakeHidden());
        state.SetGlobal("set", &MakeHidden());
        const std::string script = Format(R"(
            local function Read(object) return tostring(object:GetComponent('{0}').{1}) end
            if Read(asked) ~= Read(shown) then return 'asked: ' .. Read(asked) end
            set:GetComponent('{0}').{1} = {2}
            local wanted = tostring({2})
            if Read(set) ~= wanted then return 'set: ' .. Read(set) end
            set:SetActive(true)
            if Read(set) ~= wanted then return 'shown: ' .. Read(set) end
            return Read(set) == Read(shown) and 'no other value than the table has' or 'stays')",
                                          type, member, value);
        EXPECT_EQ(Evaluate(state, script), "stays") << member;
    }
}

TEST_F(DataTableTest, CopiesOfAChangedElementKeepTheChange) {
    SceneObject& row = Make();
    row.GetComponent<Text>()->SetText("changed");
    row.GetComponent<Shadow>()->SetEffectColor({1, 0, 0, 1});
    const SceneObject& copy = Clone(row, &canvas->owner);
    EXPECT_EQ(copy.GetComponent<Text>()->GetText(), "changed");
    EXPECT_EQ(copy.GetComponent<Shadow>()->GetEffectColor(), Color(1, 0, 0, 1));
}

}    // namespace
}    // namespace engine
