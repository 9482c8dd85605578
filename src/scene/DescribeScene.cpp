#include "scene/DescribeScene.h"

#include "scene/MinimapCamera.h"
#include "scene/RSceneDownloader.h"
#include "scene/RSceneEngine.h"
#include "scene/RSceneLoads.h"
#include "scene/data/RSceneData.h"
#include "scene/ground/AbstractSceneGrid.h"
#include "scene/ground/Footprint.h"
#include "scene/optimize/SceneBatchRenderer.h"
#include "scene/optimize/SceneOptimize.h"
#include "scene/optimize/SceneOptimizeMgr.h"
#include "scene/switches/CameraCullObjMgr.h"
#include "scene/switches/MipmapControl.h"
#include "scene/switches/SceneLightSwitch.h"
#include "scene/switches/SceneNotes.h"
#include "scene/ways/GridFindWay.h"

namespace client {

void DescribeScene() {
    AbstractSceneGrid::Describe();
    CameraCullObj::Describe();
    Footprint::Describe();
    FootprintMesh::Describe();
    GridFindWay::Describe();
    LimitSceneEffects::Describe();
    MinimapCamera::Describe();
    MipmapControl::Describe();
    RSceneData::Describe();
    RSceneDownloader::Describe();
    RSceneEngine::Describe();
    RSceneLoads::Describe();
    RsceneUtiltiy::Describe();
    SceneBatchRenderer::Describe();
    SceneLightSwitch::Describe();
    SceneOptimize::Describe();
    SceneOptimizeMgr::Describe();
    SceneStaticBatchRenderer::Describe();
    StaticBatchStatistics::Describe();
}

}    // namespace client
