/*
 * Tests how sorting orders are handed out to the objects below a screen's canvas. The fixture
 * makes one screen at order 100. Members join the manager's group for their screen when they are
 * enabled or moved, and `groups.Update()` then passes orders to them through `SetOverrideOrder`,
 * so a change in the tree shows in a member's order after the next update. The manager is a
 * singleton that outlives a test, which is why the fixture stops it and restores its interval at
 * the end. The last two tests cover cached object names and the same functions called from Lua.
 */
#include "ui/order/OverrideOrderGroupMgr.h"

#include <map>
#include <random>

#include "engine/lua/Modules.h"
#include "engine/ui/UIFixture.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "script/DescribeAll.h"
#include "script/LuaBinder.h"
#include "support/AllocationCounter.h"
#include "support/Evaluate.h"
#include "ui/order/ObjectNameMgr.h"
#include "ui/order/UIOverrideOrder.h"

namespace client {
namespace {

/// Uses `steps` + 1 sorting orders, and stores the first one.
class Member final : public Component, public IOverrideOrder {
public:
    static void Describe() { Description<Member>("Member").Base<Component>(); }

    int steps = 0;    // orders after the first one
    bool isShared = false;
    int order = 0;
    // One count for all members, so the fixture sets it back to 0 before a test.
    static inline int calls = 0;

    SceneObject* GetTarget() override { return owner.IsDestroying() ? nullptr : &owner; }
    // The order is capped at `maxOrder`, and `incOrder` reports how many further orders are used
    // up. With `steps` 1 and a new order of 103, the member takes 103 and 104, and the next one
    // starts at 105.
    void SetOverrideOrder(int newOrder, int, int maxOrder, int& incOrder) override {
        ++calls;
        order = std::min(newOrder, maxOrder);
        incOrder = steps;
    }
    bool IsSharingOrders() const override { return isShared; }

    // Disabling has no counterpart here: a member that is switched off stays in its group and
    // keeps its place in the count.
    void OnEnabled() override { Join(); }
    // Leaving comes first because it needs the canvas stored by the last join. Joining first would
    // overwrite it, and the old group would keep the member.
    void OnParentChanged() override {
        Leave();
        Join();
    }
    void OnDestroyed() override { Leave(); }

private:
    void Join() { group = OverrideOrderGroupMgr::Instance().AddToGroup(*this); }
    void Leave() { OverrideOrderGroupMgr::Instance().RemoveFromGroup(group.Get(), *this); }
    // Canvas whose group was joined last, or null if the member was on no screen then.
    Ref<Canvas> group;
};

class OrderGroupTest : public UIFixture {
protected:
    OrderGroupTest() {
        DescribeAll();
        // `DescribeAll` cannot know this type, as it is local to the file.
        Member::Describe();
        Member::calls = 0;
        screen = &AddScreen("Screen", 100);
    }
    ~OrderGroupTest() override {
        groups.OnGameStop();
        // Some tests set other intervals, and the orders expected elsewhere rest on 60.
        groups.SetGroupCanvasOrderInterval(60);
    }

    static Canvas& AddScreen(const std::string& name, int order) {
        Canvas& made = AddCanvas(name, nullptr);
        made.owner.AddComponent<CanvasScaler>();
        made.SetSortingOrder(order);
        return made;
    }
    static Member& AddMember(SceneObject& parent, const std::string& name, int steps, bool isShared = false) {
        Member& member = *SceneObject::Create(name, &parent).AddComponent<Member>();
        member.steps = steps;
        member.isShared = isShared;
        return member;
    }

    OverrideOrderGroupMgr& groups = OverrideOrderGroupMgr::Instance();
    Canvas* screen;
};

TEST_F(OrderGroupTest, MembersGetTheOrdersAboveTheirScreenInTheOrderOfTheTree) {
    Member& last = AddMember(screen->owner, "Model", 3);
    Member& hidden = AddMember(screen->owner, "Effect", 1);
    Canvas& buttons = AddCanvas("Buttons", &screen->owner);
    buttons.owner.AddComponent<UIOverrideOrder>();
    // The indexes differ from the order of creation, so the tree now reads Buttons, Effect, Model.
    buttons.owner.SetSiblingIndex(0);
    last.owner.SetSiblingIndex(2);
    hidden.owner.SetActive(false);
    RunFrame();    // the canvas joins before its first frame
    groups.Update();
    EXPECT_TRUE(buttons.IsOverridingSorting());
    // `UIOverrideOrder` takes two orders here, 101 and 102. The inactive effect still takes 103
    // and 104, so the model gets 105.
    EXPECT_EQ((std::vector{buttons.GetSortingOrder(), hidden.order, last.order}), (std::vector{101, 103, 105}));

    screen->SetSortingOrder(200);
    // Nobody marks the group as dirty: the update itself has to notice that the screen's order
    // changed.
    groups.Update();
    EXPECT_EQ((std::vector{buttons.GetSortingOrder(), hidden.order, last.order}), (std::vector{201, 203, 205}));
}

TEST_F(OrderGroupTest, AMemberThatMovesWhileDisabledGetsItsOrderOnTheNewScreen) {
    Canvas& other = AddScreen("Other", 300);
    Canvas& badge = AddCanvas("Badge", &screen->owner);
    badge.owner.AddComponent<UIOverrideOrder>();
    groups.Update();
    badge.owner.SetActive(false);
    badge.owner.SetParent(&other.owner);
    badge.owner.SetActive(true);
    groups.Update();
    EXPECT_EQ(badge.GetSortingOrder(), 301);
    // The badge was the one member on the old screen, so that group no longer counts.
    EXPECT_EQ(groups.GetGroupCount(), 1);
}

TEST_F(OrderGroupTest, AMaskClipsCanvasesWithTheirOwnOrderUnlessTheyHaveAMask) {
    SceneObject& window = Add("Window", screen->owner, {100, 100, 200, 100});
    window.AddComponent<RectMask2D>();
    Canvas& lifted = AddCanvas("Lifted", &window);
    SceneObject& list = Add("List", lifted.owner, {0, 0, 50, 40});
    list.AddComponent<RectMask2D>();
    const Image &picture = AddImage(Add("Picture", lifted.owner, {0, 0, 300, 20})),
                &row = AddImage(Add("Row", list, {0, 0, 300, 20}));
    auto* order = lifted.owner.AddComponent<UIOverrideOrder>();
    order->SetIsSupportClip(true);
    groups.Update();
    for (int i = 0; i < 3; ++i) {
        RunFrame();
        // The clip is the whole rectangle of the nearest mask, not its overlap with the picture,
        // which is just 20 high.
        EXPECT_EQ(picture.GetRenderer().GetClip().Size(), Vector2(200, 100));
        EXPECT_EQ(row.GetRenderer().GetClip().Size(), Vector2(50, 40));
        // The window moves after the checks, so the next round shows whether the clips survive a
        // move of their mask.
        RectOf(window).SetAnchoredPosition(Vector2(10 * i, 0));
    }
    const Image& late = AddImage(Add("Late", lifted.owner, {0, 0, 300, 20}));
    RunFrame();
    EXPECT_EQ(late.GetRenderer().GetClip().Size(), Vector2(200, 100));
    late.owner.SetParent(&screen->owner);
    RunFrame();
    EXPECT_FALSE(late.GetRenderer().HasClip());
}

TEST_F(OrderGroupTest, EffectsOfOneNameOnOneCanvasShareTheirOrders) {
    Canvas& inner = AddCanvas("Inner", &screen->owner);
    Member& first = AddMember(screen->owner, "Sparkle", 2, true);
    Member& second = AddMember(screen->owner, "Sparkle", 2, true);
    Member& elsewhere = AddMember(inner.owner, "Sparkle", 2, true);
    Member& other = AddMember(screen->owner, "Glow", 0, true);
    Member& model = AddMember(screen->owner, "Sparkle", 0);
    // The inner canvas goes behind its four siblings, so its member is counted last although it
    // was created before some of them.
    inner.owner.SetSiblingIndex(5);
    groups.Update();
    // The two sparkles on the screen share 101 to 103, and the glow takes 104. The model has the
    // same name but does not share, so it gets 105. The sparkle on the inner canvas starts its own
    // range at 106.
    EXPECT_EQ((std::vector{first.order, second.order, other.order, model.order, elsewhere.order}),
              (std::vector{101, 101, 104, 105, 106}));
}

TEST_F(OrderGroupTest, OrdersOfACrowdedScreenStayBelowTheNextScreen) {
    Member* member = nullptr;
    for (int i = 0; i < 100; ++i) member = &AddMember(screen->owner, "Model", 1);
    groups.Update();
    // A hundred members with two orders each would need 200, but the interval of 60 ends at 100 +
    // 60 - 1 = 159, where the rest pile up.
    EXPECT_EQ(member->order, 159);
    for (const int refused : {0, -5}) groups.SetGroupCanvasOrderInterval(refused);
    EXPECT_EQ(groups.GetGroupCanvasOrderInterval(), 60);
    // The new interval alone hands out no new orders: the member is still at 159 after the next
    // update. It drops to 100 + 10 - 1 = 109 once a bloom order has been accepted.
    groups.SetGroupCanvasOrderInterval(10);
    groups.SetUIBloomOrder(0, 108);    // no effect, as no band lies between them
    groups.Update();
    EXPECT_EQ(member->order, 159);
    groups.SetUIBloomOrder(101, 109);
    groups.Update();
    EXPECT_EQ(member->order, 109);
    // No value is expected from here on. The updates just have to get through at both ends of the
    // range of int, where adding to the screen's order could overflow.
    screen->SetSortingOrder(std::numeric_limits<int>::max());
    groups.Update();
    screen->SetSortingOrder(std::numeric_limits<int>::min());
    groups.Update();
}

/// After random additions, removals, moves and renames, the orders equal those of a plain count through the tree.
TEST_F(OrderGroupTest, OrdersAreThoseOfAPlainCountWhateverChanges) {
    Canvas& other = AddScreen("Other", 300);
    std::vector<Ref<SceneObject>> objects{&screen->owner, &other.owner};
    std::mt19937 random(7);
    const auto pick = [&](std::size_t below) { return random() % below; };
    for (int step = 0; step < 600; ++step) {
        // Destroying an object takes its children along, so several references may have become
        // empty in one step.
        std::erase_if(objects, [](const Ref<SceneObject>& object) { return !object; });
        SceneObject& object = *objects[pick(objects.size())];
        // Objects without a parent are exactly the two screens, as case 3 always sets an existing
        // parent. They are never moved, destroyed or switched off, so the list cannot run empty.
        switch (const bool isScreen = !object.GetParent(); pick(6)) {
            case 0:
            case 1:
                objects.emplace_back(&AddMember(object, pick(2) ? "A" : "B", static_cast<int>(pick(3)), pick(2)).owner);
                break;
            case 2:
                objects.emplace_back(&AddCanvas("Canvas", &object).owner);
                break;
            case 3:
                // A move below one of its own descendants would close the tree into a ring.
                if (SceneObject& parent = *objects[pick(objects.size())]; !isScreen && !parent.IsChildOf(object))
                    object.SetParent(&parent);
                break;
            case 4:
                if (!isScreen && pick(3) == 0) DestroyNow(&object);
                break;
            case 5:
                if (!isScreen) object.SetActive(!object.IsActiveSelf());
                break;
        }
        for (Canvas* each : {screen, &other}) groups.SetGroupCanvasDirty(each);
        groups.Update();
        if (step % 20) continue;
        for (Canvas* each : {screen, &other}) {
            int next = each->GetSortingOrder() + 1;
            const int most = each->GetSortingOrder() + 59;
            std::map<std::pair<std::string, Canvas*>, int> shared;
            for (Member* member : each->owner.GetComponentsInChildren<Member>(true)) {
                // Real orders start at 101 and 301, so 0 can only be the initial value.
                if (member->order == 0) continue;    // it has never been active
                int expected = next;
                bool isFirst = true;
                // Sharing needs the same name and the same nearest canvas. The first such member
                // fixes the order and advances the count; later ones reuse it without advancing.
                if (member->isShared) {
                    const auto [known, isNew] =
                        shared.try_emplace({member->owner.name, member->owner.GetComponentInParents<Canvas>(true)}, next);
                    expected = known->second;
                    isFirst = isNew;
                }
                ASSERT_EQ(member->order, expected) << "step " << step;
                // At 158 with two steps the count would go to 161, so it stops at 159, and the
                // members after it get 159 too.
                if (isFirst) next = std::min(next + member->steps + 1, most);
            }
        }
    }
}

TEST_F(OrderGroupTest, AFrameWithoutChangesHandsOutNoOrdersAndAllocatesNothing) {
    for (int i = 0; i < 30; ++i) AddMember(screen->owner, "Model", 1);
    groups.Update();
    EXPECT_EQ(Member::calls, 30);
    const int before = CountAllocations();
    groups.Update();
    EXPECT_EQ(CountAllocations(), before);
    EXPECT_EQ(Member::calls, 30);
}

TEST_F(OrderGroupTest, AScreenMayBeDestroyedBetweenChanges) {
    Member& here = AddMember(screen->owner, "Model", 0);
    Canvas& other = AddScreen("Other", 300);
    Member& there = AddMember(other.owner, "Model", 0);
    SceneObject& bare = SceneObject::Create("Bare");
    // `AddMember` has already made the member try to join. The second call is there to see the
    // returned canvas.
    EXPECT_EQ(groups.AddToGroup(AddMember(bare, "Model", 0)), nullptr) << "it is on no screen";
    here.owner.SetParent(&bare);    // it leaves the screen
    AddMember(screen->owner, "Model", 0);
    DestroyNow(&screen->owner);
    // Removing from a null group must not take the member out of the group it is really in, which
    // the 301 below proves.
    groups.RemoveFromGroup(nullptr, there);
    groups.SetGroupCanvasDirty(nullptr);
    groups.Update();
    groups.Update();
    EXPECT_EQ(there.order, 301);
}

TEST_F(OrderGroupTest, NamesAreCachedAndWrittenToTheirObjects) {
    ObjectNameMgr& names = ObjectNameMgr::Instance();
    SceneObject& object = SceneObject::Create("Lamp");
    EXPECT_EQ(names.GetObjectName(object), "Lamp");
    // A direct write bypasses the cache, so the old name is still returned, also through the
    // transform.
    object.name = "Changed past it";
    EXPECT_EQ(names.GetObjectName(object.GetTransform()), "Lamp");
    names.SetObjectName(object, "Lantern");
    EXPECT_EQ(names.GetObjectName(object), "Lantern");
    EXPECT_EQ(object.name, "Lantern");

    object.name = "Read anew";
    SceneObject& crowd = SceneObject::Create("Crowd");
    // So many further names push the lamp out of the cache, and the next read takes the name from
    // the object itself.
    for (int i = 0; i < 8192; ++i) names.GetObjectName(SceneObject::Create("Somebody", &crowd));
    EXPECT_EQ(names.GetObjectName(object), "Read anew") << "there was no room for so many";
}

TEST_F(OrderGroupTest, ScriptsReadAndWriteCachedNamesAndOrders) {
    lua::ScriptReader reader;
    lua::State state{reader};
    LuaBinder::Bind(state);
    Member& member = AddMember(screen->owner, "Lamp", 0);
    // `lamp` is a global of the Lua state, so the later chunks can use it.
    EXPECT_EQ(Evaluate(state, "lamp = Engine.SceneObject.FindByPath('Screen/Lamp') return lamp.name .. lamp.transform.name"),
              "LampLamp");
    member.owner.name = "Changed past it";
    EXPECT_EQ(Evaluate(state, "return lamp.name"), "Lamp");
    EXPECT_EQ(Evaluate(state, "lamp.name = 'Lantern' return lamp.name"), "Lantern");
    EXPECT_EQ(member.owner.name, "Lantern");

    // Gives the member 101 first, so the 100 at the end must come from the script.
    groups.Update();
    const char* const script =
        "OverrideOrderGroupMgr.Instance:SetGroupCanvasOrderInterval(1) "
        "local canvas = Engine.SceneObject.FindByPath('Screen'):GetComponent('Canvas') "
        "Zolten.Singleton_OverrideOrderGroupMgr.Instance:SetGroupCanvasDirty(canvas) "
        "OverrideOrderGroupMgr.Instance:Update()";
    EXPECT_EQ(Evaluate(state, script), "nil");
    // With an interval of 1 the cap is 100 + 1 - 1, the screen's own order.
    EXPECT_EQ(member.order, 100);
}

}    // namespace
}    // namespace client
