/*
 * Collects rectangles whose layout is out of date and rebuilds them from the topmost group down. A
 * rebuild handles the horizontal axis completely before the vertical one, so heights can depend on
 * final widths. For each axis, `CalculateInput` goes from the children up to gather requests, then
 * `Apply` goes from the root down to set sizes and places. `markedRoots` carries the work from
 * marking to `RebuildMarked`, and `rebuiltRoot` lets a running rebuild ignore the size changes
 * that it causes itself.
 */
#include "engine/ui/layout/Layout.h"

#include <algorithm>

#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

// A root appears at most once, since marking searches the list first. Entries are tested for null
// before they are used.
std::vector<Ref<RectTransform>> markedRoots;
const RectTransform* rebuiltRoot = nullptr;    // while a layout is rebuilt

template <class T, class Call>
void ForEachRunning(const RectTransform& rect, Call call) {
    const std::vector<Component*>& components = rect.owner.GetComponents();
    // The index and the repeated `size()` keep the loop valid if a call adds a component to this
    // vector, where iterators could dangle.
    for (std::size_t i = 0; i < components.size(); ++i)
        if (components[i]->IsActiveAndEnabled())
            if (T* found = As<T>(components[i])) call(*found);
}

// With `isGroup`, controllers that fit their own rectangle don't count, as they don't arrange
// children.
bool HasController(const RectTransform& rect, bool isGroup) {
    bool has = false;
    ForEachRunning<LayoutController>(rect, [&](LayoutController& each) { has |= !isGroup || !each.IsFittingItself(); });
    return has;
}

bool IsInGroup(const RectTransform& rect) {
    const RectTransform* parent = rect.GetParentRect();
    return parent && HasController(*parent, true);
}

/// The topmost group that arranges the rectangle, or the rectangle itself.
RectTransform& FindRoot(RectTransform& rect) {
    // The climb ends at the first parent without a running group. A group below a plain object is
    // therefore a root of its own, even if there are more groups further up.
    RectTransform* root = &rect;
    while (IsInGroup(*root)) root = root->GetParentRect();
    return *root;
}

template <class Call>
void ForEachChild(const RectTransform& rect, Call call) {
    // This is a copy, so the loop stays valid if a call changes the list of children.
    const std::vector<SceneObject*> children = rect.owner.GetChildren();
    for (SceneObject* child : children)
        if (auto* childRect = As<RectTransform>(&child->GetTransform()); childRect && child->IsActive()) call(*childRect);
}

/// Runs those that fit the rectangle itself, or all others.
void ApplyControllers(RectTransform& rect, RectAxis axis, bool isFitting) {
    ForEachRunning<LayoutController>(rect, [&](LayoutController& controller) {
        if (controller.IsFittingItself() == isFitting) controller.ApplyLayout(axis);
    });
}

void CalculateInput(RectTransform& rect, RectAxis axis) {
    const bool hasController = HasController(rect, false);
    if (!rect.owner.GetChildren().empty()) {
        // If an object has neither a source nor a controller, the sizes below it don't matter.
        bool isAsked = hasController;
        ForEachRunning<LayoutSource>(rect, [&](LayoutSource&) { isAsked = true; });
        if (!isAsked) return;
        ForEachChild(rect, [&](RectTransform& child) { CalculateInput(child, axis); });
    }
    // The sources run after the recursion, because a group adds up what its children have just
    // calculated.
    ForEachRunning<LayoutSource>(rect, [&](LayoutSource& source) { source.CalculateLayoutInput(axis); });
    // Groups that don't control the sizes of their children place them by their current ones, so these are set first.
    if (hasController) ApplyControllers(rect, axis, true);
}

// Stops at a rectangle without a running controller; groups below it are roots themselves and get
// their own rebuild.
void Apply(RectTransform& rect, RectAxis axis) {
    if (!HasController(rect, false)) return;
    // Fitters go first, so that groups on the same object divide its final size.
    for (const bool isFitting : {true, false}) ApplyControllers(rect, axis, isFitting);
    ForEachChild(rect, [&](RectTransform& child) { Apply(child, axis); });
}

int DepthOf(const RectTransform& rect) {
    int depth = 0;
    for (const SceneObject* object = &rect.owner; object; object = object->GetParent()) ++depth;
    return depth;
}

// Finds one part of the request, whatever the order of the components. If a text with priority 0
// wants 120 and an element with priority 1 wants 40, the result is 40.
float FindSize(const RectTransform& rect, RectAxis axis, float LayoutSizes::*part) {
    float size = 0;
    int priority = std::numeric_limits<int>::min();
    ForEachRunning<LayoutSource>(rect, [&](LayoutSource& source) {
        const int own = source.GetLayoutPriority();
        if (own < priority) return;
        const float wanted = source.GetLayoutSizes(axis).*part;
        // Returning before `priority` is raised lets a source with lower priority still count: if
        // the element above has -1, the result is 120. If no source specifies a size, it is 0.
        if (wanted < 0) return;
        size = own > priority ? wanted : std::max(size, wanted);
        priority = own;
    });
    return size;
}

}    // namespace

void LayoutRebuilder::Describe() {
    Description<LayoutRebuilder>("LayoutRebuilder")
        .StaticOnly()
        .Static("MarkLayoutForRebuild", [](RectTransform& rect) { MarkLayoutForRebuild(rect); })
        .Static("ForceRebuildLayoutImmediate", &ForceRebuildLayoutImmediate);
}

void LayoutRebuilder::MarkLayoutForRebuild(RectTransform& rect) {
    RectTransform* root = &FindRoot(rect);
    // Without a group above it or a controller of its own, nothing would arrange this rectangle.
    if (root == &rect && !HasController(rect, false)) return;
    if (std::find(markedRoots.begin(), markedRoots.end(), root) == markedRoots.end()) markedRoots.emplace_back(root);
}

void LayoutRebuilder::MarkLayoutForRebuild(const SceneObject& object) {
    if (auto* rect = As<RectTransform>(&object.GetTransform())) MarkLayoutForRebuild(*rect);
}

void LayoutRebuilder::MarkResized(RectTransform& rect) {
    // Outside a rebuild `rebuiltRoot` is null and never equal to a root, so the rectangle is
    // marked. Within one, marking the same root again would repeat the rebuild for a change that
    // it made itself.
    if (&FindRoot(rect) != rebuiltRoot) MarkLayoutForRebuild(rect);
}

void LayoutRebuilder::ForceRebuildLayoutImmediate(RectTransform& root) {
    // The mark is removed before the work, so one that is set during the rebuild survives and
    // leads to another round.
    std::erase(markedRoots, &root);
    // Rebuilds can be nested, so the outer root is kept and restored at the end.
    const RectTransform* const outer = std::exchange(rebuiltRoot, &root);
    Guarded("Layout", [&] {
        for (const RectAxis axis : {RectAxis::Horizontal, RectAxis::Vertical}) {
            CalculateInput(root, axis);
            Apply(root, axis);
        }
    });
    rebuiltRoot = outer;
}

bool LayoutRebuilder::IsRebuilding() { return rebuiltRoot; }

void LayoutRebuilder::RebuildMarked() {
    // The limit keeps two components that never agree from hanging the frame.
    for (int round = 0; round < 10 && !markedRoots.empty(); ++round) {
        // Taking the whole list leaves an empty one for marks that are set during this round; they
        // are handled in the next. What is left after the last round waits for the next call.
        std::vector<Ref<RectTransform>> roots = std::exchange(markedRoots, {});
        std::vector<std::pair<int, Ref<RectTransform>>> sorted;
        // Some may have moved into a group since, which is marked itself.
        for (Ref<RectTransform>& root : roots)
            if (root && root->owner.IsActive() && !IsInGroup(*root)) sorted.emplace_back(DepthOf(*root), std::move(root));
        // Outer roots come first, because their layout may resize those further down. Equal depths
        // keep the order in which they were marked.
        std::stable_sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
        for (const auto& [depth, root] : sorted)
            if (root) ForceRebuildLayoutImmediate(*root);
    }
}

float GetMinSize(const RectTransform& rect, RectAxis axis) { return FindSize(rect, axis, &LayoutSizes::min); }
float GetPreferredSize(const RectTransform& rect, RectAxis axis) {
    // A source may specify just a minimum: with minimum 50 and no preferred size this gives 50,
    // not 0.
    return std::max(GetMinSize(rect, axis), FindSize(rect, axis, &LayoutSizes::preferred));
}
float GetFlexibleSize(const RectTransform& rect, RectAxis axis) { return FindSize(rect, axis, &LayoutSizes::flexible); }

}    // namespace engine
