#include "scene/DescribeScene.h"

#include "scene/MinimapCamera.h"
#include "scene/RSceneDownloader.h"
#include "scene/RSceneEngine.h"
#include "scene/RSceneLoads.h"
#include "scene/data/RSceneData.h"
#include "scene/ways/GridFindWay.h"

namespace client {

void DescribeScene() {
    GridFindWay::Describe();
    MinimapCamera::Describe();
    RSceneData::Describe();
    RSceneDownloader::Describe();
    RSceneEngine::Describe();
    RSceneLoads::Describe();
}

}    // namespace client
