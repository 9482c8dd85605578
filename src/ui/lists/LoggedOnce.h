#pragma once

#include <exception>
#include <string>

#include "core/Client.h"
#include "engine/base/Log.h"

namespace client {

/// Logs errors of callbacks that run for each cell. An error that repeats the previous one is skipped, or each movement of a
/// list would fill the log.
class LoggedOnce {
public:
    /// False when the call has failed.
    template <class Call>
    bool Try(std::string_view place, Call call) {
        try {
            call();
            return true;
        } catch (const std::exception& exception) {
            if (last != exception.what()) Log::Error("{0}: {1}", place, last = exception.what());
            return false;
        }
    }

private:
    std::string last;
};

}    // namespace client
