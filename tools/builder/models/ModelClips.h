#pragma once

#include "ModelFile.h"
#include "engine/animation/AnimationClip.h"

namespace builder {

/// A clip of a model, for the skeleton that its file describes.
struct ModelClip {
    std::string name;    // "walk"; no other clip of the file has it
    engine::Ref<engine::AnimationClip> clip;
};

/// Curves and wide turns become straight lines between more keys, and what never changes has one. Warns of what can't be moved.
std::vector<ModelClip> ReadClips(const ModelFile& model);

/// "hero_walk.clip" for the clip "walk" of "hero.gltf".
Asset MakeClipAsset(const ModelFile& model, const ModelClip& clip);

}    // namespace builder
