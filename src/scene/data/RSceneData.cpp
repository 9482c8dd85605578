/*
 * Decodes a map's binary file into an `RSceneData` and resolves the vector ids in it. The file
 * begins with a table of offset and size pairs, and for each known section a short-lived `Reader`
 * decodes the bytes straight into the data object. Records keep ids as plain numbers; range and
 * finite values are checked when a getter looks an id up, so no section needs the vector pool to
 * be read before it. A failure in one section is logged and the following sections are still read.
 */
#include "scene/data/RSceneData.h"

#include <algorithm>
#include <cmath>

#include "assets/delivery/tables/StringPool.h"
#include "engine/base/ByteReader.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

// Returns `otherwise` if the id is invalid or the vector has NaN or infinite values.
template <class Vector>
Vector Pick(const std::vector<Vector>& pool, int id, const Vector& otherwise) {
    if (id < 0 || static_cast<std::size_t>(id) >= pool.size()) return otherwise;
    const Vector& found = pool[static_cast<std::size_t>(id)];
    // One bad component replaces the whole vector: (1, NaN, 3) gives `otherwise`, not a mix of
    // both.
    for (int axis = 0; axis < Vector::length(); ++axis)
        if (!std::isfinite(found[axis])) return otherwise;
    return found;
}

}    // namespace

/// Reads one section, which may be anywhere in the file. If it does not end where the table says, this logs an error and keeps
/// what was read.
class RSceneData::Reader {
public:
    // `bytes` covers the whole file, so its positions are absolute and `start` must be too.
    // Nothing stops a read at the end of the section; running over is noticed in `CheckEnd`.
    // `offset` and `size` are otherwise used just for the log.
    Reader(RSceneData& data, std::string_view file, std::int64_t start, std::int32_t offset, std::int32_t size)
        : data(data), bytes(file), start(start), offset(offset), size(size) {
        bytes.Seek(start);
    }

    void Read(SerializeID section) {
        switch (section) {
            case SerializeID::VectorPool:
                return ReadVectorPool();
            case SerializeID::EnvironmentData:
                return ReadEnvironment();
            case SerializeID::CommonData:
                return ReadCommonData();
            case SerializeID::Renderers:
                return ReadRecords(data.renderers, "[RSceneData] UnSerializeTransforms，反序列化失败! {0}, {1}, 个数：{2}");
            case SerializeID::Effects:
                return ReadRecords(data.effects, "[RSceneData] UnSerializeEffects，反序列化失败! {0}, {1}, 个数：{2}");
            case SerializeID::Cameras:
                return ReadRecords(data.cameras, "[RSceneData] UnSerializeCameras，反序列化失败! {0}, {1}, 个数：{2}");
            case SerializeID::Lights:
                return ReadRecords(data.lights, "[RSceneData] UnSerializeLights，反序列化失败! {0}, {1}, 个数：{2}");
            case SerializeID::ReflectionProbes:
                return ReadRecords(data.reflectionProbes,
                                   "[RSceneData] UnSerializeReflectionProbes，反序列化失败! {0}, {1}, 个数：{2}");
            case SerializeID::HeightFog:
                return ReadHeightFog();
            case SerializeID::Emptys:
                return ReadList(data.emptys, "[RSceneData] UnSerializeEmptys，反序列化失败! {0}, {1}, 个数：{2}");
            case SerializeID::Links:
                return ReadList(data.links, "[RSceneData] UnSerializeLinks，反序列化失败! {0}, {1}, 个数：{2}");
            case SerializeID::Max:
                return;
        }
    }

private:
    // The comma fold reads from left to right, so the order of the arguments is the layout of the
    // file, and the type of each field sets how many bytes it takes. Changing a field's type or
    // its place in a call changes the format.
    void Take(auto&... fields) { ((fields = bytes.Read<std::remove_reference_t<decltype(fields)>>()), ...); }

    // Being no template, this overload and those below win over the general one for their types.
    // Reading field by field leaves out the struct's padding: a transform takes 4 + 1 + 5 * 2 = 15
    // bytes in the file.
    void Take(TransformItem& item) {
        Take(item.tagStrId, item.layer, item.positionId, item.rotationId, item.scaleId, item.linkId, item.parentLinkId);
    }
    void Take(RendererItem& item) {
        Take(item.transform);
        Take(item.cullingDisType, item.meshSizeType, item.meshId, item.materialId, item.lightmapIndex, item.lightmapScaleOffsetId,
             item.reflectionProbeUsage, item.lightProbeUsage, item.renderingLayerMask, item.useCollider);
    }
    void Take(EffectItem& item) {
        Take(item.transform);
        Take(item.cullingDisType, item.abNameStrId, item.assetNameStrId);
    }
    void Take(CameraItem& item) {
        Take(item.transform);
        Take(item.enabled, item.orthographic, item.orthographicSize, item.clearFlags, item.colorId, item.cullingMask,
             item.fieldOfView, item.nearClipPlane, item.farClipPlane, item.depth, item.isMinimapCamera, item.minimapTextureWidth,
             item.minimapTextureHeight, item.minimapSnapEulerAnglesY);
    }
    void Take(LightItem& item) {
        Take(item.transform);
        Take(item.type, item.colorId, item.intensity, item.cullingMask, item.renderingLayerMask);
    }
    void Take(ReflectionProbeItem& item) {
        Take(item.transform);
        Take(item.guidStrId, item.importance, item.intensity, item.blendDistance, item.sizeId, item.centerId);
    }
    void Take(LinkItem& item) { Take(item.nameStrId, item.linkId); }

    /// Returns the number of entries in a pool, or 0 if the file is too short for them.
    std::size_t TakeCount(std::size_t recordSize) {
        // The count is checked against the bytes left before the pool is resized, so a broken
        // count does not create entries that have no data.
        const auto count = bytes.Read<std::int16_t>();
        return bytes.HasRoomFor(count, recordSize) ? static_cast<std::size_t>(count) : 0;
    }
    template <class Vector>
    void TakeVectors(std::vector<Vector>& pool) {
        pool.resize(TakeCount(sizeof(Vector)));
        for (Vector& vector : pool)
            for (int axis = 0; axis < Vector::length(); ++axis) vector[axis] = bytes.Read<float>();
    }

    void ReadVectorPool() {
        TakeVectors(data.float3Pool);
        // This pool starts where the first one ended, so a wrong count in the first also shifts
        // this one.
        TakeVectors(data.float4Pool);
        CheckEnd("[RSceneData] UnSerializeVectorPool，反序列化失败! {0}, {1}, 个数：{2}, {3}", data.float3Pool.size(),
                 data.float4Pool.size());
    }

    void ReadEnvironment() {
        Environment& air = data.environment;
        Take(air.subtractiveShadowColorId, air.ambientLightId, air.ambientGroundColorId, air.ambientEquatorColorId,
             air.ambientSkyColorId, air.ambientMode, air.fogDensity, air.fogColorId, air.fogMode, air.fogEndDistance,
             air.fogStartDistance, air.isEnableFog, air.ambientIntensity);
        CheckEnd("[RSceneData] UnSerializeEnvironmentData，反序列化失败! {0}, {1}");
    }

    void ReadCommonData() {
        std::int32_t nameStrId = -1;
        std::uint8_t lightmapCount = 0;
        Take(nameStrId, data.shadowLightRotationId, data.skyboxMeshGuidStrId, data.skyboxTextureGuidStrId,
             data.skyboxTextureGuidStrIdLod, data.skyboxMainTextureSTId, lightmapCount);
        data.sceneName = StringPool::GetString(nameStrId);
        // Each lightmap has two ids of 4 bytes, so 3 lightmaps need 24 bytes. If they don't fit,
        // none is read and both lists stay empty, which keeps them equally long.
        if (!bytes.HasRoomFor(lightmapCount, 2 * sizeof(std::int32_t))) lightmapCount = 0;
        for (int i = 0; i < lightmapCount; ++i)
            Take(data.lightmapGuidStrIds.emplace_back(), data.lightmapGuidStrIdsLod.emplace_back());
        CheckEnd("[RSceneData] UnSerializeEnvData，反序列化失败! {0}, {1}, 个数：{2}", data.lightmapGuidStrIds.size());
    }

    void ReadHeightFog() {
        HeightFog& fog = data.heightFog;
        Take(fog.isEnable, fog.heightColorId, fog.fogDensity, fog.fogRate, fog.heightStart, fog.heightEnd, fog.heightRate,
             fog.depthStart, fog.depthEnd, fog.depthRate);
        CheckEnd("[RSceneData] UnSerializeHeightFog，反序列化失败! {0}, {1}");
    }

    /// Reads records that start at a fixed distance from each other. Newer files may have additional fields at their ends.
    template <class Record>
    void ReadRecords(std::vector<Record>& records, std::string_view error) {
        const auto count = bytes.Read<std::int16_t>();
        const auto stride = bytes.Read<std::uint16_t>();
        // The loop would skip a negative count anyway; marking the reader bad makes `CheckEnd` log
        // it.
        if (count < 0) bytes.MarkBad();
        for (int i = 0; i < count && bytes.IsGood(); ++i) {
            // The 4 bytes are the count and the stride. With a stride of 40, records begin at
            // `start` + 4, + 44 and + 84, however many bytes of each are understood here.
            const std::int64_t begin = start + 4 + std::int64_t{i} * stride;
            bytes.Seek(begin);
            // The record is stored before the overlap check below, so it stays in the list even if
            // that check ends the loop.
            TakeInto(records);
            // Overlapping records mean that the file is broken.
            if (i + 1 < count && static_cast<std::int64_t>(bytes.Position()) > begin + stride) bytes.MarkBad();
        }
        CheckEnd(error, count);
    }
    /// Reads records without gaps between them.
    template <class Record>
    void ReadList(std::vector<Record>& records, std::string_view error) {
        const auto count = bytes.Read<std::int16_t>();
        if (count < 0) bytes.MarkBad();
        for (int i = 0; i < count && bytes.IsGood(); ++i) TakeInto(records);
        CheckEnd(error, count);
    }
    template <class Record>
    void TakeInto(std::vector<Record>& records) {
        Record record;
        Take(record);
        // An incomplete record is dropped and the callers' loops then stop. Nothing is skipped in
        // the middle, so entry k is still record k of the file.
        if (bytes.IsGood()) records.push_back(record);
    }

    // Logs both a failed read and a wrong length, too short or too long: a section at 92 with size
    // 31 must end at exactly 123. Nothing already stored is undone.
    void CheckEnd(std::string_view error, const auto&... counts) {
        if (!bytes.IsGood() || static_cast<std::int64_t>(bytes.Position()) != start + size)
            Log::Error(error, offset, size, counts...);
    }

    RSceneData& data;
    ByteReader bytes;
    std::int64_t start;
    std::int32_t offset, size;    // as given by the table
};

void RSceneData::Describe() { Description<RSceneData>("SrpEngine.WebGL.RSceneData").Base<Object>(); }

// Expects a newly created object: the pools are resized and overwritten, but records and lightmap
// ids are appended to what is there.
void RSceneData::ReadDataInBuffer(std::string_view file) {
    // `Max` equals the number of sections, 11, as long as it stays last in the enumeration. The
    // order of the enumerators is the order of the table.
    constexpr auto sectionCount = static_cast<std::int32_t>(SerializeID::Max);
    ByteReader table(file);
    const auto headCount = table.Read<std::int32_t>();
    if (headCount != sectionCount) Log::Error("[RGUIDatas] ReadDataInBuffer, Error!, headCount数量不对，{0}", headCount);
    // Offsets are relative to the end of the table.
    const std::int64_t begin = 4 + std::int64_t{headCount} * 8;
    // A table with 12 entries puts `begin` at 4 + 12 * 8 = 100, and the last entry is ignored.
    // With fewer than 11, the remaining sections keep their defaults.
    for (std::int32_t section = 0; section < std::min(headCount, sectionCount); ++section) {
        const auto offset = table.Read<std::int32_t>();
        const auto size = table.Read<std::int32_t>();
        // A new reader for each section keeps a bad state from spreading to the next one.
        Reader(*this, file, begin + offset, offset, size).Read(static_cast<SerializeID>(section));
    }
}

Vector3 RSceneData::GetVector(int float3Id, Vector3 otherwise) const { return Pick(float3Pool, float3Id, otherwise); }
Vector4 RSceneData::GetVector4(int float4Id, Vector4 otherwise) const { return Pick(float4Pool, float4Id, otherwise); }

Quaternion RSceneData::GetRotation(int float4Id) const {
    // The stored vector has w last, while the quaternion is built with w first. The fallback (0,
    // 0, 0, 1) therefore becomes w = 1, which is no rotation.
    const Vector4 found = GetVector4(float4Id, {0, 0, 0, 1});
    return {found.w, found.x, found.y, found.z};
}

Color RSceneData::GetColor(int float4Id) const {
    // No fallback is passed, so an invalid id gives zero in all four channels, including the last.
    const Vector4 found = GetVector4(float4Id);
    return {found.x, found.y, found.z, found.w};
}

}    // namespace client
