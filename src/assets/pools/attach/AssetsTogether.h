#pragma once

#include <algorithm>
#include <vector>

#include "assets/pools/AssetLoan.h"

namespace client {

/// Loads several assets that can only be used together.
///     clips.Add(AnimationClipPools::Instance().Borrow(guidStrId, LoadPriority::Normal));
///     if (clips.TryGetAll()) Play(clips.Get(0));    // each frame until it returns true
///     clips.Return();
template <class Asset>
class AssetsTogether {
public:
    /// Returns false for an empty loan.
    bool Add(AssetLoan<Asset> loan) {
        if (!loan) return false;
        loan.KeepLoad();
        loans.push_back(std::move(loan));
        isComplete = false;
        return true;
    }
    /// Requests the missing assets. Returns true when all are loaded.
    bool TryGetAll() {
        if (isComplete) return true;
        isComplete = true;
        for (AssetLoan<Asset>& loan : loans) isComplete &= static_cast<bool>(loan.TryGet());
        return isComplete;
    }
    /// Whether all assets that are not loaded have failed. `TryGetAll` keeps requesting them.
    bool HasRestFailed() const {
        return std::all_of(loans.begin(), loans.end(),
                           [](const AssetLoan<Asset>& loan) { return loan.Get() || loan.HasFailed(); });
    }
    /// `index` is the order in which the loans were added. Null before the asset is loaded.
    Ref<Asset> Get(std::size_t index) const { return loans[index].Get(); }
    std::size_t Count() const { return loans.size(); }
    void Return() {
        loans.clear();
        isComplete = false;
    }

private:
    std::vector<AssetLoan<Asset>> loans;
    bool isComplete = false;
};

}    // namespace client
