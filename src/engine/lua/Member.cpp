/*
 * Turns described C++ members and enumeration values into things that scripts can call and hold. A
 * member becomes a closure over a `Binding`; the call opens a `Scope` on the core, runs the
 * member's `call` function, and turns a C++ exception into a message that `lua_error` raises.
 * Several members with one name share a closure that chooses among them at each call. The look-up
 * of members walks from a type to its bases. Enumeration values are userdata kept in the core, one
 * for each value, and recognized by a private address.
 */
#include "engine/lua/Member.h"

#include <algorithm>
#include <span>

#include "engine/base/Format.h"
#include "engine/lua/Box.h"

namespace engine::lua {
namespace {

using Kind = ScriptMember::Kind;

// Only the address counts. It tells boxes made here from other userdata that happen to have the
// same size.
const char enumMark = 0;

struct EnumBox {
    const void* mark;
    const EnumInfo* info;
    int value;
};

bool HasSelf(const ScriptMember& member) { return ScriptMember::HasSelf(member.kind); }

std::string FullName(const ScriptMember& member) { return member.owner ? member.owner->name + "." + member.name : member.name; }

void PushMemberFailure(lua_State* lua, const ScriptMember& member, const std::exception& exception) {
    std::string place = FullName(member);
    if (const auto* argument = dynamic_cast<const ArgumentError*>(&exception)) {
        // Stack index 1 holds the object of a member with a self, so index 3 is reported as
        // argument 2, and index 1 gives 0, which is reported as the object.
        const int number = argument->index - (HasSelf(member) || member.name == "__call");
        place += number > 0 ? Format(": argument {0}", number) : ": object";
    }
    PushFailure(lua, place, exception);
}

// What a script function needs of its C++ side. It is one struct, because each look-up takes time in every call.
struct Binding {
    const ScriptMember* member;
    Core* core;
};

// All calls from scripts to C++ pass through here. A script error that passes through is not a C++ exception: it runs our
// destructors and continues. So bound code must neither catch it nor be `noexcept`.
int CallMember(lua_State* lua) {
    const Binding binding = *static_cast<const Binding*>(lua_touserdata(lua, lua_upvalueindex(1)));
    const ScriptMember& member = *binding.member;
    {
        // The inner block ends before `lua_error`, which never returns, so the scope has been
        // closed and the exception destroyed by then.
        const Scope scope(*binding.core, lua);
        try {
            return member.call(lua, member);
        } catch (const std::exception& exception) {
            PushMemberFailure(lua, member, exception);
        }
    }
    return lua_error(lua);
}

using Overloads = std::span<const Binding>;

// Chooses by the number of arguments, then by their types, in the order of description. If there are too many arguments for all
// members, takes the one with the most parameters and ignores the rest.
const ScriptMember* Choose(lua_State* lua, Overloads overloads) {
    // With overloads for one and for two arguments, a call with three finds neither large enough.
    // `best` becomes the first, then the second, since 2 > 1, provided that `suits` accepts them.
    const ScriptMember* best = nullptr;
    const int top = lua_gettop(lua);
    for (const auto& [member, core] : overloads) {
        const int count = top - HasSelf(*member);
        if (count < member->fewest || !member->suits(lua, *member)) continue;
        if (count <= member->most) return member;
        if (!best || member->most > best->most) best = member;
    }
    return best;
}

int CallOverload(lua_State* lua) {
    // The userdata stores no count. Its size gives it, because `PushMembers` allocates exactly one
    // `Binding` for each overload.
    const Overloads overloads(static_cast<const Binding*>(lua_touserdata(lua, lua_upvalueindex(1))),
                              lua_objlen(lua, lua_upvalueindex(1)) / sizeof(Binding));
    const ScriptMember* chosen = overloads.front().member;
    {
        const Scope scope(*overloads.front().core, lua);
        try {
            if (const ScriptMember* found = Choose(lua, overloads)) {
                chosen = found;
                return chosen->call(lua, *chosen);
            }
            std::string found;
            for (int i = 1 + HasSelf(*chosen); i <= lua_gettop(lua); ++i)
                found += (found.empty() ? "" : ", ") + TypeNameAt(lua, i);
            throw std::runtime_error("no overload takes (" + found + ")");
        } catch (const std::exception& exception) {
            PushMemberFailure(lua, *chosen, exception);
        }
    }
    return lua_error(lua);
}

int EnumToText(lua_State* lua) {
    if (!FindEnum(lua, 1)) return luaL_error(lua, "__tostring: an enum value expected, found %s", luaL_typename(lua, 1));
    const EnumBox* box = static_cast<EnumBox*>(lua_touserdata(lua, 1));
    const std::string text = box->info->NameOf(box->value);
    lua_pushlstring(lua, text.data(), text.size());
    return 1;
}

int EnumToNumber(lua_State* lua) {
    if (!FindEnum(lua, 1)) return luaL_error(lua, "ToInt: an enum value expected, found %s", luaL_typename(lua, 1));
    lua_pushinteger(lua, EnumValueAt(lua, 1));
    return 1;
}

// Whether another member seems to have called this one. In truth, it was a callback that ended with `return object:Method()`: such
// a call removes its caller from the stack.
bool IsCalledByMember(lua_State* lua) {
    lua_Debug caller;
    if (!lua_getstack(lua, 1, &caller)) return false;
    lua_getinfo(lua, "f", &caller);
    const lua_CFunction function = lua_tocfunction(lua, -1);
    lua_pop(lua, 1);
    return function == CallMember || function == CallOverload;
}

}    // namespace

void PushFailure(lua_State* lua, std::string_view place, const std::exception& exception) {
    luaL_where(lua, 1);
    // Called through the table of the class: the script is one level higher.
    if (lua_objlen(lua, -1) == 0 && !IsCalledByMember(lua)) {
        lua_pop(lua, 1);
        luaL_where(lua, 2);
    }
    lua_pushlstring(lua, place.data(), place.size());
    lua_pushliteral(lua, ": ");
    lua_pushstring(lua, exception.what());
    // Joins position, place, colon and message to one text, such as `menu.lua:12: Label.Show:
    // argument 1: ...`, which is left on the stack for `lua_error`.
    lua_concat(lua, 4);
}

// The closure stores bare pointers, so the member and the core must stay at their addresses for as
// long as scripts can call it.
void PushMember(Core& core, lua_State* lua, const ScriptMember& member) {
    new (lua_newuserdata(lua, sizeof(Binding))) Binding{&member, &core};
    lua_pushcclosure(lua, CallMember, 1);
}

// The list must not be empty, because `CallOverload` reads its first entry without asking. Its
// order is kept, and decides between overloads that both suit.
void PushMembers(Core& core, lua_State* lua, const std::vector<const ScriptMember*>& members) {
    if (members.size() == 1) return PushMember(core, lua, *members.front());
    // Plain data without a finalizer, which scripts could call through `debug`.
    Binding* binding = static_cast<Binding*>(lua_newuserdata(lua, members.size() * sizeof(Binding)));
    for (const ScriptMember* member : members) *binding++ = {member, &core};
    lua_pushcclosure(lua, CallOverload, 1);
}

std::vector<const ScriptMember*> FindMembers(const Core& core, const TypeInfo& type, std::string_view name,
                                             std::initializer_list<Kind> kinds) {
    std::vector<const ScriptMember*> found;
    for (const TypeInfo* owner = &type; owner && found.empty(); owner = owner->base)
        for (const ScriptMember& member : owner->members) {
            if (std::find(kinds.begin(), kinds.end(), member.kind) == kinds.end()) continue;
            // Operators such as `__add` have names that Lua itself prescribes, and `Construct`
            // asks for the class's own short name, so neither goes through `rename`.
            const bool isRenamed = core.rename && member.kind != Kind::Operator && member.kind != Kind::Constructor;
            if (isRenamed ? core.rename(member.name) == name : member.name == name) found.push_back(&member);
        }
    return found;
}

void AddOperators(Core& core, lua_State* lua, const TypeInfo& type) {
    for (const TypeInfo* owner = &type; owner; owner = owner->base)
        for (const ScriptMember& member : owner->members) {
            if (member.kind != Kind::Operator) continue;
            // The search starts at `type`, not at `owner`. When the walk reaches a base with the
            // same operator, it sets the derived one again instead of replacing it.
            PushMembers(core, lua, FindMembers(core, type, member.name, {Kind::Operator}));
            lua_setfield(lua, -2, member.name.c_str());
        }
}

int ResolveMember(lua_State* lua) {
    const TypeInfo& type = *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(1)));
    Core& core = *static_cast<Core*>(lua_touserdata(lua, lua_upvalueindex(2)));
    const bool isWriting = lua_toboolean(lua, 2);
    std::size_t length = 0;
    const char* text = lua_type(lua, 1) == LUA_TSTRING ? lua_tolstring(lua, 1, &length) : "";
    const std::string_view name(text, length);
    const auto members =
        isWriting ? FindMembers(core, type, name, {Kind::Setter}) : FindMembers(core, type, name, {Kind::Method, Kind::Getter});
    if (members.empty()) return 0;
    // Tells `meta.__index` whether to hand out the function or to call it as a getter. The first
    // member found decides for the whole group.
    lua_pushboolean(lua, members.front()->kind == Kind::Method);
    PushMembers(core, lua, members);
    return 2;
}

const EnumInfo* FindEnum(lua_State* lua, int index) {
    // The size is compared before the mark is read, since a smaller userdata could end before it.
    if (lua_type(lua, index) != LUA_TUSERDATA || lua_objlen(lua, index) != sizeof(EnumBox)) return nullptr;
    const EnumBox* box = static_cast<EnumBox*>(lua_touserdata(lua, index));
    return box->mark == &enumMark ? box->info : nullptr;
}

// Reads without a check, so `FindEnum` must have accepted the index before.
int EnumValueAt(lua_State* lua, int index) { return static_cast<EnumBox*>(lua_touserdata(lua, index))->value; }

int CheckEnum(lua_State* lua, int index, const EnumInfo& info) {
    if (FindEnum(lua, index) != &info) throw ArgumentError(lua, index, info.name);
    const int value = EnumValueAt(lua, index);
    // `ConvertToEnum` boxes numbers without asking `Takes`, so a script can hold a value that is
    // refused here.
    if (!info.Takes(value)) throw ArgumentError(index, Format("{0} has no value {1}", info.name, value));
    return value;
}

void PushEnum(Core& core, lua_State* lua, const EnumInfo& info, int value) {
    // Scripts compare these userdata by identity, so handing out the same one makes equal values
    // equal, also as table keys. The registry reference keeps it from being collected.
    const auto known = core.enums.find({&info, value});
    if (known != core.enums.end()) {
        lua_rawgeti(lua, LUA_REGISTRYINDEX, known->second);
        return;
    }
    if (!info.IsDescribed()) throw std::logic_error("A value of " + info.GetLabel() + " can't be passed to scripts");
    EnumBox* box = static_cast<EnumBox*>(lua_newuserdata(lua, sizeof(EnumBox)));
    *box = {&enumMark, &info, value};
    // Leaves the metatable on the stack in both cases, but returns true only when it has just been
    // created, so it is filled once for each state.
    if (luaL_newmetatable(lua, "EnumValue")) {
        lua_pushcfunction(lua, EnumToText);
        lua_setfield(lua, -2, "__tostring");
        lua_createtable(lua, 0, 1);
        lua_pushcfunction(lua, EnumToNumber);
        lua_setfield(lua, -2, "ToInt");
        lua_setfield(lua, -2, "__index");
        lua_pushboolean(lua, false);
        lua_setfield(lua, -2, "__metatable");
    }
    lua_setmetatable(lua, -2);
    lua_pushvalue(lua, -1);
    core.enums[{&info, value}] = luaL_ref(lua, LUA_REGISTRYINDEX);
}

}    // namespace engine::lua
