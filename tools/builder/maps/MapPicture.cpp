/*
 * Rasterizes triangles from above into a grid of points that is finer than the final image, then
 * averages the points into pixels. `Draw` can be called for many meshes in turn: `heights`
 * remembers the highest surface at each point, and `colors` holds what is seen there. `ToPng` only
 * reads, so it shows what has been drawn so far.
 */
#include "MapPicture.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

#include "Ground.h"

namespace builder {
namespace {

using engine::Vector3;

constexpr int finer = 2;    // points along each side of a pixel, for soft edges
const Vector3 water(0.18f, 0.53f, 0.69f);
constexpr float visibleDepth = 2;    // how far one can see into the water, in metres

// The light comes from the north-west, as on printed maps: hills seem to rise.
float BrightnessOf(Vector3 normal) {
    // Slopes facing away from the light keep 0.55, flat ground gets about 0.96, and a slope facing
    // it fully gets 1.05.
    return 0.55f + 0.5f * std::max(0.0f, glm::dot(normal, engine::Normalized({-0.5f, 1, 0.5f})));
}

}    // namespace

// The initializers build on each other: `side` and `background` size and fill `colors`, which
// sizes `heights`. The members must stay declared in this order.
MapPicture::MapPicture(const MapSource::Minimap& minimap)
    : minimap(minimap),
      side(minimap.pixels * finer),
      background(minimap.background.ToVector()),
      colors(static_cast<std::size_t>(side) * side, background),
      heights(colors.size(), std::numeric_limits<float>::lowest()) {}

void MapPicture::Draw(const engine::Mesh& mesh, const engine::Matrix4& place) {
    // Points per metre. The default minimap has 512 points for 100 metres, so 5.12, and its centre
    // lands on point 256.
    const float scale = side / (2 * minimap.size);
    for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        Vector3 corners[3];    // x and z in points
        Vector3 color(0);
        for (int k = 0; k < 3; ++k) {
            const std::uint32_t corner = mesh.indices[i + k];
            corners[k] = engine::TransformPoint(place, mesh.positions[corner]);
            const engine::Color32 tint = mesh.colors.at(corner);
            color += Vector3(tint.r, tint.g, tint.b) / (3 * 255.0f);
        }
        // Must be computed before x and z are turned into points, because y stays in metres and
        // the slope would be distorted.
        const Vector3 normal = engine::Normalized(glm::cross(corners[1] - corners[0], corners[2] - corners[0]));
        if (normal.y <= 0) continue;    // seen from below
        color *= BrightnessOf(normal);
        for (Vector3& corner : corners) {
            corner.x = (corner.x - minimap.center.x + minimap.size) * scale;
            corner.z = (corner.z - minimap.center.y + minimap.size) * scale;
        }
        const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x});
        const auto [low, high] = std::minmax({corners[0].z, corners[1].z, corners[2].z});
        // Clamping before the cast cuts triangles at the border. With 512 points, one from 510.2
        // to 530 visits 510 and 511, and one wholly outside visits none.
        const auto pointAt = [&](float at) { return static_cast<int>(std::clamp(at, 0.0f, static_cast<float>(side))); };
        for (int z = pointAt(low); z < pointAt(high + 1); ++z)
            for (int x = pointAt(left); x < pointAt(right + 1); ++x) {
                const std::optional<Vector3> weights = BarycentricAt({corners[0], corners[1], corners[2]}, x + 0.5f, z + 0.5f);
                if (!weights) continue;
                const float height = glm::dot(*weights, Vector3(corners[0].y, corners[1].y, corners[2].y));
                const std::size_t point = x + static_cast<std::size_t>(z) * side;
                // Makes the result independent of the drawing order, except at equal heights,
                // where the first surface stays.
                if (height <= heights[point]) continue;
                heights[point] = height;
                // Ponds are shallow. Anything deeper is the sea around the map.
                const float depth = -height / visibleDepth;
                // At height -1 the colour is half water, at -2 all water, at -3 halfway to the
                // background and from -4 on only background. Above zero the clamps leave the
                // colour alone.
                colors[point] = glm::mix(glm::mix(color, water, std::clamp(depth, 0.0f, 1.0f)), background,
                                         std::clamp(depth - 1, 0.0f, 1.0f));
            }
    }
}

std::string MapPicture::ToPng() const {
    Picture picture(minimap.pixels, minimap.pixels);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            Vector3 sum(0);
            // Image rows run down while z runs up, so the rows are flipped: with 256 pixels, row 0
            // averages the point rows 510 and 511.
            for (int k = 0; k < finer * finer; ++k)
                sum +=
                    colors[x * finer + k % finer + static_cast<std::size_t>((picture.height - 1 - y) * finer + k / finer) * side];
            const Vector3 color = sum / static_cast<float>(finer * finer);
            picture.At(x, y) = std::bit_cast<std::uint32_t>(engine::Color32(engine::Color{color.x, color.y, color.z}));
        }
    return picture.ToPng();
}

}    // namespace builder
