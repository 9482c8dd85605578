#pragma once

#include <vector>

#include "net/WriteMessage.h"

namespace client {

/// Framed messages that are sent together, in order. Main thread only, except for the one being sent.
class WriteMessageGroup {
public:
    static std::unique_ptr<WriteMessageGroup> Alloc();
    static void Free(std::unique_ptr<WriteMessageGroup> group);
    static int CountFree();

    void SetData(std::string_view data);
    int TotalMessageCount() const { return static_cast<int>(messagesList.size()); }

    /// Messages not completely sent: `Payload` is their number, `GetWriteMessage` returns the first, `Pop` goes on to the next.
    int Payload() const { return TotalMessageCount() - curIndex; }
    WriteMessage& GetWriteMessage(int ahead = 0) const { return *messagesList[curIndex + ahead]; }
    void Pop() { ++curIndex; }

    /// Frees all messages.
    void Dispose();

private:
    std::vector<std::unique_ptr<WriteMessage>> messagesList;
    int curIndex = 0;
};

}    // namespace client
