#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace builder {

/// One file inside a pack.
struct PackedFile {
    std::string name;
    std::string content;
};

/// A download pack: 12 bytes with file size, a flag and the size of the body, then the body. Compressed with Brotli,
/// except for the few kinds that the client reads in place.
std::string WritePack(std::string_view body, bool isCompressed = true);

/// The body of a pack of bundles. The client loads all of them when the pack arrives.
std::string JoinBundles(const std::vector<PackedFile>& bundles);

/// The body of a pack of scripts. They have the names that `require` takes: lower case, without folder and extension.
std::string JoinScripts(const std::vector<PackedFile>& scripts);

/// A bundle of tiny pictures. One pack contains all such bundles. `nameId` is the bundle's name in the string table.
struct SmallPictures {
    int nameId;
    std::string content;
};
/// The whole file, header included.
std::string WriteSmallPicturesPack(const std::vector<SmallPictures>& bundles);

/// 32 lower-case hexadecimal digits: the version of a file, and the end of its name.
std::string Md5(std::string_view content);

}    // namespace builder
