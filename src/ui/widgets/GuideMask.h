#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/shading/Material.h"
#include "engine/ui/RectTransform.h"
#include "render/features/IFeature.h"

namespace client {

/// A spotlight for new players: the screen grows dark all around a part of the UI.
///     mask.uiRect, mask.rootRect, mask.cam = button.transform, screen.transform, uiCamera
///     mask:DoChangeEffect()
/// The light follows the part while it closes. It is drawn by a material with the shader "UI/GuideMask": that of the image on the
/// same object, which covers `rootRect`; or, on the object of a camera, one that the whole picture of this camera goes through.
class GuideMask final : public Component, public IFeature {
public:
    static void Describe();

    static inline Ref<GuideMask> Instance;    // the newest
    static inline float radius = 2;           // that the light begins with

    Ref<Material> ma;
    float ChangeSpeed = 1;        // of the radius, in a second of fixed steps
    float Acceleration = 0;       // times which it goes near the end
    float waitTime = 0.8f;        // seconds of real time before it closes
    Ref<RectTransform> uiRect;    // what is lit
    Ref<Camera> cam;              // through which the UI is seen
    Ref<RectTransform> rootRect;

    void DoChangeEffect();

    void OnCreated() override;
    void OnEnabled() override;
    void OnStart() override;
    void OnDisabled() override;

    // The picture of the camera on its object.
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    std::string_view GetFeatureType() const override { return "GuideMask"; }

private:
    bool HasTarget() const { return rootRect && uiRect && cam && ma; }
    Routine ChangeEffect();
    void Follow() const;
    bool IsOwnPicture(const PipelineContext& pipelineContext) const;

    float count = 0;    // the radius now
    bool isPlay = false;
};

}    // namespace client
