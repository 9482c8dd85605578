#pragma once

#include "core/native/ChannelUserInfo.h"
#include "engine/base/Callback.h"
#include "engine/bridge/NativeLayer.h"

namespace client {

/// Callbacks for the answers of the channel SDK, on the main thread. Set by the scripts.
struct ChannelAgentEvent {
    static inline Callback<void(bool success)> InitializedEvent;
    static inline Callback<void(const std::string& json)> LoginEvent;
    static inline Callback<void(const std::string& json)> ReserveEvent;
    static inline Callback<void()> LogoutEvent;
    static inline Callback<void()> ExitEvent;
    static inline Callback<void(bool succ, const std::string& json)> PayEvent;
};

/// The SDK of the channel that distributes the game, in the phone's native layer: login, payment, reports about the role,
/// and the values that the client needs for its first query. Main thread only.
class ChannelAgent {
public:
    static void Describe();

    static std::string GetChannelID();
    static std::string GetAgentID();
    static std::string GetInitUrl();
    static std::string GetInitData();

    // Each answer arrives through a `ChannelAgentEvent`.
    static void Initialize();
    static void Login(const ChannelUserInfo& userInfo);
    static void Reserve(const std::string& reserveContent);
    static void Logout(const ChannelUserInfo& userInfo);
    static void Pay(const ChannelUserInfo& userInfo, const std::string& orderID, const std::string& productID, double amount);

    static void ReportEnterZone(const ChannelUserInfo& userInfo);
    static void ReportCreateRole(const ChannelUserInfo& userInfo);
    static void ReportLoginRole(const ChannelUserInfo& userInfo);
    static void ReportLogoutRole(const ChannelUserInfo& userInfo);
    static void ReportLevelUp(const ChannelUserInfo& userInfo);
    static void OpenGameCommunity(const ChannelUserInfo& userInfo);

    /// The key for encrypted asset files. Empty, because they are not encrypted.
    static std::string GetEncryptKey() { return {}; }
    /// Whether a debug build may log more than errors.
    static bool GetOutlog() { return true; }

private:
    static const NativeObject& GetAgent();
};

}    // namespace client
