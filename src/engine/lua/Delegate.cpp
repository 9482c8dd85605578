#include "engine/lua/Delegate.h"

#include <algorithm>

namespace engine::lua {

bool ScriptTarget::Equals(const CallbackTarget& other) const {
    if (this == &other) return true;
    const auto* script = dynamic_cast<const ScriptTarget*>(&other);
    return script && function && function == script->function && self.value_or(Table()) == script->self.value_or(Table());
}

namespace detail {
namespace {

/// The callback that does nothing, one for each type in the whole process.
auto& noCallbacks = *new std::map<const TypeInfo*, std::shared_ptr<CallbackList>>;

const CallbackList& NoCallback(const CallbackKind& kind) {
    std::shared_ptr<CallbackList>& none = noCallbacks[kind.type];
    if (!none) none = std::make_shared<CallbackList>(std::make_shared<ScriptTarget>(kind.callScript, Function(), std::nullopt));
    return *none;
}

/// The list without the functions of scripts that have ended.
CallbackList WithoutClosed(const CallbackList& list) {
    const auto isClosed = [](const CallbackList::Entry& entry) {
        const auto* script = dynamic_cast<const ScriptTarget*>(entry.get());
        return script && script->function.GetCore() && !script->function;
    };
    const std::vector<CallbackList::Entry> entries = list.GetEntries();
    if (std::ranges::none_of(entries, isClosed)) return list;
    CallbackList open;
    for (const CallbackList::Entry& entry : entries)
        if (!isClosed(entry)) open = open + CallbackList(entry);
    return open;
}

// Reads an operand of the callback operators below. `member.target` contains the `CallbackKind`.
CallbackList Operand(lua_State* lua, int index, const ScriptMember& member) {
    return CheckCallback(lua, index, member.target.Get<CallbackKind>());
}

int AddCallbacks(lua_State* lua, const ScriptMember& member) {
    PushCallback(lua, *member.owner, Operand(lua, 1, member) + Operand(lua, 2, member));
    return 1;
}

int SubtractCallbacks(lua_State* lua, const ScriptMember& member) {
    PushCallback(lua, *member.owner, RemoveCallback(Operand(lua, 1, member), Operand(lua, 2, member)));
    return 1;
}

int CompareCallbacks(lua_State* lua, const ScriptMember& member) {
    return PushResult(lua, Operand(lua, 1, member) == Operand(lua, 2, member));
}

int ConstructCallback(lua_State* lua, const ScriptMember& member) {
    if (lua_gettop(lua) == 0 || !(lua_isfunction(lua, 1) || lua_isnil(lua, 1))) throw ArgumentError(lua, 1, "function");
    std::optional<Table> self;
    if (lua_gettop(lua) > 1) self = Stack<Table>::Check(lua, 2);
    PushCallback(lua, *member.owner, MakeCallback(member.target.Get<CallbackKind>(), Function(Reference(lua, 1)), self));
    return 1;
}

}    // namespace

CallbackList MakeCallback(const CallbackKind& kind, const Function& function, const std::optional<Table>& self) {
    if (!kind.type->takesFunctions) throw LuaException("No callback type " + kind.type->GetLabel());
    if (!function) return NoCallback(kind);
    // No self argument (-1) is not the same as nil (0): the function is called with one argument less.
    auto& record = function.GetCore()->callbacks[{function.Number(), self ? self->Number() : -1, kind.signature}];
    if (auto known = record.lock()) return CallbackList(std::move(known));
    auto made = std::make_shared<ScriptTarget>(kind.callScript, function, self);
    record = made;
    return CallbackList(std::move(made));
}

CallbackList RemoveCallback(const CallbackList& list, const CallbackList& removed) {
    const std::vector<CallbackList::Entry> entries = removed.GetEntries();
    const auto* script = entries.empty() ? nullptr : dynamic_cast<const ScriptTarget*>(entries.back().get());
    return list - (script && script->function ? CallbackList(entries.back()) : removed);
}

void PushCallback(lua_State* lua, const TypeInfo& type, const CallbackList& all) {
    const CallbackList list = WithoutClosed(all);    // after a restart, scripts test whether a callback is still to be set
    if (list.IsEmpty()) return lua_pushnil(lua);
    // The callback that does nothing is always pushed as the same object.
    if (const auto none = noCallbacks.find(&type); none != noCallbacks.end() && list == *none->second)
        return PushShared(lua, type, none->second);
    new (PushRecord(lua, type, sizeof(list), [](void* old) { static_cast<CallbackList*>(old)->~CallbackList(); }))
        CallbackList(list);
}

bool IsCallbackAt(lua_State* lua, int index, const TypeInfo& type) {
    if (lua_isnoneornil(lua, index) || lua_isfunction(lua, index)) return true;
    const Box* box = FindBox(lua, index);
    return box && (box->type == &type || !box->object);    // one that scripts have released counts as nil
}

CallbackList CheckCallback(lua_State* lua, int index, const CallbackKind& kind) {
    if (lua_isnoneornil(lua, index)) return {};
    if (lua_isfunction(lua, index)) return MakeCallback(kind, Function(Reference(lua, index)), std::nullopt);
    if (!IsCallbackAt(lua, index, *kind.type)) throw ArgumentError(lua, index, "function or " + kind.type->GetLabel());
    const Box* box = FindBox(lua, index);
    return box->object ? *static_cast<CallbackList*>(box->object) : CallbackList();
}

void DescribeCallback(const CallbackKind& kind, std::string name, bool takesFunctions,
                      int (*callFromScript)(lua_State*, const ScriptMember&), int argumentCount) {
    TypeInfo& type = *kind.type;
    if (type.IsDescribed()) return;    // some are described by several folders
    type.Register(std::move(name));
    type.takesFunctions = takesFunctions;
    using Kind = ScriptMember::Kind;
    const BoundValue target(kind);
    type.AddMember("__add", Kind::Operator, AddCallbacks, nullptr, 2, 2, target);
    type.AddMember("__sub", Kind::Operator, SubtractCallbacks, nullptr, 2, 2, target);
    type.AddMember("__eq", Kind::Operator, CompareCallbacks, nullptr, 2, 2, target);
    type.AddMember("__call", Kind::Operator, callFromScript, nullptr, argumentCount + 1, argumentCount + 1, target);
    type.AddMember(type.ShortName(), Kind::Constructor, ConstructCallback, nullptr, 0, 2, target);
}

}    // namespace detail
}    // namespace engine::lua
