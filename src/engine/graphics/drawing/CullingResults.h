#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/DrawItem.h"
#include "engine/graphics/components/Light.h"

namespace engine {

/// What and how far a camera looks.
struct CullingParameters {
    Camera* camera = nullptr;
    FrustumPlanes planes;
    LayerMask layers;
    float shadowDistance = 0;    // 0: no casters are looked for

    static CullingParameters Of(Camera& camera);
};

struct VisibleLight {
    Light* light = nullptr;
    LightType type = LightType::Directional;
    Color finalColor;    // with the intensity
    Matrix4 localToWorld{1.0f};
    float range = 0;
};

/// The view of a directional light for a part of what the camera sees.
struct ShadowView {
    Matrix4 view{1.0f}, projection{1.0f};
    Vector3 center;    // the ball that it covers
    float radius = 0;
};

/// What a camera sees. It is good until the end of the frame; keep one for many frames and it allocates nothing.
class CullingResults {
public:
    void Find(const CullingParameters& parameters);

    Camera* camera = nullptr;
    DrawList list;
    std::vector<VisibleLight> lights;    // directional ones first, then near ones first
    std::vector<int> lightIndices;       // under which number objects know each light; -1: not at all
    DrawList casters;                    // all within the shadow distance that can throw a shadow, seen or not
    std::optional<Bounds> casterBounds;
    float shadowDistance = 0;

    /// Where a directional light stands to cover one cascade of the shadow distance; nothing without casters. `splits`
    /// are parts of that distance: where each cascade but the last ends.
    std::optional<ShadowView> FindShadowView(int light, int cascade, int cascadeCount, const std::array<float, 3>& splits,
                                             int resolution, float nearOffset) const;

private:
    bool FindLights(const CullingParameters& parameters);    // whether one of them throws shadows
    void FindCasters(const CullingParameters& parameters);
};

/// How far a point is from a box; 0 inside.
float DistanceTo(const Bounds& box, Vector3 point);

}    // namespace engine
