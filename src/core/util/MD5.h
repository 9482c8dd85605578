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
    /// Whether a file may be the one with this digest. False only if `md5` is the digest of something else: any other text, such as
    /// the version of an operator who doesn't use digests, says nothing about the file.
    static bool MayBe(std::string_view file, std::string_view md5);
};

}    // namespace client
