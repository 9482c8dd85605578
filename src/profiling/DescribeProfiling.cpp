#include "profiling/DescribeProfiling.h"

#include "profiling/tools/EditorAids.h"
#include "profiling/tools/FPSSampler.h"
#include "profiling/tools/SceneDriver.h"
#include "profiling/tools/ShowFPS.h"
#include "profiling/tools/Statistics.h"

namespace client {

void DescribeProfiling() {
    FPSSampler::Describe();
    ShowFPS::Describe();
    Statistics::Describe();
    DrawColorBoxColider::Describe();
    EditorResourceMgr::Describe();
    RuntimeGUIMgr::Describe();
    SceneDetails::Describe();
    SceneDriver::Describe();
    TestCase::Describe();
}

}    // namespace client
