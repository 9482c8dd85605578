#pragma once

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/PropertySheet.h"
#include "render/features/IFeature.h"
#include "render/features/environment/LensFlareAsset.h"

namespace client {

/// Spots of light on the line from a light through the middle of the picture, as in a camera lens. They fade out when the light
/// leaves the picture or is hidden.
///     flare.SetLightData(light.GetTransform(), data);
///     Features::Instance().AddFeature(&flare, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingTransparents, "LensFare",
///                                     true);
class SRPLensFlare final : public IFeature {
public:
    float fadeoutTime = 0.1f;    // seconds from full brightness to invisible

    /// Starts to fade in. The data must live as long as the flare; changes take effect at once.
    void SetLightData(const Ref<Transform>& newLightTransform, const FlareLightData& newLightData);

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }
    std::string_view GetFeatureType() const override { return "SrpEngine.Feature.SRPLensFlare"; }

private:
    enum class FadeState { FadingIn = 1, FadingOut = 2, Hidden = 3 };

    bool IsVisible(const Camera& camera) const;
    void Fade(bool isVisible);
    void Draw(PipelineContext& pipelineContext);
    void AddSprite(const SpriteData& sprite, const Camera& camera, Vector3 origin);

    Ref<Transform> lightTransform;
    const FlareLightData* lightData = nullptr;
    Vector2 screenHalfSize;      // the middle of the picture, in pixels
    Vector3 sourceCoordinate;    // the light's position in the picture in pixels, and its distance from the camera
    float fadeoutScale = 0;      // 0: invisible
    FadeState fadeState = FadeState::FadingIn;
    PropertyBlock propertyBlock;
    const Ref<Mesh> mesh = MakeAsset<Mesh>();
};

}    // namespace client
