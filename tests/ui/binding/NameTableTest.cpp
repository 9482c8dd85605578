#include "engine/lua/Modules.h"
#include "script/LuaBinder.h"
#include "support/Evaluate.h"
#include "ui/TemplateFixture.h"
#include "ui/binding/UINameTable.h"

namespace client {
namespace {

using NameTableTest = TemplateFixture;

TEST_F(NameTableTest, ANameTableAnswersInAnyOrderOfCalls) {
    const Ref<SceneObject> pattern = Read(R"({"name": "Shop", "rect": [0, 0, 10, 10],
        "components": [{"type": "UINameTable", "binds": [{"Name": "buy", "Widget": "Panel/Buy"}, {"Name": "Buy", "Widget": "Panel"}]}],
        "children": [{"name": "Panel", "children": [{"name": "Buy"}]}]})");
    for (const bool isUsed : {false, true}) {
        SceneObject& shop = Clone(*pattern, &canvas->owner);
        auto& names = *shop.GetComponent<UINameTable>();
        SceneObject* panel = shop.Find("Panel");
        EXPECT_TRUE(!isUsed || names.Find("buy") == panel->Find("Buy"));
        EXPECT_FALSE(names.Add("buy", panel));
        EXPECT_TRUE(names.Add("late", panel));
        EXPECT_FALSE(names.Add("late", panel));
        EXPECT_EQ(names.GetCount(), 3);
        EXPECT_EQ(names.GetBindPair(2).Name, "late");
        EXPECT_EQ(names.Find("late"), panel);
        EXPECT_EQ(names.Find("Buy"), panel);
        EXPECT_EQ(names.Find("BUY"), nullptr);
        // Copies have the added entries, too.
        EXPECT_EQ(Clone(shop, &canvas->owner).GetComponent<UINameTable>()->GetCount(), 3);
    }

    lua::ScriptReader reader;
    lua::State state{reader};
    LuaBinder::Bind(state);
    const std::string names = "local names = Engine.SceneObject.FindByPath('Canvas/Shop(Clone)'):GetComponent('UINameTable') ";
    EXPECT_EQ(Evaluate(state, names + "local name, widget = names:GetBindPair2(0) return name .. ' ' .. widget.name"), "buy Buy");
    EXPECT_EQ(Evaluate(state, names + "return names.Lookup.late.name .. names:GetCount()"), "Panel3");
    EXPECT_THAT(Evaluate(state, names + "return names:GetBindPair2(3)"), testing::HasSubstr("3"));
}

}    // namespace
}    // namespace client
