/*
 * Converts values between C++ and JSON, guided by the type descriptions. `ReadValue` and
 * `WriteValue` handle the basic kinds, while `ReadFields` and `WriteFields` walk the fields of a
 * type and its bases and pass the address of each to its value object. Records, lists, maps and
 * chosen types lead from there back into the same functions, so nesting is plain recursion.
 * Reading fails with a `ContentError`, which gathers the path to the faulty spot on its way out.
 * References go through a resolver when read and a namer when written, and `RepointFields` visits
 * them again later.
 */
#include "engine/object/Json.h"

#include <charconv>
#include <cmath>
#include <set>

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/object/Component.h"
#include "engine/object/Layers.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

// For error messages: 60 characters stay as they are, longer texts are cut to 57 plus three dots,
// so 60 is also the longest result.
std::string Shorten(const Json& json) {
    std::string text = WriteJson(json);
    if (text.size() > 60) text = text.substr(0, 57) + "...";
    return text;
}

// Fills `count` floats in a row, so callers pass the first member of a value whose members lie
// next to each other. Numbers are stored as they are checked: [1, 2, "x"] sets two of them before
// it throws.
template <int count>
void ReadNumbers(float* target, const Json& json, const char* expected) {
    if (!json.is_array() || json.size() != count) FailExpected(expected, json);
    for (int i = 0; i < count; ++i) {
        if (!json[i].is_number()) FailExpected(expected, json);
        target[i] = json[i].get<float>();
    }
}

// The double with the shortest text of the float: 0.1 instead of 0.10000000149.
double ShortestNumber(float value) {
    double shortest = value;
    // Infinity and NaN skip the detour through text and are returned as they are.
    if (std::isfinite(value)) {
        char text[32];
        const auto end = std::to_chars(text, text + sizeof(text), value).ptr;
        std::from_chars(text, end, shortest);
    }
    return shortest;
}

template <int count>
Json WriteNumbers(const float* source) {
    Json json = Json::array();
    for (int i = 0; i < count; ++i) json.push_back(ShortestNumber(source[i]));
    return json;
}

// For reading where references make no sense: each lookup throws. `FindInTree` throws at once as
// well and never calls the function it was given. The message starts with a colon because the path
// is put in front of it.
class NothingToFind final : public ReferenceResolver {
    Object* FindAsset(const std::string& name, const TypeInfo&) override {
        throw ContentError(": no reference expected here, found \"" + name + "\"");
    }
    void FindInTree(const std::string& path, const TypeInfo& type, std::function<void(Object*)>) override {
        FindAsset(path, type);
    }
    std::string_view FindBytes(const Json& name) override { FailExpected("no file", name); }
};

// Records may contain lists of themselves, so search each type only once.
bool SearchReferences(const TypeInfo& type, std::set<const TypeInfo*>& seen) {
    // False for a type already seen loses nothing: its first visit is still running or has found
    // nothing, since a hit ends the whole search with true.
    if (!seen.insert(&type).second) return false;
    for (const FieldInfo& field : type.fields) {
        const InnermostValue inner = field.value->GetInnermost();
        if (inner.mayRefer || (inner.record && SearchReferences(*inner.record, seen))) return true;
    }
    return type.base && SearchReferences(*type.base, seen);
}

std::string NamesOfFields(const TypeInfo& type) {
    std::vector<std::string> names;
    for (const TypeInfo* owner = &type; owner; owner = owner->base)
        for (const FieldInfo& field : owner->fields) names.push_back(field.name);
    return Join(names, ", ");
}

}    // namespace

// Returns a new error with `place` in front of the message. The innermost place is added first: ":
// number expected, found true" becomes "[2]: number..." in a list and then ".sizes[2]: number..."
// in the field that holds it.
ContentError ContentError::Inside(const std::string& place) const { return ContentError(place + what()); }

// Always throws, so callers can rely on the checked condition afterwards. The message begins with
// a colon to fit behind the path from `Inside`.
void FailExpected(const char* expected, const Json& found) {
    throw ContentError(std::string(": ") + expected + " expected, found " + Shorten(found));
}

ReferenceResolver& NoReferences() {
    static NothingToFind resolver;
    return resolver;
}

// Nothing is converted between kinds: 1 is not taken for true, nor "5" for a number. On failure
// the value keeps what it had.
void ReadValue(bool& value, const Json& json) {
    if (!json.is_boolean()) FailExpected("true or false", json);
    value = json.get<bool>();
}
void ReadValue(double& value, const Json& json) {
    if (!json.is_number()) FailExpected("number", json);
    value = json.get<double>();
}
void ReadValue(std::string& value, const Json& json) {
    if (!json.is_string()) FailExpected("text", json);
    value = json.get<std::string>();
}
void ReadValue(Vector2& value, const Json& json) { ReadNumbers<2>(&value.x, json, "[x, y]"); }
void ReadValue(Vector3& value, const Json& json) { ReadNumbers<3>(&value.x, json, "[x, y, z]"); }
void ReadValue(Vector4& value, const Json& json) { ReadNumbers<4>(&value.x, json, "[x, y, z, w]"); }

void ReadValue(Quaternion& value, const Json& json) {
    float numbers[4];
    if (json.is_array() && json.size() == 4) {
        ReadNumbers<4>(numbers, json, "[x, y, z, w]");
        // The file has w last, but the constructor takes it first. Normalizing lets rounded
        // numbers in a file still give a proper rotation; [0, 0, 0, 2] becomes [0, 0, 0, 1].
        value = glm::normalize(Quaternion(numbers[3], numbers[0], numbers[1], numbers[2]));
    } else {
        // Everything other than a list of four ends here, so this text is what the user sees for a
        // wrong kind or count, too.
        ReadNumbers<3>(numbers, json, "[pitch, yaw, roll] in degrees");
        value = FromEuler({numbers[0], numbers[1], numbers[2]});
    }
}

// The numbers go column by column, as glm stores them, so a translation is found in the 13th to
// 15th.
void ReadValue(Matrix4& value, const Json& json) { ReadNumbers<16>(&value[0].x, json, "16 numbers of a matrix"); }

void ReadValue(Color& value, const Json& json) {
    constexpr const char* expected = "colour like \"#ffcc00\" or [r, g, b, a]";
    if (json.is_array()) {
        float numbers[4];
        ReadNumbers<4>(numbers, json, expected);
        value = {numbers[0], numbers[1], numbers[2], numbers[3]};
        return;
    }
    const std::string text = json.is_string() ? json.get<std::string>() : "";
    std::uint32_t bits = 0;
    const bool isFormed = (text.size() == 7 || text.size() == 9) && text[0] == '#';
    // Parsing has to reach the end of the text, otherwise "#12x456" would pass as 0x12. Eight
    // digits are at most 32 bits, so it can't overflow.
    if (!isFormed || std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16).ptr != text.data() + text.size())
        FailExpected(expected, json);
    // Without alpha the colour is opaque: "#ffcc00" becomes 0xffcc00ff, which gives 1, 0.8, 0 and
    // 1.
    if (text.size() == 7) bits = bits << 8 | 255;
    value = {(bits >> 24) / 255.0f, (bits >> 16 & 255) / 255.0f, (bits >> 8 & 255) / 255.0f, (bits & 255) / 255.0f};
}
void ReadValue(Color32& value, const Json& json) {
    Color color;
    ReadValue(color, json);
    value = color;
}
void ReadValue(Rectangle& value, const Json& json) { ReadNumbers<4>(&value.x, json, "[x, y, width, height]"); }

void ReadValue(RectangleOffset& value, const Json& json) {
    float numbers[4];
    ReadNumbers<4>(numbers, json, "[left, right, top, bottom]");
    value = {TruncateToInt(numbers[0]), TruncateToInt(numbers[1]), TruncateToInt(numbers[2]), TruncateToInt(numbers[3])};
}

void ReadValue(Bounds& value, const Json& json) {
    if (!json.is_array() || json.size() != 2) FailExpected("[center, extents]", json);
    ReadValue(value.center, json[0]);
    ReadValue(value.extents, json[1]);
}

void ReadValue(Curve& value, const Json& json) {
    // Emptied before the checks, so after an error the curve holds only the keys read so far.
    value.keys.clear();
    if (json.is_number()) {
        // A bare number stands for a curve with a single key: 5 gives the value 5 at time 0, with
        // 0 for both in and out.
        value.keys = {{0, json.get<float>(), 0, 0}};
        return;
    }
    if (!json.is_array()) FailExpected("list of [time, value, in, out]", json);
    for (const Json& key : json) {
        float numbers[4];
        ReadNumbers<4>(numbers, key, "[time, value, in, out]");
        value.keys.push_back({numbers[0], numbers[1], numbers[2], numbers[3]});
    }
    // The file may list keys in any order. Those with equal times keep their order from the file,
    // which matters where two of them form a step.
    std::stable_sort(value.keys.begin(), value.keys.end(), [](const auto& a, const auto& b) { return a.time < b.time; });
}

void ReadValue(Gradient& value, const Json& json) {
    constexpr const char* expected = "{\"colors\": [[time, colour], ...], \"alphas\": [[time, alpha], ...]}";
    if (!json.is_object()) FailExpected(expected, json);
    value = {};
    for (const auto& [part, keys] : json.items()) {
        // Any other name is an error rather than ignored, so a misspelt part is noticed. Either
        // part may be absent.
        if ((part != "colors" && part != "alphas") || !keys.is_array()) FailExpected(expected, json);
        for (const Json& key : keys) {
            if (!key.is_array() || key.size() != 2 || !key[0].is_number()) FailExpected(expected, key);
            const float time = key[0].get<float>();
            if (part == "colors") {
                // Adds the key first and then reads the colour in place, so that every notation of
                // a colour works here, too.
                value.colors.push_back({time, {}});
                ReadValue(value.colors.back().color, key[1]);
            } else {
                double alpha = 0;
                ReadValue(alpha, key[1]);
                value.alphas.push_back({time, static_cast<float>(alpha)});
            }
        }
    }
    const auto isEarlier = [](const auto& a, const auto& b) { return a.time < b.time; };
    // Stable for the same reason as in curves: two keys at one time keep their order.
    std::stable_sort(value.colors.begin(), value.colors.end(), isEarlier);
    std::stable_sort(value.alphas.begin(), value.alphas.end(), isEarlier);
}

void ReadValue(LayerMask& value, const Json& json) {
    if (json.is_array()) {
        std::uint32_t bits = 0;
        for (const Json& layer : json) {
            const int named = layer.is_string() ? Layers::NumberOf(layer.get<std::string>()) : -1;
            // An unknown name goes on to `ReadInteger`, which rejects it because it is a text. The
            // limit of 31 keeps the shift within the 32 bits. [0, 3] gives 1 | 8 = 9.
            bits |= 1u << (named >= 0 ? named : ReadInteger(layer, 0, 31));
        }
        value.value = static_cast<std::int32_t>(bits);
    } else {
        // Takes the signed and the unsigned notation of the same bits: -1 and 4294967295 both set
        // all 32.
        value.value = static_cast<std::int32_t>(ReadInteger(json, std::numeric_limits<std::int32_t>::min(), 0xFFFFFFFFu));
    }
}

void WriteValue(Json& json, bool value) { json = value; }
void WriteValue(Json& json, double value) { json = value; }
// Only floats need the shortest number; a double is written as it is.
void WriteValue(Json& json, float value) { json = ShortestNumber(value); }
void WriteValue(Json& json, const std::string& value) { json = value; }
void WriteValue(Json& json, const Vector2& value) { json = WriteNumbers<2>(&value.x); }
void WriteValue(Json& json, const Vector3& value) { json = WriteNumbers<3>(&value.x); }
void WriteValue(Json& json, const Vector4& value) { json = WriteNumbers<4>(&value.x); }
void WriteValue(Json& json, const Quaternion& value) {
    // Copied one by one, so the order in the file is the one `ReadValue` expects, however glm
    // arranges the members in memory.
    const float numbers[] = {value.x, value.y, value.z, value.w};
    json = WriteNumbers<4>(numbers);
}
void WriteValue(Json& json, const Matrix4& value) { json = WriteNumbers<16>(&value[0].x); }
void WriteValue(Json& json, const Color& value) { json = WriteNumbers<4>(&value.r); }
void WriteValue(Json& json, const Color32& value) { WriteValue(json, value.ToColor()); }
void WriteValue(Json& json, const Rectangle& value) { json = WriteNumbers<4>(&value.x); }
void WriteValue(Json& json, const RectangleOffset& value) { json = {value.left, value.right, value.top, value.bottom}; }
void WriteValue(Json& json, const Bounds& value) {
    json = Json::array({WriteNumbers<3>(&value.center.x), WriteNumbers<3>(&value.extents.x)});
}
void WriteValue(Json& json, const Curve& value) {
    json = Json::array();
    // Writes four floats starting at `time`, so the members of a key must stay in the order time,
    // value, in, out.
    for (const Curve::Key& key : value.keys) json.push_back(WriteNumbers<4>(&key.time));
}
void WriteValue(Json& json, const Gradient& value) {
    // Creates both lists even if they stay empty. Pairs that begin with a text become an object in
    // this JSON library.
    json = {{"colors", Json::array()}, {"alphas", Json::array()}};
    for (const auto& key : value.colors)
        json["colors"].push_back(Json::array({ShortestNumber(key.time), WriteNumbers<4>(&key.color.r)}));
    for (const auto& key : value.alphas)
        json["alphas"].push_back(Json::array({ShortestNumber(key.time), ShortestNumber(key.alpha)}));
}
void WriteValue(Json& json, const LayerMask& value) { json = value.value; }

// Returns the number if it lies in the range, otherwise throws. `high` is unsigned so that the
// full 64 bits fit: numbers above the signed maximum come back negative, and a cast to unsigned
// restores them. Numbers with a fraction part, even 3.0, are rejected. `low` must not be above 0,
// because unsigned numbers are compared with `high` only.
std::int64_t ReadInteger(const Json& json, std::int64_t low, std::uint64_t high) {
    if (json.is_number_unsigned()) {
        const auto number = json.get<std::uint64_t>();
        if (number <= high) return static_cast<std::int64_t>(number);
    } else if (json.is_number_integer()) {
        const auto number = json.get<std::int64_t>();    // the parser creates only negative ones; our code may create others
        // The cast is made only for numbers from 0 on, as a negative one would turn into a huge
        // number and fail the comparison.
        if (number >= low && (number < 0 || static_cast<std::uint64_t>(number) <= high)) return number;
    }
    FailExpected(Format("whole number from {0} to {1}", low, high).c_str(), json);
}

// Takes a number or names joined by "|", whose values are combined bit by bit: names for 1 and 4
// give 5. Whichever way it came, the result must also pass `Takes`.
int ReadEnum(const Json& json, const EnumInfo& info) {
    std::optional<int> value;
    if (json.is_number_integer()) value = static_cast<int>(ReadInteger(json, std::numeric_limits<int>::min(), 0xFFFFFFFFu));
    if (json.is_string())
        for (const std::string& name : Split(json.get<std::string>(), '|')) {
            const std::optional<int> part = info.ValueOf(Trim(name));
            if (!part) {
                // One unknown name spoils the whole text, so drop what the names before it have
                // given.
                value.reset();
                break;
            }
            value = value.value_or(0) | *part;
        }
    if (value && info.Takes(*value)) return *value;
    std::vector<std::string> names;
    for (const auto& [name, number] : info.values) names.push_back(name);
    FailExpected((info.IsDescribed() ? "one of " + Join(names, ", ") : info.GetLabel()).c_str(), json);
}

// Sets only the fields that occur in the JSON; the others keep their values, so defaults survive.
// `object` must be a complete object of `type`, and fields of base types are found from the same
// address. If one field fails, those before it stay changed.
void ReadFields(void* object, const TypeInfo& type, const Json& json, ReferenceResolver& resolver) {
    if (!json.is_object()) FailExpected(type.GetLabel().c_str(), json);
    for (const auto& [key, value] : json.items()) {
        const FieldInfo* found = nullptr;
        // Starts with the type itself, so its own field wins over one of the same name in a base.
        for (const TypeInfo* owner = &type; owner && !found; owner = owner->base)
            for (const FieldInfo& field : owner->fields)
                if (field.name == key) found = &field;
        // Unknown fields are errors, and the message lists the valid names, including inherited
        // ones.
        if (!found) throw ContentError("." + key + ": " + type.GetLabel() + " has no such field, but " + NamesOfFields(type));
        try {
            found->value->Read(static_cast<char*>(object) + found->offset, value, resolver);
        } catch (const ContentError& error) {
            throw error.Inside("." + key);
        }
    }
}

// Starts with the fields of the base and adds its own, so for equal names the derived one remains,
// matching the search in `ReadFields`. Values equal to the default are written as well.
Json WriteFields(const void* object, const TypeInfo& type, ReferenceNamer& namer) {
    Json json = type.base ? WriteFields(object, *type.base, namer) : Json::object();
    for (const FieldInfo& field : type.fields)
        field.value->Write(json[field.name], static_cast<const char*>(object) + field.offset, namer);
    return json;
}

// Both objects must already be constructed and have `type` or a type derived from it. A
// `plainSize` other than 0 means that the bytes can be copied as they are; everything else needs
// its own `Copy`.
void CopyFields(void* to, const void* from, const TypeInfo& type) {
    for (const TypeInfo* owner = &type; owner; owner = owner->base)
        for (const FieldInfo& field : owner->fields) {
            void* target = static_cast<char*>(to) + field.offset;
            const void* source = static_cast<const char*>(from) + field.offset;
            if (field.value->plainSize)
                std::memcpy(target, source, field.value->plainSize);
            else
                field.value->Copy(target, source);
        }
}

// Remembers the answer in the type until `TypeInfo::edition` changes. Only the type asked for gets
// an answer, not those met on the way: if A holds a list of B and then a reference, and B holds a
// list of A, the search from A sees no reference in B, though B has one through A.
bool HasReferences(const TypeInfo& type) {
    if (type.searchedEdition != TypeInfo::edition) {
        std::set<const TypeInfo*> seen;
        type.hasReferences = SearchReferences(type, seen);
        type.searchedEdition = TypeInfo::edition;
    }
    return type.hasReferences;
}

void RepointFields(void* object, const TypeInfo& type, const Repointing& repointing) {
    for (const TypeInfo* owner = &type; owner; owner = owner->base)
        for (const FieldInfo& field : owner->fields) {
            const InnermostValue inner = field.value->GetInnermost();
            // Decides by type, so that a long list whose items can't refer to anything is skipped
            // without a look at its items.
            if (inner.mayRefer || (inner.record && HasReferences(*inner.record)))
                field.value->Repoint(static_cast<char*>(object) + field.offset, repointing);
        }
}

namespace detail {

// Null clears the reference. Assets are set at once, whereas `FindInTree` gets `set` to call when
// it has the object, possibly after reading has gone on. The target must therefore stay at its
// address.
void ReadReference(const Json& json, const TypeInfo& type, ReferenceResolver& resolver, std::function<void(Object*)> set) {
    if (json.is_null()) return set(nullptr);
    if (!json.is_string()) FailExpected(("name of a " + type.name).c_str(), json);
    const std::string name = json.get<std::string>();
    const bool isPartOfTree = type.Is(TypeOf<Component>()) || type.Is(TypeOf<SceneObject>());
    // Components and scene objects are sought in the tree unless marked with "@": "Door" is a
    // path, "@Door" the asset "Door". For other types the "@" is optional.
    if (isPartOfTree && !name.starts_with('@')) return resolver.FindInTree(name, type, std::move(set));
    set(resolver.FindAsset(name.starts_with('@') ? name.substr(1) : name, type));
}

// Nothing is written as null, which `ReadReference` turns back into an empty reference.
void WriteReference(Json& json, Object* object, ReferenceNamer& namer) { json = object ? namer.NameOf(*object) : Json(); }

void WriteInteger(Json& json, std::int64_t value) { json = value; }
void WriteInteger(Json& json, std::uint64_t value) { json = value; }
void WriteEnum(Json& json, int value, const EnumInfo& info) { json = info.NameOf(value); }

void BytesValue::Read(void* value, const Json& json, ReferenceResolver& resolver) const {
    static_cast<Bytes*>(value)->content = resolver.FindBytes(json);
}
void BytesValue::Write(Json& json, const void* value, ReferenceNamer& namer) const {
    json = namer.NameOf(*static_cast<const Bytes*>(value));
}

void RecordBase::Read(void* value, const Json& json, ReferenceResolver& resolver) const {
    ReadFields(value, type, json, resolver);
}
void RecordBase::Write(Json& json, const void* value, ReferenceNamer& namer) const { json = WriteFields(value, type, namer); }
void RecordBase::Repoint(void* value, const Repointing& repointing) const { RepointFields(value, type, repointing); }

void ListBase::Read(void* value, const Json& json, ReferenceResolver& resolver) const {
    if (!json.is_array()) FailExpected("list", json);
    Reset(value, json.size());    // references are set later, by address, so the list must not be reallocated
    for (std::size_t i = 0; i < json.size(); ++i) {
        try {
            ItemType().Read(At(value, i), json[i], resolver);
        } catch (const ContentError& error) {
            throw error.Inside("[" + std::to_string(i) + "]");
        }
    }
}
void ListBase::Write(Json& json, const void* value, ReferenceNamer& namer) const {
    // Makes an empty list appear as [] and not as null, which `Read` would reject.
    json = Json::array();
    for (std::size_t i = 0; i < Count(value); ++i) ItemType().Write(json.emplace_back(), At(const_cast<void*>(value), i), namer);
}
void ListBase::Repoint(void* value, const Repointing& repointing) const {
    for (std::size_t i = 0; i < Count(value); ++i) ItemType().Repoint(At(value, i), repointing);
}

void MapBase::Read(void* value, const Json& json, ReferenceResolver& resolver) const {
    if (!json.is_object()) FailExpected("object", json);
    // Replaces the old entries instead of merging with them. As with lists, references may be set
    // later by address, so `Add` must not move items added before.
    Clear(value);
    for (const auto& [key, item] : json.items()) {
        try {
            ItemType().Read(Add(value, key), item, resolver);
        } catch (const ContentError& error) {
            throw error.Inside("." + key);
        }
    }
}
void MapBase::Write(Json& json, const void* value, ReferenceNamer& namer) const {
    // Needed for an empty map, which would otherwise be written as null.
    json = Json::object();
    ForEach(const_cast<void*>(value), [&](const std::string& key, void* item) { ItemType().Write(json[key], item, namer); });
}
void MapBase::Repoint(void* value, const Repointing& repointing) const {
    ForEach(value, [&](const std::string&, void* item) { ItemType().Repoint(item, repointing); });
}

void ChosenBase::Read(void* value, const Json& json, ReferenceResolver& resolver) const {
    if (json.is_null()) return Set(value, nullptr);
    if (!json.is_object() || !json.contains("type") || !json["type"].is_string()) FailExpected("record with a \"type\"", json);
    const TypeInfo* type = TypeInfo::Find(json["type"].get_ref<const std::string&>());
    // The type must exist, be one that can be created, and derive from the base, because the
    // record is stored as a kind of that.
    if (!type || !type->create || !type->Is(BaseType()))
        throw ContentError(".type: a kind of " + BaseType().name + " expected, found " + WriteJson(json["type"]) +
                           TypeInfo::ExplainName(json["type"].get_ref<const std::string&>()));
    void* record = type->create();
    Set(value, record);    // `value` owns it now, even if reading its fields throws
    // "type" is no field of the record, and `ReadFields` would reject it, so work on a copy
    // without it.
    Json fields = json;
    fields.erase("type");
    ReadFields(record, *type, fields, resolver);
}
void ChosenBase::Write(Json& json, const void* value, ReferenceNamer& namer) const {
    const TypeInfo* type = nullptr;
    const void* record = Get(value, &type);
    json = Json();
    if (!record) return;
    json = {{"type", type->name}};
    // Would overwrite the name of the type if the record had a field called "type", so such
    // records must not use that name.
    json.update(WriteFields(record, *type, namer));
}
// Creates a record of the actual type of the source, not of the base, so that no fields are lost
// and the two values don't share one. An empty source empties the target.
void ChosenBase::Copy(void* to, const void* from) const {
    const TypeInfo* type = nullptr;
    const void* source = Get(from, &type);
    void* copy = source ? type->create() : nullptr;
    Set(to, copy);
    if (copy) CopyFields(copy, source, *type);
}
void ChosenBase::Repoint(void* value, const Repointing& repointing) const {
    // `Get` supplies the actual type, so references in fields that the base doesn't know are
    // reached, too.
    const TypeInfo* type = nullptr;
    if (void* record = Get(value, &type)) RepointFields(record, *type, repointing);
}

}    // namespace detail
}    // namespace engine
