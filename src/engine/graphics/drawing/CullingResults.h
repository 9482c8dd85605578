#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/DrawItem.h"
#include "engine/graphics/components/Light.h"

namespace engine {

/// Where a camera looks, and how far.
struct CullingParameters {
    Camera* camera = nullptr;
    FrustumPlanes planes;
    LayerMask layers;
    float shadowDistance = 0;    // 0: don't search for shadow casters

    static CullingParameters Of(Camera& camera);
};

struct VisibleLight {
    Light* light = nullptr;
    LightType type = LightType::Directional;
    Color finalColor;    // colour times intensity
    Matrix4 localToWorld{1.0f};
    float range = 0;
};

/// The view from a directional light that covers a part of what the camera sees.
struct ShadowView {
    Matrix4 view{1.0f}, projection{1.0f};
    Vector3 center;    // center of the sphere that it covers
    float radius = 0;
};

/// What a camera sees. Valid until the end of the frame. Use the same object in every frame, and it allocates nothing.
class CullingResults {
public:
    void Find(const CullingParameters& parameters);

    Camera* camera = nullptr;
    DrawList list;
    std::vector<VisibleLight> lights;    // directional ones first, then near ones first
    std::vector<int> lightIndices;       // the number by which shaders know each light; -1: they don't get it
    DrawList casters;                    // everything within the shadow distance that casts shadows, visible or not
    std::optional<Bounds> casterBounds;
    float shadowDistance = 0;

    /// The view of a directional light for one cascade of the shadow distance, or nothing if there are no casters. `splits`
    /// says where each cascade but the last ends, as a fraction of that distance.
    std::optional<ShadowView> FindShadowView(int light, int cascade, int cascadeCount, const std::array<float, 3>& splits,
                                             int resolution, float nearOffset) const;

private:
    bool FindLights(const CullingParameters& parameters);    // true if a directional light casts shadows
    void FindCasters(const CullingParameters& parameters);
};

/// The distance of a point from a box; 0 inside.
float DistanceTo(const Bounds& box, Vector3 point);

}    // namespace engine
