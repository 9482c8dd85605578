#include "support/CapturedLog.h"
#include "ui/TemplateFixture.h"
#include "ui/controls/AccordionElement.h"
#include "ui/extensions/ControlExtensions.h"

namespace client {
namespace {

using testing::ElementsAre;

/// Three headlines of 20, each over a block of three lines of 30 with gaps of 5, in a view 100 high.
std::string MakeList(const std::string& accordion) {
    std::string rows;
    for (const char* name : {"a", "b", "c"}) {
        const std::string line =
            R"({"components": [{"type": "RectTransform"}, {"type": "LayoutElement", "minHeight": 0, "preferredHeight": 30}]})";
        rows += Format(R"({"name": "{0}", "components": [{"type": "Image"}, {"type": "LayoutElement", "preferredHeight": 20},
                             {"type": "AccordionElement", "content": "View/List/{0} block"}]},
                          {"name": "{0} block", "components": [{"type": "RectTransform"}, {"type": "LayoutElement", "minHeight": 0},
                             {"type": "VerticalLayoutGroup", "spacing": 5, "childForceExpandHeight": false}],
                           "children": [{1}, {1}, {1}]},)",
                       name, line);
    }
    rows.pop_back();
    return R"({"rect": [0, 0, 100, 100], "components": [)" + accordion + R"(], "children": [
        {"name": "View", "rect": [0, 0, 100, 100],
         "components": [{"type": "ScrollView", "content": "View/List", "horizontal": false, "movementType": "Clamped"}],
         "children": [{"name": "List", "components": [
             {"type": "RectTransform", "anchorMin": [0, 1], "anchorMax": [1, 1], "pivot": [0.5, 1], "sizeDelta": [0, 0]},
             {"type": "VerticalLayoutGroup", "childForceExpandHeight": false}, {"type": "ContentSizeFitter", "verticalFit": "PreferredSize"}],
           "children": [)" +
           rows + "]}]}]}";
}

class AccordionTest : public TemplateFixture {
protected:
    void ShowList(const std::string& accordion) {
        list = Show(MakeList(accordion)).Find("View/List");
        view = list->GetComponentInParents<ScrollView>();
    }
    int HeightOf(const char* name) const {
        const SceneObject& block = *list->Find(name);
        return block.IsActive() ? RoundToInt(PlaceOf(block).height) : -1;
    }
    void Switch(const char* name, bool isOn) { list->Find(name)->GetComponent<Toggle>()->SetIsOn(isOn); }

    Ref<SceneObject> list;
    Ref<ScrollView> view;
};

TEST_F(AccordionTest, ABlockOpensAndClosesAtOnce) {
    ShowList("");
    EXPECT_EQ(HeightOf("a block"), -1);
    EXPECT_EQ(PlaceOf(*list).height, 60);
    Click({50, 70});    // "b"
    EXPECT_EQ(HeightOf("b block"), 100);
    EXPECT_EQ(PlaceOf(*list).height, 160);
    Click({50, 70});
    EXPECT_EQ(HeightOf("b block"), -1);
    ToggleExtensions::AddClickListener(*list->Find("b")->GetComponent<Toggle>(), [](bool) {});
    Click({50, 70});
    EXPECT_EQ(HeightOf("b block"), 100) << "a script's new listener does not replace that of the accordion";
}

TEST_F(AccordionTest, ABlockGrowsAndTheListFollowsSoThatItIsSeen) {
    Clock::SetStep(0.125);
    ShowList(R"({"type": "Accordion", "transitionType": "Tween", "transitionDuration": 0.5})");
    RunFrames(8);    // blocks that start closed run the closing tween, too
    EXPECT_EQ(HeightOf("b block"), -1);
    Switch("b", true);
    std::vector<int> heights;
    for (int i = 0; i < 6; ++i) {
        RunFrame();
        heights.push_back(HeightOf("b block"));
    }
    EXPECT_THAT(heights, ElementsAre(0, 0, 25, 50, 100, 100));
    RunFrames(10);
    // Headline and block are higher than the view together, so the headline is aligned with the top of the view.
    EXPECT_NEAR(PlaceOf(*list->Find("b")).Top() + PlaceOf(*list).y, 100, 0.5f);

    Switch("b", false);
    heights.clear();
    for (int i = 0; i < 6; ++i) {
        RunFrame();
        heights.push_back(HeightOf("b block"));
    }
    EXPECT_THAT(heights, ElementsAre(100, 100, 75, 50, -1, -1));
    auto& group = *list->Find("b block")->GetComponent<HorizontalOrVerticalLayoutGroup>();
    EXPECT_EQ(group.GetSpacing(), 0);
    Switch("b", true);
    RunFrames(8);
    EXPECT_EQ(group.GetSpacing(), 5);
    EXPECT_EQ(HeightOf("b block"), 100);
}

TEST_F(AccordionTest, ABlockFilledWhileTheListWasHiddenOpensWithItsNewHeight) {
    ShowList(R"({"type": "Accordion", "transitionType": "Tween"})");
    Switch("b", true);
    RunFrames(8);
    EXPECT_EQ(HeightOf("b block"), 100);
    Switch("b", false);
    RunFrames(8);
    list->SetActive(false);
    SceneObject* const block = list->Find("b block");
    Clone(*block->GetChildren().front(), block);
    Switch("b", true);
    RunFrame();
    list->SetActive(true);
    RunFrames(8);
    EXPECT_EQ(HeightOf("b block"), 135);
}

TEST_F(AccordionTest, ABlockThatWasNeverLaidOutOpensWithTheHeightForItsWidthInTheList) {
    SceneObject& root = Show(R"({"rect": [0, 0, 100, 100],
        "components": [{"type": "VerticalLayoutGroup", "childForceExpandHeight": false}, {"type": "Accordion", "transitionType": "Tween"}],
        "children": [
            {"name": "headline", "components": [{"type": "RectTransform"}, {"type": "AccordionElement", "content": "block"}]},
            {"name": "block", "active": false, "components": [{"type": "RectTransform", "sizeDelta": [20, 0]},
                 {"type": "LayoutElement", "minHeight": 0}, {"type": "GridLayoutGroup", "cellSize": [20, 20]}],
             "children": [{"rect": [0, 0, 20, 20]}, {"rect": [0, 0, 20, 20]}, {"rect": [0, 0, 20, 20]}, {"rect": [0, 0, 20, 20]}]}]})");
    RunFrames(8);
    root.SetActive(false);
    root.Find("headline")->GetComponent<Toggle>()->SetIsOn(true);
    RunFrame();
    root.SetActive(true);
    RunFrames(8);
    EXPECT_EQ(PlaceOf(*root.Find("block")).height, 20);
}

TEST_F(AccordionTest, WithoutADurationItOpensInTheNextFrame) {
    ShowList(R"({"type": "Accordion", "transitionType": "Tween", "transitionDuration": 0})");
    RunFrames(2);
    Switch("a", true);
    RunFrames(2);
    EXPECT_EQ(HeightOf("a block"), 100);
}

TEST_F(AccordionTest, AHeadlineWithoutContentIsLoggedOnce) {
    CapturedLog log;
    SceneObject& lonely =
        Show(R"({"name": "Lonely", "rect": [0, 0, 40, 40], "components": [{"type": "Image"}, {"type": "AccordionElement"}]})");
    Click({20, 20});
    EXPECT_TRUE(lonely.GetComponent<Toggle>()->IsOn());
    ASSERT_EQ(log.WarningsAndErrors().size(), 1u);
    EXPECT_THAT(log.WarningsAndErrors()[0], testing::MatchesRegex("\\[AccordionElement\\] content.*Lonely.*"));
}

}    // namespace
}    // namespace client
