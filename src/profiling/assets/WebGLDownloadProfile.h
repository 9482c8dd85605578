#pragma once

#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace client {

enum class LoadPriority;

/// Times the downloads.
class WebGLDownloadProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLDownloadProfile;

    void OnDownloadStart(const std::string& /*name*/, int /*framesWaited*/, LoadPriority /*priority*/) {}
    void OnDownloadComplete(const std::string& /*name*/, int /*bytes*/) {}
    void OnUnCompressLzma(const std::string& /*packName*/, const std::string& /*bundleName*/, int /*bytes*/) {}
};

}    // namespace client
