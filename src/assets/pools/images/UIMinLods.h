#pragma once

#include "core/Client.h"

namespace client {

/// The smallest pictures of UI images, shown until the real ones come.
class UIMinLods {
public:
    template <class Setting>
    static void Initialize(const Setting& /*setting*/) {}
    static void StartLoadLzmas() {}
    static void OnGameStop() {}

    static inline bool isUse = false;    // then templates need not wait for their own small pictures
};

}    // namespace client
