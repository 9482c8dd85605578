#pragma once

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Renderer.h"
#include "render/features/IFeature.h"

namespace client {

/// Draws nothing, but its cameras get a depth map.
class WaterDepthFeature final : public IFeature {
public:
    void Execute(PassEvent, PipelineContext&) override {}
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap; }
    std::string_view GetFeatureType() const override { return "WaterDepthFeature"; }
};

/// Shows water at its best while the camera is near it: in one of the boxes there is a depth map, and the water has the
/// material that needs one.
class SceneWaterDepthCom final : public Component {
public:
    static void Describe();

    struct Area {
        Vector3 center, extens;    // its whole size; the faces belong to it
    };
    struct WaterItem {
        Ref<Renderer> renderer;
        Ref<Material> originalMaterial, highQualityMaterial;
    };
    static inline bool forceNoDepth = false;    // never, for all of them

    std::vector<Area> areas;
    std::vector<WaterItem> waterItems;

    void OnEnterArea();
    void OnExitArea();

    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    bool IsCameraInside() const;
    void Leave();

    WaterDepthFeature depthMapFeature;
    bool isAddFeature = false;
    Ref<Camera> camera;
};

// Marks that scenes carry.
class WaterDepth final : public Component {};
class WaterReflection final : public Component {};

}    // namespace client
