#pragma once

#include <map>
#include <optional>

#include "core/json/JsonElement.h"
#include "core/util/ComponentSingleton.h"
#include "engine/base/Callback.h"

namespace client {

/// The channel SDK of web and mini-game hosts, which is part of the host page's script. This build has no page, so calls do
/// nothing. Their callbacks wait for an answer through `GetJxCallbackResult`.
class JxSDKManagerHandler final : public ComponentSingleton<JxSDKManagerHandler> {
public:
    using TextCallback = Callback<void(const std::string&)>;

    static void Describe();

    /// Only the first callback is kept.
    void SetNavigaCallBack(const TextCallback& callback);
    void PostFunMessage(const std::string& functionName, const std::string& argument, const TextCallback& callback);
    void SetQueryData(const std::string& text);
    void copyToClipboard(const std::string& text, const TextCallback& callback);
    void OpenWebView(const std::string& /*url*/) {}
    void SetCrashReportMsg(const std::string& /*text*/) {}

    const std::string& GetSdkConfigJsonStr() const { return sdkConfigText; }
    /// Null when there is none.
    const JsonObject* GetSdkConfig();

    /// Called with an answer of the page's script: {"callbackId": ..., "type": ..., "res": ...}, three texts. After the type
    /// "complete" the callback waits for more answers. "delete" only removes it. Throws if the message is invalid.
    void GetJxCallbackResult(const std::string& message);

    template <class T>
    static std::string GetCallbackId(const std::map<std::string, T>& table) {
        for (std::size_t count = table.size();; ++count)
            if (std::string id = MakeId(count); !table.contains(id)) return id;
    }

    static std::string sdkConfigText;    // set for each release of the web build

private:
    static std::string MakeId(std::size_t count);

    std::optional<JsonElement> sdkConfig;
    std::map<std::string, TextCallback> JxCallbackResultList;    // by callback id
};

/// Exists on templates made for the web page. Does nothing here.
class RTSystemInfoGet final : public Component {
public:
    static void Describe();
};

}    // namespace client
