#pragma once

#include <memory>
#include <vector>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// A list that scripts fill and pass to C++ code. Indices start at 0.
template <class T>
struct ScriptList {
    std::vector<T> items;
};

/// Describes the small classes and libraries that scripts expect of any standard library: logging, memory, URIs, lists.
void DescribeStandardClasses();

}    // namespace client
