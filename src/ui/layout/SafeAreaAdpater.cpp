/*
 * Moves elements inside the part of the screen that the device reports as usable. In each frame
 * `OnFrame` refreshes the shared answer, converts it to reference units, and moves its own element
 * if the offsets differ. The callback runs after the move, so it sees the new layout. As the data
 * is shared, an element created later can take its place at once.
 */
#include "ui/layout/SafeAreaAdpater.h"

#include <cmath>

#include "core/host/WebGLDevice.h"
#include "engine/base/Clock.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/canvas/CanvasScaler.h"

namespace client {
namespace {

/// Shared by all instances, and kept over a restart.
struct SafeArea {
    Vector2 referenceResolution{0.0f};    // what screens are designed for
    Rectangle referenceSafeArea;          // in units of `referenceResolution`
    // 0 means that the device was not asked yet.
    float lastCheckSafeAreaTime = 0;
    // As the device reports them, with y from the bottom.
    Rectangle safe_area;
    int resolution_width = 0, resolution_height = 0;
    bool hasSafeArea = false;
    Callback<void()> hasSafeAeraCallBack;

    // Offsets of the element's corners from those of the screen.
    Vector2 GetOffsetMin() const { return referenceSafeArea.Position(); }
    // Negative where the area ends before the screen does. With a reference of 1000 by 500 and an
    // area from x = 50 that is 900 wide and 500 high, this is (-50, 0), and the minimum is (50,
    // 0).
    Vector2 GetOffsetMax() const { return referenceSafeArea.Position() + referenceSafeArea.Size() - referenceResolution; }
} shared;

}    // namespace

void SafeAreaAdpater::Describe() {
    Description<SafeAreaAdpater>("SafeAreaAdpater")
        .Base<UIBehaviour>()
        .Needs<RectTransform>()
        .Static("Bind", &Bind)
        .Static("SetSafeAreaChangeCallBack", &SetSafeAreaChangeCallBack);
}

SafeAreaAdpater* SafeAreaAdpater::Bind(SceneObject& go) { return go.GetOrAddComponent<SafeAreaAdpater>(); }

// Holds a single callback; a new one replaces the last.
void SafeAreaAdpater::SetSafeAreaChangeCallBack(const Callback<void()>& action) {
    shared.hasSafeAeraCallBack = action;
    if (shared.hasSafeArea) action();
}

void SafeAreaAdpater::OnCreated() {
    RectTransform& ownRect = *GetRectTransform();
    // The offsets are measured from the corners of the parent, so the anchors have to span all of
    // it.
    if (ownRect.GetAnchorMin() != Vector2(0.0f) || ownRect.GetAnchorMax() != Vector2(1.0f)) {
        ownRect.SetAnchors({0, 0}, {1, 1});
        ownRect.SetOffsets({0, 0}, {0, 0});
    }
    const auto* scaler = owner.GetComponentInParents<CanvasScaler>(true);
    // The first scaler found sets the reference for all instances; later ones don't change it.
    if (scaler && shared.referenceResolution == Vector2(0.0f)) shared.referenceResolution = scaler->referenceResolution;
    AdjustLayout();
}

// Each instance that moves calls the callback, so one change may call it several times.
void SafeAreaAdpater::OnFrame() {
    TryGetSafeAreaInfo();
    if (!CheckSafeAreaChange()) return;
    AdjustLayout();
    shared.hasSafeArea = true;
    shared.hasSafeAeraCallBack();
}

void SafeAreaAdpater::TryGetSafeAreaInfo() {
    const float now = Clock::GameTime();
    // The time is shared, so the limit of one second holds for all instances together.
    if (shared.lastCheckSafeAreaTime != 0 && now - shared.lastCheckSafeAreaTime < 1) return;
    shared.lastCheckSafeAreaTime = now;
    std::tie(shared.safe_area, shared.resolution_width, shared.resolution_height) = WebGLDevice::GetScreenSafeArea();
    // A side that the device reports as 0 is taken from the screen.
    if (shared.resolution_width == 0) shared.resolution_width = Screen::GetWidth();
    if (shared.resolution_height == 0) shared.resolution_height = Screen::GetHeight();
}

bool SafeAreaAdpater::CheckSafeAreaChange() {
    const RectTransform& ownRect = *GetRectTransform();
    const Rectangle& area = shared.safe_area;
    const Vector2 screen(Screen::GetWidth(), Screen::GetHeight());
    // An element whose left offset is already negative is left alone.
    if (ownRect.GetOffsetMin().x < 0 || shared.resolution_width <= 0 || shared.resolution_height <= 0) return false;
    if (area.Size() == screen) return false;
    // From device pixels to reference units. With 2000 pixels for 1000 units the scale is 0.5, and
    // an x of 101 becomes 50 after rounding down.
    const Vector2 scale = shared.referenceResolution / Vector2(shared.resolution_width, shared.resolution_height);
    const Rectangle reference{std::floor(scale.x * area.x), std::floor(scale.y * area.y), std::floor(scale.x * area.width),
                              std::floor(scale.y * area.height)};
    // Some hosts don't know the safe area and return an empty one. Without a canvas above the first element, the reference
    // resolution is missing, too.
    if (reference.width <= 0 || reference.height <= 0) return false;
    // Has to be stored before the comparison, because `GetOffsetMin` and `GetOffsetMax` read it;
    // `AdjustLayout` uses it next.
    shared.referenceSafeArea = reference;
    return !IsSame(ownRect.GetOffsetMin(), shared.GetOffsetMin()) || !IsSame(ownRect.GetOffsetMax(), shared.GetOffsetMax());
}

void SafeAreaAdpater::AdjustLayout() {
    // Without a known area, the offsets would pull the upper right corner back by the whole
    // reference resolution.
    if (shared.referenceSafeArea.width != 0 && shared.referenceSafeArea.height != 0)
        GetRectTransform()->SetOffsets(shared.GetOffsetMin(), shared.GetOffsetMax());
}

}    // namespace client
