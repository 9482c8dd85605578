#include "assets/delivery/resident/AttachAssets.h"

#include <unordered_set>

#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/animation/AnimationClip.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

std::vector<AttachAsset> FindAttachAssets(const SceneObject& loadedTemplate) {
    std::vector<IAssetAttach::AssetToFetch> items;
    for (Component* component : loadedTemplate.GetComponents())
        if (const auto* attach = As<IAssetAttach>(component)) attach->ListAssets(items);

    std::vector<AttachAsset> assets;
    std::unordered_set<std::int32_t> known;
    for (const TypeInfo* type : {&TypeOf<Texture>(), &TypeOf<Mesh>(), &TypeOf<AnimationClip>()})
        for (const IAssetAttach::AssetToFetch& item : items) {
            AttachAsset asset{.type = type};
            if (item.type == type && known.insert(item.guidStrId).second &&
                WebGLDatabase::GuidToPath(item.guidStrId, asset.bundleName, asset.assetName))
                assets.push_back(std::move(asset));
        }
    return assets;
}

}    // namespace client
