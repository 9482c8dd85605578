#include "engine/base/Base64.h"

#include <openssl/evp.h>

namespace engine {

std::string ToBase64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');    // the library appends a zero byte
    const auto* from = reinterpret_cast<const unsigned char*>(bytes.data());
    EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), from, static_cast<int>(bytes.size()));
    text.pop_back();
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    // The library always decodes whole groups of three bytes, and accepts "=" anywhere as a zero.
    const std::size_t end = text.find('=');
    const std::size_t padding = end == std::string_view::npos ? 0 : text.size() - end;
    if (text.size() % 4 != 0 || padding > 2 || text.find_first_not_of('=', end) != std::string_view::npos) return std::nullopt;
    std::string bytes(text.size() / 4 * 3, '\0');
    const auto* from = reinterpret_cast<const unsigned char*>(text.data());
    if (EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()), from, static_cast<int>(text.size())) !=
        static_cast<int>(bytes.size()))
        return std::nullopt;
    bytes.resize(bytes.size() - padding);
    return bytes;
}

}    // namespace engine
