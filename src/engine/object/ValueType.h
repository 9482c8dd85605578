#pragma once

#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <stdexcept>
#include <type_traits>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/base/EnumInfo.h"
#include "engine/base/Maths.h"
#include "engine/object/Object.h"

namespace engine {

/// Include "engine/object/Json.h" to use its functions.
using Json = nlohmann::ordered_json;

/// A wrong value in a content file. Each caller adds its part to the text, until that has the whole path: "components[1].speed:
/// number expected".
class ContentError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
    ContentError Inside(const std::string& place) const;
};
[[noreturn]] void FailExpected(const char* expected, const Json& found);

/// The raw content of a file: a picture, a sound, vertices. Objects read it in `OnLoaded` and then empty it.
struct Bytes {
    std::string content;
};

/// Finds what a content file refers to.
class ReferenceResolver {
public:
    virtual ~ReferenceResolver() = default;
    /// Finds an asset by its name. If there is none, throws a `ContentError` or returns null.
    virtual Object* FindAsset(const std::string& name, const TypeInfo& type) = 0;
    /// The content of a file that the JSON names. In a bundle it is a raw block.
    virtual std::string_view FindBytes(const Json& name) = 0;
    /// Finds an object in the same tree. It may not exist yet, so `set` may be called with it later.
    virtual void FindInTree(const std::string& path, const TypeInfo& type, std::function<void(Object*)> set) = 0;
};

/// The opposite of `ReferenceResolver`: the text by which a file refers to an object.
class ReferenceNamer {
public:
    virtual ~ReferenceNamer() = default;
    virtual Json NameOf(Object& object) = 0;
    virtual Json NameOf(const Bytes& bytes) = 0;
};

/// Gives references to parts of a copied tree their new targets.
class Repointing {
public:
    virtual ~Repointing() = default;
    virtual Object* Find(Object& old) const = 0;    // null: the reference stays
};

/// The type of a value, without the lists and maps around it.
struct InnermostValue {
    const TypeInfo* record = nullptr;    // a record that is stored in place
    bool mayRefer = false;               // a reference, or a record whose type only the content knows
};

/// Reads, writes and copies the values of one C++ type. The kinds are a closed set: numbers, bool, text, enumeration,
/// vectors, quaternion, matrix, colour, rectangle, curve, gradient, layer mask, reference, described record, list, map by name,
/// a record chosen by its type name, and raw bytes.
class ValueType {
public:
    virtual ~ValueType() = default;
    virtual void Read(void* value, const Json& json, ReferenceResolver& resolver) const = 0;
    virtual void Write(Json& json, const void* value, ReferenceNamer& namer) const = 0;
    virtual void Copy(void* to, const void* from) const = 0;
    virtual void Repoint(void* /*value*/, const Repointing& /*repointing*/) const {}
    virtual InnermostValue GetInnermost() const { return {}; }
    std::size_t plainSize = 0;    // if not 0, copying that many bytes is enough
};

/// Reads the fields of a described record or object, with those of its bases. Fields that the file leaves out keep their
/// values; a field that the type does not have is an error.
void ReadFields(void* object, const TypeInfo& type, const Json& json, ReferenceResolver& resolver);
/// All fields, in the order of description, the base's first.
Json WriteFields(const void* object, const TypeInfo& type, ReferenceNamer& namer);
void CopyFields(void* to, const void* from, const TypeInfo& type);
/// Whether a field of the type, of its bases or of its records may refer to other objects.
bool HasReferences(const TypeInfo& type);
void RepointFields(void* object, const TypeInfo& type, const Repointing& repointing);

/// For files without references.
ReferenceResolver& NoReferences();

// How the values of each kind are written in a file.
void ReadValue(bool& value, const Json& json);
void ReadValue(double& value, const Json& json);
void ReadValue(std::string& value, const Json& json);
void ReadValue(Vector2& value, const Json& json);    // [x, y]
void ReadValue(Vector3& value, const Json& json);
void ReadValue(Vector4& value, const Json& json);
void ReadValue(Quaternion& value, const Json& json);    // [pitch, yaw, roll] in degrees, or [x, y, z, w]
void ReadValue(Matrix4& value, const Json& json);       // 16 numbers, one column after the other
void ReadValue(Color& value, const Json& json);         // "#rrggbb", "#rrggbbaa" or [r, g, b, a]
void ReadValue(Color32& value, const Json& json);
void ReadValue(Rectangle& value, const Json& json);          // [x, y, width, height]
void ReadValue(RectangleOffset& value, const Json& json);    // [left, right, top, bottom]
void ReadValue(Bounds& value, const Json& json);             // [center, extents]
void ReadValue(Curve& value, const Json& json);              // [[time, value, in, out], ...] or a number
void ReadValue(Gradient& value, const Json& json);           // {"colors": [[time, color], ...], "alphas": [[time, alpha], ...]}
void ReadValue(LayerMask& value, const Json& json);          // a number, or a list of layers by name or number
void WriteValue(Json& json, bool value);
void WriteValue(Json& json, double value);
void WriteValue(Json& json, float value);
void WriteValue(Json& json, const std::string& value);
void WriteValue(Json& json, const Vector2& value);
void WriteValue(Json& json, const Vector3& value);
void WriteValue(Json& json, const Vector4& value);
void WriteValue(Json& json, const Quaternion& value);
void WriteValue(Json& json, const Matrix4& value);
void WriteValue(Json& json, const Color& value);
void WriteValue(Json& json, const Color32& value);
void WriteValue(Json& json, const Rectangle& value);
void WriteValue(Json& json, const RectangleOffset& value);
void WriteValue(Json& json, const Bounds& value);
void WriteValue(Json& json, const Curve& value);
void WriteValue(Json& json, const Gradient& value);
void WriteValue(Json& json, const LayerMask& value);

std::int64_t ReadInteger(const Json& json, std::int64_t low, std::uint64_t high);
int ReadEnum(const Json& json, const EnumInfo& info);    // a name, a number, or names joined by "|"

template <class T>
const ValueType& ValueTypeOf();

// The code that uses the JSON library is in the .cpp: the library is large, and every described class includes this header.
namespace detail {

void WriteInteger(Json& json, std::int64_t value);
void WriteInteger(Json& json, std::uint64_t value);
void WriteEnum(Json& json, int value, const EnumInfo& info);
void ReadReference(const Json& json, const TypeInfo& type, ReferenceResolver& resolver, std::function<void(Object*)> set);
void WriteReference(Json& json, Object* object, ReferenceNamer& namer);

template <class T, class Base = ValueType>
class TypedValue : public Base {
public:
    TypedValue() {
        if constexpr (std::is_trivially_copyable_v<T>) this->plainSize = sizeof(T);
    }
    void Copy(void* to, const void* from) const override { *static_cast<T*>(to) = *static_cast<const T*>(from); }
};

template <class T>
class PlainValue final : public TypedValue<T> {
public:
    void Read(void* value, const Json& json, ReferenceResolver&) const override {
        T& target = *static_cast<T*>(value);
        if constexpr (std::is_enum_v<T>) {
            target = static_cast<T>(ReadEnum(json, EnumOf<T>()));
        } else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
            target = static_cast<T>(ReadInteger(json, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
        } else if constexpr (std::is_same_v<T, float>) {
            double number = 0;
            ReadValue(number, json);
            target = static_cast<float>(number);
        } else {
            ReadValue(target, json);
        }
    }
    void Write(Json& json, const void* value, ReferenceNamer&) const override {
        const T& source = *static_cast<const T*>(value);
        if constexpr (std::is_enum_v<T>)
            WriteEnum(json, static_cast<int>(source), EnumOf<T>());
        else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>)
            WriteInteger(json, static_cast<std::conditional_t<std::is_signed_v<T>, std::int64_t, std::uint64_t>>(source));
        else
            WriteValue(json, source);
    }
};

template <class T>
class ReferenceValue final : public TypedValue<Ref<T>> {
public:
    void Read(void* value, const Json& json, ReferenceResolver& resolver) const override {
        Ref<T>& reference = *static_cast<Ref<T>*>(value);
        ReadReference(json, TypeOf<T>(), resolver, [&reference](Object* found) { reference = static_cast<T*>(found); });
    }
    void Write(Json& json, const void* value, ReferenceNamer& namer) const override {
        WriteReference(json, static_cast<const Ref<T>*>(value)->Get(), namer);
    }
    void Repoint(void* value, const Repointing& repointing) const override {
        Ref<T>& reference = *static_cast<Ref<T>*>(value);
        if (!reference) return;
        if (Object* copy = repointing.Find(*reference)) reference = static_cast<T*>(copy);
    }
    InnermostValue GetInnermost() const override { return {.mayRefer = true}; }
};

class BytesValue final : public TypedValue<Bytes> {
public:
    void Read(void* value, const Json& json, ReferenceResolver& resolver) const override;
    void Write(Json& json, const void* value, ReferenceNamer& namer) const override;
};

/// A described record.
class RecordBase : public ValueType {
public:
    explicit RecordBase(const TypeInfo& type) : type(type) {}
    void Read(void* value, const Json& json, ReferenceResolver& resolver) const override;
    void Write(Json& json, const void* value, ReferenceNamer& namer) const override;
    void Repoint(void* value, const Repointing& repointing) const override;
    InnermostValue GetInnermost() const override { return {.record = &type}; }

private:
    const TypeInfo& type;
};
template <class T>
class RecordValue final : public RecordBase {
public:
    RecordValue() : RecordBase(TypeOf<T>()) {
        if constexpr (std::is_trivially_copyable_v<T>) plainSize = sizeof(T);
    }
    void Copy(void* to, const void* from) const override { *static_cast<T*>(to) = *static_cast<const T*>(from); }
};

class ListBase : public ValueType {
public:
    void Read(void* value, const Json& json, ReferenceResolver& resolver) const override;
    void Write(Json& json, const void* value, ReferenceNamer& namer) const override;
    void Repoint(void* value, const Repointing& repointing) const override;
    InnermostValue GetInnermost() const override { return ItemType().GetInnermost(); }

protected:
    virtual const ValueType& ItemType() const = 0;
    virtual std::size_t Count(const void* list) const = 0;
    /// Replaces the items by so many new ones.
    virtual void Reset(void* list, std::size_t count) const = 0;
    virtual void* At(void* list, std::size_t index) const = 0;
};
template <class T>
class ListValue final : public TypedValue<std::vector<T>, ListBase> {
    using List = std::vector<T>;
    const ValueType& ItemType() const override { return ValueTypeOf<T>(); }
    std::size_t Count(const void* list) const override { return static_cast<const List*>(list)->size(); }
    void Reset(void* list, std::size_t count) const override {
        static_cast<List*>(list)->clear();
        static_cast<List*>(list)->resize(count);
    }
    void* At(void* list, std::size_t index) const override { return &(*static_cast<List*>(list))[index]; }
};

class MapBase : public ValueType {
public:
    void Read(void* value, const Json& json, ReferenceResolver& resolver) const override;
    void Write(Json& json, const void* value, ReferenceNamer& namer) const override;
    void Repoint(void* value, const Repointing& repointing) const override;
    InnermostValue GetInnermost() const override { return ItemType().GetInnermost(); }

protected:
    virtual const ValueType& ItemType() const = 0;
    virtual void Clear(void* map) const = 0;
    virtual void* Add(void* map, const std::string& key) const = 0;
    virtual void ForEach(void* map, const std::function<void(const std::string& key, void* item)>& visit) const = 0;
};
template <class T>
class MapValue final : public TypedValue<std::map<std::string, T>, MapBase> {
    using Map = std::map<std::string, T>;
    const ValueType& ItemType() const override { return ValueTypeOf<T>(); }
    void Clear(void* map) const override { static_cast<Map*>(map)->clear(); }
    void* Add(void* map, const std::string& key) const override { return &(*static_cast<Map*>(map))[key]; }
    void ForEach(void* map, const std::function<void(const std::string& key, void* item)>& visit) const override {
        for (auto& [key, item] : *static_cast<Map*>(map)) visit(key, &item);
    }
};

/// `{"type": "Circle", ...}` creates a record of that type. A copy gets its own record. `GetRecordType()` of a record returns
/// its type.
class ChosenBase : public ValueType {
public:
    void Read(void* value, const Json& json, ReferenceResolver& resolver) const override;
    void Write(Json& json, const void* value, ReferenceNamer& namer) const override;
    void Copy(void* to, const void* from) const override;
    void Repoint(void* value, const Repointing& repointing) const override;
    InnermostValue GetInnermost() const override { return {.mayRefer = true}; }

protected:
    virtual const TypeInfo& BaseType() const = 0;
    virtual void* Get(const void* value, const TypeInfo** type) const = 0;    // null when there is none
    virtual void Set(void* value, void* record) const = 0;
};
template <class T>
class ChosenValue final : public ChosenBase {
    const TypeInfo& BaseType() const override { return TypeOf<T>(); }
    void* Get(const void* value, const TypeInfo** type) const override {
        T* record = static_cast<const std::shared_ptr<T>*>(value)->get();
        if (record) *type = &record->GetRecordType();
        return record;
    }
    void Set(void* value, void* record) const override {
        static_cast<std::shared_ptr<T>*>(value)->reset(static_cast<T*>(record));
    }
};

/// Numbers, enumerations, and types that have a `ReadValue` function.
template <class T>
concept IsPlain = std::is_arithmetic_v<T> || std::is_enum_v<T> || requires(T& value, const Json& json) {
    ReadValue(value, json);
};

/// Containers, smart pointers, tuples, functions and events look like records, but have no described fields.
template <class T>
concept HoldsOthers = requires {
    typename T::value_type;
}
|| requires { typename T::element_type; }
|| requires { typename T::Listener; }
|| requires { std::tuple_size<T>::value; }
|| requires { &T::operator(); }
|| requires { &T::valueless_by_exception; };

/// The `ValueType` for T; void when there is none.
template <class T>
struct Choose {
    static constexpr bool isRecord = std::is_class_v<T> && !std::is_base_of_v<Object, T> && !HoldsOthers<T>;
    using Type = std::conditional_t<IsPlain<T>, PlainValue<T>, std::conditional_t<isRecord, RecordValue<T>, void>>;
};
template <class T>
concept HasValueType = !std::is_const_v<T> && !std::is_void_v<typename Choose<T>::Type>;

template <>
struct Choose<Bytes> {
    using Type = BytesValue;
};
template <class T>
struct Choose<Ref<T>> {
    using Type = ReferenceValue<T>;
};
template <HasValueType T>
requires(!std::is_same_v<T, bool>)    // its items have no addresses
    struct Choose<std::vector<T>> {
    using Type = ListValue<T>;
};
template <HasValueType T>
struct Choose<std::map<std::string, T>> {
    using Type = MapValue<T>;
};
template <class T>
requires requires(T& record) { record.GetRecordType(); }
struct Choose<std::shared_ptr<T>> {
    using Type = ChosenValue<T>;
};

}    // namespace detail

template <class T>
const ValueType& ValueTypeOf() {
    static const typename detail::Choose<T>::Type type;
    return type;
}

}    // namespace engine
