#include "core/host/DescribeHost.h"

#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "core/host/WebGLPlayerPrefs.h"
#include "core/native/ChannelAgent.h"
#include "core/native/DeviceTool.h"
#include "core/page/JxSDKManagerHandler.h"
#include "core/page/MiniGameServices.h"
#include "core/page/WebGLJSUtility.h"
#include "core/page/WxInputField.h"

namespace client {

void DescribeHost() {
    ChannelAgent::Describe();
    ChannelUserInfo::Describe();
    DeviceTool::Describe();
    EmbedWebView::Describe();
    JxSDKManagerHandler::Describe();
    PageTextInput::Describe();
    RTSystemInfoGet::Describe();
    WebGLChannelAgent::Describe();
    WebGLDevice::Describe();
    WebGLJSUtility::Describe();
    WebGLPlatSetting::Describe();
    WebGLPlayerPrefs::Describe();
    WebView::Describe();
    WXKeyboardInput::Describe();
    WXRewardedVideo::Describe();
    WxInputField::Describe();
}

}    // namespace client
