#include "engine/ui/graphics/Image.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "engine/ui/canvas/Canvas.h"

namespace engine {
namespace {

constexpr int mostTiles = 100;    // along one axis: a tiny sprite on a large rectangle must not fill the memory

/// Maps a point of the unit square to a rectangle.
Vector2 PointIn(const Rectangle& rect, Vector2 part) { return rect.Position() + rect.Size() * part; }

/// Repeats a part of the texture from the bottom left on, each time in this size; the last ones are cut.
void AddTiles(MeshBuilder& mesh, const Rectangle& place, Vector2 size, const Rectangle& uv, Color32 color) {
    size = glm::max(size, place.Size() / static_cast<float>(mostTiles));
    for (float y = 0; y < place.height; y += size.y) {
        for (float x = 0; x < place.width; x += size.x) {
            const Vector2 part = glm::min(size, place.Size() - Vector2(x, y)) / size;
            mesh.AddQuad({place.x + x, place.y + y, size.x * part.x, size.y * part.y}, color,
                         {uv.x, uv.y, uv.width * part.x, uv.height * part.y});
        }
    }
}

float Angle(Vector2 direction) { return std::atan2(direction.y, direction.x) / degreesToRadians; }

/// Where a ray from inside the unit square leaves it.
Vector2 LeaveSquare(Vector2 from, float degrees) {
    const Vector2 direction(std::cos(degrees * degreesToRadians), std::sin(degrees * degreesToRadians));
    float distance = 2;
    for (int axis = 0; axis < 2; ++axis) {
        if (std::abs(direction[axis]) < 1e-6f) continue;
        const float side = direction[axis] > 0 ? 1.0f : 0.0f;
        distance = std::min(distance, (side - from[axis]) / direction[axis]);
    }
    return glm::clamp(from + direction * std::max(distance, 0.0f), Vector2(0.0f), Vector2(1.0f));
}

/// The part of the unit square that the hand of a clock in `center` sweeps over, as a triangle fan.
std::vector<Vector2> SweepSquare(Vector2 center, float start, float sweep, bool isClockwise) {
    const float sign = isClockwise ? -1.0f : 1.0f;
    std::vector<std::pair<float, Vector2>> border{{0, LeaveSquare(center, start)},
                                                  {sweep, LeaveSquare(center, start + sign * sweep)}};
    for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        if (corner == center) continue;
        const float way = std::fmod(sign * (Angle(corner - center) - start) + 720, 360.0f);
        if (way > 0 && way < sweep) border.emplace_back(way, corner);
    }
    std::stable_sort(border.begin(), border.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    std::vector<Vector2> fan{center};
    for (const auto& [way, point] : border) fan.push_back(point);
    return fan;
}

}    // namespace

void Image::Describe() {
    DescribeEnum<ImageType>("Image.Type", {{"Simple", ImageType::Simple},
                                           {"Sliced", ImageType::Sliced},
                                           {"Tiled", ImageType::Tiled},
                                           {"Filled", ImageType::Filled}});
    DescribeEnum<FillMethod>("Image.FillMethod", {{"Horizontal", FillMethod::Horizontal},
                                                  {"Vertical", FillMethod::Vertical},
                                                  {"Radial90", FillMethod::Radial90},
                                                  {"Radial180", FillMethod::Radial180},
                                                  {"Radial360", FillMethod::Radial360}});
    Description<Image>("Image")
        .Base<MaskableGraphic>()
        .Field("sprite", &Image::sprite, &Image::SetSprite)
        .Stored("kind", &Image::type)    // in files "type" names the component
        .Property("type", &Image::GetType, &Image::SetType)
        .Field("fillMethod", &Image::fillMethod, &Image::SetFillMethod)
        .Field("fillAmount", &Image::fillAmount, &Image::SetFillAmount)
        .Field("fillOrigin", &Image::fillOrigin, &Image::SetFillOrigin)
        .Field("fillClockwise", &Image::isFillClockwise, &Image::SetFillClockwise)
        .Field("fillCenter", &Image::isFillingCenter, &Image::SetFillCenter)
        .Field("preserveAspect", &Image::isPreservingAspect, &Image::SetPreserveAspect)
        .Method("SetNativeSize", &Image::SetNativeSize);
}

void Image::SetSprite(const Ref<Sprite>& value) {
    if (sprite == value) return;
    const bool hasOtherSize = (sprite ? sprite->GetSize() : Vector2(0)) != (value ? value->GetSize() : Vector2(0));
    sprite = value;
    MarkVerticesDirty();
    MarkMaterialDirty();
    if (hasOtherSize) MarkLayoutDirty();
}

float Image::GetUnitsPerPixel() const {
    const Canvas* canvas = GetCanvas();
    return (canvas ? canvas->GetRootCanvas().referencePixelsPerUnit : 100) / (sprite ? sprite->pixelsPerUnit : 100);
}

void Image::SetNativeSize() {
    if (!sprite) return;
    RectTransform& rect = *GetRectTransform();
    rect.SetAnchors(rect.GetAnchorMin(), rect.GetAnchorMin());
    rect.SetSizeDelta(sprite->GetSize() * GetUnitsPerPixel());
    MarkAllDirty();
}

LayoutSizes Image::GetLayoutSizes(RectAxis axis) {
    if (!sprite) return {.min = 0, .preferred = 0};
    const bool isStretching = type == ImageType::Sliced || type == ImageType::Tiled;
    const Vector2 border(sprite->border.left + sprite->border.right, sprite->border.bottom + sprite->border.top);
    const Vector2 size = (isStretching ? border : sprite->GetSize()) * GetUnitsPerPixel();
    return {.min = 0, .preferred = size[static_cast<int>(axis)]};
}

Rectangle Image::GetDrawnRect() const {
    Rectangle rect = GetRect();
    const Vector2 size = sprite ? sprite->GetSize() : Vector2(0);
    if (!isPreservingAspect || size.x <= 0 || size.y <= 0 || rect.width <= 0 || rect.height <= 0) return rect;
    const Vector2 pivot = static_cast<const RectTransform&>(GetTransform()).GetPivot();
    const float scale = std::min(rect.width / size.x, rect.height / size.y);
    return {rect.x + (rect.width - size.x * scale) * pivot.x, rect.y + (rect.height - size.y * scale) * pivot.y, size.x * scale,
            size.y * scale};
}

void Image::FillMesh(MeshBuilder& mesh) {
    if (!sprite) {
        if (type == ImageType::Filled)
            FillPart(mesh, GetRect());
        else
            mesh.AddQuad(GetRect(), GetColor(), {0, 0, 1, 1});
        return;
    }
    switch (type) {
        case ImageType::Simple:
            return mesh.AddQuad(GetDrawnRect(), GetColor(), sprite->GetUv());
        case ImageType::Sliced:
        case ImageType::Tiled:
            return FillWithBorder(mesh, GetRect());
        case ImageType::Filled:
            return FillPart(mesh, GetDrawnRect());
    }
}

void Image::FillWithBorder(MeshBuilder& mesh, const Rectangle& rect) {
    const float unit = GetUnitsPerPixel();
    float left = static_cast<float>(sprite->border.left) * unit, right = static_cast<float>(sprite->border.right) * unit;
    float bottom = static_cast<float>(sprite->border.bottom) * unit, top = static_cast<float>(sprite->border.top) * unit;
    // If the rectangle is too small for both borders, they share it.
    if (const float both = left + right; both > rect.width) {
        left *= rect.width / both;
        right *= rect.width / both;
    }
    if (const float both = bottom + top; both > rect.height) {
        bottom *= rect.height / both;
        top *= rect.height / both;
    }
    const Rectangle outer = sprite->GetUv(), inner = sprite->GetInnerUv();
    const float x[4] = {rect.x, rect.x + left, rect.Right() - right, rect.Right()};
    const float y[4] = {rect.y, rect.y + bottom, rect.Top() - top, rect.Top()};
    const float u[4] = {outer.x, inner.x, inner.Right(), outer.Right()};
    const float v[4] = {outer.y, inner.y, inner.Top(), outer.Top()};
    const Vector2 tile = sprite->GetSize() * unit - Vector2(left + right, bottom + top);
    const Color32 vertexColor = GetColor();
    for (int column = 0; column < 3; ++column) {
        for (int row = 0; row < 3; ++row) {
            if (column == 1 && row == 1 && !isFillingCenter) continue;
            const Rectangle place{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
            if (place.width <= 0 || place.height <= 0) continue;
            Vector2 size = place.Size();
            if (type == ImageType::Tiled && column == 1 && tile.x > 0) size.x = tile.x;
            if (type == ImageType::Tiled && row == 1 && tile.y > 0) size.y = tile.y;
            AddTiles(mesh, place, size, {u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]}, vertexColor);
        }
    }
}

void Image::FillPart(MeshBuilder& mesh, const Rectangle& rect) {
    if (fillAmount <= 0) return;
    const Rectangle uv = sprite ? sprite->GetUv() : Rectangle{0, 0, 1, 1};
    const Color32 vertexColor = GetColor();
    if (fillMethod == FillMethod::Horizontal || fillMethod == FillMethod::Vertical || fillAmount >= 1) {
        const int axis = fillMethod == FillMethod::Vertical;
        Vector2 low(0.0f), high(1.0f);
        (fillOrigin == 1 ? low : high)[axis] = fillOrigin == 1 ? 1 - fillAmount : fillAmount;
        const Vector2 place = PointIn(rect, low), uvPlace = PointIn(uv, low), size = high - low;
        return mesh.AddQuad({place.x, place.y, rect.width * size.x, rect.height * size.y}, vertexColor,
                            {uvPlace.x, uvPlace.y, uv.width * size.x, uv.height * size.y});
    }

    Vector2 center(0.5f);
    float start = -90.0f + 90.0f * static_cast<float>(fillOrigin), whole = 360;
    if (fillMethod == FillMethod::Radial180) {
        constexpr Vector2 sides[4] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
        center = sides[fillOrigin & 3];
        start = 180 - 90.0f * static_cast<float>(fillOrigin);
        whole = 180;
    } else if (fillMethod == FillMethod::Radial90) {
        constexpr Vector2 corners[4] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        center = corners[fillOrigin & 3];
        start = 90 - 90.0f * static_cast<float>(fillOrigin);
        whole = 90;
    }
    if (!isFillClockwise) start -= whole;
    const std::vector<Vector2> fan = SweepSquare(center, start, whole * fillAmount, isFillClockwise);
    const int first = mesh.GetVertexCount();
    for (const Vector2& point : fan) mesh.AddVertex(Vector3(PointIn(rect, point), 0), vertexColor, PointIn(uv, point));
    for (int i = 2; i < static_cast<int>(fan.size()); ++i) mesh.AddTriangle(first, first + i - 1, first + i);
}

}    // namespace engine
