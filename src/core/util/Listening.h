#pragma once

#include <functional>
#include <optional>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/base/Lifeline.h"
#include "engine/object/Object.h"

namespace client {

/// A member for components that listen to an event of another component. `End` or its destructor removes the listener.
///     listening.Begin(*toggle, toggle->onValueChanged, [this](bool isOn) { Show(isOn); });
class Listening {
public:
    Listening() = default;
    Listening(const Listening&) = delete;
    ~Listening() { End(); }

    /// Replaces the previous listener. `Event::RemoveAllListeners` keeps a lasting one.
    template <class... Args, class F>
    void Begin(Object& sender, Event<Args...>& event, F call, bool isLasting = false) {
        End();
        const EventCallback<Args...> callback = lifeline.emplace().Tie(std::move(call));
        isLasting ? event.AddLastingListener(callback) : event.AddListener(callback);
        remove = [sender = Ref<Object>(&sender), &event, callback] {
            if (sender) event.RemoveListener(callback);
        };
    }
    void End() {
        lifeline.reset();
        if (remove) std::exchange(remove, nullptr)();
    }

private:
    std::optional<Lifeline> lifeline;    // removed listeners are still called by an event that is being raised; this stops that
    std::function<void()> remove;
};

}    // namespace client
