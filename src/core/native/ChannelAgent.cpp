/*
 * Passes calls from the scripts to the channel SDK and its answers back to them. Every call goes
 * through GetAgent, which on first use fetches the SDK's instance and attaches the listener.
 * Results come back later through ChannelListener, which hands them to the static callbacks of
 * ChannelAgentEvent. Role data crosses over as JSON text made at the moment of the call.
 */
#include "core/native/ChannelAgent.h"

#include "core/native/SdkListener.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

struct ChannelListener final : SdkListener {
    // The handlers capture nothing and look up the static callback when an event arrives, so
    // scripts may replace a callback at any time. The JSON is passed on unparsed.
    ChannelListener() : SdkListener("com.zolten.channel.ChannelListener") {
        OnMain("onInitialized", [](bool success) { ChannelAgentEvent::InitializedEvent(success); });
        OnMain("onLogin", [](const std::string& json) { ChannelAgentEvent::LoginEvent(json); });
        OnMain("onReserve", [](const std::string& json) { ChannelAgentEvent::ReserveEvent(json); });
        OnMain("onLogout", [] { ChannelAgentEvent::LogoutEvent(); });
        OnMain("onExit", [] { ChannelAgentEvent::ExitEvent(); });
        // The names in quotes are those of the native side and do not always follow the C++ ones:
        // this one ends in "Callback".
        OnMain("onPayCallback", [](bool succ, const std::string& json) { ChannelAgentEvent::PayEvent(succ, json); });
    }
};

}    // namespace

// Scripts find these members by the quoted names, so a C++ function can be renamed freely as long
// as its text stays. The events are variables, which lets scripts assign their own functions.
void ChannelAgent::Describe() {
    Description<ChannelAgent>("Zolten.ChannelAgent")
        .StaticOnly()
        .Static("GetChannelID", &GetChannelID)
        .Static("GetAgentID", &GetAgentID)
        .Static("GetInitData", &GetInitData)
        .Static("Initialize", &Initialize)
        .Static("Login", &Login)
        .Static("Reserve", &Reserve)
        .Static("Logout", &Logout)
        .Static("Pay", &Pay)
        .Static("ReportEnterZone", &ReportEnterZone)
        .Static("ReportCreateRole", &ReportCreateRole)
        .Static("ReportLoginRole", &ReportLoginRole)
        .Static("ReportLogoutRole", &ReportLogoutRole)
        .Static("ReportLevelUp", &ReportLevelUp)
        .Static("OpenGameCommunity", &OpenGameCommunity)
        .StaticVariable("InitializedEvent", &ChannelAgentEvent::InitializedEvent)
        .StaticVariable("LoginEvent", &ChannelAgentEvent::LoginEvent)
        .StaticVariable("ReserveEvent", &ChannelAgentEvent::ReserveEvent)
        .StaticVariable("LogoutEvent", &ChannelAgentEvent::LogoutEvent)
        .StaticVariable("ExitEvent", &ChannelAgentEvent::ExitEvent)
        .StaticVariable("PayEvent", &ChannelAgentEvent::PayEvent);
}

const NativeObject& ChannelAgent::GetAgent() {
    // The agent and its listener last as long as the program: a restart of the game must not register a second listener.
    static std::shared_ptr<NativeObject> agentObject;
    // The pointer stays empty when the SDK returns no instance, so after the exception the next
    // call asks again.
    if (!agentObject) {
        agentObject = NativeClass("com.zolten.channel.ChannelAgent").Call<std::shared_ptr<NativeObject>>("getInstance");
        if (!agentObject) throw NativeError("The channel SDK has no instance");
        // Attached before the agent is first handed out, so that even the answer to the very first
        // request finds a listener. A plain query such as GetChannelID also triggers this.
        agentObject->Call("setEventListener", std::shared_ptr<NativeListener>(std::make_shared<ChannelListener>()));
    }
    return *agentObject;
}

std::string ChannelAgent::GetChannelID() { return GetAgent().Call<std::string>("getChannelID"); }
std::string ChannelAgent::GetAgentID() { return GetAgent().Call<std::string>("getAgentID"); }
std::string ChannelAgent::GetInitUrl() { return GetAgent().Call<std::string>("getInitUrl"); }
std::string ChannelAgent::GetInitData() { return GetAgent().Call<std::string>("getInitData"); }

void ChannelAgent::Initialize() { GetAgent().Call("initialize"); }
// The SDK gets a text, not the record: later changes to userInfo do not reach it until another
// call sends them.
void ChannelAgent::Login(const ChannelUserInfo& userInfo) { GetAgent().Call("login", userInfo.GetJson()); }
void ChannelAgent::Reserve(const std::string& reserveContent) { GetAgent().Call("reserve", reserveContent); }
void ChannelAgent::Logout(const ChannelUserInfo& userInfo) { GetAgent().Call("logout", userInfo.GetJson()); }
// Order, product and amount travel as separate arguments beside the JSON, which has its own
// product name and description.
void ChannelAgent::Pay(const ChannelUserInfo& userInfo, const std::string& orderID, const std::string& productID, double amount) {
    GetAgent().Call("pay", userInfo.GetJson(), orderID, productID, amount);
}

void ChannelAgent::ReportEnterZone(const ChannelUserInfo& userInfo) { GetAgent().Call("reportEnterZone", userInfo.GetJson()); }
void ChannelAgent::ReportCreateRole(const ChannelUserInfo& userInfo) { GetAgent().Call("reportCreateRole", userInfo.GetJson()); }
void ChannelAgent::ReportLoginRole(const ChannelUserInfo& userInfo) { GetAgent().Call("reportLoginRole", userInfo.GetJson()); }
void ChannelAgent::ReportLogoutRole(const ChannelUserInfo& userInfo) { GetAgent().Call("reportLogoutRole", userInfo.GetJson()); }
void ChannelAgent::ReportLevelUp(const ChannelUserInfo& userInfo) { GetAgent().Call("reportLevelUp", userInfo.GetJson()); }
// The native method is called "gameCommunity", without the "open" of the C++ name.
void ChannelAgent::OpenGameCommunity(const ChannelUserInfo& userInfo) { GetAgent().Call("gameCommunity", userInfo.GetJson()); }

}    // namespace client
