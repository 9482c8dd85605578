#include "net/WriteMessageGroup.h"

namespace client {
namespace {

constexpr std::size_t mostFreeGroups = 2;

std::vector<std::unique_ptr<WriteMessageGroup>>& FreeGroups() {
    static std::vector<std::unique_ptr<WriteMessageGroup>> pool;
    return pool;
}

}    // namespace

std::unique_ptr<WriteMessageGroup> WriteMessageGroup::Alloc() {
    auto& pool = FreeGroups();
    if (pool.empty()) return std::make_unique<WriteMessageGroup>();
    auto group = std::move(pool.back());
    pool.pop_back();
    return group;
}

void WriteMessageGroup::Free(std::unique_ptr<WriteMessageGroup> group) {
    group->Dispose();
    if (FreeGroups().size() < mostFreeGroups) FreeGroups().push_back(std::move(group));
}

int WriteMessageGroup::CountFree() { return static_cast<int>(FreeGroups().size()); }

void WriteMessageGroup::SetData(std::string_view data) {
    messagesList.push_back(WriteMessage::Alloc());
    messagesList.back()->SetData(data);
}

void WriteMessageGroup::Dispose() {
    for (auto& message : messagesList) WriteMessage::Free(std::move(message));
    messagesList.clear();
    curIndex = 0;
}

}    // namespace client
