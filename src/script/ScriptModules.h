#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "core/Client.h"
#include "engine/base/EnumInfo.h"
#include "engine/base/TypeInfo.h"

namespace client {

/// A table that scripts find by name, with what it holds. Lists are words with blanks between them; `Name=Type` serves
/// where the class is described under another name.
struct ScriptModule {
    std::string_view path;         // "Engine.UI"; empty for the global table
    std::string_view classes;      // classes, libraries and enumerations
    std::string_view callbacks;    // functions that make callbacks
};

/// All of them, in the order in which they are registered: a module stands behind the one that it lies in.
std::span<const ScriptModule> ScriptModules();

/// Records and enumerations that the members of those classes take or give. They are registered last.
std::span<const ScriptModule> ScriptValues();

/// Those that register themselves only when they are needed.
const ScriptModule& LazyClasses();

/// One word of a list, and the class or the enumeration that it stands for.
struct ScriptEntry {
    std::string_view module;
    std::string_view name;
    const TypeInfo* type = nullptr;
    const EnumInfo* enumeration = nullptr;
};
/// Both throw for a name that nobody has described.
std::vector<ScriptEntry> ClassesOf(const ScriptModule& module);
std::vector<ScriptEntry> CallbacksOf(const ScriptModule& module);

/// Finds by the most exact name: for "Zolten.ListView.CellCountDelegate" also "ListView.CellCountDelegate" serves. A
/// name without modules finds a class wherever it is described.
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
