#pragma once

#include "engine/object/SceneObject.h"
#include "scene/parts/RSceneCullingUtility.h"

namespace client {

/// Estimates the culling distances of objects that no tool has classified: larger objects are visible from farther away. Some
/// layers raise or lower the result.
struct CullingClasses {
    using CullingDisType = RSceneCullingUtility::CullingDisType;

    /// `size` is that of the object's bounding box.
    static CullingDisType CalcCullDistanceInEditor(const SceneObject& object, Vector3 size);
    static CullingDisType CalcCullEffectInEditor(const SceneObject& object, float size);
};

}    // namespace client
