#include "profiling/tools/DeveloperGm.h"

#include <algorithm>

#include "engine/bridge/StoredSettings.h"
#include "engine/ui/ImmediateUI.h"
#include "root/GameRoot.h"

namespace client {
namespace {

constexpr int longestHistory = 21;
constexpr const char* countKey = "history_gm_count";

std::string EntryKey(int index) { return "history_gm_" + std::to_string(index); }

int LastIndex() { return static_cast<int>(DeveloperGm::historyList.size()) - 1; }

}    // namespace

void DeveloperGm::ReloadHistory() {
    // Limits a wrong count in the stored settings.
    const int count = std::min(StoredSettings::GetInt(countKey), longestHistory);
    for (int i = 0; i < count; ++i) {
        if (std::string entry = StoredSettings::GetString(EntryKey(i)); !entry.empty()) historyList.push_back(std::move(entry));
        history_index = LastIndex();
    }
}

void DeveloperGm::ReloadOnce() {
    if (is_reloaded) return;
    is_reloaded = true;
    ReloadHistory();
}

std::string DeveloperGm::GetLastGm() {
    ReloadOnce();
    return historyList.empty() ? "" : historyList.back();
}

void DeveloperGm::Show(int index) {
    history_index = index;
    GmContent = historyList[static_cast<std::size_t>(index)];
}

bool DeveloperGm::OnKeyUp() {
    ReloadOnce();
    switch (ImmediateUI::GetKey()) {
        case KeyCode::UpArrow:
            if (history_index >= 1) Show(history_index - 1);
            return true;
        case KeyCode::DownArrow:
            if (history_index < LastIndex()) Show(history_index + 1);
            return true;
        case KeyCode::Return:
            ExecuteGm();
            return true;
        default:
            return false;
    }
}

void DeveloperGm::ExecuteGm() {
    ReloadOnce();    // otherwise the stored commands would be overwritten
    if (historyList.empty() || historyList.back() != GmContent) {
        if (LastIndex() + 1 >= longestHistory) historyList.erase(historyList.begin());
        historyList.push_back(GmContent);
    }
    history_index = LastIndex();

    GameRoot* const root = GameRoot::Instance();
    if (!root || GmContent.empty()) return;
    StoreHistory();
    root->ExecuteGm(GmContent);
}

void DeveloperGm::StoreHistory() {
    StoredSettings::SetInt(countKey, LastIndex() + 1);
    // Stores all commands, because each one moves when the history is full.
    for (int i = 0; i <= LastIndex(); ++i) StoredSettings::SetString(EntryKey(i), historyList[static_cast<std::size_t>(i)]);
}

}    // namespace client
