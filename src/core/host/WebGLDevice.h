#pragma once

#include <string>

#include "core/native/DeviceTool.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/Callback.h"
#include "engine/base/Maths.h"
#include "engine/content/AssetBundle.h"
#include "engine/lua/Function.h"

namespace client {

/// The platform names that hosts report. Some hosts share a name, so always check the host as well.
struct PlatformName {
    static constexpr const char* WxWindows = "windows";
    static constexpr const char* WxDevTools = "WxDevTools";
    static constexpr const char* WxIOS = "ios";
    static constexpr const char* WxAndroid = "android";
    static constexpr const char* Android = "android";
    static constexpr const char* iOS = "iOS";
    static constexpr const char* WindowsEditor = "WindowsEditor";
    static constexpr const char* androidWeb = "androidWeb";
    static constexpr const char* iosWeb = "iosWeb";
    static constexpr const char* pcWeb = "pcWeb";
    static constexpr const char* WindowsPlayer = "WindowsPlayer";
    static constexpr const char* ByteGameAndroid = "android";
    static constexpr const char* ByteGameIOS = "ios";
    static constexpr const char* MgcAndroid = "android";
    static constexpr const char* MgcIOS = "ios";
    static constexpr const char* AlipayIOS = "iOS";
    static constexpr const char* AlipayAndroid = "Android";
};

/// The position of the WeChat host's menu button.
struct ClientRect {
    double bottom = 0, height = 0, left = 0, right = 0, top = 0, width = 0;
};

/// What a mini-game host reports about the device.
struct DeviceInfo {
    std::string abi, model, system, platform, cpuType;
    std::int32_t memorySize = 0;
};

/// What kind of device and host the client runs on, and the files and services of that host. This build runs on no mini-game
/// host: functions that only such a host offers do nothing, return an empty value and never call back.
/// Main thread only.
class WebGLDevice {
public:
    static void Describe();

    /// Call it after `WebGLChannelAgent::Initialize`.
    static void Initialize();
    static bool IsInitialized() { return isInitialized; }
    static void OnGameStop();

    static bool IsWeb();
    static bool IsMobileWeb();
    static bool IsIosWeb();
    static bool IsAndroidWeb();
    static bool IsPCWeb();
    static bool IsIosWx();
    static bool IsAndroidWx();
    static bool IsWindowsWx();
    static bool IsAndroidByteGame();
    static bool IsIosByteGame();
    static bool IsUseDXT() { return IsWindowsWx(); }
    static bool IsCloudTest() { return false; }
    static bool IsLowMem();

    static const std::string& GetDeviceModel() { return deviceModel; }
    static const std::string& GetDeviceSystem() { return deviceSystem; }
    /// y counts from the bottom.
    static ScreenSafeArea GetScreenSafeArea();
    static void GetSystemBatteryAsync(const Callback<void(int)>& callback);
    static const std::optional<ClientRect>& GetMenuButtonBoundingClientRect() { return clientRect; }
    static void SetLuaFocusFunction(const lua::Function& fun) { luaFocus = fun; }

    /// Writes a file below the data path. Throws if that fails. A name that leads out of the data path is refused and logged.
    static void SaveFile(const std::string& fileName, const std::string& content);

    // The file cache of a mini-game host.
    static void DelFile(const std::string& /*fileName*/) {}
    static void WriteTextInWxCache(const std::string& /*textName*/, const std::string& /*content*/) {}
    static bool IsExistABInWxCache(const std::string& /*abName*/, const std::string& /*md5*/) { return false; }
    static bool IsExistFileInWxCache(const std::string& /*path*/) { return false; }
    static std::int32_t GetWxFileSize(const std::string& /*path*/) { return 0; }
    static Ref<AssetBundle> TryLoadABInWxCache(const std::string& /*abName*/, const std::string& /*md5*/,
                                               const std::string& /*extension*/, bool /*isLua*/, std::int32_t /*size*/) {
        return {};
    }
    static void WriteDecompressLzmaBytesInWxCache(const std::string& /*abName*/, const std::string& /*md5*/,
                                                  const SharedBuffer& /*buffer*/) {}
    static std::int32_t TryLoadLzmaDecompressInWxCache(const std::string& /*path*/, SharedBuffer& /*buffer*/) { return 0; }
    static bool IsExistLzmaDecompressInWxCache(const std::string& /*path*/, std::int32_t& fileSize) {
        fileSize = 0;
        return false;
    }
    static std::int32_t TryLoadBytesInWxCache(const std::string& /*path*/, SharedBuffer& /*buffer*/) { return 0; }
    static void SetDataCDN(const std::string& /*url*/) {}

    static inline std::string platform;    // empty until it is known
    static inline Callback<void()> FromByteGameShowWithDict;
    static inline lua::Function luaFocus;

private:
    static void CalcMemoryCapacity();

    static inline bool isInitialized = false;
    static inline std::string deviceModel, deviceSystem;
    static inline std::optional<ClientRect> clientRect;
    static inline Rectangle loggedSafeArea;
};

}    // namespace client
