#pragma once

#include <vector>

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Uploads the shaders in the list. The list and the number of the next file survive restarts.
class WebGLShaderProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLShaderProfiles;

    struct ShaderResource {
        std::string resource, md5;    // the shader's text
        int frameIndex = 0;
    };
    static inline std::vector<ShaderResource> shaderReourceList;

    void Start() override { isOpen = true; }
    void Stop(const ReportComplete& callback) override;

    static void Report(const ReportComplete& callBack);

private:
    static inline int index = 0;
};

}    // namespace client
