#pragma once

#include "engine/graphics/components/ReflectionProbe.h"
#include "engine/graphics/drawing/CullingResults.h"
#include "engine/graphics/drawing/Painter.h"
#include "engine/graphics/drawing/RenderContext.h"

namespace engine {

/// Draws many objects: selects and sorts them, and changes as few settings as possible in between.
class ObjectDrawer {
public:
    void Draw(const CullingResults& results, const DrawSettings& settings, const DrawFilter& filter, const StateOverride& state);
    void DrawShadows(const CullingResults& results, const ShadowView& view, const DrawFilter& filter, PassTag tag);

private:
    struct Entry {
        std::uint64_t major, minor;    // the sort keys
        int item;
    };

    using LightMask = std::uint32_t;    // a bit for each light, at the number by which shaders know it

    /// Neighbours in the order that differ only in their matrix, and the settings that they share.
    struct Run {
        std::span<const Entry> entries;
        std::array<int, 8> passes;    // of the shader, the first `passCount`; none: nothing is drawn
        int passCount = 0;
        std::optional<LightMask> lights;    // nothing if the pass doesn't want them
        const ReflectionProbe* probe = nullptr;
        bool isReflecting = false;
    };

    void DrawOrdered(const std::vector<DrawItem>& items, const DrawSettings& settings, const StateOverride& state,
                     const CullingResults& results);
    Run FindRun(std::size_t start, const std::vector<DrawItem>& items, const DrawSettings& settings,
                const CullingResults& results) const;
    void DrawRun(const Run& run, const std::vector<DrawItem>& items, const DrawSettings& settings, const StateOverride& state);
    void DrawPass(std::span<const Entry> run, const std::vector<DrawItem>& items, const Painter::Surface& surface,
                  bool isInstanced);
    static LightMask FindLights(const DrawItem& item, const CullingResults& results);
    static const ReflectionProbe* FindProbe(const DrawItem& item);
    void DescribeReflection(const ReflectionProbe* probe);
    /// The properties that the engine sets for this object, or null if there are none.
    const PropertySheet* DescribeObject(const DrawItem& item, bool hasLightmap, const Run& run);

    Painter painter;
    // Members only to keep their capacity.
    std::vector<Entry> order;
    std::vector<Matrix4> matrices;
    PropertySheet objectProperties;
};

}    // namespace engine
