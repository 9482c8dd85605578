#pragma once

#include "MapSource.h"
#include "Picture.h"
#include "engine/graphics/resources/Mesh.h"

namespace builder {

/// Draws a map from above, for the minimap. North is at the top. Ground under water fades into blue.
class MapPicture {
public:
    explicit MapPicture(const MapSource::Minimap& minimap);

    void Draw(const engine::Mesh& mesh, const engine::Matrix4& place);
    std::string ToPng() const;

private:
    const MapSource::Minimap minimap;
    const int side;    // in points, several for each pixel
    const engine::Vector3 background;
    std::vector<engine::Vector3> colors;
    std::vector<float> heights;
};

}    // namespace builder
