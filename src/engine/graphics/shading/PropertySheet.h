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

/// Values for shader properties by name. Materials have one, a renderer may have one of its own, and there is one for
/// all shaders: `ShaderGlobals`. A shader takes the first value it finds, in the order: block, material, globals.
class PropertySheet {
public:
    enum class Kind : std::uint8_t { Float, Int, Vector, Matrix, Texture, Buffer };

    void SetFloat(PropertyId id, float value) { Write(id, Kind::Float, &value, 1); }
    void SetInt(PropertyId id, std::int32_t value);    // all 32 bits arrive
    void SetVector(PropertyId id, const Vector4& value) { Write(id, Kind::Vector, &value.x, 4); }
    void SetColor(PropertyId id, const Color& value) { Write(id, Kind::Vector, &value.r, 4); }
    void SetMatrix(PropertyId id, const Matrix4& value) { Write(id, Kind::Matrix, &value[0].x, 16); }
    void SetVectors(PropertyId id, std::span<const Vector4> values);
    void SetTexture(PropertyId id, const Ref<Texture>& texture, int mip = 0);    // the mip that a compute shader writes
    void SetBuffer(PropertyId id, const Ref<ConstantBuffer>& buffer);
    /// Numbers as they are: those of an `Int` are its bits.
    void SetNumbers(PropertyId id, Kind kind, std::span<const float> values) { Write(id, kind, values.data(), values.size()); }
    void Remove(PropertyId id);
    void Clear();

    bool Has(PropertyId id) const { return Find(id) != nullptr; }
    bool IsEmpty() const { return entries.empty(); }
    // Zero or nothing for what was never set, or set as another kind.
    float GetFloat(PropertyId id) const;
    std::int32_t GetInt(PropertyId id) const;
    Vector4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;
    Ref<Texture> GetTexture(PropertyId id) const;

    /// Another number after every change; never the same for two sheets of different content.
    std::uint64_t GetVersion() const { return version; }

    // For those who draw.
    struct Entry {
        PropertyId id;
        Kind kind;
        std::uint32_t first, count;    // in the numbers; of a texture the place among the objects, and its mip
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

    std::vector<Entry> entries;    // in the order of ids
    std::vector<float> numbers;
    std::vector<Ref<Object>> objects;
    std::uint64_t version = 0;
};

/// What one renderer or one draw sets differently from its material.
using PropertyBlock = PropertySheet;

}    // namespace engine
