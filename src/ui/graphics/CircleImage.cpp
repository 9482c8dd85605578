/*
 * Turns a circle's settings into a mesh for a sprite image and for a raw texture. Both `FillMesh`
 * overrides hand their rectangle, colour and texture area to `FillCircle`, which builds a fan of
 * flat quads around the pivot. The setters mark the vertices dirty only when the number really
 * changes, so setting the same value again costs no rebuild.
 */
#include "ui/graphics/CircleImage.h"

#include <cmath>

#include "engine/object/Describe.h"

namespace client {
namespace {

constexpr int mostSegments = 1000;    // more would look the same, and scripts may ask for any number

/// Draws a disc, or a part of it. `uv` is what the whole rectangle would show of the texture.
void FillCircle(MeshBuilder& mesh, const RectTransform& rect, int segmentCount, int fillPercent, const Color& color,
                const Rectangle& uv) {
    // A negative count draws nothing. Zero passes, and the check in `step` then avoids a division
    // by zero.
    if (segmentCount < 0) return;
    const int count = std::min(segmentCount, mostSegments);
    // Radians per piece. With 25 percent and 36 segments a piece spans 2.5 degrees, and the last
    // one ends at 90 degrees, which is the bottom.
    const float step = count > 0 ? static_cast<float>(fillPercent) / 100 * 2 * pi / static_cast<float>(count) : 0;
    const Vector2 size = rect.GetSize();
    const float radius = rect.GetPivot().x * size.x;
    // Texture units per unit of length; a side without extent gets 0 instead of a division by
    // zero.
    const Vector2 uvPerUnit(size.x > 0 ? uv.width / size.x : 0, size.y > 0 ? uv.height / size.y : 0);
    const auto corner = [&](Vector2 place) {
        UIVertex vertex;
        vertex.position = Vector3(place, 0);
        vertex.color = color;
        vertex.uv0 = Vector4(uv.Center() + place * uvPerUnit, 0, 0);
        return vertex;
    };
    const UIVertex middle = corner({0, 0});
    UIVertex last = middle;    // so the first piece has no area
    // Runs `count` + 1 times, because the first round only moves `last` from the middle to the
    // rim.
    for (int i = 0; i <= count; ++i) {
        const float angle = step * static_cast<float>(i);
        const UIVertex next = corner({-radius * std::cos(angle), -radius * std::sin(angle)});
        // Using the middle twice folds the quad into a triangle.
        mesh.AddQuad({last, next, middle, middle});
        last = next;
    }
}

}    // namespace

void CircleImage::Describe() {
    Description<CircleImage>("Zolten.CircleImage")
        .Base<Image>()
        .Stored("segmentCount", &CircleImage::segmentCount)
        .Stored("fillPercent", &CircleImage::fillPercent)
        .Property("SegmentCount", &CircleImage::GetSegmentCount, &CircleImage::SetSegmentCount)
        .Property("FillPercent", &CircleImage::GetFillPercent);
}

void CircleImage::SetSegmentCount(int value) {
    if (std::exchange(segmentCount, value) != value) MarkVerticesDirty();
}

void CircleImage::FillMesh(MeshBuilder& mesh) {
    const Rectangle uv = GetSprite() ? GetSprite()->GetUv() : Rectangle();
    FillCircle(mesh, *GetRectTransform(), segmentCount, fillPercent, GetColor(), uv);
}

void CircleRawImage::Describe() {
    Description<CircleRawImage>("Zolten.CircleRawImage")
        .Base<RawImage>()
        .Stored("segmentCount", &CircleRawImage::segmentCount)
        .Stored("fillPercent", &CircleRawImage::fillPercent)
        .Property("SegmentCount", &CircleRawImage::GetSegmentCount, &CircleRawImage::SetSegmentCount)
        .Property("FillPercent", &CircleRawImage::GetFillPercent);
}

void CircleRawImage::SetSegmentCount(int value) {
    if (std::exchange(segmentCount, value) != value) MarkVerticesDirty();
}

void CircleRawImage::FillMesh(MeshBuilder& mesh) {
    FillCircle(mesh, *GetRectTransform(), segmentCount, fillPercent, GetColor(), {0, 0, 1, 1});
}

}    // namespace client
