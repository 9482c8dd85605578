#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "core/Client.h"

namespace client {

class JsonElement;
struct JsonMember;

using JsonArray = std::vector<JsonElement>;

/// The members of a JSON object, in the order of the text.
///     const JsonElement* url = reply.GetValue({"param_list", "update_url"});
///     if (url) Download(url->ToString());
class JsonObject {
public:
    /// Null when there is no such key.
    const JsonElement* Find(std::string_view key) const;
    /// Follows a path of keys through objects; the last element may be of any kind.
    const JsonElement* GetValue(std::initializer_list<std::string_view> path) const;
    /// Like `GetValue`, but null if the element is not an array.
    const JsonArray* GetArrayValue(std::initializer_list<std::string_view> path) const;

    bool ContainsKey(std::string_view key) const { return Find(key) != nullptr; }
    /// Throws if the key exists already.
    void Add(std::string key, JsonElement element);
    bool Remove(std::string_view key);
    void Clear();

    std::size_t Count() const;
    const JsonMember* begin() const;
    const JsonMember* end() const;

private:
    friend class JsonConvert;
    std::vector<JsonMember> members;
};

/// A value from a JSON text. Strings stay as they are written between the quotes, with all escapes.
class JsonElement {
public:
    JsonElement() = default;    // null
    JsonElement(bool value);
    JsonElement(double value);
    JsonElement(std::string value);
    JsonElement(const char* value);
    JsonElement(JsonArray value);
    JsonElement(JsonObject value);

    // Null if the value has another type.
    const JsonObject* AsObject() const { return std::get_if<JsonObject>(&value); }
    const JsonArray* AsArray() const { return std::get_if<JsonArray>(&value); }
    const std::string* AsText() const { return std::get_if<std::string>(&value); }
    const double* AsNumber() const { return std::get_if<double>(&value); }
    const bool* AsBoolean() const { return std::get_if<bool>(&value); }
    bool IsNull() const { return value.index() == 0; }

    /// A string as it is; any other value as JSON without blanks.
    std::string ToString() const;
    std::size_t GetHashCode() const;
    /// Compares the values. The order of an object's members does not matter.
    friend bool operator==(const JsonElement& a, const JsonElement& b);

private:
    void AppendTo(std::string& text, bool isQuoted) const;

    std::variant<std::monostate, bool, double, std::string, JsonArray, JsonObject> value;
};

struct JsonMember {
    std::string key;
    JsonElement element;
};

inline std::size_t JsonObject::Count() const { return members.size(); }
inline const JsonMember* JsonObject::begin() const { return members.data(); }
inline const JsonMember* JsonObject::end() const { return members.data() + members.size(); }

}    // namespace client
