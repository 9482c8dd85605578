#pragma once

#include <unordered_map>

#include "assets/pools/attach/IAssetAttach.h"
#include "engine/animation/Animator.h"

namespace client {

/// Gives the animators of a template their skeletons, which templates share.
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

/// Counts the templates that use a skeleton; the last one takes it along.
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
