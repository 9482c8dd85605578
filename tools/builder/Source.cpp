#include "Source.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

std::string OneLine(const Path& file, std::string_view text) {
    while (!text.empty() && (text.front() == '.' || text.front() == ':' || text.front() == ' ')) text.remove_prefix(1);
    return file.generic_string() + ": " + std::string(text);
}

}    // namespace

SourceError::SourceError(const Path& file, std::string_view text) : std::runtime_error(OneLine(file, text)) {}

std::string ReadSource(const Path& file) {
    std::optional<std::string> content = engine::ReadFile(file);
    if (!content) throw SourceError(file, "can't be read");
    return std::move(*content);
}

Json ReadJsonSource(const Path& file) {
    try {
        return engine::ParseJson(ReadSource(file), true);
    } catch (const Json::parse_error& error) {
        // "[json.exception...] parse error at line 3, column 7: syntax error while parsing ..."
        const std::string_view text = error.what();
        const std::size_t place = text.find("line ");
        throw SourceError(file, place == text.npos ? text : text.substr(place));
    }
}

Json ReadFieldsBeside(const Path& file) {
    const Path settings = file.string() + ".json";
    return std::filesystem::exists(settings) ? ReadJsonSource(settings) : Json::object();
}

std::string EndingOf(const Path& file) { return engine::ToLower(file.extension().string()); }

std::vector<Path> ListFolder(const Path& folder) {
    std::vector<Path> paths;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error))
        if (!entry.path().filename().string().starts_with('.')) paths.push_back(entry.path());
    std::sort(paths.begin(), paths.end());
    return paths;
}

}    // namespace builder
