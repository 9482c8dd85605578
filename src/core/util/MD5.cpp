#include "core/util/MD5.h"

#include <openssl/evp.h>

#include <array>
#include <cerrno>
#include <cstring>

#include "engine/base/ByteReader.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

std::array<unsigned char, 16> Digest(std::string_view bytes) {
    std::array<unsigned char, 16> digest{};
    if (EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, EVP_md5(), nullptr) != 1)
        throw std::runtime_error("MD5 is not available");
    return digest;
}

}    // namespace

void MD5::Describe() {
    Description<MD5>("MD5").StaticOnly().Static("GetMD5FromString", &GetMD5FromString).Static("GetMD5FromFile", &GetMD5FromFile);
}

std::uint32_t MD5::GetMD5FromString(std::string_view text) {
    const auto digest = Digest(text);
    return ByteReader(digest.data(), digest.size()).Read<std::uint32_t>();
}

std::uint32_t MD5::GetMD5FromFile(const std::string& path) {
    errno = EISDIR;    // the reason for a folder, which can be opened but not read
    const auto content = ReadFile(path);
    if (!content) throw std::runtime_error("GetMD5FromFile fail:" + path + ": " + std::strerror(errno));
    return GetMD5FromString(*content);
}

void MD52::Describe() { Description<MD52>("MD52").StaticOnly().Static("GetMD5", &GetMD5); }

std::string MD52::GetMD5(std::string_view text) {
    std::string digits;
    for (const unsigned char byte : Digest(text)) digits += Format("{0:x2}", byte);
    return digits;
}

bool MD52::MayBe(std::string_view file, std::string_view md5) {
    constexpr std::size_t digits = 32;
    const bool isDigest = md5.size() == digits && md5.find_first_not_of("0123456789abcdefABCDEF") == md5.npos;
    return !isDigest || GetMD5(file) == ToLower(md5);
}

}    // namespace client
