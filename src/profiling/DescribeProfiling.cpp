#include "profiling/DescribeProfiling.h"

#include "profiling/tools/FPSSampler.h"
#include "profiling/tools/ShowFPS.h"
#include "profiling/tools/Statistics.h"

namespace client {

void DescribeProfiling() {
    FPSSampler::Describe();
    ShowFPS::Describe();
    Statistics::Describe();
}

}    // namespace client
