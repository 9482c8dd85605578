#pragma once

#include "assets/pools/attach/AssetsTogether.h"
#include "engine/animation/LegacyAnimation.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// Loads the clips of `LegacyAnimation` components. The renderers that they move stay hidden until all clips are loaded; then
/// each component plays its default clip.
class AnimationAttach final : public Component {
public:
    static void Describe();
    struct AnimationClipItem {
        std::int32_t guidStrId = 0;    // of the clip
        std::int32_t nameStrId = 0;    // the name for playing it
    };
    struct AnimationItem {
        Ref<LegacyAnimation> animation;
        std::int32_t defaultNameId = 0;
        std::vector<AnimationClipItem> clips;
        std::vector<Ref<Renderer>> renderers;    // moved by `animation`
        std::string defaultName;
    };
    std::vector<AnimationItem> animations;

    /// Plays a clip at once, or instead of the default clip when all clips are loaded.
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
    std::vector<LoadClipItem> loadClipList;    // same order as `clips`
    AssetsTogether<AnimationClip> clips;
    bool isInitialized = false, isAllLoaded = false;
};

}    // namespace client
