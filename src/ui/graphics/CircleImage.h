#pragma once

#include "core/Client.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/RawImage.h"

namespace client {

/// A round image, or a sector of it: the face of a player, or a time that runs out. The sector begins at the left and continues
/// through the bottom. The centre is the pivot of the rectangle, and the radius is the distance from there to the left edge.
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

/// Like `CircleImage`, but for a texture. Always shows the whole texture.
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
