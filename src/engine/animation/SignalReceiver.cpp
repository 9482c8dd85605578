/*
 * Calls the reactions to a named signal in the order of their index. `signals` comes from content,
 * and GetReaction creates the matching `reactions`, so Tell does nothing until GetReaction has
 * been called with a valid index.
 */
#include "engine/animation/SignalReceiver.h"

#include "engine/object/Describe.h"

namespace engine {

void SignalReceiver::Describe() {
    Description<SignalReceiver>("SignalReceiver").Base<Component>().Stored("signals", &SignalReceiver::signals);
}

Event<>* SignalReceiver::GetReaction(int index) {
    if (index < 0 || index >= static_cast<int>(signals.size())) return nullptr;
    reactions.resize(signals.size());
    return &reactions[index];
}

void SignalReceiver::Tell(std::string_view signal) {
    for (std::size_t i = 0; i < reactions.size() && i < signals.size(); ++i) {
        if (signals[i] != signal) continue;
        const Event<> reaction = reactions[i];    // a copy, as the reaction may change the list
        reaction.Invoke();
    }
}

}    // namespace engine
