#include "core/DescribeHost.h"

#include "core/ChannelAgent.h"
#include "core/DeviceTool.h"
#include "core/JxSDKManagerHandler.h"
#include "core/MiniGameServices.h"
#include "core/WebGLChannelAgent.h"
#include "core/WebGLDevice.h"
#include "core/WebGLJSUtility.h"
#include "core/WebGLPlayerPrefs.h"
#include "core/WxInputField.h"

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
