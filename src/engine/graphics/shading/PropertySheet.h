#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Color.h"
#include "engine/graphics/device/NameId.h"
#include "engine/object/Object.h"

namespace engine {

class Texture;
class ConstantBuffer;

/// Values for shader properties by name. Each material has a sheet, a renderer may have its own, and `ShaderGlobals` has one
/// for all shaders. A shader takes the first value it finds, in this order: renderer, material, the shader's defaults, globals.
class PropertySheet {
public:
    enum class Kind : std::uint8_t { Float, Int, Vector, Matrix, Texture, Buffer };

    void SetFloat(PropertyId id, float value) { Write(id, Kind::Float, &value, 1); }
    void SetInt(PropertyId id, std::int32_t value);    // not rounded to a float
    void SetVector(PropertyId id, const Vector4& value) { Write(id, Kind::Vector, &value.x, 4); }
    void SetColor(PropertyId id, const Color& value) { Write(id, Kind::Vector, &value.r, 4); }
    void SetMatrix(PropertyId id, const Matrix4& value) { Write(id, Kind::Matrix, &value[0].x, 16); }
    void SetVectors(PropertyId id, std::span<const Vector4> values);
    void SetTexture(PropertyId id, const Ref<Texture>& texture, int mip = 0);    // `mip` is the level that compute shaders write
    void SetBuffer(PropertyId id, const Ref<ConstantBuffer>& buffer);
    /// Sets numbers as they are. For `Int` the floats hold the bits of the integers.
    void SetNumbers(PropertyId id, Kind kind, std::span<const float> values) { Write(id, kind, values.data(), values.size()); }
    void Remove(PropertyId id);
    void Clear();

    bool Has(PropertyId id) const { return Find(id) != nullptr; }
    bool IsEmpty() const { return entries.empty(); }
    // Zero or null if there is no value of a suitable kind.
    float GetFloat(PropertyId id) const;
    std::int32_t GetInt(PropertyId id) const;
    Vector4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;
    Ref<Texture> GetTexture(PropertyId id) const;

    /// A new number after every change. Two sheets with different content never have the same one.
    std::uint64_t GetVersion() const { return version; }

    // For drawing code.
    struct Entry {
        PropertyId id;
        Kind kind;
        std::uint32_t first, count;    // range of the numbers; for a texture, its index in `objects` and its mip
        std::uint64_t version;         // of the last change
    };
    const Entry* Find(PropertyId id) const;
    const std::vector<Entry>& GetEntries() const { return entries; }
    const float* GetNumbers(const Entry& entry) const { return numbers.data() + entry.first; }
    const Ref<Object>& GetObject(const Entry& entry) const { return objects[entry.first]; }

private:
    Entry& Insert(PropertyId id, Kind kind);
    void Write(PropertyId id, Kind kind, const float* values, std::size_t count);
    void WriteObject(PropertyId id, Kind kind, Ref<Object> object, int mip);

    std::vector<Entry> entries;    // sorted by id
    std::vector<float> numbers;
    std::vector<Ref<Object>> objects;
    std::uint64_t version = 0;
};

/// The values that one renderer or one draw uses instead of those of its material.
using PropertyBlock = PropertySheet;

}    // namespace engine
