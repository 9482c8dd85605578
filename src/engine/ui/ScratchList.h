#pragma once

#include <utility>
#include <vector>

namespace engine {

/// A list for the time of one call. It has the room of an earlier one, so what runs in every frame allocates nothing.
///     const ScratchList<Canvas*> canvases(Canvas::All());    // a copy: listeners may change the original
/// Main thread only; calls may nest.
template <class T>
class ScratchList : public std::vector<T> {
public:
    ScratchList() {
        if (Spare().empty()) return;
        this->swap(Spare().back());
        Spare().pop_back();
    }
    explicit ScratchList(const std::vector<T>& original) : ScratchList() { this->assign(original.begin(), original.end()); }
    ScratchList(const ScratchList&) = delete;
    ~ScratchList() {
        this->clear();
        Spare().emplace_back().swap(*this);
    }

private:
    static std::vector<std::vector<T>>& Spare() {
        static auto* const lists = new std::vector<std::vector<T>>;
        return *lists;
    }
};

}    // namespace engine
