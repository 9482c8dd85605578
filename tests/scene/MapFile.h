#pragma once

#include <string>
#include <vector>

#include "support/PackWriter.h"

namespace client {

/// The sections of an empty map. Tests replace some of them by valid or broken ones, and join them with
/// `packs::ConfigurationBody`.
struct MapSections : std::vector<std::string> {
    MapSections()
        : std::vector<std::string>{packs::Int16(0) + packs::Int16(0),     // vectors
                                   std::string(31, '\0'),                 // environment
                                   std::string(23, '\0'),                 // common data
                                   packs::Int16(0) + packs::Int16(31),    // renderers
                                   packs::Int16(0) + packs::Int16(24),    // effects
                                   packs::Int16(0) + packs::Int16(57),    // cameras
                                   packs::Int16(0) + packs::Int16(30),    // lights
                                   packs::Int16(0) + packs::Int16(35),    // reflection probes
                                   std::string(35, '\0'),                 // height fog
                                   packs::Int16(0),
                                   packs::Int16(0)} {}    // empty nodes, links
};

}    // namespace client
