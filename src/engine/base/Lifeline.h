#pragma once

#include <memory>
#include <utility>

namespace engine {

/// A member for a class that is no `Object` and hands out callbacks which may come after its end.
///     Web::Send(request, lifeline.Tie([this](WebAnswer answer) { Show(answer); }));
/// Main thread only.
class Lifeline {
public:
    Lifeline() = default;
    Lifeline(const Lifeline&) = delete;
    Lifeline& operator=(const Lifeline&) = delete;

    /// The same function, but it does nothing once this lifeline is gone.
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
