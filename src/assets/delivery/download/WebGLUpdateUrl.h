#pragma once

#include <string>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// The base URL of all downloads. The query server provides one or two. If downloads from the first fail, the second is used
/// until the first answers again.
class WebGLUpdateUrl {
public:
    using SetDataCDN = Callback<void(const std::string& url)>;

    static void Init(const std::string& url1, const std::string& url2, const SetDataCDN& setDataCDNFunc);
    static void SetCurUpdateUrl(const std::string& url);
    /// Call it with the URL of a failed request. Does nothing if the base has changed since the request was sent.
    static void SwitchUpdateUrl(const std::string& failUrl);
    /// Checks every ten seconds whether the first URL answers again.
    static void Update();
    static void OnGameStop();

    static const std::string& UpdateUrl1();
    static const std::string& UpdateUrl2();
    static const std::string& GetUpdateUrl();
    static void SetAssetVersion(const std::string& version);
    static const std::string& GetAssetVersion();

    /// Escapes the characters of a file name that would mean something else in a URL.
    static std::string EscapeName(std::string name);
    /// The name of the file in a URL, without escapes. Empty if the URL begins with none of the bases.
    static std::string PathBelowBase(const std::string& url);

private:
    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
