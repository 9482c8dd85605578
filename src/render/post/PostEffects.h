#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"

namespace client {

/// An effect on one camera that scripts switch through its `PostEffectHelperV9`.
class IPostEffect {
public:
    explicit IPostEffect(const Ref<Camera>& camera) : camera(camera) {}
    virtual ~IPostEffect() = default;
    virtual void UpdatePostEffect() = 0;    // every frame

protected:
    Ref<Camera> camera;
};

class PostEffectBloom final : public IPostEffect {
public:
    using IPostEffect::IPostEffect;
    /// Switches bloom in the profile of the camera's own volume, and so for all cameras that share this profile.
    void Actice(bool active);
    void UpdatePostEffect() override {}
};

// Placeholders that draw nothing yet.
class PostEffectColorLut final : public IPostEffect {
public:
    using IPostEffect::IPostEffect;
    void ApplySetting() {}
    void UpdatePostEffect() override {}
};
class PostEffectDepthOfField final : public IPostEffect {
public:
    using IPostEffect::IPostEffect;
    void Actice(bool /*active*/, float /*start*/, float /*end*/, float /*radius*/) {}
    void OnlySetActice(bool /*active*/) {}
    void UpdatePostEffect() override {}
};
class PostEffectDistortion final : public IPostEffect {
public:
    using IPostEffect::IPostEffect;
    void StartDistortion(float /*startStrength*/, float /*endStrength*/, float /*time*/) {}
    void UpdatePostEffect() override {}
};

}    // namespace client
