#pragma once

#include <array>
#include <cstdint>

#include "core/Client.h"
#include "engine/base/Maths.h"

namespace client {

/// Decides by distance what of a map is there, a slice of the list each frame. It rests once the player has stood still for two
/// rounds. The base of the culling of renderers and of effects, which go by different distances.
class RSceneCullingUtility {
public:
    /// How far something is seen. From `CullNone` on the distance does not matter.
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

    /// Where the player is.
    void SetCenterPosition(Vector3 position) { centerPosition = position; }
    /// Scales all distances; 0 shows everything. It counts from the player's next step on.
    void SetCullingDistanceFactor(float factor) { cullingDistanceFactor = factor; }
    /// Nothing within `distanceLimit` is too far away.
    bool CalcDistanceVisible(CullingDisType type, Vector3 itemPosition, float distanceLimit = 0) const;

protected:
    using Distances = std::array<float, static_cast<std::size_t>(CullingDisType::CullNone)>;
    // Metres, by type.
    static constexpr Distances rendererDistances{70, 80, 90, 110, 120, 150, 180, 220, 260, 300};
    static constexpr Distances effectDistances{30, 50, 70, 90, 120, 150, 180, 220, 260, 300};

    explicit RSceneCullingUtility(const Distances& cullingDistance) : cullingDistance(cullingDistance) {}
    ~RSceneCullingUtility() = default;

    /// The items to look at now, the last one included.
    struct Slice {
        int first, last;
    };
    Slice TakeSlice(int maxCheckCount, int itemCount);
    /// The next slice begins with the first item, even if the player stands still.
    void BeginAnew();
    void Reset();

private:
    bool IsAtRest();

    const Distances& cullingDistance;
    float cullingDistanceFactor = 1;
    int curCheckCullingIndex = 0;
    int curCheckCullingLoop = 0,
        lastCheckCullingLoop = 0;    // rounds through the list: all, and those by the last look at the player
    Vector3 centerPosition, lastCenterPosition{-999999, -999999, 999999};
    bool hasMoved = false;    // since that look; he may have come back
};

}    // namespace client
