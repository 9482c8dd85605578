#pragma once

#include "ModelFile.h"
#include "engine/animation/AnimationClip.h"

namespace builder {

/// A clip of a model, for the skeleton in the same file.
struct ModelClip {
    std::string name;    // "walk"; no other clip of the file has it
    engine::Ref<engine::AnimationClip> clip;
};

/// Reads the clips of a model. Curves and wide rotations become straight lines between more keys, and values that never change
/// keep one key. Logs a warning for targets that can't be animated.
std::vector<ModelClip> ReadClips(const ModelFile& model);

/// "hero_walk.clip" for the clip "walk" of "hero.gltf".
Asset MakeClipAsset(const ModelFile& model, const ModelClip& clip);

}    // namespace builder
