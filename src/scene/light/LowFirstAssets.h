#pragma once

#include <vector>

#include "assets/pools/AssetLoan.h"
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
    struct Asset {
        AssetLoan<Object> loan;
        const TypeInfo* type;
        int index = 0;    // of a lightmap, among those of the scene
    };
    using Assets = std::vector<Asset>;

    LowFirstAssets() = default;
    LowFirstAssets(const LowFirstAssets&) = delete;
    ~LowFirstAssets() = default;

    /// Some may not have arrived.
    virtual void Apply(const Assets& assets) = 0;
    virtual void OnFail(const Asset& /*asset*/) {}
    /// False for a loan of nothing.
    template <class T>
    static bool Add(Assets& assets, AssetLoan<T> loan, int index = 0) {
        if (!loan) return false;
        loan.KeepLoad();
        assets.push_back({std::move(loan), &TypeOf<T>(), index});
        return true;
    }
    // Small assets hold up the map, so they are the most urgent.
    static constexpr LoadPriority fullPriority = LoadPriority::High, smallPriority = LoadPriority::WxSync;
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
