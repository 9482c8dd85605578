#include "core/native/LocalPhone.h"

#include <fmt/format.h>

#include <random>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/bridge/LocalNativeLayer.h"
#include "engine/bridge/SettingFile.h"
#include "engine/bridge/StoredSettings.h"
#include "engine/bridge/WebPage.h"

namespace client {
namespace {

std::string GetStoredDeviceId() {
    constexpr const char* key = "device_id";
    if (!StoredSettings::Has(key)) {
        std::random_device random;
        // Two random numbers of eight hex digits each make an id of 16. The padding keeps the
        // length fixed: 0x1a becomes "0000001a".
        StoredSettings::SetString(key, fmt::format("{:08x}{:08x}", random(), random()));
        StoredSettings::Save();    // at once, because the id must survive a crash
    }
    return StoredSettings::GetString(key);
}

NativeValue ShowPage(const NativeArguments& arguments) {
    const std::string url = detail::Take<std::string>(arguments.at(0));
    if (!OpenWebPage(url)) Log::Warning("Cannot open the page {0}", url);
    return {};
}

}    // namespace

void UseLocalPhone() {
    constexpr const char* deviceTool = "com.zolten.android.DeviceTool";
    const auto phone = std::make_shared<LocalNativeLayer>();
    phone->SetAnswers(
        {{"com.zolten.channel.ChannelAgent", {{"getChannelID", "dev"}}}, {deviceTool, {{"getNetworkAccessibility", true}}}});
    // Comes after the built-in answers, so that the setting file can override them.
    phone->SetAnswers(SettingFile::GetPart("bridge"));
    phone->SetAction(deviceTool, "getDeviceID", [](const NativeArguments&) { return GetStoredDeviceId(); });
    phone->SetAction(deviceTool, "finish", [](const NativeArguments&) {
        Application::Quit();
        return NativeValue();
    });
    // Shared by the two actions below and kept alive by them after this function returns. It
    // starts at 1, so reading before any change works.
    const auto brightness = std::make_shared<NativeValue>(1.0f);
    phone->SetAction(deviceTool, "setScreenBrightness", [brightness](const NativeArguments& arguments) {
        *brightness = arguments.at(0);
        return NativeValue();
    });
    phone->SetAction(deviceTool, "getScreenBrightness", [brightness](const NativeArguments&) { return *brightness; });
    phone->SetAction(deviceTool, "openWeb", ShowPage);
    phone->SetAction("com.zolten.android.GameWebView", "open", ShowPage);
    // Comes last, so that the layer is complete before anything can call it.
    NativeLayer::Install(phone);
}

}    // namespace client
