#pragma once

#include "core/Client.h"

namespace client {

/// How urgent a request is; higher values are served first. The values are also indices into `PriorityQueues`.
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
    High,    // from this priority up, files are loaded in the frame in which they arrive
    RenderSync,
    UIRenderSync,
    Sync,
    LogicSync,
    WxSync,
    MaxPriorityCount
};
constexpr bool AllowsUnnamedValues(LoadPriority) { return true; }    // clamped by `PriorityQueues`

/// Groups of priorities that share a limit on downloads.
enum class LimitCountGroup { Steal, Low, Middle, High, Sync, Max };

/// The part of the client that requests a bundle. A request stores the flags of all requesters that still wait for it.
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
constexpr bool AllowsUnnamedValues(LoadRequester) { return true; }

/// How a request ended.
enum class LoadResult {
    Succ,
    NotExists,        // the bundle is not in the manifest
    ErrorFile,        // the file has a wrong size or wrong content
    BadError,         // the network failed, and so did all retries
    ExceptionFile,    // the file arrived, but could not be loaded as a bundle
    Cancel,           // all requesters have cancelled
};

}    // namespace client
