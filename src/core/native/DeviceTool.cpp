/*
 * Forwards device requests to static methods of native classes and turns their results into C++
 * values. Most methods are a single call. The brightness methods also share a remembered value,
 * and the safe area methods compute or parse a rectangle. Describe offers scripts the functions
 * they may use.
 */
#include "core/native/DeviceTool.h"

#include "engine/base/ParseNumber.h"
#include "engine/base/Text.h"
#include "engine/bridge/NativeLayer.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

const NativeClass& DeviceToolClass() {
    static const NativeClass deviceToolClass("com.zolten.android.DeviceTool");
    return deviceToolClass;
}

// Holds the value from before the first change, and is empty while nothing has to be restored.
std::optional<float> usualBrightness;    // while another one is set

template <class T>
T ReadPart(const std::string& text) {
    // Bad text raises an exception here instead of passing as zero, which would look like a real
    // measure.
    if (const std::optional<T> value = ParseNumber<T>(text)) return *value;
    throw std::runtime_error("Not a number: " + text);
}

}    // namespace

void DeviceTool::Describe() {
    Description<DeviceTool>("Zolten.DeviceTool")
        .StaticOnly()
        .Static("GetDeviceID", &GetDeviceID)
        .Static("GetNetworkAccessibility", &GetNetworkAccessibility)
        .Static("Quit", &Quit)
        .Static("SetScreenBrightness", &SetScreenBrightness)
        .Static("GetScreenBrightness", &GetScreenBrightness)
        .Static("GetScreenSafeArea", &GetScreenSafeArea)
        .Static("GetHomeSafeHeight", &GetHomeSafeHeight)
        .Static("IsEmulator", &IsEmulator)
        .Static("IsEmulator2", &IsEmulator2)
        .Static("UpdateApk", &UpdateApk)
        .Static("OpenWebView", &OpenWebView);
}

std::string DeviceTool::GetDeviceID() { return DeviceToolClass().Call<std::string>("getDeviceID"); }
bool DeviceTool::GetNetworkAccessibility() { return DeviceToolClass().Call<bool>("getNetworkAccessibility"); }
void DeviceTool::Quit() { DeviceToolClass().Call("finish"); }
float DeviceTool::GetScreenBrightness() { return DeviceToolClass().Call<float>("getScreenBrightness"); }

void DeviceTool::SetScreenBrightness(float brightness) {
    // Only the first change stores the old value. With 0.5 at the start, setting 0.2 and then 1.0
    // still leaves 0.5 to be restored.
    if (!usualBrightness) usualBrightness = GetScreenBrightness();
    DeviceToolClass().Call("setScreenBrightness", brightness);
}

void DeviceTool::RestoreScreenBrightness() {
    // Empties the memory as it reads it, so a second call does nothing and the next change
    // remembers a fresh value.
    if (const auto usual = std::exchange(usualBrightness, std::nullopt)) DeviceToolClass().Call("setScreenBrightness", *usual);
}

ScreenSafeArea DeviceTool::GetScreenSafeArea() {
    const float notch = DeviceToolClass().Call<float>("getNotchScreenHeight");
    // Keeps the notch's height free on both the left and the right: a notch of 80 on a screen of
    // 2400 by 1080 gives x 80, width 2240 and height 1080.
    return {{notch, 0, static_cast<float>(Screen::GetWidth()) - 2 * notch, static_cast<float>(Screen::GetHeight())}, 0, 0};
}

ScreenSafeArea DeviceTool::GetScreenSafeAreaFix() {
    // Expects x, y, width, height and the two sizes of the resolution, as in
    // "80_0_2240_1080_2400_1080". Fewer than six parts give a default result, and further parts
    // are ignored.
    const std::vector<std::string> parts = Split(DeviceToolClass().Call<std::string>("getNotchScreenInfo"), '_');
    if (parts.size() < 6) return {};
    return {{ReadPart<float>(parts[0]), ReadPart<float>(parts[1]), ReadPart<float>(parts[2]), ReadPart<float>(parts[3])},
            ReadPart<int>(parts[4]),
            ReadPart<int>(parts[5])};
}

bool DeviceTool::IsEmulator() { return DeviceToolClass().Call<bool>("isEmulator"); }
std::string DeviceTool::IsEmulator2(const std::string& data) { return DeviceToolClass().Call<std::string>("isEmulator2", data); }
// Unlike its neighbours, this native method begins with a capital letter.
bool DeviceTool::UpdateApk(const std::string& data) { return DeviceToolClass().Call<bool>("UpdateApk", data); }
void DeviceTool::OpenWebView(const std::string& url, int type, const std::string& tileName) {
    DeviceToolClass().Call("openWeb", url, type, tileName);
}

void WebView::Describe() { Description<WebView>("Zolten.WebView").StaticOnly().Static("Open", &Open); }

void WebView::Open(const std::string& url) {
    static const NativeClass webView("com.zolten.android.GameWebView");
    webView.Call("open", url);
}

}    // namespace client
