#pragma once

#include "core/Client.h"

namespace client {

/// How urgent a request is; higher values are served first. It indexes the queues.
enum class LoadPriority {
    StealLow,    // only fills the disk cache
    Steal,       // ahead of need, in the background
    AttachEffect,
    SceneLow,
    Low,
    SceneActorLow,
    SceneActorNormal,
    Normal,
    ActorAnimationClip,
    SceneActorHigh,
    UISprite,
    UIRawImage,
    High,    // from here on a file is loaded in the frame in which it arrives
    RenderSync,
    UIRenderSync,
    Sync,
    LogicSync,
    WxSync,
    MaxPriorityCount
};
constexpr bool TakesAnyNumber(LoadPriority) { return true; }    // it gets the nearest queue

/// Priorities that share a limit.
enum class LimitCountGroup { Steal, Low, Middle, High, Sync, Max };

/// Who asks for a bundle. A request remembers everybody who still waits for it.
enum class LoadRequester {
    Unknown = 1 << 0,
    SpritePool = 1 << 1,
    SpriteAtlasPool = 1 << 2,
    TexturePool = 1 << 3,
    MaterialPool = 1 << 4,
    MeshPool = 1 << 5,
    AvatarPool = 1 << 6,
    AnimationPool = 1 << 7,
    SkeletonPool = 1 << 8,
    TemplatePool = 1 << 9,
    Scene = 1 << 10,
    Steal = 1 << 11,
    SceneMeshLoader = 1 << 12,
    SceneMeshHighLoader = 1 << 13,
    Dependence = 1 << 14,
    SceneMeshPools = 1 << 15,
    AssetCheckProfile = 1 << 16,
};
constexpr bool TakesAnyNumber(LoadRequester) { return true; }

/// How a request ended.
enum class LoadResult {
    Succ,
    NotExists,        // the manifest doesn't know the bundle
    ErrorFile,        // the file itself is wrong
    BadError,         // the network failed once too often
    ExceptionFile,    // the file arrived, but no bundle came of it
    Cancel,           // nobody wanted it any more
};

}    // namespace client
