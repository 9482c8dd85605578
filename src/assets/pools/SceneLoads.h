#pragma once

#include "core/Client.h"

namespace client {

/// Loads engine scenes from bundles. It does nothing until scenes come in bundles.
class SceneLoads {
public:
    static void Initialize() {}
    static void Update() {}
    static void OnGameStop() {}
};

}    // namespace client
