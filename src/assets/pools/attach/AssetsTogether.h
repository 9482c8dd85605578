#pragma once

#include <vector>

#include "assets/pools/AssetLoan.h"

namespace client {

/// Some assets that are of use only together.
///     clips.Add(AnimationClipPools::Instance().Borrow(guidStrId, LoadPriority::Normal));
///     if (clips.TryGetAll()) Play(clips.Get(0));    // each frame until it says yes
///     clips.Return();
template <class Asset>
class AssetsTogether {
public:
    /// False for a loan of nothing.
    bool Add(AssetLoan<Asset> loan) {
        if (!loan) return false;
        loan.KeepLoad();
        loans.push_back(std::move(loan));
        isComplete = false;
        return true;
    }
    /// Asks for those that are still missing.
    bool TryGetAll() {
        if (isComplete) return true;
        isComplete = true;
        for (AssetLoan<Asset>& loan : loans) isComplete &= static_cast<bool>(loan.TryGet());
        return isComplete;
    }
    /// By the order in which they were added; nothing before it has arrived.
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
