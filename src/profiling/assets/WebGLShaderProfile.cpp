#include "profiling/assets/WebGLShaderProfile.h"

#include "engine/base/Format.h"

namespace client {

void WebGLShaderProfile::Stop(const ReportComplete& callback) {
    isOpen = false;
    Report(callback);
}

void WebGLShaderProfile::Report(const ReportComplete& callBack) {
    std::string text;
    for (ShaderResource& shader : shaderReourceList) {
        std::erase_if(shader.resource, [](unsigned char sign) { return std::isspace(sign) != 0; });
        text += Format("{0}|#|{1}|#|{2}\n", shader.frameIndex, shader.md5, shader.resource);
    }
    shaderReourceList.clear();
    UploadReport(Format("{0}_shaderresource.txt", index++), text, "application/txt", callBack);
}

}    // namespace client
