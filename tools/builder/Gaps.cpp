/*
 * Looks for parts that a game can't start or show its screens without, and returns a line for each
 * missing one instead of stopping at the first. It compares "game.json" with the folders and with
 * the packs that screens wait for, and builds nothing.
 */
#include "Gaps.h"

#include <algorithm>
#include <set>

#include "GamePlan.h"
#include "engine/base/Text.h"

namespace builder {
namespace {

/// Whether the folder or a subfolder has the file. Ignores upper and lower case, like the names of assets and scripts.
bool HasFile(const Path& folder, std::string_view name) {
    // Only the file's name is changed to lower case, so `name` must be given in lower case.
    return std::ranges::any_of(ListFolder(folder), [&](const Path& file) {
        return std::filesystem::is_directory(file) ? HasFile(file, name) : engine::ToLower(file.filename().string()) == name;
    });
}

}    // namespace

std::vector<std::string> FindGaps(const Path& game) {
    GamePlan::Describe();
    std::vector<std::string> gaps;
    const auto tell = [&](const char* file, const std::string& what) { gaps.push_back((game / file).string() + ": " + what); };

    const auto plan = ReadRecord<GamePlan>(game / "game.json");
    const auto start = plan.packs.find("initres");
    // Without an "initres" pack both bundles are reported.
    for (const char* bundle : {"misc/bundle", "shaders"})
        if (start == plan.packs.end() || std::ranges::find(start->second, bundle) == start->second.end())
            tell("game.json", std::string("packs.initres: \"") + bundle + "\" is missing, which the client needs at each start");
    if (!HasFile(game / "app/start", "first.scene.json"))
        tell("app/start/first.scene.json", "missing: the scene that the client begins with");
    if (!HasFile(game / "scripts/login", "startup.lua"))
        tell("scripts/login/lib/startup.lua", "missing: the script that the client runs first");

    // Holds the names as clients use them: the pack "login" is "lzmas/login_brotli".
    std::set<std::string> packs;
    for (const auto* part : {&plan.packs, &plan.smallPicturePacks})
        for (const auto& [name, bundles] : *part) packs.insert("lzmas/" + name + "_brotli");
    const char* const screens = "bundles/misc/bundle/uilodssetting.asset.json";
    // `flatten` puts all values of the nested record on one level, so a single loop sees them.
    // Without the file the value is null, and the loop does nothing.
    const Json waiting = std::filesystem::exists(game / screens) ? ReadJsonSource(game / screens).flatten() : Json();
    for (const Json& text : waiting) {
        // "$text:lzmas/login_brotli" becomes "lzmas/login_brotli". Numbers and other values become
        // an empty text, which the next line passes over.
        const std::string name = text.is_string() ? engine::Replace(text.get<std::string>(), "$text:", "") : "";
        if (name.starts_with("lzmas/") && packs.insert(name).second)    // each name only once
            tell(screens, name + ": game.json has no such pack, but screens wait for it");
    }
    return gaps;
}

}    // namespace builder
