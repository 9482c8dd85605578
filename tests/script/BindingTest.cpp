#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <unistd.h>

#include <cstring>
#include <fstream>
#include <map>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/tables/WebGLLuaConfuse.h"
#include "core/lua/LuaLibraries.h"
#include "engine/input/KeyCode.h"
#include "engine/input/TouchGestures.h"
#include "engine/lua/Modules.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "engine/ui/RectTransform.h"
#include "render/settings/PipelineTypes.h"
#include "script/DelegateFactory.h"
#include "script/DescribeAll.h"
#include "script/EnumSettings.h"
#include "script/LuaBinder.h"
#include "script/LuaConst.h"
#include "script/ScriptModules.h"
#include "support/CapturedLog.h"
#include "support/Evaluate.h"

namespace client {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

/// A script state as it is after the start of a game.
class BindingTest : public testing::Test {
protected:
    BindingTest() {
        DescribeAll();
        Bind();
    }
    ~BindingTest() override { Scene::Clear(); }

    void Bind() {
        state = std::make_unique<lua::State>(reader);
        LuaBinder::Bind(*state);
        DelegateFactory::Init();
    }

    lua::ScriptReader reader;
    std::unique_ptr<lua::State> state;
    CapturedLog log;
};

TEST_F(BindingTest, ScriptsFindEveryNameThatTheyKnow) {
    std::size_t classes = 0, callbacks = 0;
    const auto isThere = [&](const ScriptEntry& entry) {
        const std::string_view module = entry.module.empty() ? "_G" : entry.module;
        return Evaluate(*state, Format("return {0}.{1} ~= nil", module, entry.name)) == "true";
    };
    for (const ScriptModule& module : ScriptModules()) {
        EXPECT_EQ(Evaluate(*state, "return type(" + std::string(module.path.empty() ? "_G" : module.path) + ")"), "table");
        for (const ScriptEntry& entry : ClassesOf(module)) EXPECT_TRUE(isThere(entry)) << entry.name;
        for (const ScriptEntry& entry : CallbacksOf(module)) EXPECT_TRUE(isThere(entry)) << entry.name;
        classes += ClassesOf(module).size();
        callbacks += CallbacksOf(module).size();
    }
    for (const ScriptModule& module : ScriptValues())
        for (const ScriptEntry& entry : ClassesOf(module)) EXPECT_TRUE(isThere(entry)) << entry.name;
    EXPECT_EQ(ScriptModules().size(), 67u);
    EXPECT_EQ(classes, 289u);
    EXPECT_EQ(callbacks, 166u);
    EXPECT_EQ(ClassesOf(ScriptModules().front()).size(), 128u);
    EXPECT_EQ(ClassesOf(LazyClasses()).size(), 3u);
    EXPECT_EQ(EnumSettings::KeyToType().size(), 37u);
    EXPECT_EQ(DelegateFactory::Count(), 132u);
    DelegateFactory::Init();    // the next game
    EXPECT_EQ(DelegateFactory::Count(), 132u);
}

TEST_F(BindingTest, NoTwoClassesShareAName) {
    std::map<std::string_view, int> names;
    for (const TypeInfo* type : TypeInfo::All()) ++names[type->name];
    for (const EnumInfo* info : EnumInfo::All()) ++names[info->name];
    for (const auto& [name, count] : names) EXPECT_EQ(count, 1) << name;
}

TEST_F(BindingTest, ClassesStandInTheirModules) {
    const std::pair<const char*, const char*> cases[] = {
        {"return SrpEngine.WebGL.BaseNetClient.ConnectDelegate ~= nil and SrpEngine.WebGL.BaseNetClient.SendMsg == nil", "true"},
        {"return BaseNetClient.SendMsg ~= nil and BaseNetClient.ConnectDelegate == nil", "true"},
        {"return Engine.UI.Image.Type.Filled and Engine.UI.Image.SetNativeSize ~= nil", "true"},
        {"return Engine.SceneObject('stick'):AddComponent('UIJoystick'):IsUseWebGLTouch()", "false"},
        {"return LoadResult(5) == LoadResult.Cancel", "true"},
        {"local place = Engine.Rectangle(0, 0, 99, 30) Engine.ImmediateUI.Box(place) Engine.ImmediateUI.Label(place, 'Lua') "
         "return Engine.ImmediateUI.Button(place, 'Press')",
         "false"},
        {"return Engine.Screen.sleepTimeout == Engine.SleepTimeout.SystemSetting", "true"},
        {"local screen, old = Engine.Screen, Engine.Screen.sleepTimeout; screen.sleepTimeout = Engine.SleepTimeout.NeverSleep; "
         "local now = screen.sleepTimeout; screen.sleepTimeout = old; return now",
         "-1"},
        // Three classes are only registered when they are first used.
        {"return rawget(Engine, 'MeshRenderer')", "nil"},
        {"SceneObject = Engine.SceneObject; SceneObject('a'):AddComponent('MeshRenderer'); return Engine.MeshRenderer ~= nil",
         "true"},
        {"return require 'Engine.AnimationClip' == Engine.AnimationClip and Engine.AnimationClip ~= nil", "true"},
        {"return package.preload['Engine.LegacyAnimationState'] ~= nil and Engine.LegacyAnimationState == nil", "true"},
    };
    for (const auto& [script, expected] : cases) EXPECT_EQ(Evaluate(*state, script), expected) << script;
    Bind();    // the next game
    for (const auto& [script, expected] : cases) EXPECT_EQ(Evaluate(*state, script), expected) << script;
}

TEST_F(BindingTest, ContentBuildsRenameMembersButNotClasses) {
    std::string names;
    for (const char* text : {"GetString", "a1", "StringPool", "a2", "Cancel", "a3", "ConnectDelegate", "a4"}) {
        const auto length = static_cast<std::int16_t>(std::strlen(text));
        names.append(reinterpret_cast<const char*>(&length), sizeof(length)).append(text);
    }
    WebGLLuaConfuse::ReadDataInBuffer(names);
    Bind();
    EXPECT_EQ(Evaluate(*state, "return StringPool.a1 ~= nil and StringPool.GetString == nil and a2 == nil"), "true");
    EXPECT_EQ(Evaluate(*state, "return LoadResult.a3 == LoadResult(5) and LoadResult.Cancel == nil"), "true");
    EXPECT_EQ(Evaluate(*state, "return SrpEngine.WebGL.BaseNetClient.a4 ~= nil"), "true");
    WebGLLuaConfuse::ReadDataInBuffer({});
}

TEST_F(BindingTest, TheDebuggerGetsTheFullPathsOfScripts) {
    LuaLibraries::Open(*state);
    EXPECT_TRUE(LuaConst::openSocketLibrary);
    EXPECT_EQ(LuaConst::debugDir(), DeviceFacts::Get().dataPath.string() + "/Android/Lua/debug/");

    const Path folder = std::filesystem::temp_directory_path() / ("scripts." + std::to_string(::getpid()));
    std::filesystem::create_directory(folder);
    std::ofstream(folder / "wrong.lua") << "error('on purpose')";
    reader.AddFolder(folder);
    EXPECT_THAT(Evaluate(*state, "require 'wrong'"), StartsWith("wrong.lua:1: on purpose"));
    LuaConst::openScriptDebugger = true;
    EXPECT_THAT(Evaluate(*state, "package.loaded.wrong = nil; require 'wrong'"),
                HasSubstr((folder.filename() / "wrong.lua:1: on purpose").string()));    // Lua shortens the start of long paths
    LuaConst::openScriptDebugger = false;
    std::filesystem::remove_all(folder);
}

TEST_F(BindingTest, EnumerationValuesAreFoundByTheNumbersThatToolsWrite) {
    const auto get = [&](int id) { return EnumSettings::GetEnumObj(*state, id); };
    const auto isSame = [&](const lua::Reference& a, const lua::Reference& b) {
        return state->GetFunction("rawequal").Call<bool>(a, b);
    };
    EXPECT_TRUE(isSame(get(30000), get(30000)));
    EXPECT_TRUE(isSame(get(30000), EnumSettings::GetEnumObj(*state, EnumOf<LogType>(), 0)));
    EXPECT_FALSE(isSame(get(240002), get(250002))) << "the types are different";
    EXPECT_THROW(get(5), std::out_of_range);
    state->SetGlobal("priority", get(310018));
    EXPECT_EQ(Evaluate(*state, "return priority == LoadPriority(18) and priority"), "MaxPriorityCount");
    state->SetGlobal("unnamed", get(310099));
    EXPECT_EQ(Evaluate(*state, "return unnamed"), "99");
    EnumSettings::GetEnumObj(*state, EnumOf<LoadRequester>(), 1);
    EXPECT_EQ(log.Last(), "无法获取枚举对应的key,请尝试重新导出Lua! WebGLLoadUtility.LoadRequester");
}

TEST_F(BindingTest, UnnamedValuesAreAcceptedOnlyByEnumerationsThatAllowThem) {
    lua::Modules(*state).AddEnum<CameraTagFlag>();
    lua::Modules(*state).AddFunction("Accept", [](CameraTagFlag, LoadPriority, KeyCode, RectAxis) { return "taken"; });
    const std::string call = "return Accept(CameraTagFlag(9), LoadPriority(99), Engine.KeyCode(500), Engine.RectTransform.Axis";
    EXPECT_EQ(Evaluate(*state, call + "(1))"), "taken");
    EXPECT_THAT(Evaluate(*state, call + "(2))"), HasSubstr("argument 4: RectTransform.Axis has no value 2"));

    // The same applies to content.
    EXPECT_EQ(ReadEnum(9, EnumOf<CameraTagFlag>()), 9);
    EXPECT_THROW(ReadEnum(2, EnumOf<RectAxis>()), ContentError);
}

TEST_F(BindingTest, AFunctionListensToEventsWithDifferentArguments) {
    EXPECT_EQ(Evaluate(*state, R"(
        local button = Engine.SceneObject('button'):AddComponent('Button')
        local toggle = Engine.SceneObject('toggle'):AddComponent('Toggle')
        local heard = ''
        local function note(isOn) heard = heard .. tostring(isOn) .. ' ' end
        local function invoke(isOn)
            button.onClick:Invoke()
            toggle.onValueChanged:Invoke(isOn)
        end
        button.onClick:AddListener(note)
        toggle.onValueChanged:AddListener(note)
        invoke(true)
        button.onClick:RemoveListener(note)
        invoke(false)
        toggle.onValueChanged:RemoveListener(note)
        invoke(true)
        return heard)"),
              "nil true false ");
}

TEST_F(BindingTest, ScriptsMakeCallbacksFromFunctions) {
    const std::pair<const char*, const char*> cases[] = {
        {"local heard; Std.Callback_int(function(number) heard = number end)(5) return heard", "5"},
        {"local me = {}; Std.Callback_int(function(self, number) self.heard = number end, me, 'surplus')(6) return me.heard",
         "6"},
        {"return Std.Function_int_int(function(self, number) return self == nil and number end, nil)(7)", "7"},
        {"return Std.Comparison_int(nil)(1, 2)", "0"},
        {"return rawequal(Std.Callback_int(nil), Std.Callback_int(nil))", "true"},
        {"local f = function() end; return Std.Callback(f) == Std.Callback(f)", "true"},
        {"local f = function() end; keep = Std.Callback(f); return Engine.Events.EventCallback(f) ~= nil", "true"},
        {"return Std.Callback_int()", "argument 1: function expected, found nothing"},
        {"return Std.Callback_int(print, 5)", "argument 2: table expected, found number"},
        {"return Std.Callback_int(5)", "argument 1: function expected, found number"},
    };
    for (const auto& [script, expected] : cases) EXPECT_THAT(Evaluate(*state, script), HasSubstr(expected)) << script;

    // C++ code can do the same with a script function.
    const auto make = [&] { return DelegateFactory::CreateDelegate<Callback<int(int)>>(state->GetFunction("Double")); };
    Evaluate(*state, "function Double(number) return 2 * number end");
    EXPECT_EQ(make()(4), 8);
    EXPECT_EQ(DelegateFactory::CreateDelegate<Callback<int(int)>>({})(4), 0);
    EXPECT_TRUE(DelegateFactory::RemoveDelegate(make() + make(), make()) == make());
    using TapHandler = TouchGestures::Handler<TouchGestures::EventType::SimpleTap>;
    EXPECT_THROW(DelegateFactory::CreateDelegate<TapHandler>({}), lua::LuaException);

    // Most gestures have a name, but no callback type.
    int refused = 0;
    for (const ScriptModule& module : ScriptModules())
        for (const ScriptEntry& entry : CallbacksOf(module)) {
            const std::string made =
                Evaluate(*state, "return " + std::string(entry.module) + "." + std::string(entry.name) + "(print)");
            if (made.find("No callback type " + entry.type->name) != std::string::npos)
                ++refused;
            else
                EXPECT_THAT(made, HasSubstr(entry.type->name));
        }
    EXPECT_EQ(refused, 34);
}

}    // namespace
}    // namespace client
