#include "engine/ui/UIFixture.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/AspectRatioFitter.h"
#include "engine/ui/layout/ContentSizeFitter.h"
#include "engine/ui/layout/GridLayoutGroup.h"
#include "engine/ui/layout/HorizontalOrVerticalLayoutGroup.h"
#include "engine/ui/layout/LayoutElement.h"

namespace engine {
namespace {

using testing::ElementsAre;

class LayoutTest : public UIFixture {
protected:
    SceneObject& AddElement(SceneObject& parent, LayoutSizes width, LayoutSizes height = {}) {
        SceneObject& object = Add("element", parent, {0, 0, 10, 10});
        auto& element = *object.AddComponent<LayoutElement>();
        element.minWidth = width.min;
        element.preferredWidth = width.preferred;
        element.flexibleWidth = width.flexible;
        element.minHeight = height.min;
        element.preferredHeight = height.preferred;
        element.flexibleHeight = height.flexible;
        return object;
    }
    /// The places of the children, measured from the top left: "x y width height".
    static std::vector<std::string> Places(SceneObject& parent) {
        UI::Update();
        std::vector<std::string> places;
        for (SceneObject* child : parent.GetChildren()) {
            const Rectangle place = RectOf(*child).GetRectInParent(), frame = RectOf(parent).GetRect();
            places.push_back(Format("{0} {1} {2} {3}", RoundToInt(place.x - frame.x), RoundToInt(frame.Top() - place.Top()),
                                    RoundToInt(place.width), RoundToInt(place.height)));
        }
        return places;
    }
};

TEST_F(LayoutTest, ARowSharesItsRoom) {
    SceneObject& row = Add("row", {0, 0, 200, 50});
    auto& group = *row.AddComponent<HorizontalLayoutGroup>();
    group.SetPadding({10, 10, 5, 5});
    group.SetSpacing(10);
    group.SetChildForceExpand(false, true);
    AddElement(row, {.preferred = 40});
    AddElement(row, {.preferred = 60});
    EXPECT_THAT(Places(row), ElementsAre("10 5 40 40", "60 5 60 40"));
    group.SetChildAlignment(TextAnchor::MiddleRight);
    EXPECT_THAT(Places(row), ElementsAre("80 5 40 40", "130 5 60 40"));
    AddElement(row, {.min = 10, .flexible = 1});
    EXPECT_THAT(Places(row), ElementsAre("10 5 40 40", "60 5 60 40", "130 5 60 40")) << "the flexible one takes the rest";
    RectOf(row).SetSizeDelta({100, 50});
    EXPECT_THAT(Places(row), ElementsAre("10 5 20 40", "40 5 30 40", "80 5 10 40")) << "too little room is shared too";
    row.GetChildren()[1]->SetActive(false);
    EXPECT_EQ(Places(row)[2], "60 5 30 40") << "what is off needs no room";
}

TEST_F(LayoutTest, AWindowGrowsWithTheTextInside) {
    SceneObject& window = Add("window", {0, 100, 120, 20});
    RectOf(window).SetPivot({0, 1});
    auto& group = *window.AddComponent<VerticalLayoutGroup>();
    group.SetPadding({4, 4, 4, 4});
    group.SetChildForceExpand(true, false);
    window.AddComponent<ContentSizeFitter>()->SetVerticalFit(FitMode::PreferredSize);
    SceneObject& label = Add("label", window, {0, 0, 10, 10});
    Text& text = *label.AddComponent<Text>();
    text.SetText("一");
    UI::Update();
    const float oneLine = RectOf(window).GetSize().y;
    EXPECT_EQ(oneLine, text.GetPreferredHeight() + 8);
    text.SetText("一二三四五六七八九十一二三四五六七八九十");    // 14 units each: three lines of 112
    UI::Update();
    EXPECT_EQ(RectOf(window).GetSize().x, 120);
    EXPECT_NEAR(RectOf(window).GetSize().y, 3 * (oneLine - 8) + 8, 0.01f);
    EXPECT_EQ(text.GetGenerator().GetLines().size(), 3u) << "the text was built for the new size in the same update";
}

TEST_F(LayoutTest, AListHasRoomForAStretchedRowThatFitsItsText) {
    SceneObject& list = Add("list", {0, 0, 100, 80});
    list.AddComponent<VerticalLayoutGroup>()->SetChildControl(true, false);
    list.AddComponent<ContentSizeFitter>()->SetVerticalFit(FitMode::PreferredSize);
    Add("picture", list, {0, 0, 10, 200});
    SceneObject& row = AddElement(list, {}, {.preferred = 19});
    row.AddComponent<ContentSizeFitter>()->SetVerticalFit(FitMode::PreferredSize);
    RectOf(row).SetAnchors({0, 0}, {1, 1});
    EXPECT_THAT(Places(list), ElementsAre("0 0 100 200", "0 200 100 19"));
    EXPECT_EQ(RectOf(list).GetSize().y, 219);
}

TEST_F(LayoutTest, AGroupInAPlainFrameFollowsTheGroupAroundIt) {
    SceneObject& page = Add("page", {0, 0, 200, 40});
    page.AddComponent<VerticalLayoutGroup>();
    SceneObject& frame = Add("frame", page, {0, 0, 10, 10});
    AddImage(frame);
    SceneObject& row = Add("row", frame, {0, 0, 10, 10});
    RectOf(row).SetAnchors({0, 0}, {1, 1});
    RectOf(row).SetOffsets({0, 0}, {0, 0});
    row.AddComponent<HorizontalLayoutGroup>();
    for (int i = 0; i < 2; ++i) AddElement(row, {.preferred = 10});
    EXPECT_THAT(Places(row), ElementsAre("0 0 100 40", "100 0 100 40"));
    RectOf(page).SetSizeDelta({300, 40});
    EXPECT_THAT(Places(row), ElementsAre("0 0 150 40", "150 0 150 40"));
}

TEST_F(LayoutTest, AGridFillsItsLines) {
    SceneObject& grid = Add("grid", {0, 0, 110, 200});
    auto& group = *grid.AddComponent<GridLayoutGroup>();
    group.SetCellSize({30, 20});
    group.SetSpacing({10, 5});
    for (int i = 0; i < 4; ++i) Add("cell", grid, {0, 0, 1, 1});
    EXPECT_THAT(Places(grid), ElementsAre("0 0 30 20", "40 0 30 20", "80 0 30 20", "0 25 30 20"));
    group.SetConstraint(GridConstraint::FixedColumnCount);
    group.SetConstraintCount(2);
    EXPECT_THAT(Places(grid), ElementsAre("0 0 30 20", "40 0 30 20", "0 25 30 20", "40 25 30 20"));
    group.SetStartAxis(RectAxis::Vertical);
    group.SetStartCorner(GridCorner::LowerRight);
    EXPECT_THAT(Places(grid), ElementsAre("40 25 30 20", "40 0 30 20", "0 25 30 20", "0 0 30 20"));
}

TEST_F(LayoutTest, AnAspectRatioFitterKeepsTheRatioOfItsElement) {
    SceneObject& frame = Add("frame", {0, 0, 200, 100});
    SceneObject& picture = SceneObject::Create("picture", &frame);
    auto& fitter = *picture.AddComponent<AspectRatioFitter>();
    fitter.SetAspectRatio(1);
    fitter.SetMode(AspectMode::FitInParent);
    EXPECT_EQ(RectOf(picture).GetSize(), Vector2(100, 100));
    fitter.SetMode(AspectMode::EnvelopeParent);
    EXPECT_EQ(RectOf(picture).GetSize(), Vector2(200, 200));
    RectOf(frame).SetSizeDelta({300, 400});
    EXPECT_EQ(RectOf(picture).GetSize(), Vector2(400, 400));
}

TEST_F(LayoutTest, TwoLayoutsThatDisagreeDoNotHangTheFrame) {
    class Stubborn : public UIBehaviour, public LayoutController {
    public:
        static void Describe() { Description<Stubborn>("Stubborn").Base<UIBehaviour>(); }
        void ApplyLayout(RectAxis) override {
            ++calls;
            LayoutRebuilder::MarkLayoutForRebuild(*GetRectTransform());
        }
        int calls = 0;
    };
    Stubborn::Describe();
    auto& stubborn = *Add("stubborn", {0, 0, 10, 10}).AddComponent<Stubborn>();
    LayoutRebuilder::MarkLayoutForRebuild(*stubborn.GetRectTransform());
    UI::Update();
    EXPECT_GT(stubborn.calls, 1);
}

TEST_F(LayoutTest, ARowMayExtendItsListWhenItComesIntoView) {
    SceneObject& view = Add("view", {0, 0, 100, 100});
    view.AddComponent<RectMask2D>();
    SceneObject& list = Add("list", view, {0, 0, 100, 100});
    RectOf(list).SetPivot({0, 1});
    RectOf(list).SetAnchoredPosition({0, 100});
    list.AddComponent<ContentSizeFitter>()->SetVerticalFit(FitMode::PreferredSize);
    list.AddComponent<VerticalLayoutGroup>()->SetChildForceExpand(false, false);
    for (int i = 0; i < 4; ++i) {
        AddImage(AddElement(list, {.preferred = 100}, {.preferred = 60})).onCullStateChanged.AddListener([&](bool isCulled) {
            if (isCulled) return;
            AddElement(list, {.preferred = 100}, {.preferred = 10});
            LayoutRebuilder::ForceRebuildLayoutImmediate(RectOf(list));
        });
    }
    UI::Update();
    for (SceneObject* row : list.GetChildren()) row->GetComponent<LayoutElement>()->preferredHeight = 30;
    LayoutRebuilder::MarkLayoutForRebuild(list);
    UI::Update();
    EXPECT_THAT(Places(list),
                ElementsAre("0 0 100 30", "0 30 100 30", "0 60 100 30", "0 90 100 30", "0 120 100 10", "0 130 100 10"));
}

}    // namespace
}    // namespace engine
