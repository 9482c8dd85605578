#include "render/optimize/DescribeOptimize.h"

#include "render/optimize/MainCameraCullUI.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"

namespace client {

void DescribeOptimize() {
    MainCameraCullUI::Describe();
    OptimizeShaderKeywordAsset::Describe();
}

}    // namespace client
