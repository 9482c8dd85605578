/*
 * Hands out `Life` records from a pool and takes each one back once its object is gone, its count
 * is zero and it is not in the drop list. Any of these can happen last, so `End`, `Unreferenced`
 * and `TakeDropList` each test for it.
 */
#include "engine/base/Lifetime.h"

#include <memory>
#include <utility>

namespace engine {
namespace {

// Records are small, and thousands of them are created and released, so they are allocated in blocks and reused.
struct LifePool {
    static constexpr std::size_t blockSize = 1024;
    std::vector<std::unique_ptr<Life[]>> blocks;
    std::vector<Life*> free;
    std::vector<Life*> dropped;
    std::int32_t lastId = 0;

    Life* Take() {
        if (free.empty()) {
            blocks.push_back(std::make_unique<Life[]>(blockSize));
            // Room for every record, so that `Recycle` never has to allocate.
            free.reserve(blocks.size() * blockSize);
            // Filled backwards, so that the block is handed out from its first record on.
            for (std::size_t i = blockSize; i-- > 0;) free.push_back(&blocks.back()[i]);
        }
        Life* life = free.back();
        free.pop_back();
        return life;
    }
};

LifePool& Pool() {
    static LifePool* const pool = new LifePool;    // never destroyed, as other statics may still hold references
    return *pool;
}

}    // namespace

Life* Life::Create(void* object, const TypeInfo* type) {
    Life* life = Pool().Take();
    *life = Life{.object = object, .type = type, .id = ++Pool().lastId};
    return life;
}

void Life::End() {
    object = nullptr;
    ownReferences = 0;
    // A record still in the drop list is left to `TakeDropList`, which would otherwise read a
    // record that is already free or reused.
    if (references == 0 && !isInDropList) Recycle();
}

void Life::Unreferenced() {
    if (!object) {
        if (references == 0 && !isInDropList) Recycle();
    } else if (diesUnreferenced && !isInDropList) {
        isInDropList = true;
        Pool().dropped.push_back(this);
    }
}

void Life::Recycle() { Pool().free.push_back(this); }

std::vector<Life*> Life::TakeDropList() {
    std::vector<Life*> alive;
    for (Life* life : std::exchange(Pool().dropped, {})) {
        // Cleared for living objects too, so that they can be listed again after their next
        // release.
        life->isInDropList = false;
        if (life->object)
            alive.push_back(life);
        else if (life->references == 0)
            life->Recycle();
    }
    return alive;
}

}    // namespace engine
