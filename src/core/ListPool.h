#pragma once

#include <list>

#include "core/ObjectPool.h"

namespace client {

/// Scratch lists that keep their room. They are empty, and go back by themselves.
///     const auto renderers = ListPool<Renderer*>::Get();
///     renderers->push_back(renderer);
template <class T, class List = std::vector<T>>
class ListPool {
public:
    struct Returner {
        void operator()(List* list) const { Pool().Release(std::unique_ptr<List>(list)); }
    };
    static std::unique_ptr<List, Returner> Get() { return std::unique_ptr<List, Returner>(Pool().Get().release()); }

private:
    static ObjectPool<List>& Pool() {
        static auto* const pool = new ObjectPool<List>([](List& list) { list.clear(); });
        return *pool;
    }
};

template <class T>
using LinkedListPool = ListPool<T, std::list<T>>;

}    // namespace client
