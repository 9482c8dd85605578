#pragma once

#include <string_view>

#include "core/Client.h"

namespace client {

/// Put these calls around a check of content. They mark its part of the error log with the two titles.
///     OpenFindings("开始Scene检测");
///     ...
///     ReportFindings("结束Scene检测");    // also uploads the log
void OpenFindings(std::string_view title);
void ReportFindings(std::string_view title);

}    // namespace client
