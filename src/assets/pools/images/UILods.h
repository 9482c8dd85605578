#pragma once

#include <string>

#include "assets/delivery/LoadPriority.h"

namespace client {

/// Levels of detail of UI images.
class UILods {
public:
    template <class Setting>
    static void Initialize(const Setting& /*setting*/) {}
    static void StartSteal() {}
    static void Update() {}
    static void OnGameStop() {}

    /// Whether a template waits for small pictures, the call that fetches them, and whether they are there.
    static bool IsNeedLoadTemplateLod(const std::string& /*bundleName*/, const std::string& /*assetName*/) { return false; }
    static void TryLoadTemplateLod(const std::string& /*bundleName*/, const std::string& /*assetName*/,
                                   LoadPriority /*loadPriority*/) {}
    static bool IsTemplateLodLoadComplete(const std::string& /*bundleName*/, const std::string& /*assetName*/) { return true; }
};

}    // namespace client
