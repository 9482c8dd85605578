#include "Source.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "engine/base/Text.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

std::string OneLine(const Path& file, std::string_view text) {
    while (!text.empty() && (text.front() == '.' || text.front() == ':' || text.front() == ' ')) text.remove_prefix(1);
    return file.generic_string() + ": " + std::string(text);
}

/// Throws if an object has a field twice: the parser would keep the last value without a word.
void CheckFields(const Path& file, const std::string& text) {
    using Event = Json::parse_event_t;
    struct Level {    // an object or array that is being read
        bool isArray = false;
        int elements = 0;
        std::set<std::string> fields = {};
        std::string current = {};    // the field or element that is being read, as in ".color" or "[2]"
    };
    std::vector<Level> levels;
    const auto check = [&](int, Event event, Json& parsed) {
        if (event == Event::object_end || event == Event::array_end) {
            levels.pop_back();
            return false;    // drops it, because the parser looks through all elements that it keeps after each further one
        } else if (event == Event::key) {
            const std::string& field = parsed.get_ref<const std::string&>();
            levels.back().current = "." + field;
            if (levels.back().fields.insert(field).second) return true;
            std::string path;
            for (const Level& level : levels) path += level.current;
            throw SourceError(file, path + ": given twice");
        } else {
            if (!levels.empty() && levels.back().isArray)
                levels.back().current = "[" + std::to_string(levels.back().elements++) + "]";
            if (event != Event::value) levels.push_back({.isArray = event == Event::array_start});
        }
        return true;
    };
    std::ignore = Json::parse(text, check, true, true);
}

}    // namespace

SourceError::SourceError(const Path& file, std::string_view text) : std::runtime_error(OneLine(file, text)) {}

std::string ReadSource(const Path& file) {
    std::optional<std::string> content = engine::ReadFile(file);
    if (!content) throw SourceError(file, "can't be read");
    return std::move(*content);
}

Json ReadJsonSource(const Path& file) {
    const std::string text = ReadSource(file);
    try {
        Json json = engine::ParseJson(text, true);
        CheckFields(file, text);
        return json;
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
