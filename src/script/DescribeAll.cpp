/*
 * Calls the describe functions of the engine and the client folders one after another, so that
 * types and enumerations can then be found by path. The script lists rely on this: `EntriesOf`
 * throws `std::logic_error` for a listed name that no describe function has made known. It must
 * therefore run before `LuaBinder::Bind`, `DelegateFactory::Init` and the first use of
 * `EnumSettings`.
 */
#include "script/DescribeAll.h"

#include "actors/DescribeActors.h"
#include "assets/delivery/DescribeDelivery.h"
#include "assets/pools/DescribePools.h"
#include "audio/DescribeAudioServices.h"
#include "core/DescribeCore.h"
#include "core/host/DescribeHost.h"
#include "engine/app/Application.h"
#include "net/DescribeNet.h"
#include "profiling/DescribeProfiling.h"
#include "render/features/DescribeFeatures.h"
#include "render/kernel/DescribeKernel.h"
#include "render/optimize/DescribeOptimize.h"
#include "render/pipeline/DescribePipeline.h"
#include "root/DescribeRoot.h"
#include "scene/DescribeScene.h"
#include "script/StandardCallbacks.h"
#include "script/StandardClasses.h"
#include "ui/DescribeUIFramework.h"

namespace client {

void DescribeAll() {
    DescribeEngine();
    DescribeCore();
    DescribeHost();
    DescribeDelivery();
    DescribePools();
    DescribeNet();
    DescribeAudioServices();
    DescribeKernel();
    DescribePipeline();
    DescribeFeatures();
    DescribeOptimize();
    DescribeScene();
    DescribeActors();
    DescribeUIFramework();
    DescribeProfiling();
    DescribeRoot();
    DescribeStandardClasses();
    DescribeStandardCallbacks();
}

}    // namespace client
