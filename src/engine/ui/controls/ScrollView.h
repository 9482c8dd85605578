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
    Ref<RectTransform> viewport;    // its own rectangle unless another was set
    bool isHorizontal = true, isVertical = true;
    ScrollMovement movement = ScrollMovement::Elastic;
    float elasticity = 0.1f;    // seconds until it is back inside, about
    bool hasInertia = true;
    float decelerationRate = 0.135f;    // what is left of the speed after a second
    float scrollSensitivity = 40;       // units for a notch of the wheel

    Vector2 GetVelocity() const { return velocity; }
    void SetVelocity(Vector2 value) { velocity = value; }
    void StopMovement() { velocity = {0, 0}; }

    /// 0 to 1 from the left and from the bottom.
    Vector2 GetNormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    void SetNormalizedPosition(RectAxis axis, float position);
    Event<const Vector2&> onValueChanged;
    /// Moves the content there as if it had always been: a finger that holds it, or a glide, goes on.
    void PlaceContent(Vector2 anchoredPosition);

    RectTransform& GetViewRect() const;

    // Callable by hand too, for example to hand a drag on to an outer view.
    void OnInitializePotentialDrag(PointerEventData& data) override;
    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData& data) override;
    void OnScroll(PointerEventData& data) override;

    void OnLateFrame() override;
    void OnDisabled() override;

private:
    /// How far the content is from where it has to be, were it moved by `delta`.
    Vector2 FindOffset(Vector2 delta) const;
    Rectangle GetContentBounds() const;    // in the space of the view
    void MoveContent(Vector2 position);

    Vector2 velocity{0.0f};
    Vector2 pressPoint{0.0f}, pressPosition{0.0f};
    Vector2 lastPosition{0.0f}, lastNormalized{0.0f};
    Vector2 jumped{0.0f};    // since then, without a finger
    bool isDragging = false, isKnown = false;
};

}    // namespace engine
