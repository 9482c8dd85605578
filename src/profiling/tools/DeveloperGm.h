#pragma once

#include <string>
#include <vector>

#include "core/Client.h"

namespace client {

/// Behind a command line for developers: what is typed, the last commands, and their way to the scripts.
///     ImmediateUI::KeyReleased().AddListener([] { DeveloperGm::OnKeyUp(); });    // Return runs it, the arrows walk through older ones
///     DeveloperGm::GmContent = "additem 7";
/// The commands outlive the program.
class DeveloperGm {
public:
    static inline std::string GmContent;

    /// Whether the key was one of the command line's.
    static bool OnKeyUp();
    static void ExecuteGm();
    /// The newest command; empty without any.
    static std::string GetLastGm();
    /// Appends the stored commands to those that are known.
    static void ReloadHistory();

    static inline std::vector<std::string> historyList;    // the oldest first
    static inline int history_index = 0;                   // of the one that was shown last
    static inline bool is_reloaded = false;

private:
    static void ReloadOnce();
    static void StoreHistory();
    static void Show(int index);
};

}    // namespace client
