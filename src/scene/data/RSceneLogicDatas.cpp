/*
 * Unpacks scene sizes and run-length encoded cell masks from a section of a pack, and expands a
 * scene's mask into a caller's buffer on request. `ReadDataInBuffer` replaces the content of
 * `lasting` and has to run before the getters, which only read from there. A scene refers to its
 * mask by an index into `maskPools`. Faulty input is logged, and what could be read of it stays in
 * use.
 */
#include "scene/data/RSceneLogicDatas.h"

#include <algorithm>

#include "engine/base/ByteReader.h"
#include "engine/base/Log.h"

namespace client {

RSceneLogicDatas::Lasting RSceneLogicDatas::lasting;

void RSceneLogicDatas::ReadDataInBuffer(std::string_view section) {
    // Nothing from an earlier section survives, even if the new one is empty or broken.
    lasting = {};
    if (section.empty()) return;    // a game without maps
    constexpr auto max = static_cast<std::int32_t>(SerializeID::Max);
    ByteReader table(section);
    const auto headCount = table.Read<std::int32_t>();
    // Each entry of the head takes 8 bytes, an offset and a size. A count of 0 or less is refused
    // before it gets into the arithmetic below.
    const bool hasTable = headCount > 0 && table.HasRoomFor(headCount, 8);
    if (headCount != max || !hasTable) Log::Error("[RGUIDatas] ReadDataInBuffer, Error!, headCount数量不对，{0}", headCount);
    if (!hasTable) return;
    // The offsets count from the end of the head. With 2 entries, the content starts at byte 4 + 8
    // * 2 = 20.
    const std::string_view content = section.substr(4 + std::size_t{8} * headCount);
    const auto infosOffset = table.Read<std::int32_t>(), infosSize = table.Read<std::int32_t>();
    if (headCount > 1) {    // first, as `ReadSceneInfos` checks the scenes against the masks
        const auto masksOffset = table.Read<std::int32_t>(), masksSize = table.Read<std::int32_t>();
        lasting.ReadMaskPool(content, masksOffset, masksSize);
    }
    lasting.ReadSceneInfos(content, infosOffset, infosSize);
}

void RSceneLogicDatas::Lasting::ReadSceneInfos(std::string_view content, std::int32_t offset, std::int32_t size) {
    ByteReader bytes(content);
    bytes.Seek(offset);
    const auto count = bytes.Read<std::int16_t>();
    const auto stride = bytes.Read<std::uint16_t>();
    if (count < 0) bytes.MarkBad();
    for (int i = 0; i < count && bytes.IsGood(); ++i) {
        // The stride from the header places each record, counted from behind the 4 bytes of the
        // header. With a stride of 18, record 2 starts at `offset` + 40.
        bytes.Seek(offset + std::int64_t{4} + std::int64_t{i} * stride);
        SceneItem item;
        item.sceneId = bytes.Read<std::int32_t>();
        bytes.Read<std::int32_t>();    // not used
        item.width = bytes.Read<std::int16_t>();
        item.height = bytes.Read<std::int16_t>();
        item.valuedCellCount = bytes.Read<std::int32_t>();
        item.maskPoolIndex = bytes.Read<std::int16_t>();
        if (item.width < 0 || item.height < 0) bytes.MarkBad();
        // Keeps a record with a negative size or a failed read out of the dictionary and the
        // maximums.
        if (!bytes.IsGood()) break;
        // Path finding reserves memory for the largest map, so a map with a wrong size must not count.
        const int area = item.width * item.height;
        const MaskItem* mask = FindMask(item);
        // The first of several equally large maps wins, and a map without cells never counts, as
        // its area would have to exceed the initial 0. Two 16-bit sizes give at most 32767 *
        // 32767, which fits in an int.
        if (mask && mask->cellCount == area && area > maxSizeSceneItem.width * maxSizeSceneItem.height) maxSizeSceneItem = item;
        maxValuedCellCount = std::max(maxValuedCellCount, item.valuedCellCount);
        if (!sceneDic.try_emplace(item.sceneId, item).second)
            Log::Error("[RSceneLogicDatas] UnSerializeSceneInfos，BigBug!!!, sceneId 重复 {0}, {1}", item.sceneId, "");
    }
    // The last read has to end exactly where the head says: three records of 18 bytes need a size
    // of 4 + 3 * 18 = 58. Otherwise the error is logged, but the scenes read so far are kept.
    if (!bytes.IsGood() || static_cast<std::int64_t>(bytes.Position()) != std::int64_t{offset} + size)
        Log::Error("[RSceneLogicDatas] UnSerializeSceneInfos，反序列化失败! {0}, {1}, 个数：{2}", offset, size, count);
}

void RSceneLogicDatas::Lasting::ReadMaskPool(std::string_view content, std::int32_t offset, std::int32_t size) {
    ByteReader bytes(content);
    bytes.Seek(offset);
    const auto count = bytes.Read<std::int32_t>();
    // Each mask takes at least the 4 bytes of its run count, so a corrupt count is noticed before
    // it can reserve a huge amount of memory.
    if (bytes.HasRoomFor(count, 4)) maskPools.resize(static_cast<std::size_t>(count));
    for (MaskItem& mask : maskPools) {
        const auto runCount = bytes.Read<std::int32_t>();
        // A run takes 5 bytes, a 4-byte length and a 1-byte cell type. After a bad count the start
        // of the next mask is unknown, so this mask and the later ones stay empty, but the earlier
        // ones keep their indexes.
        if (!bytes.HasRoomFor(runCount, 5)) break;
        mask.counts.reserve(static_cast<std::size_t>(runCount));
        mask.maskBytes.reserve(static_cast<std::size_t>(runCount));
        for (std::int32_t i = 0; i < runCount; ++i) {
            mask.cellCount += mask.counts.emplace_back(bytes.Read<std::int32_t>());
            mask.maskBytes.push_back(bytes.Read<std::uint8_t>());
        }
    }
    if (!bytes.IsGood() || static_cast<std::int64_t>(bytes.Position()) != std::int64_t{offset} + size)
        Log::Error("[RSceneLogicData] UnSerializeMaskPools，反序列化失败! {0}, {1}, 个数：{2}", offset, size, count);
}

const RSceneLogicDatas::MaskItem* RSceneLogicDatas::Lasting::FindMask(const SceneItem& item) const {
    // A negative index becomes a huge unsigned number, so one comparison refuses it too.
    const auto place = static_cast<std::size_t>(item.maskPoolIndex);
    return place < maskPools.size() ? &maskPools[place] : nullptr;
}

void RSceneLogicDatas::GetMaxSizeSceneInfo(int& sceneId, int& width, int& height, int& valuedCellCount) {
    const SceneItem& largest = lasting.maxSizeSceneItem;
    sceneId = largest.sceneId;
    width = largest.width;
    height = largest.height;
    valuedCellCount = lasting.maxValuedCellCount;
}

bool RSceneLogicDatas::TryGetBlocks(int sceneId, int width, int height, int valuedCellCount, std::vector<std::uint8_t>& blocks) {
    const auto found = lasting.sceneDic.find(sceneId);
    if (found == lasting.sceneDic.end()) {
        Log::Error("[RSceneLogicDatas] TryGetBlocks，找不到对应的场景配置： {0}", sceneId);
        return false;
    }
    const SceneItem& item = found->second;
    const std::size_t cellCount = static_cast<std::size_t>(item.width) * static_cast<std::size_t>(item.height);
    if (blocks.size() < cellCount) {
        Log::Error("[RSceneLogicDatas] TryGetBlocks，blocks容器太小： {0}, {1}, {2}, {3}", sceneId, blocks.size(), item.width,
                   item.height);
        return false;
    }
    if (item.width != width || item.height != height || item.valuedCellCount != valuedCellCount) {
        Log::Error("[RSceneLogicDatas] TryGetBlocks，场景大小与指定的不同： {0}, {1}, {2}, {3}, {4}", sceneId, item.width,
                   item.height, width, height);
        return false;
    }
    // Counts the cells written so far. Runs of 3 and 2 cells with the types 1 and 0 give 1 1 1 0 0
    // and leave this at 5.
    std::size_t end = 0;
    const MaskItem* mask = lasting.FindMask(item);
    for (std::size_t i = 0; mask && i < mask->counts.size(); ++i) {
        const std::int32_t count = mask->counts[i];
        // Comparing with the space left avoids a sum that could overflow. The limit is the buffer,
        // not the map, so a mask that is too long for the map may only be noticed after the loop.
        if (count < 0 || static_cast<std::size_t>(count) > blocks.size() - end) {
            Log::Error("[RSceneLogicDatas] TryGetBlocks，blocks溢出： {0}, {1}, {2}, {3}", sceneId, blocks.size(), width, height);
            return false;
        }
        std::fill_n(blocks.begin() + static_cast<std::ptrdiff_t>(end), count, mask->maskBytes[i]);
        end += static_cast<std::size_t>(count);
    }
    // For a map with cells, this also refuses a missing mask, which leaves `end` at 0.
    if (end == cellCount) return true;
    Log::Error("[RSceneLogicDatas] TryGetBlocks，地图大小与block大小不一致： {0}, {1}, {2}, {3}", sceneId, end, width, height);
    return false;
}

}    // namespace client
