#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/Client.h"

namespace client {

/// Which cells of each map can be walked on, by scene id. Path finding reads it.
class RSceneLogicDatas {
public:
    /// A section of the configuration pack. What is broken in it is logged, and the rest is there: paths have another source.
    static void ReadDataInBuffer(std::string_view section);

    /// The largest map that has all its cells, and the most cells that can be walked on, perhaps of another one. All 0 when there
    /// is no map.
    static void GetMaxSizeSceneInfo(int& sceneId, int& width, int& height, int& valuedCellCount);

    /// Writes the kind of each cell of a map, row by row. False, and a line in the log, when the map is unknown or is not as the
    /// caller thinks; then some cells may have been written.
    static bool TryGetBlocks(int sceneId, int width, int height, int valuedCellCount, std::vector<std::uint8_t>& blocks);

private:
    enum class SerializeID { SceneInfos, MaskPool, Max };
    struct SceneItem {
        int sceneId = 0;
        std::int16_t width = 0, height = 0;
        int valuedCellCount = 0;
        std::int16_t maskPoolIndex = 0;
    };
    /// Runs of equal cells.
    struct MaskItem {
        std::int64_t cellCount = 0;
        std::vector<std::int32_t> counts;
        std::vector<std::uint8_t> maskBytes;
    };
    /// It outlives a restart, like the pack that it comes from.
    struct Lasting {
        void ReadSceneInfos(std::string_view content, std::int32_t offset, std::int32_t size);
        void ReadMaskPool(std::string_view content, std::int32_t offset, std::int32_t size);
        const MaskItem* FindMask(const SceneItem& item) const;

        std::unordered_map<int, SceneItem> sceneDic;
        std::vector<MaskItem> maskPools;
        SceneItem maxSizeSceneItem;
        int maxValuedCellCount = 0;
    };
    static Lasting lasting;
};

}    // namespace client
