/*
 * Stores shader values of different kinds in one list sorted by id, with the data itself in two
 * arrays: numbers as raw floats, and references to textures and buffers. An entry's kind tells
 * which array its `first` points into, so kind and `first` must change together. Setters go
 * through `Write` or `WriteObject`, which do nothing if the value is the same and otherwise raise
 * the version that `Material` compares.
 */
#include "engine/graphics/shading/PropertySheet.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "engine/graphics/resources/ConstantBuffer.h"
#include "engine/graphics/resources/Texture.h"

namespace engine {
namespace {

// Shared by all sheets, so equal versions mean equal content, even between a sheet and its copy. 0
// is left for sheets never changed and for entries without storage.
std::uint64_t lastPropertyVersion = 0;

// Setting the same value again must not upload it again. Compares bits, as some of the floats hold integers.
bool IsSameBits(const float* a, const float* b, std::size_t count) {
    // Compared as floats, the integers 0 and -2147483648 would be equal, as their bits are 0.0 and
    // -0.0. The test for zero keeps a null pointer of an empty span away from `memcmp`.
    return count == 0 || std::memcmp(a, b, count * sizeof(float)) == 0;
}

}    // namespace

const PropertySheet::Entry* PropertySheet::Find(PropertyId id) const {
    const auto place = std::lower_bound(entries.begin(), entries.end(), id,
                                        [](const Entry& entry, PropertyId wanted) { return entry.id < wanted; });
    return place != entries.end() && place->id == id ? &*place : nullptr;
}

// An entry found here keeps its old kind, which callers need to release or reuse its storage. A
// new one has version 0: its `first` means nothing yet.
PropertySheet::Entry& PropertySheet::Insert(PropertyId id, Kind kind) {
    const auto place = std::lower_bound(entries.begin(), entries.end(), id,
                                        [](const Entry& entry, PropertyId wanted) { return entry.id < wanted; });
    if (place != entries.end() && place->id == id) return *place;
    return *entries.insert(place, {id, kind, 0, 0, 0});
}

void PropertySheet::Write(PropertyId id, Kind kind, const float* values, std::size_t count) {
    Entry& entry = Insert(id, kind);
    const bool isObject = entry.kind >= Kind::Texture;
    if (entry.version != 0 && entry.kind == kind && entry.count == count &&
        IsSameBits(numbers.data() + entry.first, values, count))
        return;
    // Must come before `first` changes, as it still points into `objects`. This lets go of the
    // texture or buffer.
    if (isObject) objects[entry.first] = nullptr;
    // A value that fits is written in place. If 8 numbers grow to 12 while the array holds 20,
    // `first` becomes 20 and the array grows to 32.
    if (entry.version == 0 || isObject || entry.count < count) {
        // The old numbers stay unused; values hardly ever grow.
        entry.first = static_cast<std::uint32_t>(numbers.size());
        numbers.resize(numbers.size() + count);
    }
    entry.kind = kind;
    entry.count = static_cast<std::uint32_t>(count);
    std::copy_n(values, count, numbers.data() + entry.first);
    version = entry.version = ++lastPropertyVersion;
}

// For objects, `count` holds the mip, so the same texture with another mip is a change. Setting
// null keeps the entry: `Has` stays true and a material goes on hiding the shader's default until
// `Remove`.
void PropertySheet::WriteObject(PropertyId id, Kind kind, Ref<Object> object, int mip) {
    Entry& entry = Insert(id, kind);
    if (entry.version == 0 || entry.kind < Kind::Texture) {
        entry.first = static_cast<std::uint32_t>(objects.size());
        objects.emplace_back();
    } else if (objects[entry.first].GetId() == object.GetId() && entry.count == static_cast<std::uint32_t>(mip)) {
        return;
    }
    entry.kind = kind;
    entry.count = static_cast<std::uint32_t>(mip);
    objects[entry.first] = std::move(object);
    version = entry.version = ++lastPropertyVersion;
}

// Keeps the bits, since a float can't hold each integer: 16777217 would become 16777216.
void PropertySheet::SetInt(PropertyId id, std::int32_t value) {
    const float bits = std::bit_cast<float>(value);
    Write(id, Kind::Int, &bits, 1);
}

void PropertySheet::SetVectors(PropertyId id, std::span<const Vector4> values) {
    Write(id, Kind::Vector, reinterpret_cast<const float*>(values.data()), values.size() * 4);
}
void PropertySheet::SetTexture(PropertyId id, const Ref<Texture>& texture, int mip) {
    WriteObject(id, Kind::Texture, texture, mip);
}
void PropertySheet::SetBuffer(PropertyId id, const Ref<ConstantBuffer>& buffer) { WriteObject(id, Kind::Buffer, buffer, 0); }

void PropertySheet::Remove(PropertyId id) {
    const Entry* found = Find(id);
    if (!found) return;
    // A copy, because erasing the entry makes `found` invalid.
    const Entry removed = *found;
    entries.erase(entries.begin() + (found - entries.data()));
    // Also free its storage: textures are set and removed for hours, and a removed texture must not stay in memory.
    const bool isObject = removed.kind >= Kind::Texture;
    const std::uint32_t room = isObject ? 1 : removed.count;
    if (isObject)
        objects.erase(objects.begin() + removed.first);
    else
        numbers.erase(numbers.begin() + removed.first, numbers.begin() + removed.first + room);
    // Closes the gap for entries in the same array only. After removing 4 numbers at 0, an entry
    // at 4 moves to 0 and one at 5 to 1.
    for (Entry& entry : entries)
        if ((entry.kind >= Kind::Texture) == isObject && entry.first > removed.first) entry.first -= room;
    version = ++lastPropertyVersion;
}

void PropertySheet::Clear() {
    if (entries.empty()) return;
    entries.clear();
    numbers.clear();
    objects.clear();
    version = ++lastPropertyVersion;
}

// An integer is converted by value, so 3 gives 3.0. Of a vector or matrix, the first number is
// returned.
float PropertySheet::GetFloat(PropertyId id) const {
    const Entry* entry = Find(id);
    if (!entry || entry->kind >= Kind::Texture || entry->count == 0) return 0;
    const float number = *GetNumbers(*entry);
    return entry->kind == Kind::Int ? static_cast<float>(std::bit_cast<std::int32_t>(number)) : number;
}

std::int32_t PropertySheet::GetInt(PropertyId id) const {
    const Entry* entry = Find(id);
    if (!entry || entry->kind >= Kind::Texture || entry->count == 0) return 0;
    const float number = *GetNumbers(*entry);
    return entry->kind == Kind::Int ? std::bit_cast<std::int32_t>(number) : TruncateToInt(number);
}

Vector4 PropertySheet::GetVector(PropertyId id) const {
    const Entry* entry = Find(id);
    // `SetNumbers` can store a vector of fewer than four numbers; reading it here would run into
    // the next value.
    if (!entry || entry->kind != Kind::Vector || entry->count < 4) return {};
    const float* values = GetNumbers(*entry);
    return {values[0], values[1], values[2], values[3]};
}

Color PropertySheet::GetColor(PropertyId id) const {
    const Vector4 vector = GetVector(id);
    return {vector.x, vector.y, vector.z, vector.w};
}

Ref<Texture> PropertySheet::GetTexture(PropertyId id) const {
    const Entry* entry = Find(id);
    return entry && entry->kind == Kind::Texture ? static_cast<Texture*>(GetObject(*entry).Get()) : nullptr;
}

}    // namespace engine
