#pragma once

#include <any>
#include <memory>
#include <vector>

#include "core/util/CallList.h"

namespace client {

/// The arguments of a signal. Their number and types depend on the event.
using SignalArguments = std::vector<std::any>;
using SignalDelegate = Callback<void(const SignalArguments&)>;
using SignalCalls = CallList<const SignalArguments&>;

/// One subscription to a signal. Copies refer to the same subscription.
class SignalHandle {
public:
    static void Describe();

    SignalHandle() = default;    // refers to no subscription
    SignalHandle(std::weak_ptr<SignalCalls> signalList, SignalCalls::Handle signalNode)
        : signalList(std::move(signalList)), signalNode(signalNode) {}

    /// Ends the subscription. Harmless if it has ended already or the signal has been cleared.
    void Dispose();

private:
    std::weak_ptr<SignalCalls> signalList;
    SignalCalls::Handle signalNode = 0;
};

/// An event that is known only by its name, so its arguments have no fixed types.
///     SignalHandle handle = signal.Add([](const SignalArguments& arguments) { Open(std::any_cast<int>(arguments[0])); });
///     signal.Invoke({3});
/// Callbacks run in the order of their subscription and may end any subscription. An exception is passed on to the caller.
class Signal {
public:
    SignalHandle Add(SignalDelegate callback);
    void Invoke(const SignalArguments& arguments) const;
    void Clear() { calls->Clear(); }

private:
    std::shared_ptr<SignalCalls> calls = std::make_shared<SignalCalls>();
};

}    // namespace client
