#pragma once

#include "core/Client.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/RawImage.h"

namespace client {

/// A round picture, or a piece of the pie: the face of a player, or a time that runs out. It begins at the left and goes on
/// through the bottom. Its middle is the pivot of the rectangle, and its radius the way from there to the left edge.
class CircleImage final : public Image {
public:
    static void Describe();

    int GetSegmentCount() const { return segmentCount; }
    void SetSegmentCount(int value);    // the more, the rounder
    int GetFillPercent() const { return fillPercent; }

    void FillMesh(MeshBuilder& mesh) override;

private:
    int segmentCount = 36, fillPercent = 100;
};

/// The same for a texture, which is always shown as a whole.
class CircleRawImage final : public RawImage {
public:
    static void Describe();

    int GetSegmentCount() const { return segmentCount; }
    void SetSegmentCount(int value);
    int GetFillPercent() const { return fillPercent; }

    void FillMesh(MeshBuilder& mesh) override;

private:
    int segmentCount = 36, fillPercent = 100;
};

}    // namespace client
