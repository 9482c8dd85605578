#pragma once

#include <string>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// How an upload, and so a stop or a report, has ended: with the server's answer, or with what went wrong.
using ReportComplete = Callback<void(bool isSucc, const std::string& info)>;

/// Sends a text to the report server, as the file "<title>_<kind>".
///     UploadReport("fps.csv", text, "application/csv", callback);
/// The callback comes once, in a later frame; not any more when the game restarts before.
void UploadReport(const std::string& kind, const std::string& content, const std::string& type, const ReportComplete& callback);
/// The same for a file that has a full name of its own.
void UploadFile(const std::string& fileName, const std::string& content, const std::string& type, const ReportComplete& callback);

/// The player's time of day: "14:05:09".
std::string LongTimeText();

}    // namespace client
