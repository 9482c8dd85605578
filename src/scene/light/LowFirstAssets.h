#pragma once

#include "assets/pools/PooledAsset.h"
#include "engine/base/Callback.h"

namespace client {

/// What a map shows small at first: the small assets before it appears, the full ones after that. The base of its lightmaps and
/// of its sky. Callbacks may release the map, and give it another one.
class LowFirstAssets {
public:
    enum class LoadState { None, WaitLoad, Loading, LoadSucc };
    using CompleteCallback = Callback<void(bool ok)>;

    /// The loading step, once a frame.
    void Update();
    void Release();

    /// Somebody waits no longer for the small ones: what has arrived is shown.
    void EndWait();
    /// Shows once more what was shown last, as another map may have shown its own since.
    void Reapply();

protected:
    using Assets = std::vector<PooledAsset>;

    LowFirstAssets() = default;
    LowFirstAssets(const LowFirstAssets&) = delete;
    ~LowFirstAssets() = default;

    /// Where one has not arrived its `asset` is nothing.
    virtual void Apply(const Assets& assets) = 0;
    virtual void OnFail(const PooledAsset& /*asset*/) {}
    /// Null for a guid that the asset database does not know.
    static PooledAsset* Add(Assets& assets, std::int32_t guidStrId, WebGLAssetPools& assetPools);
    void Start(bool isUseLodPass, const CompleteCallback& complete);
    /// There are no small ones.
    void Skip(const CompleteCallback& complete, bool ok);

    Assets loadAssetList, loadLodAssetList;    // full and small
    LoadState loadState = LoadState::None;
    bool isUseLod = false;    // the small ones are under way, or were last

private:
    Assets& CurrentList() { return isUseLod ? loadLodAssetList : loadAssetList; }
    void Finish(bool ok);

    CompleteCallback loadCompleteCallback;
    bool isApplied = false;
};

}    // namespace client
