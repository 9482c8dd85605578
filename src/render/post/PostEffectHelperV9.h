#pragma once

#include "engine/graphics/volumes/Volume.h"
#include "engine/tween/Tween.h"
#include "render/post/PostEffects.h"

namespace client {

/// The scripts' switches for the effects of the camera on its object, which has a volume too.
class PostEffectHelperV9 final : public Component {
public:
    static void Describe();

    std::vector<Ref<VolumeProfile>> volumeProfiles;    // 1 and up for `FadeChangeProfile`

    /// Finds the volume. Comes by itself at the start, and with the first switch that needs it.
    void SetUpComponent();
    void StartDistortion(float startStrength, float endStrength, float time);
    void OpenDepthOfField(bool active, float start, float end, float radius);
    void SetDepthOfFieldActice(bool active);
    void OpenSSAO(bool active);
    void OpenBloom(bool active);
    void EnablePostEffect(bool enable);
    void ApplySetting();
    /// 0 is the profile that was there first. The new one replaces the old one at once, and comes to its weight within these
    /// seconds.
    void FadeChangeProfile(int index, float duration);

    void OnStart() override { SetUpComponent(); }
    void OnFrame() override;

private:
    Ref<Volume> volume;
    Ref<Camera> mCamera;
    Ref<VolumeProfile> default_Profile;
    std::vector<IPostEffect*> postEffects;    // those that go on by themselves
    std::unique_ptr<PostEffectDistortion> distortion;
    std::unique_ptr<PostEffectDepthOfField> depthOfField;
    std::unique_ptr<PostEffectBloom> bloom;
    std::unique_ptr<PostEffectColorLut> postEffectColorLut;
    Ref<Tween> fade;
};

}    // namespace client
