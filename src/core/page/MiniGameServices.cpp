#include "core/page/MiniGameServices.h"

#include "engine/object/Describe.h"

namespace client {

void WXKeyboardInput::Describe() {
    Description<WXKeyboardInput>("WXKeyboardInput").Base<Object>().StaticProperty("Instance", &Instance);
}

void WXRewardedVideo::Describe() {
    Description<WXRewardedVideo>("WXRewardedVideo")
        .Base<Object>()
        .StaticProperty("Instance", &Instance)
        .Static("CreateAd", &CreateAd)
        .Static("ShowAd", &ShowAd);
}

void EmbedWebView::Describe() {
    Description<EmbedWebView>("EmbedWebView")
        .StaticOnly()
        .Static("AddListener", &AddListener)
        .Static("Open", &Open)
        .Static("Close", &Close);
}

}    // namespace client
