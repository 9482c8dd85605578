/*
 * Pairs an animation clip with its name; the list of a model's clips is empty for every model.
 */
#pragma once

#include "ModelFile.h"
#include "engine/animation/AnimationClip.h"

namespace builder {

struct ModelClip {
    std::string name;
    engine::Ref<engine::AnimationClip> clip;
};

inline std::vector<ModelClip> ReadClips(const ModelFile&) { return {}; }
inline Asset MakeClipAsset(const ModelFile&, const ModelClip&) { return {}; }

}    // namespace builder
