#include "core/schedule/SdkScheduler.h"

#include "core/FrameOrder.h"
#include "engine/object/Describe.h"

namespace client {

const FrameTasks::Rules SdkScheduler::rules{};

void SdkScheduler::Describe() {
    Description<SdkScheduler>("Zolten.SdkScheduler").Base<Component>().FrameOrder(frameOrder::sdkScheduler);
}

}    // namespace client
