#pragma once

#include <string>

#include "core/Client.h"

namespace client {

/// Calls into the script of the page that hosts the game. This build has no page: the functions do nothing or return fixed
/// values.
class WebGLJSUtility {
public:
    static void Describe();

    static int WebJS_GetPlatformNameId() { return 0; }
    static std::string GetPlatformName();
    static float WebJS_GetDevicePixelRatio() { return 0; }
    static void WebJS_SetDevicePixelRatio(float /*scale*/) {}
    static void WebJS_OpenConsole() {}
    static void WebJS_OpenProfileGLRenderInfo() {}
    static void WebJS_StopProfileGLRenderInfo() {}
    static void WebJS_StartAutoTriggerGC() {}
    static void WebJS_GC(int /*value*/) {}
    static void WebJS_StartProfileFrameDebug() {}
    static void WebJS_StopProfileFrameDebug() {}
    static void WebJS_AddProfileFrameTag(int /*tag*/) {}
};

}    // namespace client
