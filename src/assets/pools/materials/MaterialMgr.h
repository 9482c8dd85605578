#pragma once

#include "core/Client.h"

namespace client {

/// Gives renderers their own copies of shared materials. It does nothing until materials come from the database.
class MaterialMgr {
public:
    static void Update() {}
    static void OnGameStop() {}
};

}    // namespace client
