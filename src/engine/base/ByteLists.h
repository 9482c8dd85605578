#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "engine/base/ByteReader.h"

namespace engine {

// Stores a list of plain values as a block of bytes, preceded by its length.
template <class T>
void AppendList(std::string& bytes, const std::vector<T>& list) {
    static_assert(std::is_trivially_destructible_v<T>);
    const std::uint32_t count = static_cast<std::uint32_t>(list.size());
    bytes.append(reinterpret_cast<const char*>(&count), sizeof(count));
    bytes.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(T));
}

/// If there are not enough bytes, this marks the reader bad and leaves the list empty.
template <class T>
void ReadList(ByteReader& reader, std::vector<T>& list) {
    const auto count = reader.Read<std::uint32_t>();
    list.clear();
    if (!reader.HasRoomFor(count, sizeof(T))) return;
    const std::string_view bytes = reader.ReadBytes(static_cast<std::int64_t>(count) * sizeof(T));
    list.resize(count);
    if (count > 0) std::memcpy(static_cast<void*>(list.data()), bytes.data(), bytes.size());
}

}    // namespace engine
