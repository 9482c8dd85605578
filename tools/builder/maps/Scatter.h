#pragma once

#include "Ground.h"
#include "Source.h"

namespace builder {

/// Scatters copies of an object on the ground of a map, so that nobody has to write down thousands of places. Use it in a
/// template in place of a list of matrices:
///     "matrices": {"$scatter": {"map": "isle_main", "count": 900, "center": [12, -14], "radius": 8, "size": [0.7, 1.3]}}
struct Scatter {
    static void Describe();

    std::string map;
    int count = 0;
    engine::Vector2 center;    // x and z
    float radius = 1;
    engine::Vector2 size{1, 1};    // the smallest and the largest
    int seed = 1;                  // another number gives other places

    /// The same fields give the same places on every machine.
    Json FindPlaces(const Ground& ground) const;
};

}    // namespace builder
