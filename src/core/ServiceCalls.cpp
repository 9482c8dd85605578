#include "core/ServiceCalls.h"

#include "engine/base/MainThread.h"

namespace client {

std::function<void(const char*)> serviceListener;

void RunService(const char* line, const std::function<void()>& call) {
    if (serviceListener) serviceListener(line);
    Guarded(line, call);
}

}    // namespace client
