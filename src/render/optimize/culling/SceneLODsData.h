#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

/// The meshes of a scene with their simplified versions, and the lightmap area of each version.
class SceneLODsData final : public Object {
public:
    static void Describe();

    struct TransformPath {
        std::vector<int> path;
    };
    struct SceneLODInfo {
        int key = 0, level = 0;
        float screenSize = 0;
        std::string bundleName, assetName, subAssetName;
    };
    struct SceneMeshInfo {
        int key = 0;
        std::string orginalGuid;
        std::int64_t orginalFileID = 0;
        int lodCount = 0;
        float cullScreenSize = 0;
        std::vector<SceneLODInfo> lods;
    };
    struct LightMapInfo {
        int level = 0, lightMapIndex = 0;
        Vector4 lightmapScaleOffset;
    };
    struct SceneLightMapInfo {
        std::vector<LightMapInfo> lightMapInfos;
    };
    struct LightMapTexture {
        std::vector<Ref<Texture>> lightmapColors;
    };
    struct LodScaleInLightMaps {
        std::vector<float> scales;
    };

    std::vector<TransformPath> transformPaths;
    std::vector<SceneMeshInfo> meshInfos;
    std::vector<int> indexMap;    // index in `meshInfos` for each mesh
    std::vector<SceneLightMapInfo> lightMapInfos;
    std::vector<LightMapTexture> lightMapTextures;
    std::vector<LodScaleInLightMaps> lodScaleInLightMaps;

    const SceneMeshInfo& GetMeshInfo(int index) const;
};

}    // namespace client
