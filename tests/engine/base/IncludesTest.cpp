#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <vector>

namespace engine {
namespace {

/// The headers of ours that each source file includes. All files are named by their paths below src.
using Includes = std::map<std::string, std::vector<std::string>>;

Includes ReadIncludes() {
    const std::filesystem::path root = std::filesystem::path(SOURCE_DIR) / "src";
    const std::string start = "#include \"";
    Includes includes;
    for (const auto& file : std::filesystem::recursive_directory_iterator(root)) {
        if (file.path().extension() != ".h" && file.path().extension() != ".cpp") continue;
        std::vector<std::string>& names = includes[file.path().lexically_relative(root)];
        std::ifstream text(file.path());
        for (std::string line; std::getline(text, line);)
            if (line.starts_with(start)) names.push_back(line.substr(start.size(), line.rfind('"') - start.size()));
    }
    return includes;
}

/// The folders, the lowest floor first. A folder may include itself and the folders of lower floors, but no other one on its own
/// floor. The client's services call each other, so this rule holds only for its headers.
const std::vector<std::set<std::string>> floors = {
    {"engine/base"},
    {"engine/lua"},
    {"engine/object"},
    {"engine/content"},
    {"engine/audio", "engine/bridge", "engine/graphics", "engine/tween", "engine/web"},
    {"engine/animation", "engine/input", "engine/particles", "engine/physics", "engine/text"},
    {"engine/ui"},
    {"engine/app"},
    {"core"},
    {"assets", "audio", "net", "render", "script"},
    {"actors", "scene", "ui"},
    {"profiling"},
    {"root"},
    {"main.cpp"},
};

const std::string engineFolder = "engine/";

/// "engine/base", or "core".
std::string GetFolder(const std::string& file) {
    return file.substr(0, file.find('/', file.starts_with(engineFolder) ? engineFolder.size() : 0));
}

std::size_t GetFloor(const std::string& folder) {
    return std::ranges::find_if(floors, [&](const auto& floor) { return floor.contains(folder); }) - floors.begin();
}

/// The headers that include each other in a circle. Empty if `header` leads to no circle.
std::string FindCircle(const Includes& includes, const std::string& header, std::vector<std::string>& way,
                       std::set<std::string>& done) {
    if (const auto met = std::find(way.begin(), way.end(), header); met != way.end()) {
        std::string circle;
        for (auto step = met; step != way.end(); ++step) circle += *step + " > ";
        return circle + header;
    }
    if (!done.insert(header).second) return "";
    way.push_back(header);
    for (const std::string& next : includes.at(header))
        if (const std::string circle = FindCircle(includes, next, way, done); !circle.empty()) return circle;
    way.pop_back();
    return "";
}

TEST(Includes, PointDownAndHeadersNeverInACircle) {
    const Includes includes = ReadIncludes();
    ASSERT_TRUE(includes.contains("main.cpp"));
    std::set<std::string> done;
    for (const auto& [file, names] : includes) {
        const std::string folder = GetFolder(file);
        EXPECT_LT(GetFloor(folder), floors.size()) << folder << " needs a floor";
        const bool mayPointUp = !file.starts_with(engineFolder) && file.ends_with(".cpp");
        for (const std::string& name : names) {
            ASSERT_TRUE(includes.contains(name)) << file << " includes " << name << ", which is no path below src";
            EXPECT_TRUE(mayPointUp || GetFolder(name) == folder || GetFloor(GetFolder(name)) < GetFloor(folder))
                << file << " includes " << name;
        }
        std::vector<std::string> way;
        if (!file.ends_with(".h")) continue;
        EXPECT_EQ(FindCircle(includes, file, way, done), "");
    }
}

}    // namespace
}    // namespace engine
