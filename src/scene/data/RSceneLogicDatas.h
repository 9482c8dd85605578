#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/Client.h"

namespace client {

/// The walkable cells of each map, by scene id, for path finding.
class RSceneLogicDatas {
public:
    /// Reads a section of the configuration pack. Errors are logged, and the rest is used: path finding has another source for
    /// missing maps.
    static void ReadDataInBuffer(std::string_view section);

    /// Returns the largest map with complete cells, and the highest number of walkable cells, maybe of another map. All are 0 if
    /// there is no map.
    static void GetMaxSizeSceneInfo(int& sceneId, int& width, int& height, int& valuedCellCount);

    /// Writes the type of each cell of a map, row by row. Returns false and logs an error if the map is unknown or differs from
    /// the other arguments; some cells may be written nevertheless.
    static bool TryGetBlocks(int sceneId, int width, int height, int valuedCellCount, std::vector<std::uint8_t>& blocks);

private:
    enum class SerializeID { SceneInfos, MaskPool, Max };
    struct SceneItem {
        int sceneId = 0;
        std::int16_t width = 0, height = 0;
        int valuedCellCount = 0;
        std::int16_t maskPoolIndex = 0;
    };
    /// Run-length encoded cells.
    struct MaskItem {
        std::int64_t cellCount = 0;
        std::vector<std::int32_t> counts;
        std::vector<std::uint8_t> maskBytes;
    };
    /// Kept across a restart, like the pack that it is read from.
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
