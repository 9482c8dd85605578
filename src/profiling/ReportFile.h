#pragma once

#include <string>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// Called at the end of an upload, a stop or a report, with the server's answer or an error message.
using ReportComplete = Callback<void(bool isSucc, const std::string& info)>;

/// Sends a text to the report server, as the file "<title>_<kind>".
///     UploadReport("fps.csv", text, "application/csv", callback);
/// The callback is called once, in a later frame, unless the game restarts before.
void UploadReport(const std::string& kind, const std::string& content, const std::string& type, const ReportComplete& callback);
/// Sends a text as a file with exactly this name.
void UploadFile(const std::string& fileName, const std::string& content, const std::string& type, const ReportComplete& callback);

/// The local time: "14:05:09".
std::string LongTimeText();

}    // namespace client
