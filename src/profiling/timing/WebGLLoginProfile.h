#pragma once

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Starts and ends the record of the login, `WebGLLoginLog`.
class WebGLLoginProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLLoginProfile;

    void OnGameStop() override;
    void Start() override;
    void Stop(const ReportComplete& callback) override;
    void GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) override;
};

}    // namespace client
