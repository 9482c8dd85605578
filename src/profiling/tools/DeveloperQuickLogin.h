#pragma once

#include <string>

#include "core/Client.h"
#include "engine/bridge/StoredSettings.h"

namespace client {

/// A developer's last user name and server, for a login without typing. Kept between runs of the program.
struct DeveloperQuickLogin {
    static std::string GetUserName() { return StoredSettings::GetString("quick_login_user_name"); }
    static void SetUserName(const std::string& name) { StoredSettings::SetString("quick_login_user_name", name); }

    static std::string GetServerId() {
        const std::string id = StoredSettings::GetString("quick_login_server_id");
        return id.empty() ? "1" : id;
    }
    static void SetServerId(const std::string& id) { StoredSettings::SetString("quick_login_server_id", id); }

    /// The folder for screenshots.
    static std::string GetPath() { return StoredSettings::GetString("quick_login_screen_shot_path"); }
    static void SetPath(const std::string& path) { StoredSettings::SetString("quick_login_screen_shot_path", path); }
};

}    // namespace client
