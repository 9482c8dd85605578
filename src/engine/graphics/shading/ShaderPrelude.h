#pragma once

namespace engine {

/// Stands before the code of every shader; the names in it are all that the engine offers.
extern const char* const shaderPrelude;
/// Stands behind the code of a vertex stage that draws what bones bend.
extern const char* const skinnedMain;
/// Stands before the code of a shader with "inScreens": what `InScreen` does.
extern const char* const screenPrelude;

}    // namespace engine
