#pragma once

#include <unordered_map>

#include "assets/pools/attach/IAssetAttach.h"
#include "engine/animation/Animator.h"

namespace client {

/// Assigns avatars to the animators of a template. Templates share avatars.
class AvatarAttach final : public Component, public IAssetAttach {
public:
    static void Describe();

    struct AvatarItem {
        Ref<Animator> animator;
        Ref<Avatar> avatar;
    };
    std::vector<AvatarItem> avatars;

    void ApplyAvatars();
    void ReleaseAvatars();
    void OnLoadTemplate() override { ApplyAvatars(); }
    void OnUnloadTemplate() override { ReleaseAvatars(); }
};

/// Counts the templates that use an avatar, and destroys the avatar with the last one.
class AvatarAttachs {
public:
    static void OnGetAvatar(const Ref<Avatar>& avatar);
    static void ReleaseAvatar(const Ref<Avatar>& avatar);
    static void OnGameStop() { run = {}; }
    static int GetAvatarCount() { return static_cast<int>(run.avatarRefCountDic.size()); }

private:
    struct Run {
        std::unordered_map<ObjectId, int> avatarRefCountDic;
    };
    static Run run;
};

}    // namespace client
