/*
 * Turns an object's size into a culling class, then shifts the class by the object's layer and
 * limits it to the valid range. Sizes are compared as squares, which saves a square root for
 * bounding boxes.
 */
#include "scene/optimize/CullingClasses.h"

#include <algorithm>

#include "core/util/GameLayers.h"

namespace client {
namespace {

constexpr int none = static_cast<int>(CullingClasses::CullingDisType::CullNone);

int ClassOfSize(float squaredSize) {
    // The squares of 10, 25, 30, 35, 40, 50, 60, 100, 200 and 300. The result is the number of
    // limits not above the value: size 9 gives class 0, size 10 exactly gives 1, and 300 or more
    // gives 10.
    constexpr float limits[] = {100, 625, 900, 1225, 1600, 2500, 3600, 10000, 40000, 90000};
    return static_cast<int>(std::upper_bound(std::begin(limits), std::end(limits), squaredSize) - std::begin(limits));
}

CullingClasses::CullingDisType ChangeByLayer(int type, int layer) {
    if (layer == GameLayers::ImportantCullingDec1)
        type -= 1;
    else if (layer == GameLayers::ImportantCullingDec2)
        type -= 2;
    else if (layer == GameLayers::ImportantCulling1)
        type += 1;
    else if (layer == GameLayers::ImportantCulling2)
        type += 2;
    else if (layer == GameLayers::ImportantCullingMax)
        type = none;
    return static_cast<CullingClasses::CullingDisType>(std::clamp(type, 0, none));
}

}    // namespace

CullingClasses::CullingDisType CullingClasses::CalcCullDistanceInEditor(const SceneObject& object, Vector3 size) {
    constexpr float lowHeight = 8;    // low objects are often hidden behind others
    if (object.GetLayer() == GameLayers::Walkable) return CullingDisType::CullNone;
    int type = ClassOfSize(glm::dot(size, size));
    // A size of (20, 5, 20) gives 825 and so class 2, which the height of 5 lowers to 1. Class 0
    // becomes -1 here, and the clamp in ChangeByLayer brings it back into range.
    if (type < none && size.y < lowHeight) --type;
    return ChangeByLayer(type, object.GetLayer());
}

CullingClasses::CullingDisType CullingClasses::CalcCullEffectInEditor(const SceneObject& object, float size) {
    return ChangeByLayer(ClassOfSize(size * size), object.GetLayer());
}

}    // namespace client
