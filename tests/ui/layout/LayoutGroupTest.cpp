// Where children are placed, compared with places worked out by hand.
#include "engine/ui/layout/LayoutGroup.h"

#include "ui/TemplateFixture.h"
#include "ui/layout/FlowLayoutGroup2.h"

namespace client {
namespace {

using testing::ElementsAre;

class LayoutGroupTest : public TemplateFixture {
protected:
    static std::string Child(int width, int height) {
        return Format(R"({"components": [{"type": "LayoutElement", "preferredWidth": {0}, "preferredHeight": {1}}]})", width,
                      height);
    }
    /// The left top corners of the children, from the left top of the group.
    static std::vector<std::string> CornersIn(const SceneObject& group) {
        UI::Update();
        std::vector<std::string> corners;
        const float height = static_cast<const RectTransform&>(group.GetTransform()).GetSize().y;
        for (const SceneObject* child : group.GetChildren())
            corners.push_back(Format("{0} {1}", PlaceOf(*child).x, height - PlaceOf(*child).Top()));
        return corners;
    }
};

TEST_F(LayoutGroupTest, AFlowWrapsInEachAlignment) {
    // The group is 100 wide and 200 high, with a padding of 3 at the left, 5 above and 7 below. The last row is one gap too
    // narrow.
    const std::vector<std::string> expected[] = {
        {"3 5", "53 5", "3 30", "53 30", "3 55"},
        {"9.5 5", "59.5 5", "9.5 30", "59.5 30", "39.5 55"},
        {"16 5", "66 5", "16 30", "66 30", "76 55"},
        {"3 69", "53 69", "3 94", "53 94", "3 119"},
        {"9.5 69", "59.5 69", "9.5 94", "59.5 94", "39.5 119"},
        {"16 69", "66 69", "16 94", "66 94", "76 119"},
        // Rows are filled from the bottom up, starting with the last child.
        {"3 123", "3 148", "53 148", "3 173", "53 183"},
        {"39.5 123", "9.5 148", "59.5 148", "9.5 173", "59.5 183"},
        {"76 123", "16 148", "66 148", "16 173", "66 183"},
    };
    for (int anchor = 0; anchor < 9; ++anchor) {
        SceneObject& group = Show(Format(R"({"rect": [0, 0, 103, 200], "components": [
            {"type": "FlowLayoutGroup2", "padding": [3, 0, 5, 7], "childAlignment": {0}, "spacing": [10, 5]}],
            "children": [{1}, {1}, {1}, {1}, {2}]})",
                                         anchor, Child(40, 20), Child(40, 10)));
        EXPECT_EQ(CornersIn(group), expected[anchor]) << anchor;
    }
}

TEST_F(LayoutGroupTest, AFlowTellsItsHeightToTheFitterAroundIt) {
    SceneObject& group = Show(R"({"rect": [0, 0, 100, 10], "components": [
        {"type": "FlowLayoutGroup2", "spacing": [10, 5], "padding": [0, 0, 2, 3]}, {"type": "ContentSizeFitter", "verticalFit": "PreferredSize"}],
        "children": [)" + Child(40, 20) +
                              "," + Child(40, 20) + "," + Child(40, 20) + "," + Child(40, 20) + "]}");
    EXPECT_EQ(PlaceOf(group).height, 50);
    EXPECT_EQ(group.GetComponent<FlowLayoutGroup2>()->LastRowWidth, 80);

    // If a fitter sets both width and height, rows wrap at `workingRowWidth`, and wider children are cut to it.
    SceneObject& sized = Show(R"({"rect": [0, 0, 10, 10], "components": [
        {"type": "FlowLayoutGroup2", "spacing": [10, 5], "workingRowWidth": 150, "rowPadding": [0, 30]},
        {"type": "ContentSizeFitter", "horizontalFit": "MinSize", "verticalFit": "PreferredSize"}],
        "children": [)" + Child(40, 20) +
                              "," + Child(40, 30) + "," + Child(400, 20) + "]}");
    EXPECT_EQ(PlaceOf(sized).Size(), Vector2(150, 55));
    EXPECT_THAT(CornersIn(sized), ElementsAre("0 0", "50 0", "30 35"));
    EXPECT_EQ(PlaceOf(*sized.GetChildren()[2]).width, 150);
}

TEST_F(LayoutGroupTest, SmallChildrenAreAlignedWithinTheirRow) {
    const std::pair<const char*, const char*> cases[] = {{"Upper", "50 0"}, {"Middle", "50 10"}, {"Lower", "50 20"}};
    for (const auto& [anchor, corner] : cases) {
        SceneObject& group = Show(Format(R"({"rect": [0, 0, 100, 100],
            "components": [{"type": "FlowLayoutGroup2", "spacing": [10, 0], "rowAlignment": "{0}"}], "children": [{1}, {2}]})",
                                         anchor, Child(40, 30), Child(40, 10)));
        EXPECT_EQ(CornersIn(group)[1], corner);
    }
}

TEST_F(LayoutGroupTest, ARingPlacesAllAroundItsMiddle) {
    SceneObject& ring = Show(R"({"rect": [100, 100, 100, 100],
        "components": [{"type": "RadialLayoutGroup", "distance": 40, "maxAngle": 360, "startAngle": 90}],
        "children": [{"rect": [0, 0, 10, 10]}, {"rect": [5, 5, 10, 10]}, {"rect": [0, 0, 10, 10], "active": false}, {"rect": [0, 0, 10, 10]}]})");
    std::vector<Vector2> middles;
    for (const SceneObject* child : ring.GetChildren()) middles.push_back(glm::round(PlaceOf(*child).Center()));
    // The pivot of the ring is its left bottom corner.
    EXPECT_THAT(middles, ElementsAre(Vector2(0, 40), Vector2(-40, 0), Vector2(0, -40), Vector2(40, 0)));
}

}    // namespace
}    // namespace client
