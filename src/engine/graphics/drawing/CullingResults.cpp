/*
 * Gathers what one camera needs for a frame: the visible draw items, the lights that reach its
 * view, and the objects that may throw shadows into it. `Find` fills the members in that order,
 * and looks for casters only if there is a shadow distance and a directional light with shadows.
 * `FindShadowView` changes nothing and works from the camera, lights and caster bounds that the
 * last `Find` left behind, so it has to come after it.
 */
#include "engine/graphics/drawing/CullingResults.h"

#include <algorithm>

#include "engine/object/Transform.h"

namespace engine {
namespace {

// The normals point inwards, so that normal · point + offset is positive inside. With low.x = 2, a
// point at x = 5 gives 5 - 2 = 3.
FrustumPlanes PlanesAround(const Bounds& box) {
    const Vector3 low = box.Min(), high = box.Max();
    return {Plane{right, -low.x}, Plane{-right, high.x},  Plane{up, -low.y},
            Plane{-up, high.y},   Plane{forward, -low.z}, Plane{-forward, high.z}};
}

}    // namespace

float DistanceTo(const Bounds& box, Vector3 point) {
    // Takes how far the point lies beyond the box on each axis, with 0 for an axis where it is
    // within. Center 0, extents 1 and point (4, 5, 0) give (3, 4, 0), so 5.
    return glm::length(glm::max(glm::abs(point - box.center) - box.extents, Vector3()));
}

CullingParameters CullingParameters::Of(Camera& camera) {
    return {&camera, PlanesOf(camera.GetCullingMatrix()), camera.cullingMask, 0};
}

void CullingResults::Find(const CullingParameters& parameters) {
    camera = parameters.camera;
    list.camera = camera;
    list.planes = parameters.planes;
    list.layers = parameters.layers;
    list.items.clear();
    DrawSource::CollectAll(list);

    const bool hasShadows = FindLights(parameters);
    // Cleared even if no search follows. Casters of an earlier call would otherwise remain, and
    // `FindShadowView` relies on empty bounds to return nothing.
    casters.items.clear();
    casterBounds.reset();
    shadowDistance = parameters.shadowDistance;
    if (shadowDistance > 0 && hasShadows) FindCasters(parameters);
}

bool CullingResults::FindLights(const CullingParameters& parameters) {
    lights.clear();
    bool hasShadows = false;
    for (Light* light : Light::All()) {
        if (light->baking == LightBaking::Baked || light->intensity <= 0) continue;
        if ((light->layers.value & parameters.layers.value) == 0) continue;    // it lights nothing that this camera shows
        const Matrix4& place = light->GetTransform().GetLocalToWorld();
        const bool isDirectional = light->type == LightType::Directional;
        // A directional light has no place that could be out of view. Others are tested as a box
        // that reaches `range` to each side.
        if (!isDirectional && !IsInside(parameters.planes, {Vector3(place[3]), Vector3(light->range)})) continue;
        hasShadows |= isDirectional && light->shadows != ShadowMode::Off;
        lights.push_back({light, light->type, light->GetFinalColor(), place, light->range});
    }
    const Vector3 position = camera->GetTransform().GetPosition();
    // Ranks by the distance to the edge of a light's reach: 10 away with range 4 gives 6, with
    // range 15 gives -5. Equal ranks are ordered by id, because `std::sort` may swap equal
    // elements.
    const auto rank = [&](const VisibleLight& light) {
        return light.type == LightType::Directional ? -1e9f
                                                    : glm::distance(Vector3(light.localToWorld[3]), position) - light.range;
    };
    std::sort(lights.begin(), lights.end(), [&](const VisibleLight& a, const VisibleLight& b) {
        return rank(a) != rank(b) ? rank(a) < rank(b) : a.light->GetId() < b.light->GetId();
    });
    lightIndices.resize(lights.size());
    for (std::size_t i = 0; i < lightIndices.size(); ++i) lightIndices[i] = static_cast<int>(i);
    return hasShadows;
}

void CullingResults::FindCasters(const CullingParameters& parameters) {
    const Vector3 position = camera->GetTransform().GetPosition();
    casters.camera = camera;
    // A box around the camera instead of its frustum, since an object behind the camera can still
    // throw a shadow into the picture. The corners of the box lie beyond the shadow distance, so
    // the items are checked against the true distance below.
    casters.planes = PlanesAround({position, Vector3(shadowDistance)});
    casters.layers = parameters.layers;
    casters.isForShadows = true;
    DrawSource::CollectAll(casters);
    std::erase_if(casters.items,
                  [&](const DrawItem& item) { return !item.castsShadows || DistanceTo(item.bounds, position) > shadowDistance; });
    for (const DrawItem& item : casters.items) {
        if (casterBounds)
            casterBounds->Include(item.bounds);
        else
            casterBounds = item.bounds;
    }
}

std::optional<ShadowView> CullingResults::FindShadowView(int light, int cascade, int cascadeCount,
                                                         const std::array<float, 3>& splits, int resolution,
                                                         float nearOffset) const {
    if (!casterBounds || light < 0 || light >= static_cast<int>(lights.size())) return std::nullopt;
    // With a distance of 100, four cascades and splits of 0.1, 0.3 and 0.6, the ends are 10, 30,
    // 60 and 100. `index > 2` keeps the access within the three splits.
    const auto endOf = [&](int index) {
        return shadowDistance * (index >= cascadeCount - 1 || index > 2 ? 1.0f : splits[index]);
    };
    const float start = cascade > 0 ? endOf(cascade - 1) : camera->nearPlane, end = std::max(endOf(cascade), start + 0.01f);

    std::array<Vector3, 8> corners;
    // The bits of `i` select the corner: 5 is 101 in binary, so right, bottom and far.
    for (int i = 0; i < 8; ++i)
        corners[i] = camera->ViewportToWorld({static_cast<float>(i & 1), static_cast<float>(i >> 1 & 1), i & 4 ? end : start});
    Vector3 center;
    for (const Vector3& corner : corners) center += corner / 8.0f;
    // A sphere around the slice, unlike a box, needs no other size when the camera turns.
    float radius = 0;
    for (const Vector3& corner : corners) radius = std::max(radius, glm::distance(center, corner));
    // Round size and position to whole steps. Otherwise the edges of shadows would crawl while the camera moves.
    radius = std::ceil(radius * 16) / 16;
    const float texel = 2 * radius / static_cast<float>(std::max(resolution, 1));
    const Quaternion rotation = lights[light].light->GetTransform().GetRotation();
    Vector3 inLight = glm::conjugate(rotation) * center;
    inLight.x = std::floor(inLight.x / texel) * texel;
    inLight.y = std::floor(inLight.y / texel) * texel;

    // Move the near plane back to the first caster, which may be far outside of the picture.
    const Bounds turned = casterBounds->Transformed(glm::mat4_cast(glm::conjugate(rotation)));
    // Example: center depth 50, radius 10, first caster at 5 and offset 1 give a front of 4. The
    // near plane then lies at 4 + 1 = 5, just at the caster, and the far plane at 60.
    const float front = std::min(inLight.z - radius, turned.Min().z) - nearOffset;
    return ShadowView{.view = ViewMatrix(rotation * Vector3(inLight.x, inLight.y, front), rotation),
                      .projection = Orthographic(-radius, radius, -radius, radius, nearOffset, inLight.z + radius - front),
                      .center = rotation * inLight,
                      .radius = radius};
}

}    // namespace engine
