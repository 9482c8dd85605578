#include "core/page/WebGLJSUtility.h"

#include "core/host/WebGLDevice.h"
#include "engine/object/Describe.h"

namespace client {

void WebGLJSUtility::Describe() {
    Description<WebGLJSUtility>("WebGLJSUtility")
        .Static("WebJS_GetDevicePixelRatio", &WebJS_GetDevicePixelRatio)
        .Static("WebJS_SetDevicePixelRatio", &WebJS_SetDevicePixelRatio)
        .Static("WebJS_OpenConsole", &WebJS_OpenConsole)
        .Static("WebJS_StartProfileFrameDebug", &WebJS_StartProfileFrameDebug)
        .Static("WebJS_StopProfileFrameDebug", &WebJS_StopProfileFrameDebug)
        .Static("WebJS_AddProfileFrameTag", &WebJS_AddProfileFrameTag);
}

std::string WebGLJSUtility::GetPlatformName() { return PlatformName::pcWeb; }

}    // namespace client
