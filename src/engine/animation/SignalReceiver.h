#pragma once

#include "engine/base/Callback.h"
#include "engine/object/Component.h"

namespace engine {

/// Hears of the marks of a timeline. It stands on the object of the director, or above it.
///     {"type": "SignalReceiver", "signals": ["bell", "gate"]}
///     receiver.GetReaction(0)->AddListener(ring);
class SignalReceiver final : public Component {
public:
    static void Describe();

    std::vector<std::string> signals;    // the reaction to each has the same index

    /// Null when there is no such index.
    Event<>* GetReaction(int index);
    void Tell(std::string_view signal);

private:
    std::vector<Event<>> reactions;
};

}    // namespace engine
