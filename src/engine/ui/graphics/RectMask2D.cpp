/*
 * Clips graphics to rectangles. Clippables register with a mask, and UpdateAll lets each running
 * mask intersect its rectangle with those of the masks above it and pass the result on, in the
 * space of the topmost canvas. If the rectangle or the place of that canvas has changed, all
 * registered listeners hear of it, otherwise only the newcomers. Switching a mask on or off makes
 * the clippables below look for their mask again.
 */
#include "engine/ui/graphics/RectMask2D.h"

#include <algorithm>

#include "engine/base/ListPool.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/Canvas.h"

namespace engine {
namespace {

std::vector<RectMask2D*> runningMasks;

// Without an overlap the size becomes zero, never negative: spans 0 to 10 and 20 to 30 give x = 20
// and width max(10 - 20, 0) = 0.
Rectangle Common(const Rectangle& a, const Rectangle& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(std::min(a.Right(), b.Right()) - x, 0.0f), std::max(std::min(a.Top(), b.Top()) - y, 0.0f)};
}

}    // namespace

void RectMask2D::Describe() { Description<RectMask2D>("RectMask2D").Base<UIBehaviour>().OnePerObject().Needs<RectTransform>(); }

RectMask2D* RectMask2D::Find(const SceneObject& object) {
    // A canvas with a sorting order of its own keeps away the masks above it, unless it is clipped from above. Above such a canvas,
    // all masks count.
    bool isReached = true, isClippedFromAbove = false;
    for (const SceneObject* current = &object; current; current = current->GetParent()) {
        const auto* rect = As<RectTransform>(&current->GetTransform());
        if (!rect) continue;
        // The mask of the object itself is passed over, so Update can climb from mask to mask.
        // This test comes before the one for the canvas: a mask on the same object as a canvas
        // with its own order still clips what is below.
        if (rect->mask && current != &object && isReached) return rect->mask;
        if (isClippedFromAbove || !rect->canvas || !rect->canvas->IsOverridingSorting()) continue;
        isReached = isClippedFromAbove = rect->canvas->IsClippedFromAbove();
    }
    return nullptr;
}

void RectMask2D::Register(Clippable& clippable) {
    clippables.push_back(&clippable);
    // Newcomers get the rectangle at the next update, even if nothing has moved since the last
    // report.
    newcomers.push_back(&clippable);
}

void RectMask2D::Unregister(Clippable& clippable) {
    // Both lists hold plain pointers, so a clippable has to leave both before it is destroyed.
    std::erase(clippables, &clippable);
    std::erase(newcomers, &clippable);
}

void RectMask2D::UpdateAll() {
    const auto masks = ListPool<RectMask2D*>::CopyOf(runningMasks);    // listeners may switch some off
    for (RectMask2D* mask : masks)
        if (std::find(runningMasks.begin(), runningMasks.end(), mask) != runningMasks.end()) mask->Update();
}

void RectMask2D::Update() {
    if (clippables.empty()) return;
    const Canvas* canvas = Canvas::Find(owner);
    const std::optional<Matrix4> toRoot = canvas ? WorldToPlane(canvas->GetRootCanvas().GetTransform()) : std::nullopt;
    // The newcomers stay queued here and are told by a later update that gets through.
    if (!toRoot) return;
    Rectangle rect = RectBounds(*GetRectTransform(), *toRoot);
    for (const RectMask2D* outer = Find(owner); outer; outer = Find(outer->owner))
        rect = Common(rect, RectBounds(*outer->GetRectTransform(), *toRoot));

    // Some listeners depend on the place on the screen, so that is compared, too.
    const Canvas& root = canvas->GetRootCanvas();
    const Matrix4& place = root.GetTransform().GetLocalToWorld();
    const Vector2 pixels = root.GetPixelSize();
    // The exchange runs first and sets the flag whatever the comparisons give. After enabling it
    // returns false, so the first report goes to everyone.
    const bool isAsBefore = std::exchange(wasValid, true) && rect == lastRect && place == lastPlace && pixels == lastPixels;
    lastRect = rect;
    lastPlace = place;
    lastPixels = pixels;
    // Listeners may change the list.
    const auto listeners = ListPool<Clippable*>::CopyOf(isAsBefore ? newcomers : clippables);
    // Cleared before the calls, so that whoever registers during them is kept for the next update.
    newcomers.clear();
    // The copied pointer is only compared until it is found in the live list, because an earlier
    // listener may have unregistered it.
    for (Clippable* listener : listeners)
        if (std::find(clippables.begin(), clippables.end(), listener) != clippables.end()) listener->SetClipRect(rect, true);
}

bool RectMask2D::AcceptsRay(Vector2 screenPoint, Camera* camera) {
    // A mask that is switched off lets each ray pass.
    return !IsActiveAndEnabled() || RectangleContainsScreenPoint(*GetRectTransform(), screenPoint, camera);
}

void RectMask2D::OnEnabled() {
    GetRectTransform()->mask = this;
    runningMasks.push_back(this);
    wasValid = false;
    TellBelow();
}

void RectMask2D::OnDisabled() {
    // The pointer has to go before TellBelow, or Find would still return this mask to those that
    // search again.
    GetRectTransform()->mask = nullptr;
    std::erase(runningMasks, this);
    TellBelow();
    clippables.clear();
    newcomers.clear();
}

void RectMask2D::TellBelow() {
    for (Clippable* clippable : owner.GetComponentsInChildren<Clippable>()) clippable->RecalculateClipping();
}

}    // namespace engine
