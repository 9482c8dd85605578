/*
 * Connects scripts to the effects and the volume on one camera's object. `SetUpComponent` finds
 * the volume and builds the effect objects; some switches call it themselves, while others do
 * nothing until it has run. Bloom is switched in the volume's profile, whereas `EnablePostEffect`
 * and `FadeChangeProfile` act on the volume itself.
 */
#include "render/post/PostEffectHelperV9.h"

#include "engine/object/Describe.h"
#include "engine/tween/TweenManager.h"
#include "render/post/PostProcessing.h"

namespace client {

void PostEffectBloom::Actice(bool active) {
    // A camera without a volume, or a profile without bloom, gives null, and the call then has no
    // effect.
    if (const auto bloom = PostProcessing::GetProfileComponent<Bloom>(camera)) bloom->active = active;
}

void PostEffectHelperV9::Describe() {
    Description<PostEffectHelperV9>("PostEffectHelperV9")
        .Base<Component>()
        .Stored("volumeProfiles", &PostEffectHelperV9::volumeProfiles)
        .Method("StartDistortion", &PostEffectHelperV9::StartDistortion)
        .Method("OpenDepthOfField", &PostEffectHelperV9::OpenDepthOfField)
        .Method("SetDepthOfFieldActice", &PostEffectHelperV9::SetDepthOfFieldActice)
        .Method("OpenSSAO", &PostEffectHelperV9::OpenSSAO)
        .Method("OpenBloom", &PostEffectHelperV9::OpenBloom)
        .Method("EnablePostEffect", &PostEffectHelperV9::EnablePostEffect);
}

void PostEffectHelperV9::SetUpComponent() {
    // A volume that was found marks the setup as done. Without one, each call searches again.
    if (volume) return;
    volume = owner.GetComponent<Volume>();
    // Kept so that index 0 of `FadeChangeProfile` can bring it back after other profiles were in
    // use.
    if (volume) default_Profile = volume->profile;
    mCamera = owner.GetComponent<Camera>();
    distortion = std::make_unique<PostEffectDistortion>(mCamera);
    depthOfField = std::make_unique<PostEffectDepthOfField>(mCamera);
    bloom = std::make_unique<PostEffectBloom>(mCamera);
    postEffectColorLut = std::make_unique<PostEffectColorLut>(mCamera);
    // These are plain pointers into the objects owned above, so the list must be refilled whenever
    // those are created anew.
    postEffects = {distortion.get()};
}

void PostEffectHelperV9::OnFrame() {
    for (IPostEffect* effect : postEffects) effect->UpdatePostEffect();
}

void PostEffectHelperV9::StartDistortion(float startStrength, float endStrength, float time) {
    if (distortion) distortion->StartDistortion(startStrength, endStrength, time);
}

void PostEffectHelperV9::OpenDepthOfField(bool active, float start, float end, float radius) {
    SetUpComponent();
    depthOfField->Actice(active, start, end, radius);
}

void PostEffectHelperV9::SetDepthOfFieldActice(bool active) {
    SetUpComponent();
    depthOfField->OnlySetActice(active);
}

void PostEffectHelperV9::OpenSSAO(bool) { SetUpComponent(); }

void PostEffectHelperV9::OpenBloom(bool active) {
    SetUpComponent();
    bloom->Actice(active);
}

void PostEffectHelperV9::EnablePostEffect(bool enable) {
    // `PostProcessing` asks for an enabled volume on the camera's object, so disabling it stops
    // all effects of this camera, not just one.
    if (volume) volume->SetEnabled(enable);
}

void PostEffectHelperV9::ApplySetting() {
    if (postEffectColorLut) postEffectColorLut->ApplySetting();
}

void PostEffectHelperV9::FadeChangeProfile(int index, float duration) {
    if (!volume) return;
    // Numbers start at 1: with three profiles, 3 picks `volumeProfiles[2]` and 4 is refused with a
    // warning. Zero and negative numbers lead to the original profile.
    if (index > static_cast<int>(volumeProfiles.size())) {
        Log::Warning("{0} has {1} volume profiles, but no number {2}", owner.name, volumeProfiles.size(), index);
        return;
    }
    volume->profile = index <= 0 ? default_Profile : volumeProfiles[static_cast<std::size_t>(index - 1)];
    if (!(duration > 0)) return;
    // Two fades at once would both write the weight, so the older one has to end first.
    if (fade) fade->Kill();
    volume->weight = 0;
    // The functions hold their own reference to the volume instead of this component, and test it
    // at each call.
    fade = &TweenManager::To<float>([volume = volume] { return volume ? volume->weight : 0; },
                                    [volume = volume](float weight) {
                                        if (volume) volume->weight = weight;
                                    },
                                    1.0f, duration);
}

}    // namespace client
