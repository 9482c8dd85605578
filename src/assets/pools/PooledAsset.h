#pragma once

#include "assets/delivery/resident/WebGLAssetPools.h"

namespace client {

/// An asset on its way from a pool. Ask once a frame until it is there:
///     if (asset.TryLoad(LoadPriority::High)) Show(asset.asset);
///     ...
///     asset.Release();
struct PooledAsset {
    enum class LoadState { None, Loading, LoadFail, LoadSucc };

    /// Empty, without a name, when the asset database does not know it.
    static PooledAsset Find(std::int32_t guidStrId, WebGLAssetPools& assetPools);

    /// True when it is there. One that has failed is tried again after a while.
    bool TryLoad(LoadPriority loadPriority);
    void Release();

    WebGLAssetPools* assetPools = nullptr;
    std::string abName, assetName;
    int index = 0;    // for its owner: the place of a lightmap among those of the scene, for example
    Ref<Object> asset;
    LoadState loadState = LoadState::None;
    float nextTryTime = 0;    // frame time, after a failure
};

}    // namespace client
