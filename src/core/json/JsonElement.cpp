#include "core/json/JsonElement.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace client {

const JsonElement* JsonObject::Find(std::string_view key) const {
    for (const JsonMember& member : members)
        if (member.key == key) return &member.element;
    return nullptr;
}

const JsonElement* JsonObject::GetValue(std::initializer_list<std::string_view> path) const {
    const JsonObject* object = this;
    const JsonElement* element = nullptr;
    for (const std::string_view key : path) {
        element = object ? object->Find(key) : nullptr;
        if (!element) return nullptr;
        object = element->AsObject();
    }
    return element;
}

const JsonArray* JsonObject::GetArrayValue(std::initializer_list<std::string_view> path) const {
    const JsonElement* element = GetValue(path);
    return element ? element->AsArray() : nullptr;
}

void JsonObject::Add(std::string key, JsonElement element) {
    if (ContainsKey(key)) throw std::invalid_argument("The key " + key + " is there already");
    members.push_back({std::move(key), std::move(element)});
}

bool JsonObject::Remove(std::string_view key) {
    return std::erase_if(members, [&](const JsonMember& member) { return member.key == key; }) > 0;
}

void JsonObject::Clear() { members.clear(); }

JsonElement::JsonElement(bool value) : value(value) {}
JsonElement::JsonElement(double value) : value(value) {}
JsonElement::JsonElement(std::string value) : value(std::move(value)) {}
JsonElement::JsonElement(const char* value) : value(std::string(value)) {}
JsonElement::JsonElement(JsonArray value) : value(std::move(value)) {}
JsonElement::JsonElement(JsonObject value) : value(std::move(value)) {}

std::string JsonElement::ToString() const {
    std::string text;
    AppendTo(text, false);
    return text;
}

void JsonElement::AppendTo(std::string& text, bool isQuoted) const {
    if (const std::string* string = AsText()) {
        if (isQuoted) text += '"';
        text += *string;
        if (isQuoted) text += '"';
    } else if (const double* number = AsNumber()) {
        fmt::format_to(std::back_inserter(text), "{:.15G}", *number);
    } else if (const bool* boolean = AsBoolean()) {
        text += *boolean ? "true" : "false";
    } else if (const JsonArray* array = AsArray()) {
        char separator = '[';
        for (const JsonElement& element : *array) {
            text += std::exchange(separator, ',');
            element.AppendTo(text, true);
        }
        text += array->empty() ? "[]" : "]";
    } else if (const JsonObject* object = AsObject()) {
        char separator = '{';
        for (const JsonMember& member : *object) {
            text += std::exchange(separator, ',');
            text += '"';
            text += member.key;
            text += "\":";
            member.element.AppendTo(text, true);
        }
        text += object->Count() == 0 ? "{}" : "}";
    } else {
        text += "null";
    }
}

std::size_t JsonElement::GetHashCode() const {
    const std::hash<std::string> hashOf;
    std::size_t hash = 0;
    if (const std::string* text = AsText()) return hashOf(*text);
    if (const double* number = AsNumber()) return std::hash<double>()(*number);
    if (const bool* boolean = AsBoolean()) return *boolean ? 1 : 0;
    if (IsNull()) return hashOf("null");
    if (const JsonArray* array = AsArray())
        for (const JsonElement& element : *array) hash ^= element.GetHashCode();
    if (const JsonObject* object = AsObject())
        for (const JsonMember& member : *object) hash ^= hashOf(member.key) ^ member.element.GetHashCode();
    return hash;
}

bool operator==(const JsonElement& a, const JsonElement& b) {
    const JsonObject *left = a.AsObject(), *right = b.AsObject();
    if (!left || !right) return a.value.index() == b.value.index() && a.value == b.value;
    return left->Count() == right->Count() && std::all_of(left->begin(), left->end(), [&](const JsonMember& member) {
               const JsonElement* other = right->Find(member.key);
               return other && member.element == *other;
           });
}

}    // namespace client
