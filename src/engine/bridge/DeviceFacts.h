#pragma once

#include <string>

#include "engine/base/Files.h"

namespace engine {

enum class ScreenOrientation { Portrait, Landscape };

/// Facts about the program and the machine, and settings that the client requests from them. Filled in at the start; the fields of
/// "engine" in the setting file override what the machine reports.
struct DeviceFacts {
    static DeviceFacts& Get();
    /// Describes the fields, so that the setting file can name them.
    static void Describe();

    std::string version = "1.0.0";       // of the program
    std::string platform = "Android";    // the client behaves as on this platform
    bool isMobile = true;
    bool isEditor = false;    // runs inside the tool that the game is made with
    std::string model, operatingSystem, processor;
    int memoryMegabytes = 0;
    std::string crashReportId;    // the program's id with the service that collects crash reports

    Path dataPath = "data";     // the folder that the program writes to
    std::string packagePath;    // the folder of files installed with the program; empty: none

    // Requested by the client.
    ScreenOrientation orientation = ScreenOrientation::Landscape;
    bool isScreenAlwaysOn = false;
    bool runsInBackground = false;
    int targetFrameRate = -1;    // -1: as fast as the screen
};

}    // namespace engine
