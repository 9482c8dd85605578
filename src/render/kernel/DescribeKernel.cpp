#include "render/kernel/DescribeKernel.h"

#include "render/kernel/SRPEngine.h"

namespace client {

void DescribeKernel() { SRPEngine::Describe(); }

}    // namespace client
