#include "assets/pools/attach/AvatarAttach.h"

#include "core/log/WebGLLogs.h"
#include "engine/object/Describe.h"

namespace client {

void AvatarAttach::Describe() {
    Description<AvatarItem>("AvatarAttach.AvatarItem")
        .Stored("animator", &AvatarItem::animator)
        .Stored("avatar", &AvatarItem::avatar);
    Description<AvatarAttach>("SrpEngine.WebGL.AvatarAttach").Base<Component>().Stored("avatars", &AvatarAttach::avatars);
}

void AvatarAttach::ApplyAvatars() {
    for (const AvatarItem& item : avatars) {
        if (item.animator) item.animator->avatar = item.avatar;
        AvatarAttachs::OnGetAvatar(item.avatar);
    }
}

void AvatarAttach::ReleaseAvatars() {
    for (const AvatarItem& item : avatars) AvatarAttachs::ReleaseAvatar(item.avatar);
}

AvatarAttachs::Run AvatarAttachs::run;

void AvatarAttachs::OnGetAvatar(const Ref<Avatar>& avatar) {
    if (avatar) ++run.avatarRefCountDic[avatar.GetId()];
}

void AvatarAttachs::ReleaseAvatar(const Ref<Avatar>& avatar) {
    if (!avatar) return;
    const auto count = run.avatarRefCountDic.find(avatar.GetId());
    if (count == run.avatarRefCountDic.end())
        return WebGLLogs::LogError(WebGLLogType::Error_One,
                                   Format("[AvatarAttachs] ReleaseAvatar Error, BigBug!!!! avatar不存在0, {0}", avatar->name));
    if (--count->second > 0) return;
    run.avatarRefCountDic.erase(count);
    DestroyNow(avatar);
}

}    // namespace client
