#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "engine/base/ByteReader.h"

namespace engine {

// Lists of plain values as blocks of bytes, with their length in front.
template <class T>
void AppendList(std::string& bytes, const std::vector<T>& list) {
    static_assert(std::is_trivially_destructible_v<T>);
    const std::uint32_t count = static_cast<std::uint32_t>(list.size());
    bytes.append(reinterpret_cast<const char*>(&count), sizeof(count));
    bytes.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(T));
}

/// Marks the reader bad and leaves the list empty when the bytes do not suffice.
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
