#pragma once

#include <map>
#include <vector>

namespace builder {

/// A list that stores equal values only once.
template <class T>
class Pool {
public:
    /// Returns the index of the value. Adds the value if it is new.
    int Add(const T& value) {
        const auto [place, isNew] = places.try_emplace(value, static_cast<int>(items.size()));
        if (isNew) items.push_back(value);
        return place->second;
    }
    /// -1 if the value is not in the list.
    int Find(const T& value) const {
        const auto place = places.find(value);
        return place == places.end() ? -1 : place->second;
    }
    const std::vector<T>& Items() const { return items; }

private:
    std::vector<T> items;
    std::map<T, int> places;
};

}    // namespace builder
