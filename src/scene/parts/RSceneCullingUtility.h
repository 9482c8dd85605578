#pragma once

#include <array>
#include <cstdint>

#include "core/Client.h"
#include "engine/base/Maths.h"

namespace client {

/// Decides by distance which items of a map are visible, for a part of the list in each frame. It pauses when the player has not
/// moved for two rounds through the list. The base class for the culling of renderers and of effects, which use different
/// distances.
class RSceneCullingUtility {
public:
    /// The distance from which an item is visible, in classes. `CullNone` means any distance.
    enum class CullingDisType : std::uint8_t {
        Cull30,
        Cull50,
        Cull70,
        Cull90,
        Cull120,
        Cull150,
        Cull180,
        Cull220,
        Cull260,
        Cull300,
        CullNone,
        MAX
    };

    /// The player's position.
    void SetCenterPosition(Vector3 position) { centerPosition = position; }
    /// Scales all distances; 0 shows everything. Takes effect when the player moves.
    void SetCullingDistanceFactor(float factor) { cullingDistanceFactor = factor; }
    /// Items within `distanceLimit` are always visible.
    bool CalcDistanceVisible(CullingDisType type, Vector3 itemPosition, float distanceLimit = 0) const;

protected:
    using Distances = std::array<float, static_cast<std::size_t>(CullingDisType::CullNone)>;
    // Metres, indexed by `CullingDisType`.
    static constexpr Distances rendererDistances{70, 80, 90, 110, 120, 150, 180, 220, 260, 300};
    static constexpr Distances effectDistances{30, 50, 70, 90, 120, 150, 180, 220, 260, 300};

    explicit RSceneCullingUtility(const Distances& cullingDistance) : cullingDistance(cullingDistance) {}
    ~RSceneCullingUtility() = default;

    /// The items to check in this frame; `last` is included.
    struct Slice {
        int first, last;
    };
    Slice TakeSlice(int maxCheckCount, int itemCount);
    /// The next slice starts with the first item, even if the player has not moved.
    void StartOver();
    void Reset();

private:
    bool IsAtRest();

    const Distances& cullingDistance;
    float cullingDistanceFactor = 1;
    int curCheckCullingIndex = 0;
    int curCheckCullingLoop = 0,
        lastCheckCullingLoop = 0;    // rounds through the list: in all, and at the last check of the player's position
    Vector3 centerPosition, lastCenterPosition{-999999, -999999, 999999};
    bool hasMoved = false;    // since the last check of the player's position; the player may have returned to the old position
};

}    // namespace client
