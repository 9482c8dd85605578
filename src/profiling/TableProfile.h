#pragma once

#include <string_view>

#include "profiling/Cells.h"
#include "profiling/WebGLBaseProfile.h"

namespace client {

/// A profile whose report is a single table. Uploads it when it is stopped and for the combined report, and keeps its records.
class TableProfile : public WebGLBaseProfile {
public:
    void Start() override { isOpen = true; }
    void Stop(const ReportComplete& callback) override;
    void GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) override;

    /// The table as text: a line for the columns, then one for each record.
    virtual std::string MakeTable() = 0;

protected:
    /// `file` is the end of the report's file name, `title` the heading of the profile's section in the combined report.
    TableProfile(std::string_view file, std::string_view title) : file(file), title(title) {}

private:
    void Report(const ReportComplete& callback);

    const std::string_view file, title;
};

}    // namespace client
