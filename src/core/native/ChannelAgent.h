#pragma once

#include "core/native/ChannelUserInfo.h"
#include "engine/base/Callback.h"
#include "engine/bridge/NativeLayer.h"

namespace client {

/// What the channel SDK tells, on the main thread. The scripts set these.
struct ChannelAgentEvent {
    static inline Callback<void(bool success)> InitializedEvent;
    static inline Callback<void(const std::string& json)> LoginEvent;
    static inline Callback<void(const std::string& json)> ReserveEvent;
    static inline Callback<void()> LogoutEvent;
    static inline Callback<void()> ExitEvent;
    static inline Callback<void(bool succ, const std::string& json)> PayEvent;
};

/// The SDK of the channel that distributes the game, in the phone's native layer: login, payment, reports on the role,
/// and what the client must know before it can ask its servers. Main thread only.
class ChannelAgent {
public:
    static void Describe();

    static std::string GetChannelID();
    static std::string GetAgentID();
    static std::string GetInitUrl();
    static std::string GetInitData();

    // Each is answered by an event.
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

    /// The key of enciphered asset files: none, they are plain.
    static std::string GetEncryptKey() { return {}; }
    /// Whether a debug build may log more than errors.
    static bool GetOutlog() { return true; }

private:
    static const NativeObject& GetAgent();
};

}    // namespace client
