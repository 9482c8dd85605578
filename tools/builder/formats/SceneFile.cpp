/*
 * Serialises one map into eleven sections, with records of fixed size for the objects.
 * `SceneFile::Write` passes each list through one `SceneWriter`, which writes the fields common to
 * all nodes and collects vectors, rotations and colours in two pools while the records are made.
 * The pools are therefore complete only after the last record, although they form the first
 * section. Names and tags are added to the string table on the way, so that table has to be
 * written after the maps.
 */
#include "SceneFile.h"

#include "ByteWriter.h"

namespace builder {
namespace {

// Writes the fields of one map. Vectors and colours are stored in pools, and the fields have their indices.
class SceneWriter {
public:
    explicit SceneWriter(StringTable& strings) : strings(strings) {}

    // The return type is part of the format: `ByteWriter::Write` takes the width from its
    // argument, so each index fills two bytes.
    std::int16_t Place(engine::Vector3 value) { return Narrow(triples.Add({value.x, value.y, value.z})); }
    std::int16_t Place(const engine::Color& value) { return Place(std::array{value.r, value.g, value.b, value.a}); }
    std::int16_t Place(engine::Quaternion value) { return Place(std::array{value.x, value.y, value.z, value.w}); }
    // Colours, rotations and texture placements share this pool. White and the placement {1, 1, 1,
    // 1} get the same index.
    std::int16_t Place(const std::array<float, 4>& value) { return Narrow(quadruples.Add(value)); }

    // The start of every node's record, 15 bytes: 4 for the tag, 1 for the layer, 2 for each of
    // the three pool indices and 2 for each link.
    void Write(ByteWriter& out, const SceneFile::Node& node) {
        out.Write<std::int32_t>(strings.IdOf(node.tag));
        out.WriteCount<std::uint8_t>(node.layer);
        out.Write(Place(node.position));
        out.Write(Place(node.rotation));
        out.Write(Place(node.scale));
        out.WriteCount<std::int16_t>(node.link);
        out.WriteCount<std::int16_t>(node.parentLink);
    }

    // A count, the size of a record, and the records.
    template <class Record>
    std::string WriteAll(const std::vector<Record>& records, std::uint16_t size, const auto& writeRecord) {
        ByteWriter out;
        out.WriteCount<std::int16_t>(records.size());
        out.Write(size);
        for (const Record& record : records) {
            Write(out, record);
            writeRecord(out, record);
        }
        // Catches a field that was added or removed without a new `size`. Three renderers must
        // give 4 + 3 × 31 = 97 bytes. An empty list passes with any size, as only the 4 bytes of
        // the header are there.
        if (out.Bytes().size() != 4 + records.size() * size) throw std::logic_error("a record of a map has the wrong size");
        return out.Bytes();
    }

    std::string WritePools() const {
        ByteWriter out;
        out.WriteCount<std::int16_t>(triples.Items().size());
        for (const auto& value : triples.Items())
            for (const float part : value) out.Write(part);
        out.WriteCount<std::int16_t>(quadruples.Items().size());
        for (const auto& value : quadruples.Items())
            for (const float part : value) out.Write(part);
        return out.Bytes();
    }

private:
    static std::int16_t Narrow(int place) {
        // The limit holds for each pool separately, and repeated values do not count towards it.
        if (!std::in_range<std::int16_t>(place))
            throw std::length_error("the map has more than 32767 different places, rotations or colours");
        return static_cast<std::int16_t>(place);
    }

    StringTable& strings;
    Pool<std::array<float, 3>> triples;
    Pool<std::array<float, 4>> quadruples;
};

}    // namespace

std::string SceneFile::Write(StringTable& strings) const {
    SceneWriter writer(strings);

    // This section has neither a count nor a record size, so the order and widths of these lines
    // are the whole format.
    ByteWriter air;
    air.Write(writer.Place(environment.shadow));
    air.Write(writer.Place(environment.ambient));
    air.Write(writer.Place(environment.ambientGround));
    air.Write(writer.Place(environment.ambientEquator));
    air.Write(writer.Place(environment.ambientSky));
    air.WriteCount<std::uint8_t>(environment.ambientMode);
    air.Write(environment.fogDensity);
    air.Write(writer.Place(environment.fog));
    air.WriteCount<std::uint8_t>(environment.fogMode);
    air.Write(environment.fogEnd);
    air.Write(environment.fogStart);
    air.Write<std::uint8_t>(environment.hasFog);
    air.Write(environment.ambientIntensity);

    ByteWriter common;
    common.Write<std::int32_t>(strings.IdOf(name));
    common.Write(writer.Place(shadowRotation));
    common.Write<std::int32_t>(skyMeshId);
    common.Write<std::int32_t>(skyTextureId);
    common.Write<std::int32_t>(lowSkyTextureId);
    // Widened to four bytes, unlike the other pool indices.
    common.Write<std::int32_t>(writer.Place(skyTexturePlace));
    common.WriteCount<std::uint8_t>(lightmaps.size());
    for (const Lightmap& lightmap : lightmaps) {
        common.Write<std::int32_t>(lightmap.textureId);
        common.Write<std::int32_t>(lightmap.lowTextureId);
    }

    // 31 bytes: the 15 of the node and 16 written here. The sizes of the lists below are made up
    // in the same way.
    const std::string rendererTable = writer.WriteAll(renderers, 31, [&](ByteWriter& out, const Renderer& renderer) {
        out.WriteCount<std::uint8_t>(renderer.cullingDistance);
        out.WriteCount<std::uint8_t>(renderer.meshSize);
        out.WriteCount<std::int16_t>(renderer.mesh);
        out.WriteCount<std::int16_t>(renderer.material);
        // 255 stands for no lightmap. The number of lightmaps is a byte too, so the highest real
        // index is 254.
        out.WriteCount<std::uint8_t>(renderer.lightmap < 0 ? 255 : renderer.lightmap);
        out.Write(writer.Place(renderer.lightmapPlace));
        out.WriteCount<std::uint8_t>(renderer.reflectionProbeUse);
        out.WriteCount<std::uint8_t>(renderer.lightProbeUse);
        out.Write(renderer.renderingLayers);
        out.Write<std::uint8_t>(renderer.hasCollider);
    });
    const std::string effectTable = writer.WriteAll(effects, 24, [](ByteWriter& out, const Effect& effect) {
        out.WriteCount<std::uint8_t>(effect.cullingDistance);
        out.Write<std::int32_t>(effect.bundleId);
        out.Write<std::int32_t>(effect.assetId);
    });
    const std::string cameraTable = writer.WriteAll(cameras, 57, [&](ByteWriter& out, const Camera& camera) {
        out.Write<std::uint8_t>(camera.isEnabled);
        out.Write<std::uint8_t>(camera.isOrthographic);
        out.Write(camera.orthographicSize);
        out.WriteCount<std::uint8_t>(camera.clear);
        out.Write(writer.Place(camera.background));
        // A set of bits, not a count: the default -1 has all 32 bits set. The same goes for both
        // kinds of layers of a light.
        out.Write<std::int32_t>(camera.layers);
        out.Write(camera.fieldOfView);
        out.Write(camera.near);
        out.Write(camera.far);
        out.Write(camera.depth);
        out.Write<std::uint8_t>(camera.isMinimap);
        out.Write<std::int32_t>(camera.minimapWidth);
        out.Write<std::int32_t>(camera.minimapHeight);
        out.Write(camera.minimapYaw);
    });
    const std::string lightTable = writer.WriteAll(lights, 30, [&](ByteWriter& out, const Light& light) {
        out.WriteCount<std::uint8_t>(light.type);
        out.Write(writer.Place(light.color));
        out.Write(light.intensity);
        out.Write<std::int32_t>(light.layers);
        out.Write<std::int32_t>(light.renderingLayers);
    });
    // Size and centre go into the pool of triples, together with positions and scales.
    const std::string probeTable = writer.WriteAll(reflectionProbes, 35, [&](ByteWriter& out, const ReflectionProbe& probe) {
        out.Write<std::int32_t>(probe.cubemapId);
        out.Write<std::int32_t>(probe.importance);
        out.Write(probe.intensity);
        out.Write(probe.blendDistance);
        out.Write(writer.Place(probe.size));
        out.Write(writer.Place(probe.center));
    });

    ByteWriter fog;
    fog.Write<std::uint8_t>(heightFog.isOn);
    fog.Write(writer.Place(heightFog.color));
    // The eight numbers are stored directly, not in a pool, and a reader knows them only by this
    // order.
    for (const float value : {heightFog.density, heightFog.rate, heightFog.heightStart, heightFog.heightEnd, heightFog.heightRate,
                              heightFog.depthStart, heightFog.depthEnd, heightFog.depthRate})
        fog.Write(value);

    // Only a count comes before these nodes, without the record size that `WriteAll` adds. Two
    // nodes take 2 + 2 × 15 = 32 bytes.
    ByteWriter emptyTable;
    emptyTable.WriteCount<std::int16_t>(empties.size());
    for (const Node& node : empties) writer.Write(emptyTable, node);

    ByteWriter linkTable;
    linkTable.WriteCount<std::int16_t>(links.size());
    for (const Link& link : links) {
        linkTable.Write<std::int32_t>(strings.IdOf(link.name));
        // Matches the `link` of a node, not its position in a list.
        linkTable.WriteCount<std::int16_t>(link.link);
    }

    // `WritePools` has to run after the last `Place`. An index handed out later would point past
    // the end of the written pool.
    return JoinSections({writer.WritePools(), air.Bytes(), common.Bytes(), rendererTable, effectTable, cameraTable, lightTable,
                         probeTable, fog.Bytes(), emptyTable.Bytes(), linkTable.Bytes()});
}

}    // namespace builder
