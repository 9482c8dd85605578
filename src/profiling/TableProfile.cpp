#include "profiling/TableProfile.h"

namespace client {

void TableProfile::Stop(const ReportComplete& callback) {
    Report(callback);    // while it is still open, so that the table includes running times
    isOpen = false;
}

void TableProfile::Report(const ReportComplete& callback) {
    UploadReport(std::string(file), MakeTable(), "application/csv", callback);
}

void TableProfile::GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) {
    Report(lifeline.Tie([this, &stringBuilder, callBack](bool isSucc, const std::string& info) {
        stringBuilder.append("\n").append(title).append("\n待完善\n");
        callBack(isSucc, info);
    }));
}

}    // namespace client
