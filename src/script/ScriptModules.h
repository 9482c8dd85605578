#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "core/Client.h"
#include "engine/base/EnumInfo.h"
#include "engine/base/TypeInfo.h"

namespace client {

/// A module (a table) of the scripts, with the names it contains. Lists are separated by blanks. `Name=Type` is for a class that
/// is described under another name.
struct ScriptModule {
    std::string_view path;         // "Engine.UI"; empty for the global table
    std::string_view classes;      // classes, libraries and enumerations
    std::string_view callbacks;    // functions that make callbacks
};

/// All modules in the order of their registration: an outer module before the ones inside it.
std::span<const ScriptModule> ScriptModules();

/// Records and enumerations that the members of those classes take or return. They are registered last.
std::span<const ScriptModule> ScriptValues();

/// Classes that are registered only when a script first uses them.
const ScriptModule& LazyClasses();

/// One name of a list, with its class or enumeration.
struct ScriptEntry {
    std::string_view module;
    std::string_view name;
    const TypeInfo* type = nullptr;
    const EnumInfo* enumeration = nullptr;
};
/// Both throw for a name without a description.
std::vector<ScriptEntry> ClassesOf(const ScriptModule& module);
std::vector<ScriptEntry> CallbacksOf(const ScriptModule& module);

/// Finds a description by the longest matching end of the path: "Zolten.ListView.CellCountDelegate" also matches
/// "ListView.CellCountDelegate". A name without modules finds a class wherever it is described.
template <class Info>
const Info* FindByPath(std::string_view path) {
    if (const Info* info = Info::Find(path)) return info;
    for (std::size_t dot = path.find('.'); dot != std::string_view::npos; dot = path.find('.')) {
        path.remove_prefix(dot + 1);
        if (const Info* info = Info::Find(path); info && info->name == path) return info;
    }
    return nullptr;
}

}    // namespace client
