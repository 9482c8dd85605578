#pragma once

#include <memory>
#include <utility>

namespace engine {

/// For a class that is not an `Object` and passes out callbacks that may be called after its destruction. Make it a member:
///     Web::Send(request, lifeline.Tie([this](WebAnswer answer) { Show(answer); }));
/// Main thread only.
class Lifeline {
public:
    Lifeline() = default;
    Lifeline(const Lifeline&) = delete;
    Lifeline& operator=(const Lifeline&) = delete;

    /// Returns the same function, but it does nothing once this lifeline is destroyed.
    template <class F>
    auto Tie(F function) const {
        return [owner = std::weak_ptr(life), function = std::move(function)]<class... Args>(Args&&... arguments) {
            if (!owner.expired()) function(std::forward<Args>(arguments)...);
        };
    }

private:
    const std::shared_ptr<char> life = std::make_shared<char>();
};

}    // namespace engine
