#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

namespace engine {

static_assert(std::endian::native == std::endian::little, "Packs, tables and messages are little-endian");

/// Reads untrusted bytes. It never reads beyond their end: after the first error, every value is zero and `IsGood` stays false,
/// so a caller may read a whole record and check once.
///     ByteReader reader(bytes);
///     const auto count = reader.Read<std::int32_t>();
///     if (!reader.HasRoomFor(count, 12)) return Bad();
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes) : bytes(bytes) {}
    ByteReader(const void* data, std::size_t size) : bytes(static_cast<const char*>(data), size) {}

    template <class T>
    T Read() {
        static_assert(std::is_arithmetic_v<T>);
        T value{};
        const std::string_view piece = ReadBytes(sizeof(T));
        if (piece.size() == sizeof(T)) std::memcpy(&value, piece.data(), sizeof(T));
        return value;
    }

    /// The next `count` bytes, without a copy. Negative or too large counts make the reader bad.
    std::string_view ReadBytes(std::int64_t count) {
        if (!isGood || count < 0 || static_cast<std::uint64_t>(count) > bytes.size() - position) {
            isGood = false;
            return {};
        }
        const std::string_view piece = bytes.substr(position, static_cast<std::size_t>(count));
        position += piece.size();
        return piece;
    }

    /// A part given by an offset and a size from the data; does not move the position. If it is not inside, the result is empty
    /// and the reader bad.
    std::string_view Part(std::int64_t offset, std::int64_t size) {
        if (!isGood || offset < 0 || size < 0 || static_cast<std::uint64_t>(offset) > bytes.size() ||
            static_cast<std::uint64_t>(size) > bytes.size() - static_cast<std::uint64_t>(offset)) {
            isGood = false;
            return {};
        }
        return bytes.substr(static_cast<std::size_t>(offset), static_cast<std::size_t>(size));
    }

    void Seek(std::int64_t target) {
        if (target < 0 || static_cast<std::uint64_t>(target) > bytes.size())
            isGood = false;
        else
            position = static_cast<std::size_t>(target);
    }

    /// Whether `count` records of at least `smallest` bytes can still follow. Check this before allocating memory for them.
    bool HasRoomFor(std::int64_t count, std::size_t smallest) {
        if (count < 0 || static_cast<std::uint64_t>(count) > (bytes.size() - position) / smallest) isGood = false;
        return isGood;
    }

    bool IsGood() const { return isGood; }
    void MarkBad() { isGood = false; }
    std::size_t Position() const { return position; }
    std::size_t Remaining() const { return bytes.size() - position; }
    bool IsAtEnd() const { return position == bytes.size(); }

private:
    std::string_view bytes;
    std::size_t position = 0;
    bool isGood = true;
};

}    // namespace engine
