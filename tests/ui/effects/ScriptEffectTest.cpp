/*
 * Drives UI effects from Lua scripts and checks the outcome in C++. The fixture calls DescribeAll
 * and then binds a Lua state, and the test runs its scripts through one helper that tells whether
 * the vertices of the picture became dirty. The last steps follow a material setting from a script
 * to the material of the renderer and back into Lua.
 */
#include "engine/lua/Modules.h"
#include "script/DescribeAll.h"
#include "script/LuaBinder.h"
#include "support/Evaluate.h"
#include "ui/effects/EffectFixture.h"

namespace client {
namespace {

class ScriptEffectTest : public EffectFixture {
protected:
    ScriptEffectTest() {
        DescribeAll();
        LuaBinder::Bind(state);
    }

    // Members are built in the order of declaration, so the reader must stay above the state that
    // is constructed from it.
    lua::ScriptReader reader;
    lua::State state{reader};
};

TEST_F(ScriptEffectTest, AChangedSettingRebuildsTheGraphic) {
    Image& image = AddImage(Add("picture", {0, 0, 40, 40}));
    static int count;    // the listener outlives this test
    image.verticesDirtied.AddListener([] { ++count; });
    const auto run = [&](const std::string& script) {
        // Zeroed for each script, so that earlier changes do not count.
        count = 0;
        EXPECT_EQ(Evaluate(state, "local picture = Engine.SceneObject.FindByPath('Canvas/picture'); " + script), "nil") << script;
        return count > 0;
    };
    run("picture:AddComponent('UIGradient')");
    EXPECT_TRUE(run("picture:GetComponent('UIGradient').Color1 = Color(1, 0, 0, 1)"));
    EXPECT_FALSE(run("picture:GetComponent('UIGradient').Color1 = Color(1, 0.000001, 0, 1)")) << "by its rounding";
    EXPECT_EQ(CornersOf(image)[1].color, Color32(255, 0, 0));
    EXPECT_TRUE(run("picture:GetComponent('UIGradient').ColorMode = UIGradient.ColorModeEnum.Multiply"));
    EXPECT_FALSE(run("picture:GetComponent('UIGradient').ColorMode = UIGradient.ColorModeEnum.Multiply"));

    run("picture:AddComponent('UIGrayscale').GrayScale = 255");
    UI::Update();
    EXPECT_EQ(image.GetRenderer().GetMaterial()->name, "UI/Effect");
    EXPECT_EQ(
        Evaluate(state,
                 "return Engine.SceneObject.FindByPath('Canvas/picture'):GetComponent('UIMaterialEffect').MaterialKey.GrayScale"),
        "255");
}

}    // namespace
}    // namespace client
