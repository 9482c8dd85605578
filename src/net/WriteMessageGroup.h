#pragma once

#include <vector>

#include "net/WriteMessage.h"

namespace client {

/// Frames that go out together, in order. Main thread only, but for the one being sent.
class WriteMessageGroup {
public:
    static std::unique_ptr<WriteMessageGroup> Alloc();
    static void Free(std::unique_ptr<WriteMessageGroup> group);
    static int CountFree();

    void SetData(std::string_view data);
    int TotalMessageCount() const { return static_cast<int>(messagesList.size()); }

    /// Frames that are not yet sent to the end, the first of them, and the step to the next.
    int Payload() const { return TotalMessageCount() - curIndex; }
    WriteMessage& GetWriteMessage(int ahead = 0) const { return *messagesList[curIndex + ahead]; }
    void Pop() { ++curIndex; }

    /// Gives all frames back.
    void Dispose();

private:
    std::vector<std::unique_ptr<WriteMessage>> messagesList;
    int curIndex = 0;
};

}    // namespace client
