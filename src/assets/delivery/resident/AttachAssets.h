#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

struct AttachAsset {
    std::string bundleName, assetName;
    const TypeInfo* type;
};
/// What the attaches of a template will fetch, each asset once: textures, then meshes, then clips.
std::vector<AttachAsset> FindAttachAssets(const SceneObject& loadedTemplate);

}    // namespace client
