/*
 * Prepares the sample game's folder and the process's environment for whole-client tests, and
 * tells script errors from other log messages.
 */
#include "support/WholeRun.h"

#include <cstdlib>

#include <nlohmann/json.hpp>

#include "engine/base/Files.h"

void CopySample(const std::filesystem::path& to, SampleQuality quality) {
    std::filesystem::copy(SOURCE_DIR "/sample", to, std::filesystem::copy_options::recursive);
    if (quality == SampleQuality::AsItIs) return;
    const std::filesystem::path file = to / "bundles/misc/bundle/qualityconfig.asset.json";
    auto table = nlohmann::ordered_json::parse(engine::ReadFile(file).value(), nullptr, true, /* ignore_comments */ true);
    auto& levels = table.at("levels");
    const auto lowest = levels.back();
    // The number of levels stays the same, so a level chosen by its index still exists.
    for (auto& level : levels) level = lowest;
    engine::WriteFile(file, table.dump());
}

// The 0 keeps a folder that the environment already names.
void PrepareDriver() { ::setenv("MESA_SHADER_CACHE_DIR", BUILD_DIR "/shaders", 0); }

bool IsScriptError(std::string_view message) { return message.find("stack traceback:") != std::string_view::npos; }
