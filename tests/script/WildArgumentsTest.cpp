#include <gtest/gtest.h>

#include <set>

#include "engine/lua/Modules.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/tween/TweenManager.h"
#include "render/kernel/SRPScheduler.h"
#include "script/DescribeAll.h"
#include "script/ScriptModules.h"
#include "support/Apart.h"

namespace client {
namespace {

// Calls a function with everything that scripts may have in their hands. It learns from the errors what each place
// takes, so that the wildest values of the right kind get through to the code behind.
constexpr const char* callWildly = R"lua(
local deep, round = {}, {}
for i = 1, 300 do deep = {deep} end
round[1], round.self = round, round
local values = {
    number = {-1, 0, 1, 3, 0.5, 2^31 - 1, -2^31, 2^31, 2^53, 1e308, -1e308, 1 / 0, 0 / 0},
    string = {'', 'text', ('x'):rep(10000), '%s%n{0}{', '\0\255', '../../../x', '12', '<b>', '[]{}"'},
    boolean = {false, true},
    table = {{}, {1, 2, 3}, {'a', {}}, deep, round},
    ['function'] = {function() end, function() error('on purpose') end},
    other = {coroutine.create(function() end), io.stdout, Vector3(1, 2, 3), thing, gone, mood},
}
values.Vector3 = {Vector3(), Vector3(1e30, -1e30, 0), Vector3(0 / 0, 1 / 0, 0)}
values.SceneObject = {thing, gone}
setmetatable(values, {__index = function(_, class)
    local value = Make(class)
    Watch(value)
    return {value}
end})
local all = {}
for _, kind in pairs({'number', 'string', 'boolean', 'table', 'function', 'other'}) do
    for _, value in ipairs(values[kind]) do all[#all + 1] = value end
end
local seed = 1
local function pick(list)
    seed = (seed * 16807) % 2147483647
    return list[seed % (#list + 1) + 1]    -- sometimes nil
end
return function(call, self, most)
    local kinds = {}
    local function try(...)
        local isGood, text = pcall(call, ...)
        if isGood then return Watch(text) end
        text = tostring(text)
        if text:find('undescribed', 1, true) then undescribed = true end
        local place, kind = text:match('argument (%d+): ([%w_.]+)')
        if place then kinds[tonumber(place)] = values[kind] end
    end
    try()
    for _, value in ipairs(all) do
        try(value)
        if self then try(self, value, value, value) else try(value, value, value) end
    end
    for i = 1, 60 * most do
        local a, b, c, d, e, f = pick(kinds[1] or all), pick(kinds[2] or all), pick(kinds[3] or all),
            pick(kinds[4] or all), pick(kinds[5] or all), pick(kinds[6] or all)
        if self then try(self, a, b, c, d, e, f) else try(a, b, c, d, e, f) end
    end
end
)lua";

// Scripts can only compare and pass values that they have a name for.
int Watch(lua_State* lua) {
    static const std::set<const EnumInfo*> named = [] {
        std::set<const EnumInfo*> found;
        for (const auto& modules : {ScriptModules(), ScriptValues()})
            for (const ScriptModule& module : modules)
                for (const ScriptEntry& entry : ClassesOf(module)) found.insert(entry.enumeration);
        return found;
    }();
    const EnumInfo* info = lua::FindEnum(lua, 1);
    if (!info || named.contains(info)) return 0;
    lua_pushstring(lua, info->name.c_str());
    lua_setglobal(lua, "unnamed");
    return 0;
}

// Something of this class for the script stack; nil when nobody can make one.
void PushInstance(lua_State* lua, const TypeInfo& type) {
    if (type.Is(TypeOf<SceneObject>())) return lua::Stack<SceneObject*>::Push(lua, &SceneObject::Create("instance"));
    if (!type.create) return lua_pushnil(lua);
    if (type.Is(TypeOf<Component>())) {
        SceneObject& owner = SceneObject::Create("instance");
        owner.AddComponent(type);
        return lua::Stack<Component*>::Push(lua, owner.GetComponentByType(type));
    }
    void* made = type.create();
    if (lua::IsVectorType(type)) return lua::PushVector(lua, type, made);
    if (!type.Is(TypeOf<Object>())) return lua::PushShared(lua, type, std::shared_ptr<void>(made, [](void*) {}));
    Object* object = static_cast<Object*>(made);
    lua::PushObject(lua, object->GetLife(), type, object);
}

int Make(lua_State* lua) {
    const char* name = lua_tostring(lua, 1);
    if (const EnumInfo* info = EnumInfo::Find(name))
        lua::PushEnum(lua::Core::Current(), lua, *info, info->values.back().second);
    else if (const TypeInfo* type = TypeInfo::Find(name))
        PushInstance(lua, *type);
    else
        lua_pushnil(lua);
    return 1;
}

void CallAllMembers(const TypeInfo& type, const Note& note) {
    lua::ScriptReader noFiles;
    lua::State state(noFiles);
    lua_State* lua = state.Raw();
    const lua::Scope scope(state.GetCore(), lua);
    lua::Modules(state).AddClass<Vector3>();
    state.SetGlobal("thing", &SceneObject::Create("thing"));
    SceneObject& gone = SceneObject::Create("gone");
    state.SetGlobal("gone", &gone);
    DestroyNow(&gone);
    state.SetGlobal("mood", LogType::Error);
    lua_register(lua, "Make", Make);
    lua_register(lua, "Watch", Watch);
    if (luaL_dostring(lua, callWildly) != 0) throw std::runtime_error(lua_tostring(lua, -1));
    const int caller = lua_gettop(lua);
    for (const ScriptMember& member : type.members) {
        note(type.name + "." + member.name);
        lua_pushvalue(lua, caller);
        lua::PushMember(state.GetCore(), lua, member);
        using Kind = ScriptMember::Kind;
        const bool hasSelf = member.kind == Kind::Method || member.kind == Kind::Getter || member.kind == Kind::Setter;
        if (hasSelf || member.kind == Kind::Operator)
            PushInstance(lua, type);
        else
            lua_pushnil(lua);
        lua_pushinteger(lua, member.most);
        lua::ProtectedCall(state.GetCore(), lua, 3, 0);
        lua_getglobal(lua, "undescribed");
        if (lua_toboolean(lua, -1)) throw std::runtime_error("it gives scripts a value of an undescribed class");
        lua_getglobal(lua, "unnamed");
        const bool isForContentAlone = !type.fields.empty() && !type.Is(TypeOf<Object>());
        if (lua_isstring(lua, -1) && !isForContentAlone)
            throw std::runtime_error(std::string("scripts have no name for the values of ") + lua_tostring(lua, -1));
        lua_pop(lua, 2);
    }
    for (const char* stage : {": the frames after", ": the frames after the scripts' end"}) {
        note(type.name + stage);
        for (int i = 0; i < 3; ++i) {
            MainThread::RunPosted();
            FrameCalls::RunFrame();
            FrameCalls::RunRoutines();
            SRPScheduler::Instance().Update();
            TweenManager::Update(0.1f, 0.1f);
            FrameCalls::RunLateFrame();
            FinishDestroys();
            state.CollectReleased();
            state.CollectGarbage();
        }
        state.Close();
    }
    Scene::Clear();
}

// Whatever scripts pass to whatever we offer them, the worst that happens is an error of the script. Each class is tried
// in a process of its own, so that one crash does not hide the next.
TEST(WildArguments, NeverEndTheProgram) {
    DescribeAll();
    for (const TypeInfo* type : TypeInfo::All())
        // A script may clone an object into itself, again and again: that takes a while.
        EXPECT_EQ(RunApart([type](const Note& note) { CallAllMembers(*type, note); }, 100), "");
}

}    // namespace
}    // namespace client
