#include "NameTables.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "ui/binding/UINameTable.h"

namespace builder {
namespace {

std::string TextOf(const Json& object, const char* field) {
    const bool isThere = object.is_object() && object.contains(field) && object[field].is_string();
    return isThere ? object[field].get<std::string>() : std::string();
}

/// The entries of the `UINameTable` on an object, or null if it has none.
Json* FindTable(Json& object) {
    if (!object.contains("components") || !object["components"].is_array()) return nullptr;
    for (Json& component : object["components"]) {
        if (engine::TypeInfo::Find(TextOf(component, "type")) != &engine::TypeOf<client::UINameTable>()) continue;
        Json& binds = component["binds"];
        if (binds.is_null()) binds = Json::array();
        return binds.is_array() ? &binds : nullptr;
    }
    return nullptr;
}

void Bind(Json* table, const Json& name, const std::string& path) {
    if (!name.is_string()) engine::FailExpected("text", name);
    if (!table) throw ContentError(": no object above has a UINameTable");
    if (path.empty()) throw ContentError(": the object and all objects above it need names that no earlier sibling has");
    table->push_back({{"Name", name}, {"Widget", path}});
}

/// `path` is empty if it would lead to another object.
void FillTables(Json& object, const std::string& path, Json* table) {
    if (!object.is_object()) return;
    if (const auto name = object.find("bind"); name != object.end()) {
        try {
            Bind(table, *name, path);
        } catch (const ContentError& error) {
            throw error.Inside(".bind");
        }
        object.erase("bind");
    }
    Json* own = FindTable(object);
    if (!object.contains("children") || !object["children"].is_array()) return;
    std::vector<std::string> names;
    for (Json& child : object["children"]) {
        const std::string name = TextOf(child, "name");
        const bool isFound = !path.empty() && !name.empty() && std::find(names.begin(), names.end(), name) == names.end();
        names.push_back(name);
        try {
            FillTables(child, !isFound ? "" : path == "." ? name : path + "/" + name, own ? own : table);
        } catch (const ContentError& error) {
            throw error.Inside(".children[" + std::to_string(names.size() - 1) + "]");
        }
    }
    if (!own) return;
    std::vector<std::string> bound;
    for (const Json& bind : *own) {
        const std::string name = TextOf(bind, "Name");
        if (std::find(bound.begin(), bound.end(), name) != bound.end())
            throw ContentError(": two of its objects are bound as \"" + name + "\"");
        bound.push_back(name);
    }
}

}    // namespace

void WriteNameTables(Asset& asset) { FillTables(asset.record, ".", nullptr); }

}    // namespace builder
