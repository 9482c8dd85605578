#pragma once

#include <list>
#include <vector>

namespace engine {

/// Temporary lists for the duration of a call. They reuse the memory of earlier ones, so code that runs every frame allocates
/// nothing.
///     auto renderers = ListPool<Renderer*>::Get();                       // empty; returned by its destructor
///     const auto canvases = ListPool<Canvas*>::CopyOf(Canvas::All());    // listeners may change the original
/// Main thread only; calls may be nested.
template <class T, class List = std::vector<T>>
class ListPool {
public:
    class Borrowed : public List {
    public:
        Borrowed(const Borrowed&) = delete;
        ~Borrowed() {
            this->clear();
            Spare().emplace_back().swap(*this);
        }

    private:
        friend class ListPool;
        Borrowed() {
            if (Spare().empty()) return;
            this->swap(Spare().back());
            Spare().pop_back();
        }
        explicit Borrowed(const List& original) : Borrowed() { this->assign(original.begin(), original.end()); }
    };

    static Borrowed Get() { return Borrowed(); }
    static Borrowed CopyOf(const List& original) { return Borrowed(original); }

private:
    static std::vector<List>& Spare() {
        static auto* const lists = new std::vector<List>;
        return *lists;
    }
};

template <class T>
using LinkedListPool = ListPool<T, std::list<T>>;

}    // namespace engine
