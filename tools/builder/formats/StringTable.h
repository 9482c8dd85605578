#pragma once

#include <string>
#include <vector>

#include "Pool.h"

namespace builder {

/// Numbers for texts. Tables and templates refer to bundles, assets and MD5s by number. The texts are downloaded once, in the
/// start-up configuration.
class StringTable {
public:
    /// The empty text is -1: the client reads every unknown number as the empty text.
    int IdOf(const std::string& text) { return text.empty() ? -1 : pool.Add(text); }
    const std::vector<std::string>& Texts() const { return pool.Items(); }

    std::string Write() const;

private:
    Pool<std::string> pool;
};

}    // namespace builder
