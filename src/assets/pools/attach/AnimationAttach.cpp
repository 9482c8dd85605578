#include "assets/pools/attach/AnimationAttach.h"

#include <algorithm>

#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "render/optimize/RendererVisibles.h"

namespace client {

void AnimationAttach::Describe() {
    Description<AnimationClipItem>("AnimationAttach.AnimationClipItem")
        .Stored("guidStrId", &AnimationClipItem::guidStrId)
        .Stored("nameStrId", &AnimationClipItem::nameStrId);
    Description<AnimationItem>("AnimationAttach.AnimationItem")
        .Stored("animation", &AnimationItem::animation)
        .Stored("defaultNameId", &AnimationItem::defaultNameId)
        .Stored("clips", &AnimationItem::clips)
        .Stored("renderers", &AnimationItem::renderers);
    Description<AnimationAttach>("SrpEngine.WebGL.AnimationAttach")
        .Base<Component>()
        .Stored("animations", &AnimationAttach::animations);
}

void AnimationAttach::OnEnabled() {
    TryInitialize();
    if (!isAllLoaded) return;
    for (const AnimationItem& item : animations)
        if (item.animation) item.animation->Play();
}

void AnimationAttach::TryInitialize() {
    if (std::exchange(isInitialized, true)) return;
    for (std::size_t i = 0; i < animations.size(); ++i) {
        AnimationItem& item = animations[i];
        if (item.defaultName.empty()) item.defaultName = StringPool::GetString(item.defaultNameId);
        if (!item.animation) {
            Log::Error("[AnimationAttach] Animation missing {0}", owner.name);
            continue;
        }
        for (const AnimationClipItem& clip : item.clips) {
            std::string bundle, asset;
            const bool isForUi = WebGLDatabase::GuidToPath(clip.guidStrId, bundle, asset) && bundle == "anims/ui_anim";
            const LoadPriority priority = isForUi ? LoadPriority::Sync : LoadPriority::Normal;
            if (clips.Add(AnimationClipPools::Instance().Borrow(clip.guidStrId, priority)))
                loadClipList.push_back({i, StringPool::GetString(clip.nameStrId)});
        }
    }
    SetIsHidden(true);
}

void AnimationAttach::SetIsHidden(bool isHidden) const {
    for (const AnimationItem& item : animations)
        for (const Ref<Renderer>& renderer : item.renderers)
            RendererVisibles::SetForceRenderingOff(renderer.Get(), isHidden, RendererVisibles::RenderingReason::Anim);
}

void AnimationAttach::OnFrame() {
    if (!isAllLoaded && clips.TryGetAll()) OnAllLoaded();
}

void AnimationAttach::OnAllLoaded() {
    isAllLoaded = true;
    for (std::size_t i = 0; i < loadClipList.size(); ++i)
        if (const Ref<LegacyAnimation>& animation = animations[loadClipList[i].inAnimationIndex].animation)
            animation->AddClip(clips.Get(i).Get(), loadClipList[i].clipName);
    SetIsHidden(false);
    for (const AnimationItem& item : animations) {
        if (!item.animation) continue;
        if (const auto state = item.animation->GetState(item.defaultName)) item.animation->clip = state->clip;
        item.animation->Play();
    }
}

void AnimationAttach::PlayClip(LegacyAnimation& animation, const std::string& name) {
    if (isAllLoaded) {
        animation.Play(name);
        return;
    }
    const auto item = std::find_if(animations.begin(), animations.end(),
                                   [&](const AnimationItem& known) { return known.animation == &animation; });
    if (item != animations.end()) item->defaultName = name;
}

void AnimationAttach::OnDestroyed() {
    if (!std::exchange(isInitialized, false)) return;
    clips.Return();
    for (const AnimationItem& item : animations)
        for (const Ref<Renderer>& renderer : item.renderers) RendererVisibles::UnRegister(renderer.Get());
}

}    // namespace client
