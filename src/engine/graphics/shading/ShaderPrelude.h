#pragma once

namespace engine {

/// Inserted before the code of every shader. It declares everything that the engine offers to shaders.
extern const char* const shaderPrelude;
/// Appended to the code of a vertex stage that draws skinned meshes.
extern const char* const skinnedMain;
/// Inserted before the code of a shader with "inScreens". It declares `InScreen`.
extern const char* const screenPrelude;

}    // namespace engine
