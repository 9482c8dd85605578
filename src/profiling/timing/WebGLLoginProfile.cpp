#include "profiling/timing/WebGLLoginProfile.h"

#include "profiling/logs/WebGLLoginLog.h"

namespace client {

void WebGLLoginProfile::OnGameStop() { WebGLLoginLog::OnGameStop(); }

void WebGLLoginProfile::Start() {
    isOpen = true;
    WebGLLoginLog::Open();
}

void WebGLLoginProfile::Stop(const ReportComplete& callback) {
    isOpen = false;
    WebGLLoginLog::Report(callback);
}

void WebGLLoginProfile::GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) {
    WebGLLoginLog::GenerateReport(stringBuilder, callBack);
}

}    // namespace client
