#pragma once

#include <string>

#include "assets/pools/AssetLoan.h"
#include "engine/ui/graphics/SkeletonGraphic.h"

namespace client {

/// Loads the 2D figure for the `SkeletonGraphic` on the same object, while it is enabled:
///     {"type": "Skeletal.Engine.SkeletonGraphic", "startingAnimation": "fly"},
///     {"type": "SkeletonDataAttach", "bundleName": "uis/figures", "assetName": "bird.flat"}
class SkeletonDataAttach final : public Component {
public:
    static void Describe();

    const std::string& GetBundleName() const { return bundleName; }
    const std::string& GetAssetName() const { return assetName; }
    /// Shows another figure, or none if the names are empty.
    void SetAsset(std::string bundle, std::string asset);

    void OnEnabled() override;
    void OnFrame() override {
        if (data && !data.Get()) TryShow();
    }
    void OnDisabled() override;

private:
    void TryShow();
    void Show(const Ref<skeletal::SkeletonData>& shown);

    std::string bundleName, assetName;
    AssetLoan<skeletal::SkeletonData> data;
};

}    // namespace client
