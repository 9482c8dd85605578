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

/// What nobody wants to see in a summary any more, in the order in which it was put there.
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

/// A table on the report server to which every device of the game adds what it has found, with a list of what is left out.
///     SharedSummary summary("alldevice_lua", "ignoreFunction");
///     summary.Merge([](const std::vector<std::string>& lines, IgnoreList& ignored) { return newText; }, callback);
/// `lines` are those of the table without its head. The tables are long, so `merge` runs on a thread of its own: it must hold copies
/// of all that it works with. The callback comes once, unless the summary goes before. Only a file that the server does not have
/// counts as empty: after any other failure it keeps what it has. Merges take place one by one.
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
    std::vector<Step> steps;    // the first one is on its way
    Lifeline lifeline;
    std::jthread merging;
};

/// Reads a column of a shared table, which people edit by hand: there may be blanks around the number.
std::optional<int> ReadNumber(std::string_view column);
/// One line for all lines of a table that make no sense.
void LogBadLines(std::string_view table, int count);
/// One device more has reported it.
void CountReport(int& reportTimes);

/// Takes out the rows that are ignored. Who no longer wants to see one writes a mark before its first column on the server:
/// the row then moves to the list.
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
