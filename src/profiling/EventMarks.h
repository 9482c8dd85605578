#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "core/schedule/SRPTime.h"
#include "profiling/Cells.h"

namespace client {

/// The events of each second, for the last column of a report's table.
///     marks.Add("OpenView bag");
///     marks.AppendTo(row, record.second);    // "OpenView bag;"
class EventMarks {
public:
    /// Whole seconds from the program's start to this frame.
    static int ThisSecond() { return static_cast<int>(SRPTime::GetFrameTime()); }

    void Add(const std::string& eventName) { names[ThisSecond()].push_back(InCell(eventName)); }
    void AppendTo(std::string& row, int second) const {
        const auto found = names.find(second);
        if (found == names.end()) return;
        for (const std::string& name : found->second) (row += name) += ';';
    }

private:
    std::unordered_map<int, std::vector<std::string>> names;
};

}    // namespace client
