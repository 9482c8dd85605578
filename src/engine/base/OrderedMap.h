#pragma once

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <vector>

namespace engine {

/// A map that keeps the order in which its keys were added. Values keep their addresses when others are added or removed.
///     OrderedMap<std::string, int> counts;
///     ++counts[name];
///     for (const auto& [name, count] : counts) ...
template <class Key, class Value>
class OrderedMap {
    using Entry = std::pair<const Key, Value>;

    template <class E, class Inner>
    struct Iterator {
        using iterator_category = std::forward_iterator_tag;
        using value_type = E;
        using difference_type = std::ptrdiff_t;
        using pointer = E*;
        using reference = E&;

        Inner place;
        E& operator*() const { return **place; }
        E* operator->() const { return *place; }
        Iterator& operator++() { return ++place, *this; }
        Iterator operator++(int) { return {place++}; }
        friend bool operator==(const Iterator& a, const Iterator& b) { return a.place == b.place; }
    };
    using Order = std::vector<Entry*>;

public:
    OrderedMap() = default;
    OrderedMap(OrderedMap&& other) noexcept : entries(std::move(other.entries)), order(std::move(other.order)) { other.clear(); }
    OrderedMap& operator=(OrderedMap&& other) noexcept {
        entries = std::move(other.entries);
        order = std::move(other.order);
        other.clear();
        return *this;
    }

    /// The value of the key; a new key is added at the end.
    Value& operator[](const Key& key) {
        const auto [entry, isNew] = entries.try_emplace(key);
        if (isNew) order.push_back(&*entry);
        return entry->second;
    }
    /// Null if the key does not exist.
    Value* Find(const Key& key) {
        const auto entry = entries.find(key);
        return entry == entries.end() ? nullptr : &entry->second;
    }
    const Value* Find(const Key& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    bool contains(const Key& key) const { return entries.contains(key); }

    /// Takes linear time.
    bool erase(const Key& key) {
        const auto entry = entries.find(key);
        if (entry == entries.end()) return false;
        order.erase(std::find(order.begin(), order.end(), &*entry));
        entries.erase(entry);
        return true;
    }
    void clear() {
        order.clear();
        entries.clear();
    }

    std::size_t size() const { return order.size(); }
    bool empty() const { return order.empty(); }
    auto begin() { return Iterator<Entry, typename Order::iterator>{order.begin()}; }
    auto end() { return Iterator<Entry, typename Order::iterator>{order.end()}; }
    auto begin() const { return Iterator<const Entry, typename Order::const_iterator>{order.begin()}; }
    auto end() const { return Iterator<const Entry, typename Order::const_iterator>{order.end()}; }

private:
    std::unordered_map<Key, Value> entries;
    Order order;
};

}    // namespace engine
