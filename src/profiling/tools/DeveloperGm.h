#pragma once

#include <string>
#include <vector>

#include "core/Client.h"

namespace client {

/// The logic of a command line for developers: the current text, the last commands, and the call that runs them in the scripts.
///     ImmediateUI::KeyReleased().AddListener([] { DeveloperGm::OnKeyUp(); });    // Return runs the text, the arrows select old ones
///     DeveloperGm::GmContent = "additem 7";
/// The last commands are kept between runs of the program.
class DeveloperGm {
public:
    static inline std::string GmContent;

    /// Whether the command line has handled the key.
    static bool OnKeyUp();
    static void ExecuteGm();
    /// The newest command; empty without any.
    static std::string GetLastGm();
    /// Appends the stored commands to `historyList`.
    static void ReloadHistory();

    static inline std::vector<std::string> historyList;    // the oldest first
    static inline int history_index = 0;                   // of the command shown last
    static inline bool is_reloaded = false;

private:
    static void ReloadOnce();
    static void StoreHistory();
    static void Show(int index);
};

}    // namespace client
