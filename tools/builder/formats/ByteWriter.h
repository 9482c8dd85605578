#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace builder {

/// Collects the bytes of a file, little-endian and without gaps. What does not fit its field throws: a table with a
/// wrapped number would only fail on the players' phones.
///     ByteWriter writer;
///     writer.WriteCount<std::int16_t>(names.size());
///     for (const std::string& name : names) writer.WriteText<std::int16_t>(name);
class ByteWriter {
public:
    template <class T>
    void Write(T value) {
        static_assert(std::is_arithmetic_v<T>);
        bytes.append(reinterpret_cast<const char*>(&value), sizeof(T));
    }

    /// Writes a count, size or index as a T.
    template <class T, class Number>
    void WriteCount(Number number) {
        if (!std::in_range<T>(number))
            throw std::length_error(std::to_string(number) + " is too much for a table field of " + std::to_string(sizeof(T)) +
                                    " bytes");
        Write(static_cast<T>(number));
    }

    /// Writes the length as an L, then the text.
    template <class L>
    void WriteText(std::string_view text) {
        WriteCount<L>(text.size());
        bytes += text;
    }

    void WriteBytes(std::string_view more) { bytes += more; }

    const std::string& Bytes() const { return bytes; }
    std::int32_t Size() const { return static_cast<std::int32_t>(bytes.size()); }

private:
    std::string bytes;
};

/// Joins sections into a file: first their number, then the offset and size of each, then the sections. Offsets count from the
/// end of this table.
inline std::string JoinSections(const std::vector<std::string>& sections) {
    ByteWriter table;
    table.WriteCount<std::int32_t>(sections.size());
    std::string all;
    for (const std::string& section : sections) {
        table.WriteCount<std::int32_t>(all.size());
        table.WriteCount<std::int32_t>(section.size());
        all += section;
    }
    return table.Bytes() + all;
}

}    // namespace builder
