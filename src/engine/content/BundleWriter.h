#pragma once

#include "engine/object/ValueType.h"

namespace engine {

/// Writes the file that `AssetBundle` reads. All numbers are little-endian, texts have a 16-bit length:
///     "BNDL", 32-bit version, 64-bit checksum of all that follows, name, 16-bit count of needed bundles with their names,
///     32-bit count of assets; for each its name, its type, 32-bit offset and size of the record (JSON text), 16-bit count
///     of blocks with 32-bit offset and size each; then the records and blocks. Offsets count from the beginning of the file.
class BundleWriter {
public:
    static constexpr std::uint32_t version = 2;
    static constexpr std::size_t checkedFrom = 16;    // the checksum covers everything from this byte on

    /// Detects damaged files. It does not protect against forged ones.
    static std::uint64_t FindChecksum(std::string_view file);

    explicit BundleWriter(std::string name, std::vector<std::string> needs = {})
        : name(std::move(name)), needs(std::move(needs)) {}

    /// A record refers to its n-th block as `{"block": n}`.
    void Add(std::string assetName, std::string type, const Json& record, std::vector<std::string> blocks = {});
    std::string Write() const;

private:
    struct Asset {
        std::string name, type, record;
        std::vector<std::string> blocks;
    };
    std::string name;
    std::vector<std::string> needs;
    std::vector<Asset> assets;
};

}    // namespace engine
