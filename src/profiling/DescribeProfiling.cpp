#include "profiling/DescribeProfiling.h"

#include "profiling/tools/FPSSampler.h"

namespace client {

void DescribeProfiling() { FPSSampler::Describe(); }

}    // namespace client
