#pragma once

#include <list>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Component.h"

namespace client {

class Clickable;

/// Receives taps on any of its parts, each of which has a `Clickable`.
///     villager:GetComponent("ClickableObject"):SetClickListener(function() Greet() end)
class ClickableObject final : public Component {
public:
    using Clickables = std::list<Clickable*>;

    static void Describe();

    void SetClickListener(const Callback<void()>& listener) { clickListener = listener; }
    /// While this is off, taps pass through to the objects behind.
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
