#pragma once

#include <functional>
#include <iterator>
#include <optional>
#include <string>
#include <thread>
#include <unordered_set>
#include <vector>

#include "engine/base/Lifeline.h"
#include "profiling/ReportFile.h"

namespace client {

/// The names that are left out of a summary, in the order in which they were added.
class IgnoreList {
public:
    explicit IgnoreList(const std::vector<std::string>& lines);
    void Add(const std::string& name);
    bool Contains(const std::string& name) const { return known.contains(name); }
    const std::vector<std::string>& GetNames() const { return names; }

private:
    std::vector<std::string> names;
    std::unordered_set<std::string> known;
};

/// A table on the report server to which all devices of the game add their records, with a list of names to ignore.
///     SharedSummary summary("alldevice_lua", "ignoreFunction");
///     summary.Merge([](const std::vector<std::string>& lines, IgnoreList& ignored) { return newText; }, callback);
/// `lines` are the table's lines without its header. The tables are long, so `merge` runs on a thread of its own and must
/// hold copies of all its data. The callback is called once, unless the summary is destroyed before. A file that does not
/// exist on the server counts as empty. After any other error the server's files stay as they are. Merges run one after the
/// other.
class SharedSummary {
public:
    using MergeLines = std::function<std::string(const std::vector<std::string>& lines, IgnoreList& ignored)>;

    SharedSummary(std::string name, std::string ignoreHead) : name(std::move(name)), ignoreHead(std::move(ignoreHead)) {}
    void Merge(const MergeLines& merge, const ReportComplete& callback);

private:
    struct Step {
        MergeLines merge;
        ReportComplete callback;
    };

    void MergeNext();
    void Download(const std::string& kind, const std::function<void(const std::string& table)>& use);
    void MergeTables(const std::string& ignored, const std::string& table);
    void Upload(const std::string& table, const std::string& ignored);
    void Complete(bool isSucc, const std::string& info);

    const std::string name, ignoreHead;
    std::vector<Step> steps;    // the first one is running
    Lifeline lifeline;
    std::jthread merging;
};

/// Reads a column of a shared table, which people edit by hand: there may be blanks around the number.
std::optional<int> ReadNumber(std::string_view column);
/// Logs how many lines of a table can't be read.
void LogBadLines(std::string_view table, int count);
/// Adds one report, but never overflows.
void CountReport(int& reportTimes);

/// Removes the ignored rows. To ignore a row, people put a mark before its first column on the server: this moves the row's
/// name to the list.
template <class Row>
void DropIgnored(std::vector<Row>& rows, IgnoreList& ignored, std::string Row::*firstColumn, std::string Row::*name) {
    std::vector<Row> kept;
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
        if (ignored.Contains((*row).*name)) continue;
        if (((*row).*firstColumn).starts_with("【ignore】"))
            ignored.Add((*row).*name);
        else
            kept.push_back(std::move(*row));
    }
    rows.assign(std::make_move_iterator(kept.rbegin()), std::make_move_iterator(kept.rend()));
}

}    // namespace client
