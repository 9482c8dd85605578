#pragma once

#include <filesystem>
#include <string_view>

// Helpers for tests that run the whole client.

enum class SampleQuality {
    Lowest,    // every level looks like the lowest: shadow maps are very slow without a graphics card
    AsItIs,    // the sample's own quality levels, for tests of the picture
};

/// Copies the sources of the sample game to a new folder, where a test may change them.
void CopySample(const std::filesystem::path& to, SampleQuality quality);

/// Makes the graphics driver share one shader cache between all tests, in this process and in those that it starts. The client's
/// own shader cache stays in its data folder. Call it before the first use of GL.
void PrepareDriver();

/// Whether a log message reports a script error. Schedulers and the start log these as plain errors, not as exceptions.
bool IsScriptError(std::string_view message);
