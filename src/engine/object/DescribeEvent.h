#pragma once

#include "engine/lua/Delegate.h"
#include "engine/object/Describe.h"

namespace engine {

/// Describes a kind of event for scripts. Classes offer their events with `Part`:
///     DescribeEvent<bool>("Event_bool");    // its listeners are "EventCallback_bool"
///     Description<Toggle>("Toggle").Part("onValueChanged", &Toggle::onValueChanged);
/// Scripts can then write `toggle.onValueChanged:AddListener(function(isOn) ... end)`.
template <class... Args>
void DescribeEvent(const std::string& name) {
    using E = Event<Args...>;
    std::string listener = name;
    lua::DescribeCallback<typename E::Listener>(listener.insert(name.rfind("Event") + 5, "Callback"));
    Description<E>(name)
        .Method("AddListener", &E::AddListener)
        .Method("RemoveListener", &E::RemoveListener)
        .Method("RemoveAllListeners", &E::RemoveAllListeners)
        .Method("Invoke", &E::Invoke);
}

}    // namespace engine
