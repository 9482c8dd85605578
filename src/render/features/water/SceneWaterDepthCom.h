#pragma once

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Renderer.h"
#include "render/features/IFeature.h"

namespace client {

/// Draws nothing, but requests a depth map for its cameras.
class WaterDepthFeature final : public IFeature {
public:
    void Execute(PassEvent, PipelineContext&) override {}
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap; }
    std::string_view GetFeatureType() const override { return "WaterDepthFeature"; }
};

/// Improves the water while the camera is near it. Inside one of the areas, the camera gets a depth map, and the water gets a
/// material that uses it.
class SceneWaterDepthCom final : public Component {
public:
    static void Describe();

    struct Area {
        Vector3 center, extens;    // `extens` is the full size; the faces are part of the area
    };
    struct WaterItem {
        Ref<Renderer> renderer;
        Ref<Material> originalMaterial, highQualityMaterial;
    };
    static inline bool forceNoDepth = false;    // switches this off for all instances

    std::vector<Area> areas;
    std::vector<WaterItem> waterItems;

    void OnEnterArea();
    void OnExitArea();

    void OnFrame() override;
    void OnDisabled() override;

private:
    void FindCamera();
    bool IsCameraInside() const;
    void Leave();

    WaterDepthFeature depthMapFeature;
    bool isAddFeature = false;
    Ref<Camera> camera;
};

// Markers that scenes may contain.
class WaterDepth final : public Component {};
class WaterReflection final : public Component {};

}    // namespace client
