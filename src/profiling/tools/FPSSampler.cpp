#include "profiling/tools/FPSSampler.h"

#include "engine/object/Describe.h"

namespace client {

void FPSSampler::Describe() { Description<FPSSampler>("FPSSampler").Base<Component>().OnePerObject(); }

}    // namespace client
