#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <set>
#include <thread>

#include "engine/lua/Map.h"
#include "engine/lua/Modules.h"
#include "engine/lua/Struct.h"
#include "engine/object/DescribeEvent.h"
#include "engine/object/Scene.h"
#include "support/CapturedLog.h"
#include "support/Evaluate.h"

namespace engine {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::StartsWith;

enum class Mood { Calm, Angry = 5 };

using ScoreDelegate = Callback<void(int), struct ScoreTag>;
using TextDelegate = Callback<std::string(const std::string&), struct TextTag>;

struct Ticket {
    int number = 0;
};

class Toy : public Component {
public:
    static void Describe() {
        DescribeEnum<Mood>("Toy.Mood", {{"Calm", Mood::Calm}, {"Angry", Mood::Angry}});
        lua::DescribeCallback<ScoreDelegate>("Toy.ScoreDelegate");
        lua::DescribeCallback<TextDelegate>("Toy.TextDelegate", false);
        DescribeEvent<int>("Toy.HitEvent");
        Description<Ticket>("Ticket").Variable("number", &Ticket::number);
        Description<Toy>("Toy")
            .Base<Component>()
            .Field("speed", &Toy::speed)
            .Field("mood", &Toy::mood)
            .Field("target", &Toy::target)
            .Variable("onScore", &Toy::onScore)
            .Part("onHit", &Toy::onHit)
            .Property("readOnly", [](Toy&) { return 7; })
            .Method(
                "Add", [](Toy&, int a, int b) { return a + b; }, 10)
            .Method("Move", [](Toy&, float x, float y, float z, float) { return ToText(x + y + z); })
            .Method("Move", [](Toy&, const Vector3& to, float) { return "vector " + ToText(to.x); })
            .Method("Fail", [](Toy&) { throw std::runtime_error("it fell over"); })
            .Method("Score", [](Toy& self, int points) { self.onScore(points); })
            .Method("Bytes", [](Toy&, std::string_view bytes) { return std::string(bytes.rbegin(), bytes.rend()); })
            .Method("Next", [](Toy&, std::int64_t value) { return value + 1; })
            .Method("Both", [](Toy&) { return std::tuple(1, std::string("two")); })
            .Variable("ticket", &Toy::ticket)
            .Method("Through", [](Toy& self) { self.onHitThrough(lua::Core::Current().running); })
            .Method("SetText", [](Toy&, const TextDelegate&) {})
            .Static("Count",
                    [](const std::map<std::string, int>& things) {
                        auto more = things;
                        for (auto& [name, count] : more) ++count;
                        return more;
                    })
            .Static("Sum", [](const std::vector<float>& values) { return std::accumulate(values.begin(), values.end(), 0.0f); });
    }
    float speed = 1;
    Mood mood = Mood::Calm;
    Ref<SceneObject> target;
    ScoreDelegate onScore;
    Event<int> onHit;
    std::shared_ptr<Ticket> ticket;
    std::function<void(lua_State*)> onHitThrough;
};

class NoFiles final : public lua::ScriptReader {
    std::optional<std::string_view> ReadFile(const std::string& name) override {
        if (name == "lib/answer.lua") return "return {value = 42}";
        return std::nullopt;
    }
};

class ScriptTest : public testing::Test {
protected:
    ScriptTest() {
        DescribeObjects();
        Toy::Describe();
        state = std::make_unique<lua::State>(reader);
        lua::Modules modules(*state);
        modules.AddClass<Object>();
        modules.AddClass<SceneObject>();
        modules.AddClass<Vector3>();
        modules.AddClass<Toy>();
        modules.Begin("Toy");
        modules.AddEnum<Mood>();
        modules.AddCallback<ScoreDelegate>();
        modules.End();
        modules.AddClass(*TypeInfo::Find("LuaInt64"));
        toy = SceneObject::Create("thing").AddComponent<Toy>();
        state->SetGlobal("toy", toy.Get());
    }
    ~ScriptTest() override { Scene::Clear(); }

    lua::Reference GetGlobal(const char* name) {
        state->Run(std::string("function Take() return ") + name + " end", "take");
        return state->GetFunction("Take").Call<lua::Reference>();
    }

    NoFiles reader;
    std::unique_ptr<lua::State> state;
    Ref<Toy> toy;
};

TEST_F(ScriptTest, ScriptsUseWhatTheDescriptionNames) {
    const std::pair<const char*, const char*> cases[] = {
        {"toy.speed = 2.5; return toy.speed", "2.5"},
        {"return toy:Add(1, 2)", "3"},
        {"return toy:Add(1)", "11"},
        {"return toy:Add(1, 2, 'surplus')", "3"},
        {"return toy:Move(1, 2, 3, 4)", "6"},
        {"return toy:Move(Vector3(9, 0, 0), 4)", "vector 9"},
        {"toy.mood = Toy.Mood.Angry; return toy.mood", "Angry"},
        {"return toy.mood == Toy.Mood(5) and toy.mood ~= Toy.Mood.Calm", "true"},
        {"return toy:Bytes('a\\0b') == 'b\\0a'", "true"},
        {"return toy:Next('9007199254740993')", "9007199254740994"},
        {"return toy:Next(-2^63)", "-9223372036854775807"},
        {"return toy:Next(toy:Next(1)) == LuaInt64(3)", "true"},
        {"return select(2, toy:Both())", "two"},
        {"return Toy.Sum({1, 2, 3.5})", "6.5"},
        {"return Toy.Count({ball = 2, doll = 3}).doll", "4"},
        {"return Toy.Add(toy, 4, 5)", "9"},
        {"return toy.sceneObject.name", "thing"},
        {"return toy.sceneObject == toy.sceneObject and rawequal(toy.sceneObject, toy.sceneObject)", "true"},
        {"toy.target = SceneObject('goal'); Object.DestroyImmediate(toy.target); return toy.target", "nil"},
        {"return (Vector3(1, 2, 3) + Vector3(1, 0, 0)) * 2", "(4, 4, 6)"},
        {"return require('lib.answer').value", "42"},
    };
    for (const auto& [script, expected] : cases) EXPECT_EQ(Evaluate(*state, script), expected) << script;
}

TEST_F(ScriptTest, NothingThatScriptsCanReachStartsProgramsOrLoadsNativeCode) {
    // An interpreter without restrictions has the functions that must not be found in ours.
    static std::set<lua_CFunction> closed;
    const std::unique_ptr<lua_State, decltype(&lua_close)> plain(luaL_newstate(), lua_close);
    luaL_openlibs(plain.get());
    lua_pushcfunction(plain.get(), [](lua_State* lua) {
        if (const lua_CFunction function = lua_tocfunction(lua, 1)) closed.insert(function);
        return 0;
    });
    lua_setglobal(plain.get(), "close");
    ASSERT_EQ(luaL_dostring(plain.get(), R"(
        for _, call in ipairs({io.popen, os.execute, package.loadlib, package.loaders[3], package.loaders[4],
                               package.preload.ffi, package.preload['string.buffer']}) do close(call) end
        for _, call in pairs(require('ffi')) do close(call) end
        for _, call in pairs(debug.getmetatable(require('string.buffer').new()).__index) do close(call) end)"),
              0)
        << lua_tostring(plain.get(), -1);
    ASSERT_GT(closed.size(), 30u);

    lua_register(state->Raw(), "isClosed", [](lua_State* lua) {
        lua_pushboolean(lua, lua_iscfunction(lua, 1) && closed.contains(lua_tocfunction(lua, 1)));
        return 1;
    });
    // `debug` gives access to everything: the registry, metatables, environments and upvalues.
    const std::string search = R"(
        local found, seen, waiting, count = '', {}, {}, 0
        local function add(value, path)
            local kind = type(value)
            if kind ~= 'table' and kind ~= 'function' and kind ~= 'userdata' and kind ~= 'thread' or seen[value] then return end
            seen[value] = path
            waiting[#waiting + 1] = value
        end
        add(debug.getregistry(), 'registry')
        for _, value in ipairs({_G, 1LL, '', 1, true, print}) do
            add(value, type(value))
            add(debug.getmetatable(value), 'metatable of ' .. type(value))
        end
        while #waiting > 0 do
            local value = table.remove(waiting)
            local path = seen[value]
            count = count + 1
            if isClosed(value) then found = found .. path .. ' ' end
            add(debug.getmetatable(value), path .. '.metatable')
            add(debug.getfenv(value), path .. '.environment')
            if type(value) == 'table' then
                for key, entry in next, value do
                    add(key, path .. '.key')
                    add(entry, path .. '.' .. (type(key) == 'string' and key or type(key)))
                end
            elseif type(value) == 'function' then
                for i = 1, 255 do
                    local name, upvalue = debug.getupvalue(value, i)
                    if not name then break end
                    add(upvalue, path .. '.upvalue')
                end
            end
        end
        assert(count > 250, count)
        return found)";
    EXPECT_EQ(Evaluate(*state, search), "");
    EXPECT_EQ(Evaluate(*state, "return pcall(require, 'ffi') or pcall(require, 'string.buffer')"), "false");
    // 64-bit numbers use what is left of the library.
    state->CollectGarbage();
    EXPECT_EQ(Evaluate(*state, "for i = 1, 100000 do local _ = {} end return tostring(1LL + 2) .. tostring(2i)"), "3LL0+2i");
    EXPECT_EQ(Evaluate(*state, search), "");
}

TEST_F(ScriptTest, ScriptsCanCallWhatDebugShowsThemWithAnyValue) {
    toy->ticket = std::make_shared<Ticket>();
    EXPECT_EQ(Evaluate(*state, R"(
        local functions, seen = {}, {}
        local function add(value)
            if value == nil or seen[value] then return end
            seen[value] = true
            if type(value) == 'function' then
                functions[#functions + 1] = value
                for i = 1, 9 do add(select(2, debug.getupvalue(value, i))) end
            else
                for _, entry in pairs(debug.getmetatable(value) or {}) do add(entry) end
            end
        end
        local values = {toy, toy.mood, toy.ticket, Toy, Toy.Mood, Vector3(1, 2, 3), toy.Move, 1, 'Add'}
        for _, value in ipairs(values) do add(value) end
        values[#values + 1] = io.stdout    -- a userdata that is not ours
        for _, call in ipairs(functions) do
            pcall(call)
            for _, value in ipairs(values) do
                pcall(call, value)
                pcall(call, value, 'Add')
                pcall(call, value, value, value)
            end
        end
        return #functions > 30)"),
              "true");
    state->CollectGarbage();
    state->SetGlobal("toy", toy.Get());
    EXPECT_EQ(Evaluate(*state, "return toy:Move(1, 2, 3, 4) .. tostring(toy.mood)"), "6Calm");
}

TEST_F(ScriptTest, ErrorsNameClassMemberArgumentAndTypeFound) {
    const std::pair<const char*, std::vector<const char*>> cases[] = {
        {"toy:Add('x', 2)", {"test:1:", "Toy.Add: argument 1: number expected, found string", "stack traceback"}},
        {"toy.Add(5, 1, 2)", {"Toy.Add: object: Toy expected, found number"}},
        {"toy:Move({})", {"Toy.Move: no overload takes (table)"}},
        {"toy:Fail()", {"Toy.Fail: it fell over"}},
        {"Toy.Count({5})", {"Toy.Count: the table has an entry of the wrong type: number = number"}},
        {"toy.nothing = 1", {"Toy.nothing does not exist"}},
        {"toy.readOnly = 1", {"Toy.readOnly can't be written"}},
        {"return toy.nothing", {"Toy has no member 'nothing'"}},
        {"toy.mood = 3", {"test:1: Toy.mood: argument 1: Toy.Mood expected, found number"}},
        {"toy.mood = Toy.Mood(3)", {"Toy.mood: argument 1: Toy.Mood has no value 3"}},
        {"toy.transform:GetChild(-1)", {"Transform.GetChild: index -1 is outside a list of 0"}},
        {"toy:Add(1e300, 1)", {"Toy.Add", "found 1e+300"}},
        {"toy:SetText(function() end)", {"No callback type Toy.TextDelegate"}},
        {"Vector3('x')", {"test:1: Vector3.Vector3: argument 1: number expected, found string"}},
        {"Toy.ScoreDelegate(print)('x')", {"__call: argument 1: number expected, found string"}},
        {"Toy.ScoreDelegate()", {"ScoreDelegate: argument 1: function expected, found nothing"}},
        {"Toy.ScoreDelegate(print, 1)", {"argument 2: table expected, found number"}},
        {"local gone = toy; Object.DestroyImmediate(toy.sceneObject); gone:Add(1)", {"Toy expected, found destroyed Toy"}},
    };
    for (const auto& [script, texts] : cases) {
        const std::string error = Evaluate(*state, script);
        for (const char* text : texts) EXPECT_THAT(error, HasSubstr(text)) << script;
    }
}

TEST_F(ScriptTest, ErrorsNameTheCalledFunctionOnceEvenIfItEndsWithACall) {
    const std::string wrong = "Toy.Add: argument 1: number expected, found string";
    const std::pair<const char*, std::string> functions[] = {
        {"function() return toy:Add('x') end", wrong},
        {"function() return Vector3('x') end", "Vector3.Vector3: argument 1: number expected, found string"},
        {"function() return error('on purpose') end", "on purpose"},
        {"function() toy:Add('x') end", "test:2: " + wrong},
    };
    const std::pair<const char*, std::string> calls[] = {
        {"toy.onHit:RemoveAllListeners() toy.onHit:AddListener(f) toy.onHit:Invoke(1)", "Listener: "},
        {"StartRoutine(f)", "Script routine: "},
    };
    for (const auto& [function, error] : functions)
        for (const auto& [call, place] : calls) {
            CapturedLog log;
            Evaluate(*state, std::string("\nlocal f = ") + function + "\n" + call);
            EXPECT_THAT(log.Last(), AllOf(StartsWith(place + error + "\n"), HasSubstr("function <test:2>")));
            EXPECT_EQ(log.Last().find("<test:2>"), log.Last().rfind("<test:2>")) << log.Last();
        }
}

TEST_F(ScriptTest, CallbacksAreAddedComparedAndRemoved) {
    EXPECT_EQ(Evaluate(*state, R"(
        log = ''
        local function note(points) log = log .. points end
        local self = {name = 'me'}
        local function noteSelf(table, points) log = log .. table.name .. points end
        toy.onScore = note
        toy.onScore = toy.onScore + note + Toy.ScoreDelegate(noteSelf, self)
        toy:Score(1)
        toy.onScore = toy.onScore - note
        toy:Score(2)
        toy.onScore = toy.onScore - Toy.ScoreDelegate(noteSelf, self)
        toy:Score(3)
        toy.onScore = toy.onScore - Toy.ScoreDelegate(note)
        toy:Score(4)
        return log .. tostring(toy.onScore) .. tostring(Toy.ScoreDelegate(note) == Toy.ScoreDelegate(note)))"),
              "11me12me23niltrue");
    EXPECT_EQ(Evaluate(*state, R"(
        toy.onScore = function() error('on purpose') end
        toy.onScore = toy.onScore + function(points) heard = points end
        toy:Score(5)
        return heard)"),
              "5");
    toy->onScore = nullptr;
    EXPECT_EQ(Evaluate(*state, "Toy.ScoreDelegate(nil)(5) return 'nothing happened'"), "nothing happened");
}

TEST_F(ScriptTest, SharedObjectsAreTheSameForBothSides) {
    toy->ticket = std::make_shared<Ticket>(Ticket{5});
    EXPECT_EQ(Evaluate(*state, "old = toy.ticket; old.number = 6; return rawequal(toy.ticket, old)"), "true");
    EXPECT_EQ(toy->ticket->number, 6);
    const std::weak_ptr<Ticket> watched = toy->ticket;
    EXPECT_EQ(Evaluate(*state, "toy.ticket = nil; return old.number"), "6");
    EXPECT_FALSE(watched.expired());
    Evaluate(*state, "old = nil");
    state->CollectGarbage();
    state->CollectReleased();
    EXPECT_TRUE(watched.expired());
}

TEST_F(ScriptTest, StructTurnsValuesIntoBytesAndBack) {
    lua::OpenStruct(state->Raw());
    const std::pair<const char*, const char*> cases[] = {
        {"return struct.pack('>I2<i4', 258, -2) == '\\1\\2\\254\\255\\255\\255'", "true"},
        {"return table.concat({struct.unpack('<I2 s Bc0 >d b', struct.pack('<I2 s Bc0 >d b', 7, 'ab', 2, 'cd', 0.5, -1))}, ' ')",
         "7 ab cd 0.5 -1 18"},
        {"return struct.size('!4 b i')", "8"},
        {"return struct.unpack('I4', 'abc')", "struct I4: the text is too short"},
        {"return struct.unpack('s', 'abc')", "a text has no end"},
        {"return struct.unpack('i4', 'abcdefgh', -3)", "the text is too short"},
        {"return struct.pack('i99', 1)", "a size in the format is above 8"},
        {"return struct.unpack('i0', 'a')", "an integer in the format has no bytes"},
        {"return struct.pack('HHI', 1)", "struct HHI: value 2 of the format is missing"},
    };
    for (const auto& [script, expected] : cases) EXPECT_THAT(Evaluate(*state, script), HasSubstr(expected)) << script;
}

TEST_F(ScriptTest, EventsOfAnObjectAreUsedInPlace) {
    EXPECT_EQ(Evaluate(*state, R"(
        hits = ''
        note = function(strength) hits = hits .. strength end
        toy.onHit:AddListener(note)
        toy.onHit:AddListener(function() error('on purpose') end)
        toy.onHit:AddListener(note)
        toy.onHit:Invoke(1)
        toy.onHit:RemoveListener(note)
        event = toy.onHit
        return hits)"),
              "11");
    toy->onHit.Invoke(2);
    EXPECT_EQ(Evaluate(*state, "toy.onHit:RemoveAllListeners() toy.onHit:Invoke(3) return hits"), "112");
    DestroyNow(&toy->owner);
    EXPECT_THAT(Evaluate(*state, "event:Invoke(4)"), HasSubstr("found destroyed Toy.HitEvent"));
}

TEST_F(ScriptTest, AfterTheStateIsClosedEverythingLeftOverIsHarmless) {
    Evaluate(*state, "toy.onScore = function(points) last = points end; keep = {toy}");
    const ScoreDelegate old = toy->onScore;
    const lua::Function function = state->GetFunction("print");
    const lua::Reference value = GetGlobal("keep");
    old(3);
    EXPECT_EQ(Evaluate(*state, "return last"), "3");
    lua::State next(reader);    // it shares nothing with the old state
    next.SetGlobal("foreign", value);
    next.Run("assert(foreign == nil)", "next");
    state->Close();
    old(4);
    toy->onScore(5);
    function.Call("nobody hears this");
    EXPECT_FALSE(value);
    state = std::make_unique<lua::State>(reader);
    old(6);
    EXPECT_FALSE(function);

    lua::Modules(*state).AddClass<Toy>();
    state->SetGlobal("toy", toy.Get());
    EXPECT_EQ(Evaluate(*state, "return toy.onScore"), "nil") << "new scripts can see that they have to set it";
    int heard = 0;
    toy->onScore += [&](int points) { heard += points; };
    Evaluate(*state, "toy.onScore = toy.onScore + toy.onScore toy.onScore(7)");
    EXPECT_EQ(heard, 14);
    EXPECT_EQ(toy->onScore.GetList().GetEntries().size(), 2u) << "without the old one";
}

TEST_F(ScriptTest, AScriptErrorRunsTheDestructorsOfEverythingItPasses) {
    const std::weak_ptr<Ticket> watched = [&] {
        auto ticket = std::make_shared<Ticket>();
        toy->onHitThrough = [ticket](lua_State* lua) {
            const std::shared_ptr<Ticket> held = ticket;
            lua_pushliteral(lua, "passing by");
            lua_error(lua);
        };
        return std::weak_ptr<Ticket>(ticket);
    }();
    EXPECT_THAT(Evaluate(*state, "toy:Through()"), HasSubstr("passing by"));
    toy->onHitThrough = nullptr;
    EXPECT_TRUE(watched.expired());
}

TEST_F(ScriptTest, CallsThatNeverEndAreAnErrorOfTheScript) {
    EXPECT_THAT(Evaluate(*state, "toy.onScore = function(points) toy:Score(points) end; toy:Score(1)"), HasSubstr("overflow"));
    EXPECT_THAT(Evaluate(*state, "local function f() return f() + 1 end; f()"), HasSubstr("overflow"));
    CapturedLog log;
    for (const char* last : {"", "return "}) {
        log.Clear();
        Evaluate(*state, Format("\ntoy.onHit:AddListener(function(points) {0}toy.onHit:Invoke(points) end)", last));
        toy->onHit.Invoke(1);
        ASSERT_EQ(log.Messages().size(), 1u);
        EXPECT_THAT(log.Last(),
                    AllOf(HasSubstr("overflow"), HasSubstr("function <test:2>"), testing::SizeIs(testing::Lt(2000u))));
        toy->onHit.RemoveAllListeners();
    }
    EXPECT_EQ(Evaluate(*state, "toy.onScore = function(points) seen = points end; toy:Score(2); return seen"), "2");
}

TEST_F(ScriptTest, AForgottenObjectIsReleasedAndCannotBeUsed) {
    Ref<SceneObject> asset = SceneObject::CreateTemplate("asset");
    state->SetGlobal("asset", asset);
    lua::Forget(state->GetCore(), asset->GetLife());
    EXPECT_THAT(Evaluate(*state, "asset:SetActive(false)"), HasSubstr("SceneObject expected, found destroyed SceneObject"));
    EXPECT_EQ(Evaluate(*state, "toy.onScore = asset; return toy.onScore"), "nil");
    const std::int32_t id = asset.GetId();
    asset = nullptr;
    FinishDestroys();
    EXPECT_EQ(Object::CountByType().count("SceneObject"), 1u) << "only the toy's owner is left, not " << id;
}

TEST_F(ScriptTest, RoutinesWaitAndAnErrorEndsOnlyOne) {
    Evaluate(*state, R"(
        steps = ''
        StartRoutine(function() error('on purpose') end)
        local stopped = StartRoutine(function() while true do WaitFrames(1) steps = steps .. 'x' end end)
        StartRoutine(function(name)
            steps = steps .. name
            WaitFrames(2)
            steps = steps .. '2'
            StopRoutine(stopped)
            WaitSeconds(0.5)
            steps = steps .. 'end'
        end, 'a'))");
    for (int i = 0; i < 6; ++i) state->Update(0.2f, 0.2f);
    EXPECT_EQ(Evaluate(*state, "return steps"), "axx2end");

    Evaluate(*state, R"(
        steps = ''
        local speechless = setmetatable({}, {__tostring = function() error('worse') end})
        StartRoutine(function() WaitFrames(1) error(speechless) end)
        StartRoutine(function() coroutine.yield('no time', {}) end)
        StartRoutine(function() WaitFrames(1) steps = 'still running' end))");
    state->Update(0.2f, 0.2f);
    EXPECT_EQ(Evaluate(*state, "return steps"), "still running");
    for (const char* wait : {"WaitSeconds(1)", "WaitFrames()"})
        EXPECT_THAT(Evaluate(*state, wait), AllOf(HasSubstr("test:1:"), HasSubstr("works only in StartRoutine")));
}

// LuaJIT's compiler gets both wrong.
TEST_F(ScriptTest, FunctionsThatRunOftenStayRight) {
    EXPECT_EQ(Evaluate(*state, R"(
        jit.on()
        local function On(name, ...) if name:match('^Hit') then return (...) end end
        for i = 1, 5000 do
            if On('HitEvent', i, 7) ~= i then return 'call ' .. i end
        end
        return 'all')"),
              "all");
    EXPECT_EQ(Evaluate(*state, R"(
        local function Wait(...) for i = 1, 100 do end end
        local goals = {1, 2, 3, 4, 5}
        local quests = {a = goals, b = goals, c = goals, d = goals, e = goals}
        for frame = 1, 50000 do
            Wait()
            local met = 0
            for _, quest in pairs(quests) do
                for _ in pairs(quest) do end
                met = met + 1
            end
            if met ~= 5 then return 'frame ' .. frame .. ' met ' .. met end
        end
        return 'all')"),
              "all");
}

TEST_F(ScriptTest, ScriptsMayForbidUnknownGlobals) {
    Evaluate(*state, R"(
        setmetatable(_G, {__index = function(_, name) error('unknown ' .. name) end,
                          __newindex = function(_, name) error('unknown ' .. name) end}))");
    EXPECT_FALSE(state->GetFunction("GameStop"));
    state->Update(0.1f, 0.1f);
    state->SetGlobal("added", 5);
    state->Run("assert(added == 5)", "test");
}

TEST_F(ScriptTest, AFunctionMayBeReleasedWhileItRuns) {
    Evaluate(*state, "function Answer() toy:Score(1) return 42 end");
    lua::Function answer = state->GetFunction("Answer");
    toy->onScore = [&](int) { answer = {}; };
    EXPECT_EQ(answer.CallOr(0), 42);
}

TEST_F(ScriptTest, AResultOfTheWrongTypeIsAnErrorOfTheCall) {
    const lua::Function type = state->GetFunction("type");
    const int height = lua_gettop(state->Raw());
    EXPECT_THAT([&] { type.Call<double>(1); }, testing::ThrowsMessage<lua::LuaException>(
                                                   HasSubstr("Result of a script function: number expected, found string")));
    Evaluate(*state, "\nfunction Count() end");
    EXPECT_THAT([&] { state->GetFunction("Count").Call<double>(); },
                testing::ThrowsMessage<lua::LuaException>("Result of the script function at test:2: number expected, found nil"));
    EXPECT_EQ(type.CallOr(7, 1), 7);
    EXPECT_EQ(state->GetFunction("tostring").Call<double>(0), 0) << "a text that spells a number is one";
    EXPECT_EQ(lua_gettop(state->Raw()), height);
}

TEST_F(ScriptTest, OtherThreadsCannotCallScripts) {
    const lua::Function function = state->GetFunction("print");
    std::thread([&] { EXPECT_THROW(function.Call(), lua::LuaException); }).join();
}

TEST_F(ScriptTest, ValuesWithoutReferencesAreReleased) {
    Evaluate(*state,
             "weak = setmetatable({}, {__mode = 'k'}); function Make() local f = function() end weak[f] = 1 return f end");
    lua::Function made = state->GetFunction("Make").Call<lua::Function>();
    state->CollectGarbage();
    EXPECT_EQ(Evaluate(*state, "return next(weak) ~= nil"), "true");
    const lua::Function again = made;
    made = {};
    state->CollectReleased();
    state->CollectGarbage();
    EXPECT_EQ(Evaluate(*state, "return next(weak) ~= nil"), "true") << "a copy still holds it";
    const_cast<lua::Function&>(again) = {};
    state->CollectReleased();
    state->CollectGarbage();
    EXPECT_EQ(Evaluate(*state, "return next(weak) ~= nil"), "false");

    // Scripts keep an asset alive until its userdata is collected.
    const int before = Object::CountAlive();
    state->SetGlobal("asset", MakeAsset<SceneObject>().Get());
    FinishDestroys();
    EXPECT_EQ(Object::CountAlive(), before + 1);
    Evaluate(*state, "asset = nil");
    state->CollectGarbage();
    state->CollectReleased();
    FinishDestroys();
    EXPECT_EQ(Object::CountAlive(), before);
}

TEST_F(ScriptTest, ACallbackMayBeCausedByACoroutine) {
    EXPECT_EQ(Evaluate(*state, R"(
        local seen
        toy.onScore = function(points) seen = points end
        local routine = coroutine.wrap(function() toy:Score(8) coroutine.yield(seen) end)
        return routine())"),
              "8");
}

TEST_F(ScriptTest, ARoutineThatHasEndedKeepsNothing) {
    EXPECT_EQ(Evaluate(*state, R"(
        local kept = setmetatable({}, {__mode = 'v'})
        do
            local big = {}
            kept[1], routine = big, StartRoutine(function() return big end)
        end
        collectgarbage()
        return kept[1])"),
              "nil");
}

}    // namespace
}    // namespace engine
