/*
 * Turns a list of draw items into as few state changes as their order permits. `Draw` and
 * `DrawShadows` filter the items and write a sort key for each into `order`; `DrawOrdered` sorts
 * these and cuts them into runs of neighbours that can share one setup. `FindRun` decides how far
 * a run reaches, `DrawRun` describes the shared surface, and `DrawPass` hands it to the painter.
 * `order`, `matrices` and `objectProperties` are reused between calls, so one drawer can't work on
 * two lists at once.
 */
#include "engine/graphics/drawing/ObjectDrawer.h"

#include <algorithm>
#include <bit>
#include <limits>

#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/graphics/drawing/TraceNames.h"
#include "engine/graphics/resources/FrameBones.h"
#include "engine/object/Transform.h"

namespace engine {
namespace {

const Keyword lightmapKeyword = "LIGHTMAP_ON", reflectionKeyword = "REFLECTION_ON";

bool Has(Sorting sorting, Sorting part) { return (static_cast<int>(sorting) & static_cast<int>(part)) != 0; }

/// Converts a float to an integer that sorts the same way.
std::uint32_t Sortable(float value) {
    // Negative floats grow in their bits as they fall in value, so all their bits are flipped;
    // others just get the top bit, which puts them above. 1.0 (0x3F800000) becomes 0xBF800000 and
    // -1.0 (0xBF800000) becomes 0x407FFFFF.
    const auto bits = std::bit_cast<std::uint32_t>(value);
    return bits & 0x80000000u ? ~bits : bits | 0x80000000u;
}

// Fits into the lower 32 bits of `minor`: the material above, 12 bits of the mesh below. Material
// 3 and mesh 5 give 3 * 4096 + 5 = 12293. Ids that lose bits here can only cost some grouping,
// because `IsSameSurface` compares the real pointers. The material must not be null, which
// `IsWanted` checks beforehand.
std::uint64_t StateKey(const DrawItem& item) {
    return static_cast<std::uint32_t>(item.material->GetId()) << 12 |
           (static_cast<std::uint32_t>(item.mesh ? item.mesh->GetId() : 0) & 0xFFF);
}

// Block and lightmap go to the shader once for a whole run, so an item with either stays alone.
// The bones may differ, as they are set for each draw, but skinned and rigid items need different
// shader variants.
bool IsSameSurface(const DrawItem& a, const DrawItem& b) {
    return a.material == b.material && a.mesh == b.mesh && a.part == b.part && !a.block && !b.block && a.lightmap < 0 &&
           b.lightmap < 0 && a.receivesShadows == b.receivesShadows && a.isMirrored == b.isMirrored &&
           (a.bones < 0) == (b.bones < 0);
}

bool IsWanted(const DrawItem& item, const DrawFilter& filter) {
    if (!filter.layers.Has(item.layer) || (item.renderingLayers & filter.renderingLayers) == 0 || !item.material) return false;
    // `shownLayers` wins over `hiddenLayers`. With hidden = 2 and shown = 4, an item with layers 2
    // is left out, while one with layers 6 stays.
    if ((item.renderingLayers & filter.hiddenLayers) != 0 && (item.renderingLayers & filter.shownLayers) == 0) return false;
    const int queue = item.material->GetRenderQueue();
    return queue >= filter.lowestQueue && queue <= filter.highestQueue;
}

}    // namespace

void ObjectDrawer::Draw(const CullingResults& results, const DrawSettings& settings, const DrawFilter& filter,
                        const StateOverride& state) {
    const std::vector<DrawItem>& items = results.list.items;
    const Camera* camera = results.list.camera;
    const Vector3 eye = camera ? camera->GetTransform().GetPosition() : Vector3();
    const Vector3 ahead = camera ? camera->GetTransform().GetForward() : forward;
    // A perspective camera uses the true distance, so the order doesn't change when it merely
    // turns. For an orthographic one, only the depth along its direction counts.
    const auto distanceOf = [&](const DrawItem& item) {
        const Vector3 way = item.sortPoint - eye;
        return !camera || camera->isOrthographic ? glm::dot(way, ahead) : glm::length(way);
    };
    order.clear();
    for (std::size_t i = 0; i < items.size(); ++i) {
        const DrawItem& item = items[i];
        if (!IsWanted(item, filter)) continue;
        Entry entry{0, 0, static_cast<int>(i)};
        // `major` holds the layer in bits 48 to 63, the order within it in bits 16 to 47 and the
        // render queue in bits 0 to 15. The offsets make negative values sort first: layer -1
        // becomes 0x7FFF and layer 0 becomes 0x8000.
        if (Has(settings.sorting, Sorting::SortingLayer))
            entry.major = static_cast<std::uint64_t>(std::clamp(item.sortingLayer, -0x8000, 0x7FFF) + 0x8000) << 48 |
                          static_cast<std::uint64_t>(static_cast<std::uint32_t>(item.sortingOrder) + 0x80000000u) << 16;
        if (Has(settings.sorting, Sorting::RenderQueue))
            entry.major |= static_cast<std::uint16_t>(item.material->GetRenderQueue());
        // The distance takes the upper half of `minor`, so it outranks the state key. Inverted
        // bits put far items first. The rough variant keeps only sign and exponent: 5 and 7 count
        // as equal, 9 comes later.
        if (Has(settings.sorting, Sorting::BackToFront))
            entry.minor = static_cast<std::uint64_t>(~Sortable(distanceOf(item))) << 32;
        else if (Has(settings.sorting, Sorting::RoughFrontToBack))
            // Compares distances in steps of a factor of two. That still hides much, and leaves equal materials together. Adds
            // the size, so that a large ground comes after what stands on it and hides it.
            entry.minor = static_cast<std::uint64_t>(Sortable(distanceOf(item) + glm::length(item.bounds.extents)) >> 23) << 32;
        // Without a state key, items that tie otherwise fall back to their index, and so keep the
        // order in which they were collected.
        if (Has(settings.sorting, Sorting::FewStateChanges) && !item.keepsOrder) entry.minor |= StateKey(item);
        order.push_back(entry);
    }
    DrawOrdered(items, settings, state, results);
}

void ObjectDrawer::DrawShadows(const CullingResults& results, const ShadowView& view, const DrawFilter& filter, PassTag tag) {
    // The casters were collected for the whole shadow distance; each view draws only those within
    // its own planes. Distance plays no part in the keys, just material and mesh.
    const FrustumPlanes planes = PlanesOf(view.projection * view.view);
    const std::vector<DrawItem>& items = results.casters.items;
    order.clear();
    for (std::size_t i = 0; i < items.size(); ++i) {
        const DrawItem& item = items[i];
        if (IsWanted(item, filter) && IsInside(planes, item.bounds)) order.push_back({0, StateKey(item), static_cast<int>(i)});
    }
    const bool isEveryFrame = results.list.camera && !results.list.camera->target;
    DrawOrdered(items, {.tags = std::span(&tag, 1), .usesLightmaps = false, .isEveryFrame = isEveryFrame}, {}, results);
}

void ObjectDrawer::DrawOrdered(const std::vector<DrawItem>& items, const DrawSettings& settings, const StateOverride& state,
                               const CullingResults& results) {
    // The index as the last key leaves no two entries equal, so the result doesn't depend on how
    // `std::sort` treats ties. The check beforehand takes one pass and spares the sort if the
    // order already fits.
    const auto isBefore = [](const Entry& a, const Entry& b) {
        return a.major != b.major ? a.major < b.major : a.minor != b.minor ? a.minor < b.minor : a.item < b.item;
    };
    if (!std::is_sorted(order.begin(), order.end(), isBefore)) std::sort(order.begin(), order.end(), isBefore);

    FrameBones::Send();
    for (std::size_t start = 0; start < order.size();) {
        const Run run = FindRun(start, items, settings, results);
        if (run.passCount > 0) DrawRun(run, items, settings, state);
        // A run has at least one entry, even if nothing of it can be drawn, so the loop moves on
        // each time.
        start += run.entries.size();
    }
    objectProperties.Clear();    // otherwise the last lightmap could not be freed
}

ObjectDrawer::Run ObjectDrawer::FindRun(std::size_t start, const std::vector<DrawItem>& items, const DrawSettings& settings,
                                        const CullingResults& results) const {
    const DrawItem& item = items[order[start].item];
    Run run{.entries = {&order[start], 1}};
    const Shader* shader = item.material->GetShader().Get();
    if (!shader) return run;
    // Passes are listed in the order of the tags, and later drawn in that order. Those beyond the
    // capacity of `passes` are left out.
    for (const PassTag tag : settings.tags)
        if (const int pass = shader->FindPassByTag(tag); pass >= 0 && run.passCount < std::ssize(run.passes))
            run.passes[run.passCount++] = pass;
    if (run.passCount == 0) return run;

    if (settings.usesLightIndices && !results.lights.empty()) run.lights = FindLights(item, results);
    run.isReflecting = item.material->IsKeywordEnabled(reflectionKeyword);
    if (run.isReflecting) run.probe = FindProbe(item);
    // With several passes, each object gets a run of its own. A longer run would draw the first
    // pass of all its objects before the second pass of any, which breaks the sorted order.
    if (run.passCount > 1) return run;
    const auto isAlike = [&](const DrawItem& other) {
        return IsSameSurface(item, other) && (!run.lights || FindLights(other, results) == run.lights) &&
               (!run.isReflecting || FindProbe(other) == run.probe);
    };
    // Only direct neighbours are joined, so the sorted order stays intact; equal items further on
    // start a new run.
    std::size_t end = start + 1;
    while (end < order.size() && isAlike(items[order[end].item])) ++end;
    run.entries = {&order[start], end - start};
    return run;
}

void ObjectDrawer::DrawRun(const Run& run, const std::vector<DrawItem>& items, const DrawSettings& settings,
                           const StateOverride& state) {
    const DrawItem& item = items[run.entries.front().item];
    const auto& lightmaps = RenderSettings::Current().lightmaps;
    // The index comes from the item but the list from the current scene, so it may point past the
    // end or at an empty entry. The item is then drawn without a lightmap.
    const bool hasLightmap =
        settings.usesLightmaps && item.lightmap >= 0 && item.lightmap < std::ssize(lightmaps) && lightmaps[item.lightmap];
    if (run.isReflecting) DescribeReflection(run.probe);
    Painter::Surface surface{.mesh = item.mesh,
                             .part = item.part,
                             .material = item.material,
                             .block = item.block,
                             .object = DescribeObject(item, hasLightmap, run),
                             .state = state,
                             .isMirrored = item.isMirrored,
                             .isSkin = item.bones >= 0,
                             .canWait = settings.isEveryFrame};
    // Replaces the item's material but not the choice of items: one whose own shader has no pass
    // for the tags doesn't get this far.
    if (settings.overrideMaterial) {
        surface.material = settings.overrideMaterial.Get();
        surface.pass = settings.overridePass;
        return DrawPass(run.entries, items, surface, false);
    }
    // Skinned items are left out, because the instanced path passes on matrices but no bones.
    const bool isInstanced = run.entries.size() > 1 && settings.usesInstancing && item.material->isInstanced && item.bones < 0;
    for (const int pass : std::span(run.passes).first(run.passCount)) {
        surface.pass = pass;
        surface.extraBits = hasLightmap ? item.material->GetShader()->FindVariant(pass, std::span(&lightmapKeyword, 1)) : 0;
        DrawPass(run.entries, items, surface, isInstanced);
    }
}

void ObjectDrawer::DrawPass(std::span<const Entry> run, const std::vector<DrawItem>& items, const Painter::Surface& surface,
                            bool isInstanced) {
    if (RenderTrace::IsOn()) TraceDraw(surface.mesh, surface.part, surface.material, surface.pass, run.size());
    // Three ways to draw a run: all instances at once; all passes of the shader, object by object,
    // if the pass is negative; or one pass, prepared once and then drawn with each matrix.
    if (isInstanced) {
        matrices.clear();
        for (const Entry& entry : run) matrices.push_back(items[entry.item].matrix);
        painter.DrawPasses(surface, matrices, true);
    } else if (surface.pass < 0) {
        for (const Entry& entry : run)
            painter.DrawPasses(surface, std::span(&items[entry.item].matrix, 1), false, items[entry.item].bones);
    } else if (painter.Prepare(surface)) {
        for (const Entry& entry : run) painter.Draw(items[entry.item].matrix, items[entry.item].bones);
    }
}

// Sets the bit at each light's shader number: lights 0 and 3 give 1 + 8 = 9. Numbers that are
// negative or don't fit into the mask are skipped. The range is measured to the nearest point of
// the box, so a large object is lit even if its center is out of reach.
ObjectDrawer::LightMask ObjectDrawer::FindLights(const DrawItem& item, const CullingResults& results) {
    LightMask lights = 0;
    for (std::size_t i = 0; i < results.lights.size(); ++i) {
        const VisibleLight& light = results.lights[i];
        const int index = results.lightIndices[i];
        if (index < 0 || index >= std::numeric_limits<LightMask>::digits || !light.light->layers.Has(item.layer)) continue;
        if (light.type != LightType::Directional && DistanceTo(item.bounds, Vector3(light.localToWorld[3])) > light.range)
            continue;
        lights |= LightMask{1} << index;
    }
    return lights;
}

const ReflectionProbe* ObjectDrawer::FindProbe(const DrawItem& item) {
    return item.usesProbes ? ReflectionProbe::FindAt(item.bounds.center) : nullptr;
}

/// Uses the scene's own reflection if there is no probe.
void ObjectDrawer::DescribeReflection(const ReflectionProbe* probe) {
    static const PropertyId map = "_ReflectionMap", intensity = "_ReflectionIntensity";
    const RenderSettings& scene = RenderSettings::Current();
    objectProperties.SetTexture(map, probe ? probe->cubeMap : scene.reflection);
    objectProperties.SetFloat(intensity, probe ? probe->intensity : scene.reflectionIntensity);
}

const PropertySheet* ObjectDrawer::DescribeObject(const DrawItem& item, bool hasLightmap, const Run& run) {
    static const PropertyId objectLights = "_ObjectLights", shadowParams = "_MainLightShadowParams";
    if (hasLightmap) {
        objectProperties.SetTexture("_Lightmap", RenderSettings::Current().lightmaps[item.lightmap]);
        objectProperties.SetVector("_LightmapPlace", item.lightmapPlace);
    }
    if (run.lights) objectProperties.SetInt(objectLights, static_cast<std::int32_t>(*run.lights));
    // The sheet still holds what earlier runs set. A zero left behind would stand in for the
    // global shadow settings on the next object that does receive shadows.
    if (item.receivesShadows)
        objectProperties.Remove(shadowParams);
    else
        objectProperties.SetVector(shadowParams, {});    // their strength
    return hasLightmap || run.lights || run.isReflecting || !item.receivesShadows ? &objectProperties : nullptr;
}

}    // namespace engine
