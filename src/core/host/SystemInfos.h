#pragma once

#include <array>

#include "core/Client.h"

namespace client {

/// Properties of the platform, which other services set while the game starts, and what the graphics device supports.
class SystemInfos {
public:
    static bool& s_isAssetBundle;    // whether content comes from bundles; the UI reads the same flag
    static inline bool s_DebugMode = false;
    static inline bool s_IsMobileDevice = false;
    static inline int s_targetFrameRate = 0;
    static inline float s_devicePixelRatio = 1.0f;
    static inline int s_batteryLevel = 0;
    static inline bool s_isInsideNetWork = false;    // whether the query server is in the private network
    static inline bool s_isIosWeb = false;
    static inline bool s_isSimulator = false;    // simulators are assumed to have no compute shaders
    static inline bool s_isOpenProfile = false;

    static bool GetIsAssetBundle() { return s_isAssetBundle; }
    static void SetIsAssetBundle(bool value) { s_isAssetBundle = value; }
    /// Also true in profile mode.
    static bool GetIsDebugMode() { return s_DebugMode || s_isOpenProfile; }
    static void SetIsDebugMode(bool value) { s_DebugMode = value; }
    static bool GetIsMobileDevice() { return s_IsMobileDevice; }
    static void SetIsMobileDevice(bool value) { s_IsMobileDevice = value; }
    static int GetTargetFrameRate() { return s_targetFrameRate; }
    static float GetDevicePixelRatio() { return s_devicePixelRatio; }
    static void SetDevicePixelRatio(float value) { s_devicePixelRatio = value; }
    static int GetBatteryLevel() { return s_batteryLevel; }
    static bool GetIsInsideNetWork() { return s_isInsideNetWork; }
    static void SetIsInsideNetWork(bool value) { s_isInsideNetWork = value; }
    static bool GetIsIosWeb() { return s_isIosWeb; }
    static void SetIsIosWeb(bool value) { s_isIosWeb = value; }
    static void SetIsOpenProfile(bool value) { s_isOpenProfile = value; }

    static bool IsSupportComputeShader();
    static bool IsSupportsAsyncCompute();
    /// Whether binding a target should say if its content is loaded and stored. This saves time on tiled GPUs.
    static bool IsUseLoadSoreActions();
    static bool IsSupportsInstancing();
    static bool IsSupportsDynamicScale() { return false; }
    /// The largest size of a work group in x, y and z, and the most invocations in total.
    static std::array<int, 4> GetMaxComputeGroup();
    static bool IsSupportComputeGroupSize(int x, int y, int z);
};

}    // namespace client
