#pragma once

namespace engine {

/// Stands before the code of every shader; the names in it are all that the engine offers.
extern const char* const shaderPrelude;

}    // namespace engine
