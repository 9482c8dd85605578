#pragma once

#include "engine/ui/RectTransform.h"

namespace engine {

/// How much room something wants along an axis. Below 0: it has no say.
struct LayoutSizes {
    float min = -1, preferred = -1;
    float flexible = -1;    // its share of the room that is left over
};

/// A component that knows how much room its object wants: a text, a picture, a `LayoutElement`, a group.
class LayoutSource {
public:
    virtual ~LayoutSource() = default;
    /// Called once in a layout pass, children before parents, the widths of all before the heights.
    virtual void CalculateLayoutInput(RectAxis /*axis*/) {}
    virtual LayoutSizes GetLayoutSizes(RectAxis axis) = 0;
    /// The higher one counts; among equals the larger size.
    virtual int GetLayoutPriority() const { return 0; }
};

/// A component that sets sizes and places: parents before children, along the horizontal axis first.
class LayoutController {
public:
    virtual ~LayoutController() = default;
    virtual void ApplyLayout(RectAxis axis) = 0;
    /// It fits its own rectangle; others place the children.
    virtual bool IsFittingItself() const { return false; }
};

/// Lays out what has changed, once a frame.
class LayoutRebuilder {
public:
    /// The rectangle, or the topmost group that it has a say in, is laid out at the next update.
    static void MarkLayoutForRebuild(RectTransform& rect);
    static void MarkLayoutForRebuild(const SceneObject& object);    // harmless for one without a rectangle
    /// At once.
    static void ForceRebuildLayoutImmediate(RectTransform& root);
    static bool IsRebuilding();
    /// All that is marked, also what this marks anew.
    static void RebuildMarked();
    static void Describe();
};

// What all sources on an object want together; never below 0.
float GetMinSize(const RectTransform& rect, RectAxis axis);
float GetPreferredSize(const RectTransform& rect, RectAxis axis);    // not below the smallest size
float GetFlexibleSize(const RectTransform& rect, RectAxis axis);

}    // namespace engine
