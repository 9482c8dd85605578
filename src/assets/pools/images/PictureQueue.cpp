/*
 * Each pass walks a copy of the ids, so callbacks can change `waiting` meanwhile, and looks up
 * every entry again before using it.
 */
#include "assets/pools/images/PictureQueue.h"

#include "assets/pools/images/PictureAttach.h"
#include "engine/base/ListPool.h"

namespace client {

void PictureQueue::Add(PictureAttach& attach) { waiting[attach.GetId()] = {&attach}; }
void PictureQueue::Remove(const PictureAttach& attach) { waiting.erase(attach.GetId()); }

void PictureQueue::Update() {
    if (waiting.empty()) return;
    auto ids = ListPool<ObjectId>::Get();
    for (const auto& [id, entry] : waiting) ids.push_back(id);
    for (const ObjectId id : ids) {
        auto found = waiting.find(id);
        if (found == waiting.end()) continue;
        // Cleared before the update: if the callback calls `Add`, the new entry has the flag set
        // and survives the removal below.
        found->second.isAddedAnew = false;
        const Ref<PictureAttach> attach = found->second.attach;
        if (attach && !attach->UpdateLoad()) continue;
        found = waiting.find(id);
        if (found != waiting.end() && !found->second.isAddedAnew) waiting.erase(found);
    }
}

}    // namespace client
