#include "Packs.h"

#include <brotli/encode.h>
#include <openssl/evp.h>

#include "ByteWriter.h"

namespace builder {
namespace {

// The client refuses packs that would take more memory than this.
constexpr std::size_t largestBody = 100 * 1024 * 1024 - 1;

// From 9 up the size hardly falls, and the time grows tenfold.
constexpr int compressionQuality = 9;

std::string Compress(std::string_view body) {
    // A window beyond 16 bits needs tables of many megabytes. Setting them up takes longer than compressing a small pack.
    const int windowBits = body.size() < (1 << 16) ? 16 : BROTLI_DEFAULT_WINDOW;
    std::size_t size = BrotliEncoderMaxCompressedSize(body.size());
    std::string compressed(size, '\0');
    if (!BrotliEncoderCompress(compressionQuality, windowBits, BROTLI_MODE_GENERIC, body.size(),
                               reinterpret_cast<const std::uint8_t*>(body.data()), &size,
                               reinterpret_cast<std::uint8_t*>(compressed.data())))
        throw std::runtime_error("a pack could not be compressed");
    compressed.resize(size);
    return compressed;
}

// First the length of the table, then its entries with name, offset and size, then the files. Offsets count from the first
// file.
template <class NameLength>
std::string JoinFiles(const std::vector<PackedFile>& files) {
    ByteWriter table;
    std::string all;
    for (const PackedFile& file : files) {
        table.WriteText<NameLength>(file.name);
        table.WriteCount<std::int32_t>(all.size());
        table.WriteCount<std::int32_t>(file.content.size());
        all += file.content;
    }
    ByteWriter body;
    body.WriteText<std::int32_t>(table.Bytes());
    return body.Bytes() + all;
}

}    // namespace

std::string WritePack(std::string_view body, bool isCompressed) {
    if (body.size() > largestBody)
        throw std::length_error("a pack holds " + std::to_string(body.size()) + " bytes, over 100 MiB");
    const std::string compressed = isCompressed ? Compress(body) : std::string(body);
    ByteWriter pack;
    pack.WriteCount<std::int32_t>(12 + compressed.size());
    pack.Write<std::int32_t>(isCompressed);
    pack.WriteCount<std::int32_t>(body.size());
    return pack.Bytes() + compressed;
}

std::string JoinBundles(const std::vector<PackedFile>& bundles) { return JoinFiles<std::int16_t>(bundles); }
std::string JoinScripts(const std::vector<PackedFile>& scripts) { return JoinFiles<std::int32_t>(scripts); }

std::string WriteSmallPicturesPack(const std::vector<SmallPictures>& bundles) {
    ByteWriter body;
    body.WriteCount<std::int32_t>(bundles.size());
    std::string all;
    for (const SmallPictures& bundle : bundles) {
        body.Write<std::int32_t>(bundle.nameId);
        body.WriteCount<std::int32_t>(all.size());
        body.WriteCount<std::int32_t>(bundle.content.size());
        all += bundle.content;
    }
    return WritePack(body.Bytes() + all, false);
}

std::string Md5(std::string_view content) {
    unsigned char digest[16];
    if (!EVP_Digest(content.data(), content.size(), digest, nullptr, EVP_md5(), nullptr)) throw std::runtime_error("no MD5");
    std::string text;
    for (const unsigned char byte : digest) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

}    // namespace builder
