#pragma once

#include <vector>

#include "assets/pools/AssetLoan.h"
#include "engine/base/Callback.h"

namespace client {

/// Loads assets of a map in two passes: small versions before the map appears, full ones afterwards. The base class for lightmaps
/// and sky. Callbacks may release the map and start another one.
class LowFirstAssets {
public:
    enum class LoadState { None, WaitLoad, Loading, LoadSucc };
    using CompleteCallback = Callback<void(bool ok)>;

    /// Continues loading; to be called once a frame.
    void Update();
    void Release();

    /// Stops waiting for the small assets, and applies those that are loaded.
    void EndWait();
    /// Applies the current assets again, as another map may have replaced them.
    void Reapply();

protected:
    struct Asset {
        AssetLoan<Object> loan;
        const TypeInfo* type;
        int index = 0;    // for a lightmap, its index in the scene
    };
    using Assets = std::vector<Asset>;

    LowFirstAssets() = default;
    LowFirstAssets(const LowFirstAssets&) = delete;
    ~LowFirstAssets() = default;

    /// Assets that could not be loaded are null.
    virtual void Apply(const Assets& assets) = 0;
    virtual void OnFail(const Asset& /*asset*/) {}
    /// Returns false if the loan is empty.
    template <class T>
    static bool Add(Assets& assets, AssetLoan<T> loan, int index = 0) {
        if (!loan) return false;
        loan.KeepLoad();
        assets.push_back({std::move(loan), &TypeOf<T>(), index});
        return true;
    }
    // The small assets have the highest priority, as the map waits for them.
    static constexpr LoadPriority fullPriority = LoadPriority::High, smallPriority = LoadPriority::WxSync;
    void Start(bool isUseLodPass, const CompleteCallback& complete);
    /// To be called instead of `Start` if there are no small assets.
    void Skip(const CompleteCallback& complete, bool ok);

    Assets loadAssetList, loadLodAssetList;    // full and small
    LoadState loadState = LoadState::None;
    bool isUseLod = false;    // the current or last pass is that of the small assets

private:
    Assets& CurrentList() { return isUseLod ? loadLodAssetList : loadAssetList; }
    void Finish(bool ok);

    CompleteCallback loadCompleteCallback;
    bool isApplied = false;
};

}    // namespace client
