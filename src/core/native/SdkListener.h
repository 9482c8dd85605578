#pragma once

#include <memory>

#include "core/schedule/SdkScheduler.h"
#include "engine/base/MainThread.h"
#include "engine/bridge/NativeLayer.h"

namespace client {

/// A listener that the native layer may call from any thread. The SDK scheduler runs the handlers on the main thread, one
/// after the other. Create it with `make_shared`.
///     OnMain("onLogin", [](const std::string& json) { ChannelAgentEvent::LoginEvent(json); });
class SdkListener : public NativeListener, public std::enable_shared_from_this<SdkListener> {
protected:
    using NativeListener::NativeListener;

    template <class F>
    void OnMain(const std::string& method, F handler) {
        Register(method, std::move(handler), &F::operator());
    }

private:
    template <class F, class C, class... Args>
    void Register(const std::string& method, F handler, void (C::*)(Args...) const) {
        On(method, [this, handler](const std::remove_cvref_t<Args>&... arguments) {
            // The scheduler itself ignores exceptions, but those of scripts must be logged.
            SdkScheduler::PostTask(
                [self = shared_from_this(), handler, arguments...] { Guarded("SdkListener", [&] { handler(arguments...); }); });
        });
    }
};

}    // namespace client
