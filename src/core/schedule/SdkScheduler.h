#pragma once

#include "core/schedule/SchedulerComponent.h"

namespace client {

/// Passes the answers of the phone's native layer from its threads to the main thread.
///     SdkScheduler::PostTask([text] { OnLogin(text); });
/// Exceptions are ignored. A frame listener that throws is removed.
class SdkScheduler final : public SchedulerComponent<SdkScheduler> {
public:
    static void Describe();
    static const FrameTasks::Rules rules;
};

}    // namespace client
