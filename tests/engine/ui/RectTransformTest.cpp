/*
 * Checks how anchors, pivot, anchored position and size delta place an element in its parent, and
 * what stays fixed when one of them or the parent changes. Expected places are worked out by hand
 * from small round numbers. A watcher component records which elements are told about a new size,
 * in the order in which they are told.
 */
#include "engine/ui/UIFixture.h"

namespace engine {
namespace {

using testing::ElementsAre;

// AddComponent makes the watchers without arguments, so they share this list. It outlives a test,
// and the fixture empties it.
std::vector<std::string> changed;

class RectWatcher : public UIBehaviour {
public:
    static void Describe() { Description<RectWatcher>("RectWatcher").Base<UIBehaviour>(); }
    void OnRectChanged() override { changed.push_back(owner.name); }
};

class RectTransformTest : public UIFixture {
protected:
    // The watcher is described here, before a test adds it as a component.
    RectTransformTest() {
        RectWatcher::Describe();
        changed.clear();
    }
};

TEST_F(RectTransformTest, AnElementHangsOnTheAnchorsInItsParent) {
    SceneObject& parent = Add("parent", {100, 50, 200, 100});
    RectTransform& child = *SceneObject::Create("child", &parent).AddComponent<RectTransform>();
    struct Case {
        Vector2 anchorMin, anchorMax, pivot, position, sizeDelta;
        Rectangle inParent;    // seen from the bottom left of the parent
    };
    // Third case: the anchors span the parent of 200 x 100, so the size is 200 - 10 by 100 - 20.
    // The middle lies at 100 + 5 and 50, which puts the left edge at 105 - 95 = 10 and the bottom
    // at 50 - 40 = 10.
    const Case cases[] = {
        {{0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {0, 0}, {40, 20}, {80, 40, 40, 20}},
        {{0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {0, 0}, {0, 0, 200, 100}},
        {{0, 0}, {1, 1}, {0.5f, 0.5f}, {5, 0}, {-10, -20}, {10, 10, 190, 80}},
        {{1, 1}, {1, 1}, {1, 1}, {-4, -6}, {30, 10}, {166, 84, 30, 10}},
        {{0, 0}, {1, 0}, {0, 0}, {0, 0}, {0, 25}, {0, 0, 200, 25}},
    };
    for (const Case& each : cases) {
        child.SetAnchors(each.anchorMin, each.anchorMax);
        child.SetPivot(each.pivot);
        child.SetAnchoredPosition(each.position);
        child.SetSizeDelta(each.sizeDelta);
        const auto corners = child.GetWorldCorners();
        // The parent lies at {100, 50}, which leads from its corner to the world. Corner 0 is the
        // bottom left one and corner 2 the top right one.
        EXPECT_LT(glm::distance(Vector2(corners[0]), each.inParent.Position() + Vector2(100, 50)), 1e-3f);
        EXPECT_LT(glm::distance(Vector2(corners[2]), Vector2(each.inParent.Right(), each.inParent.Top()) + Vector2(100, 50)),
                  1e-3f);
        EXPECT_LT(glm::distance(child.GetOffsetMax() - child.GetOffsetMin(), each.sizeDelta), 1e-3f);
    }
}

TEST_F(RectTransformTest, ChildrenFollowTheSizeAndOnlyRealChangesAreTold) {
    SceneObject& parent = Add("parent", {0, 0, 200, 100});
    SceneObject& stretched = SceneObject::Create("stretched", &parent);
    stretched.AddComponent<RectTransform>()->SetAnchors({0, 0}, {1, 1});
    RectOf(stretched).SetSizeDelta({0, 0});
    SceneObject& fixed = SceneObject::Create("fixed", &parent);
    fixed.AddComponent<RectTransform>()->SetAnchors({1, 1}, {1, 1});
    // Added after the setup, so that its changes of size are not recorded.
    for (SceneObject* object : {&parent, &stretched, &fixed}) object->AddComponent<RectWatcher>();

    const Vector3 before = fixed.GetTransform().GetPosition();
    RectOf(parent).SetSizeDelta({300, 100});
    // `fixed` moves but keeps its size, so it is not told. The exchange empties the list for the
    // next check.
    EXPECT_THAT(std::exchange(changed, {}), ElementsAre("parent", "stretched"));
    EXPECT_EQ(RectOf(stretched).GetSize(), Vector2(300, 100));
    // Of the 100 units of growth, half go to the right, and the top right anchor goes with them.
    EXPECT_EQ(fixed.GetTransform().GetPosition() - before, Vector3(50, 0, 0)) << "the parent grows around its pivot";

    // Neither the same size again nor a move without a new size may be told.
    RectOf(parent).SetSizeDelta({300, 100});
    RectOf(parent).SetAnchoredPosition({7, 7});
    EXPECT_THAT(changed, ElementsAre());
}

TEST_F(RectTransformTest, AnElementKeepsItsWorldPositionUnderANewParent) {
    SceneObject& left = Add("left", {0, 0, 100, 100});
    SceneObject& right = Add("right", {200, 100, 50, 50});
    SceneObject& moved = Add("moved", left, {10, 10, 20, 20});
    const Vector3 place = moved.GetTransform().GetPosition();
    moved.SetParent(&right);
    EXPECT_EQ(moved.GetTransform().GetPosition(), place);
    // Changing the size there and back places the child anew from its anchored position. With a
    // stale one it would jump.
    RectOf(right).SetSizeDelta({60, 60});
    RectOf(right).SetSizeDelta({50, 50});
    EXPECT_EQ(moved.GetTransform().GetPosition(), place) << "the anchored position has followed";

    // With false the anchored position is kept and the place in the world changes instead.
    moved.SetParent(&left, false);
    moved.SetParent(&right, false);
    const Vector2 anchored = RectOf(moved).GetAnchoredPosition();
    SceneObject& copy = Clone(moved, &left);
    EXPECT_EQ(RectOf(copy).GetAnchoredPosition(), anchored);
    EXPECT_EQ(Vector2(copy.GetTransform().GetPosition()), anchored) << "it hangs on the bottom left corner of its new parent";

    moved.GetTransform().SetPosition({50, 60, 0});
    // Counted from the corner of `right` at {200, 100}: 50 - 200 and 60 - 100.
    EXPECT_EQ(RectOf(moved).GetAnchoredPosition(), Vector2(-150, -40));
}

TEST_F(RectTransformTest, SizesAndInsetsKeepTheOtherAxis) {
    SceneObject& parent = Add("parent", {0, 0, 200, 100});
    SceneObject& child = SceneObject::Create("child", &parent);
    RectTransform& rect = *child.AddComponent<RectTransform>();
    rect.SetAnchors({0, 0}, {1, 0.5f});
    rect.SetSizeWithCurrentAnchors(RectAxis::Horizontal, 50);
    // The height is half of the parent, 50, plus a size delta of 100 that the call for the width
    // leaves alone.
    EXPECT_EQ(rect.GetSize(), Vector2(50, 150));
    rect.SetInsetAndSizeFromParentEdge(RectEdge::Top, 10, 30);
    rect.SetInsetAndSizeFromParentEdge(RectEdge::Right, 5, 40);
    // Counted from the middle of the parent: the right inset gives 200 - 5 - 40 - 100 = 55, the
    // top one 100 - 10 - 30 - 50 = 10.
    EXPECT_EQ(rect.GetRectInParent(), (Rectangle{55, 10, 40, 30}));
    rect.SetPlace({3, 4}, {20, 10});
    // SetPlace counts from the top left corner: 3 - 100 = -97, and 100 - 4 - 10 - 50 = 36.
    EXPECT_EQ(rect.GetRectInParent(), (Rectangle{-97, 36, 20, 10}));
}

}    // namespace
}    // namespace engine
