#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Names of the 32 layers that scene objects lie on. Content files and scripts use the names.
class Layers {
public:
    static constexpr int defaultLayer = 0;
    static constexpr int ignoreRaycast = 2;

    /// The number of a layer, or -1.
    static int NumberOf(std::string_view name);
    static const std::string& NameOf(int layer);    // empty when it has none
    /// In the order of their numbers; empty names leave a number free.
    static void SetNames(std::vector<std::string> names);
};

}    // namespace engine
