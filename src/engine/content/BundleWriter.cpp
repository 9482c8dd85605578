/*
 * Collects assets and lays them out as one bundle file in memory. `Add` turns each record into
 * text at once, so later changes to the JSON have no effect. `Write` builds the table, appends the
 * data in the same order and fills in the checksum last. `AssetBundle::Open` reads the same layout
 * and calls the same `FindChecksum`, so a change to either must be made on both sides.
 */
#include "engine/content/BundleWriter.h"
#include "engine/object/Json.h"

#include <algorithm>
#include <cstring>

namespace engine {
namespace {

template <class T>
void Append(std::string& out, T value) {
    char bytes[sizeof(T)];
    std::memcpy(bytes, &value, sizeof(T));
    out.append(bytes, sizeof(T));
}

void AppendName(std::string& out, const std::string& name) {
    // A longer name would have its length cut to 16 bits: 65537 would be written as 1, and the
    // reader would lose its place.
    if (name.size() > 0xFFFF) throw std::length_error("The name is too long: " + name.substr(0, 60));
    Append(out, static_cast<std::uint16_t>(name.size()));
    out += name;
}

std::uint32_t CheckedSize(std::size_t size) {
    if (size > 0x7FFFFFFF) throw std::length_error("The bundle is too large");
    return static_cast<std::uint32_t>(size);
}

}    // namespace

void BundleWriter::Add(std::string assetName, std::string type, const Json& record, std::vector<std::string> blocks) {
    assets.push_back({std::move(assetName), std::move(type), WriteJson(record), std::move(blocks)});
}

std::string BundleWriter::Write() const {
    // The table's size does not depend on the offsets in it, so a first pass with zeros tells where the data begins.
    const auto table = [&](std::size_t data) {
        std::string out = "BNDL";
        Append(out, version);
        Append(out, std::uint64_t{0});    // room for the checksum, which is written last
        AppendName(out, name);
        Append(out, static_cast<std::uint16_t>(needs.size()));
        for (const std::string& need : needs) AppendName(out, need);
        Append(out, CheckedSize(assets.size()));
        // Assigns the next free offset. If the table takes 100 bytes, a record of 30 lands at 100,
        // its block of 8 at 130 and the next piece at 138.
        const auto place = [&](const std::string& piece) {
            Append(out, CheckedSize(data));
            Append(out, CheckedSize(piece.size()));
            data += piece.size();
        };
        for (const Asset& asset : assets) {
            AppendName(out, asset.name);
            AppendName(out, asset.type);
            place(asset.record);
            Append(out, static_cast<std::uint16_t>(asset.blocks.size()));
            for (const std::string& block : asset.blocks) place(block);
        }
        return out;
    };
    std::string out = table(table(0).size());
    // Must follow the order of the `place` calls, or the offsets point to the wrong pieces.
    for (const Asset& asset : assets) {
        out += asset.record;
        for (const std::string& block : asset.blocks) out += block;
    }
    const std::uint64_t checksum = FindChecksum(out);
    // The field starts at byte 16 - 8 = 8, after the mark and the version, and lies outside the
    // range that is summed.
    std::memcpy(&out[checkedFrom - sizeof(checksum)], &checksum, sizeof(checksum));
    return out;
}

std::uint64_t BundleWriter::FindChecksum(std::string_view file) {
    // Reads eight bytes at a time, because players wait for the checksum of each bundle.
    std::uint64_t sum = file.size();
    // A file shorter than the header leaves nothing to sum, as removing more than there is would
    // be undefined.
    for (file.remove_prefix(std::min(checkedFrom, file.size())); !file.empty();) {
        std::uint64_t word = 0;
        // The last word may be partial and is filled up with zeros. The sum starts from the file
        // size, so added zeros at the end still count.
        const std::size_t size = std::min(sizeof(word), file.size());
        std::memcpy(&word, file.data(), size);
        sum = (sum ^ word) * 0x9E3779B97F4A7C15u;
        // Multiplying carries changes only towards higher bits; this brings them back down.
        sum ^= sum >> 32;
        file.remove_prefix(size);
    }
    return sum;
}

}    // namespace engine
