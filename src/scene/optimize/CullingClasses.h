#pragma once

#include "engine/object/SceneObject.h"
#include "scene/parts/RSceneCullingUtility.h"

namespace client {

/// From how far things are seen that no tool has looked at yet: the larger, the farther. Layers of their own make some of them
/// more important, or less.
struct CullingClasses {
    using CullingDisType = RSceneCullingUtility::CullingDisType;

    /// `size` is that of the box around it.
    static CullingDisType CalcCullDistanceInEditor(const SceneObject& object, Vector3 size);
    static CullingDisType CalcCullEffectInEditor(const SceneObject& object, float size);
};

}    // namespace client
