#pragma once

#include "core/Client.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// The material database.
class MaterialDatas {
public:
    static void Initialize(const Ref<AssetBundle>& /*shaders*/) {}
    static void Update() {}
    static void OnGameStop() {}
};

}    // namespace client
