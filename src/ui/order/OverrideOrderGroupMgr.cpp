/*
 * Numbers the members of each screen in tree order, within a band above the screen's own sorting
 * order. Adding, removing or an explicit request only marks a group as dirty. Once a frame,
 * `Update` first looks for canvases whose order has changed, then renumbers the dirty groups, so
 * several changes in a frame cost one pass. The containers used for sorting and sharing are fields
 * that are refilled for each group, so two groups can't be renumbered at the same time.
 */
#include "ui/order/OverrideOrderGroupMgr.h"

#include <limits>

#include "core/util/DescribeSingleton.h"
#include "engine/base/ListPool.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/controls/Dropdown.h"
#include "ui/order/ObjectNameMgr.h"

namespace client {
namespace {

/// Scripts may set any order, so this avoids an overflow. It leaves one value free at each end, so that members can still add
/// 1.
int AddUpTo(int order, std::int64_t more) {
    using Limits = std::numeric_limits<int>;
    // The sum is made in 64 bits before it is limited: an order 10 below the largest int plus 59
    // ends 1 below the largest.
    return static_cast<int>(std::clamp<std::int64_t>(order + more, Limits::min() + 1, Limits::max() - 1));
}

/// Nearly all objects of a screen have no member. A bit that depends on their address tells so without reading the object.
std::size_t BitOf(const SceneObject& object) { return reinterpret_cast<std::uintptr_t>(&object) / 64 % 4096; }

}    // namespace

void OverrideOrderGroupMgr::Describe() {
    DescribeSingleton<OverrideOrderGroupMgr>("Zolten.Singleton_OverrideOrderGroupMgr");
    Description<OverrideOrderGroupMgr>("OverrideOrderGroupMgr")
        .Base<Singleton<OverrideOrderGroupMgr>>()
        .Property("GroupCanvasOrderInterval", &OverrideOrderGroupMgr::GetGroupCanvasOrderInterval)
        .Method("OnGameStop", &OverrideOrderGroupMgr::OnGameStop)
        .Method("SetUIBloomOrder", &OverrideOrderGroupMgr::SetUIBloomOrder)
        .Method("SetGroupCanvasOrderInterval", &OverrideOrderGroupMgr::SetGroupCanvasOrderInterval)
        .Method("SetGroupCanvasDirty", &OverrideOrderGroupMgr::SetGroupCanvasDirty)
        .Method("Update", &OverrideOrderGroupMgr::Update);
}

void OverrideOrderGroupMgr::OnGameStartup() {
    // Starting twice without a stop in between must not leave two listeners, or the orders would
    // be updated twice a frame.
    if (updateHandler) Scheduler::RemoveFrameListener(*updateHandler);
    updateHandler = Scheduler::AddFrameListener([this] { Update(); });
}

void OverrideOrderGroupMgr::OnGameStop() {
    // Members may still hold their canvas after this. Their later calls find no group and do
    // nothing.
    overrideOrderDic.clear();
    uiEffectDic.clear();
    if (updateHandler) Scheduler::RemoveFrameListener(*std::exchange(updateHandler, std::nullopt));
}

void OverrideOrderGroupMgr::Update() {
    ObserveGroupCanvasOrderChange();
    RefreshAllOrder();
}

// The result points into the vector, so it is valid only until a group is added or erased.
OverrideOrderGroupMgr::OverrideOrderGroupItem* OverrideOrderGroupMgr::FindGroup(const Canvas* canvas) {
    if (!canvas) return nullptr;
    const auto group = std::find_if(overrideOrderDic.begin(), overrideOrderDic.end(),
                                    [&](const OverrideOrderGroupItem& item) { return item.groupCanvas.Get() == canvas; });
    return group == overrideOrderDic.end() ? nullptr : &*group;
}

Canvas* OverrideOrderGroupMgr::AddToGroup(IOverrideOrder& overrideOrder) {
    SceneObject* target = overrideOrder.GetTarget();
    const CanvasScaler* scaler = target ? target->GetComponentInParents<CanvasScaler>(true) : nullptr;
    Canvas* canvas = scaler ? scaler->owner.GetComponent<Canvas>() : nullptr;
    // The component provides the id for the key and a `Ref` that notices its destruction, neither
    // of which the interface offers.
    auto* component = dynamic_cast<Component*>(&overrideOrder);
    if (!canvas || !component) return nullptr;
    OverrideOrderGroupItem* group = FindGroup(canvas);
    if (!group) {
        group = &overrideOrderDic.emplace_back();
        group->groupCanvas = canvas;
        group->groupOverrideOrder = canvas->GetSortingOrder();
    }
    // Adding a member again replaces its entry. It isn't taken out of another screen's group, so a
    // member that has moved must also be removed from the old one.
    group->orderSet.insert_or_assign(component->GetId(), Member{component, &overrideOrder});
    group->isDirtry = true;
    return canvas;
}

void OverrideOrderGroupMgr::RemoveFromGroup(Canvas* groupCanvas, IOverrideOrder& overrideOrder) {
    OverrideOrderGroupItem* group = FindGroup(groupCanvas);
    const auto* component = dynamic_cast<Component*>(&overrideOrder);
    if (!group || !component) return;
    group->orderSet.erase(component->GetId());
    group->isDirtry = true;
    // Empty groups are dropped, so `GetGroupCount` counts only screens with members. `group` is
    // invalid from here on.
    if (group->orderSet.empty()) overrideOrderDic.erase(overrideOrderDic.begin() + (group - overrideOrderDic.data()));
}

void OverrideOrderGroupMgr::SetGroupCanvasDirty(Canvas* groupCanvas) {
    if (OverrideOrderGroupItem* group = FindGroup(groupCanvas)) group->isDirtry = true;
}

void OverrideOrderGroupMgr::SetGroupCanvasOrderInterval(int interval) {
    if (interval > 0) groupCanvasOrderInterval = interval;
}

int OverrideOrderGroupMgr::FindTopOrder(const Canvas& groupCanvas) const {
    // A canvas at order 100 with the interval 60 has the top order 159. Its members get 101 to
    // 159, and 160 is left to the next screen.
    return AddUpTo(groupCanvas.GetSortingOrder(), std::int64_t{groupCanvasOrderInterval} - 1);
}

void OverrideOrderGroupMgr::SetUIBloomOrder(int lowerBound, int upperBound) {
    const auto lowest = static_cast<std::int16_t>(lowerBound), highest = static_cast<std::int16_t>(upperBound);
    for (OverrideOrderGroupItem& group : overrideOrderDic) {
        if (!group.groupCanvas) continue;
        const std::int64_t order = group.groupCanvas->GetSortingOrder();
        // The whole band must fit: at order 100 with the interval 60, the bounds have to include
        // 101 and 159. Only the first match, in order of creation, is marked.
        if (order + 1 < lowest || order + groupCanvasOrderInterval - 1 > highest) continue;
        group.isDirtry = true;
        return;
    }
}

void OverrideOrderGroupMgr::ObserveGroupCanvasOrderChange() {
    for (OverrideOrderGroupItem& group : overrideOrderDic) {
        if (!group.groupCanvas) continue;
        const int order = group.groupCanvas->GetSortingOrder();
        // Stores the new order and compares the previous one in a single step, so a change marks
        // the group once.
        if (std::exchange(group.groupOverrideOrder, order) != order) group.isDirtry = true;
    }
}

void OverrideOrderGroupMgr::RefreshAllOrder() {
    // By index: setting orders may activate objects, and these may add groups.
    for (std::size_t i = 0; i < overrideOrderDic.size(); ++i) {
        OverrideOrderGroupItem& group = overrideOrderDic[i];
        if (!group.groupCanvas) {
            overrideOrderDic.erase(overrideOrderDic.begin() + static_cast<std::ptrdiff_t>(i));
            // Groups that weren't reached keep their dirty mark, so nothing is lost by waiting.
            return;    // the others can wait for a frame
        }
        // The mark is cleared before the work, so a change made during it marks the group again
        // instead of being overwritten.
        if (!std::exchange(group.isDirtry, false)) continue;
        auto members = ListPool<Member>::Get();
        // `group` may dangle after this call if groups were added, so the loop must not use it
        // again.
        RefreshOrder(group, members);
    }
}

void OverrideOrderGroupMgr::RefreshOrder(const OverrideOrderGroupItem& group, MemberList& members) {
    // Shared orders apply within one pass over one group; those left from another screen would lie
    // in the wrong band.
    uiEffectDic.clear();
    SortOrderSet(group, members);
    const Ref<Canvas> canvas = group.groupCanvas;    // use this instead of `group`: the calls below may change the list of groups
    canvas->SetOverrideSorting(true);
    // The call above may have led to the canvas being destroyed.
    if (!canvas) return;
    const int interval = groupCanvasOrderInterval, maxOrder = FindTopOrder(*canvas);
    int order = AddUpTo(canvas->GetSortingOrder(), 1);
    for (const Member& member : members) {
        // An earlier member's `SetOverrideOrder` may have destroyed this one, so `component` is
        // checked before the raw `order` pointer is used.
        SceneObject* target = member.component ? member.order->GetTarget() : nullptr;
        if (!target) continue;
        int first = order, count = 0;
        bool isShared = false;
        if (member.order->IsSharingOrders())
            if (const Canvas* nearest = target->GetComponentInParents<Canvas>(true)) {
                // The first member with this name and canvas records the current order. Later ones
                // find that entry and start from the same number.
                const auto [known, isNew] =
                    uiEffectDic.try_emplace({ObjectNameMgr::Instance().GetObjectName(*target), nearest->GetId()}, order);
                isShared = !isNew;
                first = known->second;
            }
        member.order->SetOverrideOrder(first, interval, maxOrder, count);
        // A member that starts at 101 and reports a count of 2 has used 101 to 103, so the next
        // one starts at 104. Sharers use numbers that were already counted and don't advance it.
        // When the band is full, all further members start at `maxOrder`.
        if (!isShared) order = static_cast<int>(std::min<std::int64_t>(std::int64_t{order} + count + 1, maxOrder));
    }
    Dropdown::LiftOpenLists();
}

// Indexes the living members by their target object, then walks the canvas's tree to list them in
// drawing order. A member whose target has left this tree isn't found and gets no order here.
void OverrideOrderGroupMgr::SortOrderSet(const OverrideOrderGroupItem& group, MemberList& sorted) {
    filterDic.clear();
    filterBits.reset();
    for (const auto& [id, member] : group.orderSet) {
        const SceneObject* target = member.component ? member.order->GetTarget() : nullptr;
        if (!target) continue;
        filterBits.set(BitOf(*target));
        // If an object has two members, the older one is used.
        Member& taken = filterDic.try_emplace(target->GetId(), member).first->second;
        if (id < taken.component->GetId()) taken = member;
    }
    for (const SceneObject* child : group.groupCanvas->owner.GetChildren()) RecursionTransform(*child, sorted);
    filterDic.clear();
}

void OverrideOrderGroupMgr::RecursionTransform(const SceneObject& object, MemberList& sorted) {
    // Each target is found at most once, so equal sizes mean that the rest of the tree can be
    // skipped.
    if (sorted.size() == filterDic.size()) return;    // all found
    // A clear bit proves that the object has no member. A set bit may come from another object
    // with the same value, so the map decides.
    if (filterBits[BitOf(object)])
        if (const auto member = filterDic.find(object.GetId()); member != filterDic.end()) sorted.push_back(member->second);
    // Children follow their parent and precede its next sibling, so they get higher orders than
    // the parent.
    for (const SceneObject* child : object.GetChildren()) RecursionTransform(*child, sorted);
}

}    // namespace client
