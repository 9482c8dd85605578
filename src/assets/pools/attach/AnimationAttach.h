#pragma once

#include "assets/pools/attach/AssetsTogether.h"
#include "engine/animation/LegacyAnimation.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// Brings `LegacyAnimation` players their clips. What they move stays hidden until all clips are there; then each plays its
/// default one.
class AnimationAttach final : public Component {
public:
    static void Describe();
    struct AnimationClipItem {
        std::int32_t guidStrId = 0;    // of the clip
        std::int32_t nameStrId = 0;    // under which it is played
    };
    struct AnimationItem {
        Ref<LegacyAnimation> animation;
        std::int32_t defaultNameId = 0;
        std::vector<AnimationClipItem> clips;
        std::vector<Ref<Renderer>> renderers;    // that it moves
        std::string defaultName;
    };
    std::vector<AnimationItem> animations;

    /// Now, or in place of the default clip once all are there.
    void PlayClip(LegacyAnimation& animation, const std::string& name);

    void OnEnabled() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void TryInitialize();
    void SetIsHidden(bool isHidden) const;
    void OnAllLoaded();

    struct LoadClipItem {
        std::size_t inAnimationIndex;
        std::string clipName;
    };
    std::vector<LoadClipItem> loadClipList;    // as in `clips`
    AssetsTogether<AnimationClip> clips;
    bool isInitialized = false, isAllLoaded = false;
};

}    // namespace client
