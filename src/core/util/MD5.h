#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Short checksums of texts and files for the scripts: the first four bytes of the digest.
struct MD5 {
    static void Describe();

    static std::uint32_t GetMD5FromString(std::string_view text);
    /// Throws when the file can't be read.
    static std::uint32_t GetMD5FromFile(const std::string& path);
};

struct MD52 {
    static void Describe();

    /// The whole digest as 32 lower-case hexadecimal digits.
    static std::string GetMD5(std::string_view text);
    /// Compares a file with the digest that a table or the server gives for it. Always true if `md5` is not a digest, because some
    /// operators put another text there.
    static bool MayBe(std::string_view file, std::string_view md5);
};

}    // namespace client
