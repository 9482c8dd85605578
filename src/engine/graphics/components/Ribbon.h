#pragma once

#include <span>

#include "engine/base/Color.h"
#include "engine/base/Maths.h"

namespace engine {

class Camera;
class Mesh;

struct RibbonPoint {
    Vector3 position;    // in the world
    float part = 0;      // from 0 to 1 along the ribbon, as texture coordinate
    float width = 1;
    Color color;
};

/// Fills a mesh with a ribbon along the points that faces the camera.
void WriteRibbon(Mesh& mesh, const Camera& camera, std::span<const RibbonPoint> points, bool isLoop = false);

}    // namespace engine
