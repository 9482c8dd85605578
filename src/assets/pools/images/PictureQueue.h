#pragma once

#include <map>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

class PictureAttach;

/// The components that wait for their picture. Updates each once a pass, and removes it when it is done. Callbacks may add and
/// remove components.
class PictureQueue {
public:
    void Add(PictureAttach& attach);
    void Remove(const PictureAttach& attach);
    void Update();
    void Clear() { waiting.clear(); }

private:
    struct Entry {
        Ref<PictureAttach> attach;
        bool isAddedAnew = true;    // since its last update
    };
    std::map<ObjectId, Entry> waiting;
};

}    // namespace client
