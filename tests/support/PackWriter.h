#pragma once

#include <cstdint>
#include <random>
#include <string>
#include <utility>
#include <vector>

/// Packs and tables by hand, number by number.
namespace packs {

std::string Int16(std::int64_t value);
std::string Int32(std::int64_t value);
std::string Text16(const std::string& text);    // behind its length
std::string Text32(const std::string& text);

/// Twelve bytes and a Brotli body.
std::string Compressed(const std::string& body);
/// Twelve bytes and the body as it is.
std::string Plain(const std::string& body);

using Files = std::vector<std::pair<std::string, std::string>>;    // name and content
std::string BundlePackBody(const Files& files);
std::string LuaPackBody(const Files& files);

/// The string pool: a text gets the next id when it is first asked for.
class Texts {
public:
    std::string Id(const std::string& text);
    std::string Section() const;

private:
    std::vector<std::string> texts;
};

/// The body of a configuration pack: sections in the order of their ids.
std::string ConfigurationBody(const std::vector<std::string>& sections);

/// Changes some bytes, mostly numbers, and sometimes the length.
std::string Mutate(std::string bytes, std::mt19937& random);

}    // namespace packs
