#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/shading/Material.h"
#include "engine/ui/RectTransform.h"
#include "render/features/IFeature.h"

namespace client {

/// A spotlight for new players: darkens the screen around a part of the UI.
///     mask.uiRect, mask.rootRect, mask.cam = button.transform, screen.transform, uiCamera
///     mask:DoChangeEffect()
/// The light follows the part while it closes. It is drawn with the shader "UI/GuideMask": by the material of the image on the
/// same object, which covers `rootRect`, or, on the object of a camera, by a pass over the whole picture of that camera.
class GuideMask final : public Component, public IFeature {
public:
    static void Describe();

    static inline Ref<GuideMask> Instance;    // the newest
    static inline float radius = 2;           // of the light at the beginning

    Ref<Material> ma;
    float ChangeSpeed = 1;        // decrease of the radius for each second of fixed steps
    float Acceleration = 0;       // factor for this speed in each frame near the end
    float waitTime = 0.8f;        // seconds of real time before it closes
    Ref<RectTransform> uiRect;    // what is lit
    Ref<Camera> cam;              // the camera that shows the UI
    Ref<RectTransform> rootRect;

    void DoChangeEffect();

    void OnCreated() override;
    void OnEnabled() override;
    void OnStart() override;
    void OnDisabled() override;

    // Only used on the object of a camera.
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    std::string_view GetFeatureType() const override { return "GuideMask"; }

private:
    bool HasTarget() const { return rootRect && uiRect && cam && ma; }
    Routine ChangeEffect();
    void Follow() const;
    bool IsOwnPicture(const PipelineContext& pipelineContext) const;

    float count = 0;    // the current radius
    bool isPlay = false;
};

}    // namespace client
