#include "scene/DescribeScene.h"

#include "scene/MinimapCamera.h"
#include "scene/RSceneDownloader.h"
#include "scene/RSceneEngine.h"
#include "scene/RSceneLoads.h"
#include "scene/data/RSceneData.h"

namespace client {

void DescribeScene() {
    MinimapCamera::Describe();
    RSceneData::Describe();
    RSceneDownloader::Describe();
    RSceneEngine::Describe();
    RSceneLoads::Describe();
}

}    // namespace client
