// The small effects where players press.
#include "ui/widgets/UIMouseClick.h"

#include "actors/animation/AnimatorEventDispatcher.h"
#include "assets/pools/SceneObjects.h"
#include "engine/object/FrameCalls.h"
#include "script/DescribeAll.h"
#include "support/PoolsFixture.h"

namespace client {
namespace {

class MouseClickTest : public PoolsFixture {
protected:
    MouseClickTest() {
        DescribeAll();
        std::vector<Asset> effects;
        for (const char* name : {"clickeffect1.template", "clickeffect2.template", "clickeffect3.template"})
            effects.push_back({name, "SceneObject", ParseJson(R"({"components": [{"type": "Animator"}]})")});
        Publish("misc/clickeffect", effects);
        clicks = SceneObject::Create("Clicks").AddComponent<UIMouseClick>();
        FrameCalls::RunFrame();
    }
    static int CountShown() { return SceneObjects::GetGoCount() - SceneObjects::GetGoCountInPool(); }
    /// The number of the visible effect; 0 without any, and -1 if there are several.
    int FindShown() const {
        const std::vector<SceneObject*>& shown = clicks->owner.GetChildren();
        if (shown.empty()) return 0;
        std::string bundle, name;
        SceneObjects::TryGetGoAbAssetName(shown.front(), bundle, name);
        return shown.size() == 1 && CountShown() == 1 ? name[std::string("clickeffect").size()] - '0' : -1;
    }
    /// Ends the effect, as the last state of its animator does.
    void End() const {
        clicks->owner.GetChildren().front()->GetComponent<AnimatorEventDispatcher>()->DispatchEvent("exit", "", {});
        Pass(2, 0.01);
    }

    Ref<UIMouseClick> clicks;
};

TEST_F(MouseClickTest, EffectsComeInTurnAndAreGivenBack) {
    for (const int number : {1, 2, 3, 1, 2}) {
        clicks->ShowClickEffect();
        Pass(6, 0.01);
        EXPECT_EQ(FindShown(), number);
        if (number == 2) continue;    // the next click ends it
        End();
        EXPECT_EQ(FindShown(), 0);
    }
    EXPECT_LE(SceneObjects::GetGoCount(), 3) << "they are used again";
}

TEST_F(MouseClickTest, OfQuickClicksTheLastOneShows) {
    for (int click = 0; click < 8; ++click) {
        clicks->ShowClickEffect();
        if (click % 3 == 0) Pass();
    }
    Pass(8, 0.01);
    EXPECT_EQ(FindShown(), 2);
    End();
    EXPECT_EQ(CountShown(), 0);

    // The screen is closed while an effect is being loaded, and while one is visible.
    for (const int passes : {0, 6}) {
        clicks->ShowClickEffect();
        Pass(passes, 0.01);
        clicks->owner.SetActive(false);
        Pass(6, 0.01);
        EXPECT_EQ(CountShown(), 0) << passes;
        clicks->owner.SetActive(true);
    }
    clicks->ShowClickEffect();
    DestroyNow(&clicks->owner);
    Pass(6, 0.01);
    EXPECT_EQ(CountShown(), 0);
}

}    // namespace
}    // namespace client
