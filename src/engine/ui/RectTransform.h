#pragma once

#include <array>

#include "engine/object/Transform.h"

namespace engine {

class Canvas;
class RectMask2D;

enum class RectAxis { Horizontal, Vertical };
enum class RectEdge { Left, Right, Top, Bottom };

/// The place of a UI element: a rectangle that is anchored to the rectangle of its parent.
///
/// The anchors are two points of the parent's rectangle, from (0, 0) at the bottom left to (1, 1). If they are the same point,
/// the element keeps its size. Otherwise it stretches with the parent, and `sizeDelta` is added to the distance between the
/// anchors. `anchoredPosition` is the offset from the anchors to the pivot, the element's own origin.
///     panel->SetAnchors({0, 0}, {1, 1});     // covers the parent ...
///     panel->SetOffsets({10, 10}, {-10, -10});    // ... but for a border of 10
/// Adding it to an object replaces the plain `Transform`.
class RectTransform final : public Transform {
public:
    static void Describe();

    Vector2 GetAnchorMin() const { return anchorMin; }
    Vector2 GetAnchorMax() const { return anchorMax; }
    Vector2 GetPivot() const { return pivot; }
    Vector2 GetAnchoredPosition() const { return anchoredPosition; }
    Vector2 GetSizeDelta() const { return sizeDelta; }
    void SetAnchorMin(Vector2 value) { Change(anchorMin, value); }
    void SetAnchorMax(Vector2 value) { Change(anchorMax, value); }
    void SetPivot(Vector2 value) { Change(pivot, value); }
    void SetAnchoredPosition(Vector2 value) { Change(anchoredPosition, value); }
    void SetSizeDelta(Vector2 value) { Change(sizeDelta, value); }
    void SetAnchors(Vector2 min, Vector2 max);

    /// The corners, relative to their anchors. Setting one leaves the other where it is.
    Vector2 GetOffsetMin() const { return anchoredPosition - sizeDelta * pivot; }
    Vector2 GetOffsetMax() const { return anchoredPosition + sizeDelta * (Vector2(1) - pivot); }
    void SetOffsets(Vector2 min, Vector2 max);
    void SetOffsetMin(Vector2 value) { SetOffsets(value, GetOffsetMax()); }
    void SetOffsetMax(Vector2 value) { SetOffsets(GetOffsetMin(), value); }

    /// In its own space, so the pivot lies at (0, 0).
    const Rectangle& GetRect() const { return rect; }
    Vector2 GetSize() const { return rect.Size(); }
    /// In the space of the parent.
    Rectangle GetRectInParent() const;
    /// Bottom left, top left, top right, bottom right.
    std::array<Vector3, 4> GetWorldCorners() const;
    std::array<Vector3, 4> GetLocalCorners() const;

    /// Changes the size along an axis and keeps the anchors.
    void SetSizeWithCurrentAnchors(RectAxis axis, float size);
    /// Anchors it to an edge of the parent, at a distance of `inset` from it and with the given size.
    void SetInsetAndSizeFromParentEdge(RectEdge edge, float inset, float size);
    /// Anchors it to the top left of the parent, along both axes in one step.
    void SetPlace(Vector2 fromTopLeft, Vector2 size);

    RectTransform* GetParentRect() const;

    void OnLoaded() override;
    void OnChildrenChanged() override;

private:
    friend class Canvas;
    friend class RectMask2D;
    void Settle(bool keepsPlace) override;
    void Change(Vector2& field, Vector2 value);
    void Place(bool keepsPlace, std::vector<Ref<RectTransform>>& changed);
    void TellChanged(const std::vector<Ref<RectTransform>>& changed);

    Vector2 anchorMin{0.5f}, anchorMax{0.5f}, pivot{0.5f};
    Vector2 anchoredPosition{0.0f}, sizeDelta{100.0f};
    Rectangle rect{-50, -50, 100, 100};

    // The enabled ones on the same object. Cached, because everything below searches for them.
    Canvas* canvas = nullptr;
    RectMask2D* mask = nullptr;
};

}    // namespace engine
