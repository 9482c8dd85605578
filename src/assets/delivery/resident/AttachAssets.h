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
/// The assets that a template's attach components will load, each once: textures, then meshes, then animation clips.
std::vector<AttachAsset> FindAttachAssets(const SceneObject& loadedTemplate);

}    // namespace client
