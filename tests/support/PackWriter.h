#pragma once

#include <cstdint>
#include <random>
#include <string>
#include <utility>
#include <vector>

/// Writes packs and tables by hand, for tests of the code that reads them.
namespace packs {

std::string Int16(std::int64_t value);
std::string Int32(std::int64_t value);
std::string Text16(const std::string& text);    // preceded by its length
std::string Text32(const std::string& text);

/// A pack: the header of twelve bytes and the body, compressed with Brotli.
std::string Compressed(const std::string& body);
/// A pack: the header of twelve bytes and the uncompressed body.
std::string Plain(const std::string& body);

using Files = std::vector<std::pair<std::string, std::string>>;    // name and content
std::string BundlePackBody(const Files& files);
std::string LuaPackBody(const Files& files);

/// The string pool. `Id` gives a new text the next free id.
class Texts {
public:
    std::string Id(const std::string& text);
    std::string Section() const;

private:
    std::vector<std::string> texts;
};

/// The body of a configuration pack: sections in the order of their ids.
std::string ConfigurationBody(const std::vector<std::string>& sections);

/// Changes some random bytes, mostly in numbers, and sometimes the length.
std::string Mutate(std::string bytes, std::mt19937& random);

}    // namespace packs
