/*
 * Runs the two loading passes of a sky and hands each loaded asset to the derived class by its
 * type. The full pass is refused unless the load state shows that a pass has succeeded.
 */
#include "scene/light/SkyboxAssets.h"

#include "assets/pools/typed/TypedPools.h"

namespace client {

void SkyboxAssets::LoadSkyboxAsset(bool isUseLodPass, const CompleteCallback& complete) {
    if (isUseLodPass && loadLodAssetList.empty()) {
        Log::Error("[SceneSkybox] 资源需要重新提取, 否则将影响渲染效果! {0}", sceneName);
        return Skip(complete, false);
    }
    if (!isUseLodPass && loadState != LoadState::LoadSucc)
        return Log::Error("[SceneSkybox] LoadSkyboxAsset失败，清晰图必须在LOD加载完成后才能启动, {0}, {1}", sceneName,
                          static_cast<int>(loadState));
    if (!isUseLodPass) {
        // Both passes use the same mesh. If it was not loaded in the first one, it moves to the second.
        for (Asset& item : loadLodAssetList)
            if (item.type == &TypeOf<Mesh>() && !item.loan.Get()) loadAssetList.push_back(std::move(item));
        // Drops the entries whose loans were moved out above.
        std::erase_if(loadLodAssetList, [](const Asset& item) { return !item.loan; });
        // With nothing left to load, this returns without calling the callback, and the small
        // assets stay in use.
        if (loadAssetList.empty()) return;
    }
    Start(isUseLodPass, complete);
}

void SkyboxAssets::ApplySkyboxAssets(const Assets& assets) {
    for (const Asset& item : assets) {
        const Ref<Object> asset = item.loan.Get();
        // Null assets and cube maps match neither case, so what was applied before stays.
        if (auto* mesh = As<Mesh>(asset.Get()))
            ChangeMesh(mesh);
        else if (auto* texture = As<Texture>(asset.Get()); texture && !As<CubeMap>(texture))
            ChangeTexture(texture);
    }
}

}    // namespace client
