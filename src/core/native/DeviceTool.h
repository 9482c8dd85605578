#pragma once

#include <string>
#include <tuple>

#include "core/Client.h"
#include "engine/base/Maths.h"

namespace client {

/// The area of the screen beside the notch, and the width and height of the resolution in which it is measured. Scripts get
/// three values.
using ScreenSafeArea = std::tuple<Rectangle, int, int>;

/// Services of the phone's native layer. Main thread only.
class DeviceTool {
public:
    static void Describe();

    static std::string GetDeviceID();
    static bool GetNetworkAccessibility();
    /// Ends the app.
    static void Quit();
    static void SetScreenBrightness(float brightness);
    static float GetScreenBrightness();
    /// Undoes all calls of `SetScreenBrightness`.
    static void RestoreScreenBrightness();

    // y counts from the top. The first function knows only the height of the notch, and returns no resolution.
    static ScreenSafeArea GetScreenSafeArea();
    static ScreenSafeArea GetScreenSafeAreaFix();
    static float GetHomeSafeHeight() { return 0; }

    static bool IsEmulator();
    static std::string IsEmulator2(const std::string& data);
    /// Whether the phone has taken over the update of the app.
    static bool UpdateApk(const std::string& data);
    static void OpenWebView(const std::string& url, int type, const std::string& tileName);
};

/// A web page shown over the game.
class WebView {
public:
    static void Describe();
    static void Open(const std::string& url);
};

}    // namespace client
