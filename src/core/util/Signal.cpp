#include "core/util/Signal.h"

#include "engine/object/Describe.h"

namespace client {

void SignalHandle::Describe() { Description<SignalHandle>("Zolten.SignalHandle").Method("Dispose", &SignalHandle::Dispose); }

void SignalHandle::Dispose() {
    if (const auto calls = signalList.lock()) calls->Remove(signalNode);
    *this = {};
}

SignalHandle Signal::Add(SignalDelegate callback) { return {calls, calls->Add(std::move(callback))}; }

void Signal::Invoke(const SignalArguments& arguments) const {
    const auto running = calls;    // a callback may destroy the signal
    running->ForEach([&](const SignalDelegate& callback, SignalCalls::Handle) { callback(arguments); });
}

}    // namespace client
