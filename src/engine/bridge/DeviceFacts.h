#pragma once

#include <string>

#include "engine/base/Files.h"

namespace engine {

enum class ScreenOrientation { Portrait, Landscape };

/// Facts about the program and the machine, and the wishes that the client has for them. The program fills
/// it in at the start; the fields of "engine" in the setting file go before what the machine says.
struct DeviceFacts {
    static DeviceFacts& Get();
    /// Describes it, so that the setting file can name its fields.
    static void Describe();

    std::string version = "1.0.0";       // of the program
    std::string platform = "Android";    // the client runs as its phone build does
    bool isMobile = true;
    bool isEditor = false;    // runs inside the tool that the game is made with
    std::string model, operatingSystem, processor;
    int memoryMegabytes = 0;
    std::string crashReportId;    // the program's id with the service that collects crash reports

    Path dataPath = "data";     // what the program writes
    std::string packagePath;    // what came with the program; empty: nothing

    // What the client asks for.
    ScreenOrientation orientation = ScreenOrientation::Landscape;
    bool isScreenAlwaysOn = false;
    bool runsInBackground = false;
    int targetFrameRate = -1;    // -1: as fast as the screen
};

}    // namespace engine
