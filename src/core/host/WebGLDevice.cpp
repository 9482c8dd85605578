#include "core/host/WebGLDevice.h"

#include "assets/delivery/files/FilesUtility.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "core/host/SystemInfos.h"
#include "core/host/WebGLChannelAgent.h"
#include "core/page/WebGLJSUtility.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Describe.h"

namespace client {

void WebGLDevice::Initialize() {
    isInitialized = true;
    loggedSafeArea = {};
    DeviceFacts& device = DeviceFacts::Get();
    if (WebGLChannelAgent::IsWeb()) {
        platform = WebGLJSUtility::GetPlatformName();
        device.runsInBackground = IsPCWeb();
    } else if (!WebGLChannelAgent::IsWeixin() && !WebGLChannelAgent::IsByteGame()) {
        platform = device.platform;
        deviceModel = device.model;
        deviceSystem = device.operatingSystem;
        Log::Error("[WebGLDevice] Initialize, platform={0}", platform);    // logged as an error to pass the log's filter
    }
    if (device.isMobile || IsMobileWeb() || IsIosWx() || IsAndroidWx() || IsWindowsWx() || IsAndroidByteGame() || IsIosByteGame())
        SystemInfos::s_IsMobileDevice = true;
    CalcMemoryCapacity();
}

void WebGLDevice::OnGameStop() {
    isInitialized = false;
    luaFocus = {};
}

void WebGLDevice::CalcMemoryCapacity() {
    MemoryCapacity& capacity = WebGLMemory::memoryCapacity;
    if (IsIosWx() || platform == PlatformName::WxDevTools || IsIosWeb() || IsIosByteGame())
        capacity = MemoryCapacity::Low;
    else if (IsAndroidWx() || WebGLChannelAgent::IsApp() || IsAndroidWeb())
        capacity = MemoryCapacity::Big;
    else
        capacity = MemoryCapacity::Normal;
    // Developers test with the smallest memory.
    if (SystemInfos::s_isInsideNetWork && DeviceFacts::Get().isEditor && platform == PlatformName::pcWeb)
        capacity = MemoryCapacity::Low;
}

bool WebGLDevice::IsWeb() { return IsMobileWeb() || IsPCWeb(); }
bool WebGLDevice::IsMobileWeb() { return IsIosWeb() || IsAndroidWeb(); }
bool WebGLDevice::IsIosWeb() { return WebGLChannelAgent::IsWeb() && platform == PlatformName::iosWeb; }
bool WebGLDevice::IsAndroidWeb() { return WebGLChannelAgent::IsWeb() && platform == PlatformName::androidWeb; }
bool WebGLDevice::IsPCWeb() { return WebGLChannelAgent::IsWeb() && platform == PlatformName::pcWeb; }
bool WebGLDevice::IsIosWx() { return WebGLChannelAgent::IsWeixin() && platform == PlatformName::WxIOS; }
bool WebGLDevice::IsAndroidWx() { return WebGLChannelAgent::IsWeixin() && platform == PlatformName::WxAndroid; }
bool WebGLDevice::IsWindowsWx() { return WebGLChannelAgent::IsWeixin() && platform == PlatformName::WxWindows; }
bool WebGLDevice::IsAndroidByteGame() { return WebGLChannelAgent::IsByteGame() && platform == PlatformName::ByteGameAndroid; }
bool WebGLDevice::IsIosByteGame() { return WebGLChannelAgent::IsByteGame() && platform == PlatformName::ByteGameIOS; }
bool WebGLDevice::IsLowMem() { return WebGLMemory::memoryCapacity == MemoryCapacity::Low; }

ScreenSafeArea WebGLDevice::GetScreenSafeArea() {
    if (WebGLChannelAgent::IsWeixin() || WebGLChannelAgent::IsByteGame()) return {};
    if (WebGLChannelAgent::IsHwQuick() || IsMobileWeb()) {
        const float width = static_cast<float>(Screen::GetWidth()), height = static_cast<float>(Screen::GetHeight());
        const float top = WebGLChannelAgent::IsHwQuick() ? 0.03f : 0.07f;
        const Rectangle rect{0, 0.02f * height, width, height - top * height - 0.02f * height};
        // Only when it has changed: the UI asks all the time, and the line would push everything else out of crash reports.
        if (WebGLChannelAgent::IsHwQuick() && rect != std::exchange(loggedSafeArea, rect))
            Log::Error("safeArea2:({0}, {1}, {2}, {3})", rect.x, rect.y, rect.width, rect.height);
        return {rect, Screen::GetWidth(), Screen::GetHeight()};
    }
    // The phone counts y from the top, and its area reaches 10 pixels too far down.
    auto [rect, width, height] = DeviceTool::GetScreenSafeAreaFix();
    rect.y = static_cast<float>(height) - rect.height - rect.y;
    rect.y += 10;
    rect.height -= 10;
    return {rect, width, height};
}

void WebGLDevice::GetSystemBatteryAsync(const Callback<void(int)>& callback) {
    if (!WebGLChannelAgent::IsWeixin()) callback(0);
}

void WebGLDevice::SaveFile(const std::string& fileName, const std::string& content) {
    const std::string path = Format("{0}/{1}", DeviceFacts::Get().dataPath.string(), fileName);
    if (!WebGLChannelAgent::IsWeixin()) {
        const std::optional<Path> inside = PathInside(DeviceFacts::Get().dataPath, fileName);
        if (!inside) {
            Log::Error("[WebGLDevice] SaveFile: {0} is not below the data path", fileName);
            return;
        }
        if (!FilesUtility::WriteAllText(inside->string(), content)) throw std::runtime_error("Cannot write " + inside->string());
    }
    Log::Error("[WebGLChannelAgent] 保存文件成功 {0}", path);
}

void WebGLDevice::Describe() {
    Description<ClientRect>("WeChatHost.ClientRect")
        .Variable("bottom", &ClientRect::bottom)
        .Variable("height", &ClientRect::height)
        .Variable("left", &ClientRect::left)
        .Variable("right", &ClientRect::right)
        .Variable("top", &ClientRect::top)
        .Variable("width", &ClientRect::width);
    Description<DeviceInfo>("DeviceInfo")
        .Variable("abi", &DeviceInfo::abi)
        .Variable("model", &DeviceInfo::model)
        .Variable("system", &DeviceInfo::system)
        .Variable("platform", &DeviceInfo::platform)
        .Variable("cpuType", &DeviceInfo::cpuType)
        .Variable("memorySize", &DeviceInfo::memorySize);

    // Functions that only mini-game hosts offer. Scripts call them on every host, so they exist here but do nothing.
    using Text = const std::string&;
    using Script = const lua::Function&;
    using TextCallback = const Callback<void(Text)>&;
    const auto nothing = [] {};
    const auto noText = [] { return std::string(); };
    const auto noNumber = [] { return 0; };
    const auto noDeviceInfo = [] { return std::optional<DeviceInfo>(); };
    const auto ignoresScript = [](Script) {};
    const auto ignoresTextAndScript = [](Text, Script) {};
    const auto ignoresText = [](Text) {};
    Description<WebGLDevice>("WebGLDevice")
        .StaticVariable("platform", &platform)
        .StaticVariable("FromByteGameShowWithDict", &FromByteGameShowWithDict)
        .Static("IsWeb", &IsWeb)
        .Static("IsMobileWeb", &IsMobileWeb)
        .Static("IsIosWeb", &IsIosWeb)
        .Static("IsAndroidWeb", &IsAndroidWeb)
        .Static("IsPCWeb", &IsPCWeb)
        .Static("IsIosWx", &IsIosWx)
        .Static("IsAndroidWx", &IsAndroidWx)
        .Static("IsWindowsWx", &IsWindowsWx)
        .Static("IsAndroidByteGame", &IsAndroidByteGame)
        .Static("IsIosByteGame", &IsIosByteGame)
        .Static("IsUseDXT", &IsUseDXT)
        .Static("IsCloudTest", &IsCloudTest)
        .Static("IsLowMem", &IsLowMem)
        .Static("GetDeviceModel", &GetDeviceModel)
        .Static("GetDeviceSystem", &GetDeviceSystem)
        .Static("GetScreenSafeArea", &GetScreenSafeArea)
        .Static("GetSystemBatteryAsync", &GetSystemBatteryAsync)
        .Static("GetMenuButtonBoundingClientRect", &GetMenuButtonBoundingClientRect)
        .Static("SetLuaFocusFunction", &SetLuaFocusFunction)
        .Static("GetWxDeviceInfo", noDeviceInfo)
        .Static("GetHwQuickSystemInfo", noDeviceInfo)
        .Static("GetWxSystem", noText)
        .Static("GetWxPlatform", noText)
        .Static("GetWxAppId", noText)
        .Static("GetWxSystemBatteryAsync", [](const Callback<void(double)>&) {})
        .Static("GetBenchmarkLevel", noNumber)
        .Static("GetWxSysScreenWidth", noNumber)
        .Static("GetWxSysScreenHeight", noNumber)
        .Static("GetSysWindowWidth", noNumber)
        .Static("GetSysWindowHeight", noNumber)
        .Static("WX_SetClipboardData", ignoresTextAndScript)
        .Static("MGC_SetClipboardData", ignoresTextAndScript)
        .Static("OpenWXPrivacyContract", nothing)
        .Static("OpenSetting", nothing)
        .Static("ByteGameCheckScene", ignoresScript)
        .Static("ByteGameNavigateToScene", ignoresScript)
        .Static("ByteGameCreateShortcut", ignoresScript)
        .Static("ByteGameIsShortcutExist", ignoresScript)
        .Static("ByteGameIsFromSidebar", [] { return false; })
        .Static("ByteGameRegisterShowWithDict", nothing)
        .Static("ByteGameUnregisterShowWithDict", nothing)
        .Static("ByteGameOpenCustomerServicePage", nothing)
        .Static("ByteGameGetLaunchOptionsSync", [] { return lua::Reference(); })
        .Static("CreateGameClubBtn", [](int, int, int, int, Text) {})
        .Static("CreateGameClubBtnByName", [](int, int, int, int, Text, Text) {})
        .Static("DestoryGameClubBtn", nothing)
        .Static("ShowGameClubBtn", nothing)
        .Static("HideGameClubBtn", nothing)
        .Static("DestoryGameClubBtnByName", ignoresText)
        .Static("ShowGameClubBtnByName", ignoresText)
        .Static("HideGameClubBtnByName", ignoresText)
        .Static("GetGameClubData", [](const std::vector<int>&, TextCallback, TextCallback, TextCallback) {});
}

}    // namespace client
