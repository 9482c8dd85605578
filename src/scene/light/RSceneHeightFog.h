/*
 * Ties the general height fog to one map: the scene data held from Initialize to Release provides
 * the values that the base class asks for.
 */
#pragma once

#include "render/features/environment/HeightFog.h"
#include "scene/data/RSceneData.h"

namespace client {

/// The height fog of a map.
class RSceneHeightFog final : public HeightFog {
public:
    void Initialize(const Ref<RSceneData>& newSceneData);
    void Release();
    std::string_view GetFeatureType() const override { return "RSceneHeightFog"; }

private:
    Values GetValues() const override;

    Ref<RSceneData> sceneData;
};

}    // namespace client
