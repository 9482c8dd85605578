#pragma once

#include <filesystem>
#include <string_view>

// What the tests that run the whole client have in common.

enum class SampleQuality {
    Lowest,    // whichever level the scripts choose: without a graphics card, shadow maps cost more than all the rest
    AsItIs,    // for tests of the picture
};

/// Copies the sources of the sample game to a new folder, where a test may change them.
void CopySample(const std::filesystem::path& to, SampleQuality quality);

/// Lets the driver keep its machine code in one folder for all tests, in this process and those that it starts; the client's own
/// files of programs stay with its data. Call it before the first use of GL.
void PrepareDriver();

/// Whether a message tells of an error of a script. Schedulers and the start log those as plain errors, not as exceptions.
bool IsScriptError(std::string_view message);
