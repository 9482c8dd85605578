#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/Client.h"
#include "render/kernel/SRPTime.h"

namespace client {

/// A text for one cell of a report's table: without what would end the cell or the row. Double quotes become single ones, as
/// readers take all up to the next double one for the same cell.
inline std::string InCell(std::string text) {
    for (char& character : text) {
        if (character == ',' || character == '\n' || character == '\r') character = ' ';
        if (character == '"') character = '\'';
    }
    return text;
}

/// What happened in which second, for the last column of a report's table.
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
