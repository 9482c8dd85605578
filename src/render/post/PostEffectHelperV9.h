#pragma once

#include "engine/graphics/volumes/Volume.h"
#include "engine/tween/Tween.h"
#include "render/post/PostEffects.h"

namespace client {

/// Lets scripts switch the effects of a camera. Sits on the camera's object, next to its volume.
class PostEffectHelperV9 final : public Component {
public:
    static void Describe();

    std::vector<Ref<VolumeProfile>> volumeProfiles;    // `FadeChangeProfile` counts them from 1

    /// Finds the volume and the camera. Called at the start, or earlier by the first switch that needs them.
    void SetUpComponent();
    void StartDistortion(float startStrength, float endStrength, float time);
    void OpenDepthOfField(bool active, float start, float end, float radius);
    void SetDepthOfFieldActice(bool active);
    void OpenSSAO(bool active);
    void OpenBloom(bool active);
    void EnablePostEffect(bool enable);
    void ApplySetting();
    /// Replaces the volume's profile at once, then fades the volume in over `duration` seconds. Index 0 is the original profile.
    void FadeChangeProfile(int index, float duration);

    void OnStart() override { SetUpComponent(); }
    void OnFrame() override;

private:
    Ref<Volume> volume;
    Ref<Camera> mCamera;
    Ref<VolumeProfile> default_Profile;
    std::vector<IPostEffect*> postEffects;    // updated every frame
    std::unique_ptr<PostEffectDistortion> distortion;
    std::unique_ptr<PostEffectDepthOfField> depthOfField;
    std::unique_ptr<PostEffectBloom> bloom;
    std::unique_ptr<PostEffectColorLut> postEffectColorLut;
    Ref<Tween> fade;
};

}    // namespace client
