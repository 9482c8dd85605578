#pragma once

#include <exception>
#include <string>

#include "core/Client.h"
#include "engine/base/Log.h"

namespace client {

/// Logs errors of callbacks that run for each cell: the same one as last time is not told again, or the log would fill with every
/// movement of a list.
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
