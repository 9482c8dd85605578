#pragma once

#include <string>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Object.h"

namespace client {

// Services that only mini-game hosts and web pages have. Scripts ask for them on every host. Here there is no instance, and
// the functions do nothing and never call back.

class WXKeyboardInput final : public Object {
public:
    static void Describe();
    static WXKeyboardInput* Instance() { return nullptr; }
};

class WXRewardedVideo final : public Object {
public:
    static void Describe();
    static WXRewardedVideo* Instance() { return nullptr; }

    using BoolCallback = Callback<void(bool)>;
    static void CreateAd(const std::string& /*adUId*/, const BoolCallback& /*adLoadCalback*/,
                         const BoolCallback& /*adPlayEndCallback*/) {}
    static void ShowAd(const BoolCallback& /*showCallback*/) {}
};

/// A web page embedded in the host's page.
class EmbedWebView {
public:
    static void Describe();
    static void AddListener(const Callback<void(const std::string&)>& /*onCallBack*/) {}
    static void Open(const std::string& /*url*/, int /*left*/, int /*top*/, int /*right*/, int /*bottom*/, int /*width*/,
                     int /*height*/, bool /*isChangeScreenSize*/) {}
    static void Close() {}
};

}    // namespace client
