#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The names of the 32 layers of scene objects. Content files and scripts use the names.
class Layers {
public:
    static constexpr int defaultLayer = 0;
    static constexpr int ignoreRaycast = 2;

    /// The number of a layer, or -1.
    static int NumberOf(std::string_view name);
    static const std::string& NameOf(int layer);    // empty if it has none
    /// In the order of their numbers. An empty name leaves a number unused.
    static void SetNames(std::vector<std::string> names);
};

}    // namespace engine
