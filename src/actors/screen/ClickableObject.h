#pragma once

#include <list>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Component.h"

namespace client {

class Clickable;

/// Hears of taps on any of its parts, each of which has a `Clickable`.
///     villager:GetComponent("ClickableObject"):SetClickListener(function() Greet() end)
class ClickableObject final : public Component {
public:
    using Clickables = std::list<Clickable*>;

    static void Describe();

    void SetClickListener(const Callback<void()>& listener) { clickListener = listener; }
    /// One that is off is not there for taps, which go on to what lies behind it.
    void SetClickable(bool enabled);
    bool IsClickable() const { return clickable; }
    void TriggerClick() const;

    Clickables::iterator AddClickable(Clickable& part) { return clickables.insert(clickables.end(), &part); }
    void RemoveClickable(Clickables::iterator node) { clickables.erase(node); }

    void OnDestroyed() override { clickListener = {}; }

private:
    Clickables clickables;
    bool clickable = true;
    Callback<void()> clickListener;
};

}    // namespace client
