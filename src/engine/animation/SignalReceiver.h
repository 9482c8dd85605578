#pragma once

#include "engine/base/Callback.h"
#include "engine/object/Component.h"

namespace engine {

/// Receives the marks of a timeline. It must sit on the director's object or on one of its parents.
///     {"type": "SignalReceiver", "signals": ["bell", "gate"]}
///     receiver.GetReaction(0)->AddListener(ring);
class SignalReceiver final : public Component {
public:
    static void Describe();

    std::vector<std::string> signals;    // each has a reaction with the same index

    /// Null if there is no such index.
    Event<>* GetReaction(int index);
    void Tell(std::string_view signal);

private:
    std::vector<Event<>> reactions;
};

}    // namespace engine
