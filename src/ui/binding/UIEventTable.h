#pragma once

#include <map>

#include "core/Client.h"
#include "core/util/Signal.h"
#include "engine/object/Component.h"

namespace client {

/// The named events of a screen. Components derived from `UIEventBind` raise them:
///     screen->GetComponent<UIEventTable>()->ListenEvent("buy", [](const SignalArguments&) { Buy(); });
class UIEventTable final : public Component {
public:
    static void Describe();

    /// Null for a name that is not in the table.
    std::shared_ptr<Signal> GetEventSignal(const std::string& eventName);
    /// For an unknown name the handle is empty.
    SignalHandle ListenEvent(const std::string& eventName, const SignalDelegate& callback);
    void ClearEvent(const std::string& eventName);
    void ClearAllEvents();

private:
    const std::map<std::string, std::shared_ptr<Signal>>& GetEventTable();

    std::vector<std::string> events;
    std::map<std::string, std::shared_ptr<Signal>> eventTable;    // filled on first use
};

}    // namespace client
