#pragma once

#include <string_view>

#include "core/Client.h"

namespace client {

/// A part of the error log with all that the engine complains about while content is checked. Both titles stand in the log, around it.
///     OpenFindings("开始Scene检测");
///     ...
///     ReportFindings("结束Scene检测");    // and sends the log
void OpenFindings(std::string_view title);
void ReportFindings(std::string_view title);

}    // namespace client
