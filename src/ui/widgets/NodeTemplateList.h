#pragma once

#include "core/Client.h"

namespace client {

/// Parts of screens that are made from templates.
class NodeTemplateList {
public:
    static void OnGameStop() {}
};

}    // namespace client
