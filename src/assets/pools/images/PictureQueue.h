#pragma once

#include <map>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

class PictureAttach;

/// Those that wait for their picture. Each is asked once a pass, and leaves when it is done; calls may add and remove any.
class PictureQueue {
public:
    void Add(PictureAttach& attach);
    void Remove(const PictureAttach& attach);
    void Update();
    void Clear() { waiting.clear(); }

private:
    struct Entry {
        Ref<PictureAttach> attach;
        bool isAddedAnew = true;    // since its last step
    };
    std::map<ObjectId, Entry> waiting;
};

}    // namespace client
