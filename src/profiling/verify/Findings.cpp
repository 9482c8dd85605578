#include "profiling/verify/Findings.h"

#include "engine/base/Log.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/logs/WebGLErrorLogProfile.h"

namespace client {
namespace {

void LogMark(std::string_view title) { Log::Error("======================{0}======================", title); }

}    // namespace

void OpenFindings(std::string_view title) {
    auto& errors = WebGLProfiles::GetProfile<WebGLErrorLogProfile>();
    errors.Start();                    // the profile may have been stopped
    errors.SetUseStackTrace(false);    // every trace would lead to the check
    LogMark(title);
}

void ReportFindings(std::string_view title) {
    LogMark(title);
    auto& errors = WebGLProfiles::GetProfile<WebGLErrorLogProfile>();
    errors.SetUseStackTrace(true);
    errors.Stop([](bool, const std::string&) {
        if (WebGLProfiles::isOpen) WebGLProfiles::GetProfile<WebGLErrorLogProfile>().Start();
    });
}

}    // namespace client
