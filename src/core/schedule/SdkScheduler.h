#pragma once

#include "core/schedule/SchedulerComponent.h"

namespace client {

/// Brings the answers of the phone's native layer, which come on its threads, to the main thread.
///     SdkScheduler::PostTask([text] { OnLogin(text); });
/// What fails is ignored, and a failing frame listener removed.
class SdkScheduler final : public SchedulerComponent<SdkScheduler> {
public:
    static void Describe();
    static const FrameTasks::Rules rules;
};

}    // namespace client
