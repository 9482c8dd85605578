#pragma once

#include "engine/ui/RectTransform.h"

namespace engine {

/// How much room an object requests along an axis. Below 0: not specified.
struct LayoutSizes {
    float min = -1, preferred = -1;
    float flexible = -1;    // its share of the room that is left over
};

/// A component that knows how much room its object needs: a text, an image, a `LayoutElement`, a group.
class LayoutSource {
public:
    virtual ~LayoutSource() = default;
    /// Called once in a layout pass, children before parents, the widths of all before the heights.
    virtual void CalculateLayoutInput(RectAxis /*axis*/) {}
    virtual LayoutSizes GetLayoutSizes(RectAxis axis) = 0;
    /// The source with the highest priority counts; among equals the larger size.
    virtual int GetLayoutPriority() const { return 0; }
};

/// A component that sets sizes and places: parents before children, along the horizontal axis first.
class LayoutController {
public:
    virtual ~LayoutController() = default;
    virtual void ApplyLayout(RectAxis axis) = 0;
    /// Whether it sizes its own rectangle; all others place the children.
    virtual bool IsFittingItself() const { return false; }
};

/// Lays out what has changed, once a frame.
class LayoutRebuilder {
public:
    /// Lays the rectangle, or the topmost group that depends on it, out at the next update.
    static void MarkLayoutForRebuild(RectTransform& rect);
    static void MarkLayoutForRebuild(const SceneObject& object);    // does nothing for an object without a rectangle
    /// For a controller whose rectangle has another size. Does nothing if the running rebuild also arranges this rectangle.
    static void MarkResized(RectTransform& rect);
    /// Lays the rectangle out immediately.
    static void ForceRebuildLayoutImmediate(RectTransform& root);
    static bool IsRebuilding();
    /// Lays out all that is marked, including what is marked meanwhile.
    static void RebuildMarked();
    static void Describe();
};

// The combined request of all sources on an object; never below 0.
float GetMinSize(const RectTransform& rect, RectAxis axis);
float GetPreferredSize(const RectTransform& rect, RectAxis axis);    // not below the smallest size
float GetFlexibleSize(const RectTransform& rect, RectAxis axis);

}    // namespace engine
