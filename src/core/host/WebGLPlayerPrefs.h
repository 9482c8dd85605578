#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Small values that are kept between runs of the program. The web page and the WeChat host have no store for them: there,
/// nothing is written and reads return fixed values. Main thread only.
class WebGLPlayerPrefs {
public:
    static void Describe();

    static void SetInt(std::string_view key, int value);
    static int GetInt(std::string_view key, int defaultValue);
    static void SetFloat(std::string_view key, float value);
    static float GetFloat(std::string_view key, float defaultValue);
    static void SetString(std::string_view key, std::string_view value);
    static std::string GetString(std::string_view key, std::string_view defaultValue);
    static bool HasKey(std::string_view key);
    static void DeleteKey(std::string_view key);
    static void Save();

    // For the statistics on the screen: the number of calls, and roughly how much data they read and wrote.
    static inline std::int32_t totalTimes = 0;
    static inline std::int32_t totalSize = 0;
};

/// The same functions without a store.
class WebPlayerPrefs {
public:
    static void SetInt(std::string_view, int) {}
    static int GetInt(std::string_view, int defaultValue) { return defaultValue; }
    static void SetFloat(std::string_view, float) {}
    static float GetFloat(std::string_view, float defaultValue) { return defaultValue; }
    static void SetString(std::string_view, std::string_view) {}
    static std::string GetString(std::string_view, std::string_view defaultValue) { return std::string(defaultValue); }
    static bool HasKey(std::string_view) { return false; }
    static void DeleteKey(std::string_view) {}
};

}    // namespace client
