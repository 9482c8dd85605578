#pragma once

#include "engine/base/Callback.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/events/EventHandlers.h"

namespace engine {

enum class ScrollMovement { Unrestricted, Elastic, Clamped };

/// Lets a finger move `content`, which is larger than the view. Put a `RectMask2D` on the viewport.
class ScrollView : public UIBehaviour,
                   public InitializePotentialDragHandler,
                   public BeginDragHandler,
                   public DragHandler,
                   public EndDragHandler,
                   public ScrollHandler {
public:
    static void Describe();

    Ref<RectTransform> content;
    Ref<RectTransform> viewport;    // null: its own rectangle
    bool isHorizontal = true, isVertical = true;
    ScrollMovement movement = ScrollMovement::Elastic;
    float elasticity = 0.1f;    // seconds until it is back inside, roughly
    bool hasInertia = true;
    float decelerationRate = 0.135f;    // the part of the speed that is left after a second
    float scrollSensitivity = 40;       // units for a notch of the wheel

    Vector2 GetVelocity() const { return velocity; }
    void SetVelocity(Vector2 value) { velocity = value; }
    void StopMovement() { velocity = {0, 0}; }

    /// From 0 at the left and at the bottom to 1.
    Vector2 GetNormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    void SetNormalizedPosition(RectAxis axis, float position);
    Event<const Vector2&> onValueChanged;
    /// Moves the content without ending a drag or a glide, which continue from there.
    void PlaceContent(Vector2 anchoredPosition);

    RectTransform& GetViewRect() const;

    // Public, so that other code can forward events, for example a drag to an outer view.
    void OnInitializePotentialDrag(PointerEventData& data) override;
    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData& data) override;
    void OnScroll(PointerEventData& data) override;

    void OnLateFrame() override;
    void OnDisabled() override;

private:
    /// How far the content would be outside of its limits after a move by `delta`.
    Vector2 FindOffset(Vector2 delta) const;
    Rectangle GetContentBounds() const;    // in the space of the view
    void MoveContent(Vector2 position);

    Vector2 velocity{0.0f};
    Vector2 pressPoint{0.0f}, pressPosition{0.0f};
    Vector2 lastPosition{0.0f}, lastNormalized{0.0f};
    Vector2 jumped{0.0f};    // by `PlaceContent` since the last frame, which doesn't count as speed
    bool isDragging = false, isKnown = false;
};

}    // namespace engine
