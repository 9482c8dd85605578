#include "render/optimize/culling/SceneLODsData.h"

#include "engine/base/ItemAt.h"
#include "engine/object/Describe.h"

namespace client {

void SceneLODsData::Describe() {
    Description<TransformPath>("SceneLODsData.TransformPath").Stored("path", &TransformPath::path);
    Description<SceneLODInfo>("SceneLODsData.SceneLODInfo")
        .Stored("key", &SceneLODInfo::key)
        .Stored("level", &SceneLODInfo::level)
        .Stored("screenSize", &SceneLODInfo::screenSize)
        .Stored("bundleName", &SceneLODInfo::bundleName)
        .Stored("assetName", &SceneLODInfo::assetName)
        .Stored("subAssetName", &SceneLODInfo::subAssetName);
    Description<SceneMeshInfo>("SceneLODsData.SceneMeshInfo")
        .Stored("key", &SceneMeshInfo::key)
        .Stored("orginalGuid", &SceneMeshInfo::orginalGuid)
        .Stored("orginalFileID", &SceneMeshInfo::orginalFileID)
        .Stored("lodCount", &SceneMeshInfo::lodCount)
        .Stored("cullScreenSize", &SceneMeshInfo::cullScreenSize)
        .Stored("lods", &SceneMeshInfo::lods);
    Description<LightMapInfo>("SceneLODsData.LightMapInfo")
        .Stored("level", &LightMapInfo::level)
        .Stored("lightMapIndex", &LightMapInfo::lightMapIndex)
        .Stored("lightmapScaleOffset", &LightMapInfo::lightmapScaleOffset);
    Description<SceneLightMapInfo>("SceneLODsData.SceneLightMapInfo").Stored("lightMapInfos", &SceneLightMapInfo::lightMapInfos);
    Description<LightMapTexture>("SceneLODsData.LightMapTexture").Stored("lightmapColors", &LightMapTexture::lightmapColors);
    Description<LodScaleInLightMaps>("SceneLODsData.LodScaleInLightMaps").Stored("scales", &LodScaleInLightMaps::scales);
    Description<SceneLODsData>("SrpEngine.LOD.SceneLODsData")
        .Base<Object>()
        .Stored("transformPaths", &SceneLODsData::transformPaths)
        .Stored("meshInfos", &SceneLODsData::meshInfos)
        .Stored("indexMap", &SceneLODsData::indexMap)
        .Stored("lightMapInfos", &SceneLODsData::lightMapInfos)
        .Stored("lightMapTextures", &SceneLODsData::lightMapTextures)
        .Stored("lodScaleInLightMaps", &SceneLODsData::lodScaleInLightMaps);
}

const SceneLODsData::SceneMeshInfo& SceneLODsData::GetMeshInfo(int index) const {
    return ItemAt(meshInfos, ItemAt(indexMap, index));
}

}    // namespace client
