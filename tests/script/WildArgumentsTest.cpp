#include <gtest/gtest.h>

#include <set>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "core/native/LocalPhone.h"
#include "engine/app/Application.h"
#include "engine/base/Clock.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/BundleWriter.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Light.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/input/Input.h"
#include "engine/lua/Modules.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/BaseRaycaster.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Text.h"
#include "render/kernel/SRPEngine.h"
#include "root/GameRoot.h"
#include "script/DescribeAll.h"
#include "script/LuaBinder.h"
#include "script/ScriptModules.h"
#include "support/Apart.h"
#include "support/Rounds.h"

// WildArguments.lua makes the calls. This file provides the client for them.

namespace client {
namespace {

Ref<Shader> ReadShader(const char* file) { return Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders" / file).value()); }

const Ref<Shader>& LitShader() {
    static const auto* const shader = new Ref<Shader>(ReadShader("Lit.shader"));
    return *shader;
}

/// The first scene: the root with its services, and everything needed for layout and drawing.
void BuildStage() {
    GameRoot& root = *SceneObject::Create("GameRoot").AddComponent<GameRoot>();
    root.defaultUIShader = root.defaultWhiteUIShader = root.defaultWhiteUIFontShader = root.defaultWhiteUIMaskShader =
        ReadShader("ui/UIDefault.shader");
    SceneObject& camera = SceneObject::Create("Camera");
    camera.tag = "MainCamera";
    camera.AddComponent<Camera>();
    camera.GetTransform().SetPosition({0, 0, -500});
    SceneObject::Create("Sun").AddComponent<Light>();
    SceneObject::Create("Events").AddComponent<EventSystem>();
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    canvas.AddComponent<GraphicRaycaster>();
}

/// Adds an object that is drawn both as part of the UI and by the camera. It lasts until `ClearStage`.
SceneObject& AddThing(const TypeInfo* component) {
    SceneObject& thing = SceneObject::Create("Thing", Scene::FindRoot("Canvas"));
    thing.AddComponent<RectTransform>();
    if (component && !thing.GetComponentByType(*component)) thing.AddComponent(*component);
    if (!thing.GetComponent<Graphic>()) thing.AddComponent<Image>();
    thing.GetOrAddComponent<MeshFilter>()->mesh = Mesh::Cube();
    if (!thing.GetComponent<Renderer>()) thing.AddComponent<MeshRenderer>();
    thing.GetComponent<Renderer>()->SetMaterial(Material::Create(LitShader()));
    SceneObject::Create("Picture", &thing).AddComponent<Image>();
    SceneObject::Create("Label", &thing).AddComponent<Text>();
    for (Text* text : thing.GetComponentsInChildren<Text>()) text->SetText("a <b>b</b>");
    return thing;
}

/// Removes objects that calls have left in the scene, and initialises what a loader with a server would initialise.
void ClearStage() {
    WebGLLoadUtility::Initialize("");
    const std::set<std::string_view> lasting = {"GameRoot", "Camera",    "Sun",       "Events",
                                                "Canvas",   "SRPEngine", "Scheduler", "SdkScheduler"};
    for (SceneObject* root : std::deque(Scene::Roots()))
        if (!lasting.contains(root->name) && !root->isKeptAcrossScenes) Destroy(root);
    if (const SceneObject* canvas = Scene::FindRoot("Canvas"))
        for (SceneObject* thing : std::vector(canvas->GetChildren())) Destroy(thing);
}

Ref<AssetBundle> NewBundle() {
    static int count = 0;
    BundleWriter writer(Format("bundle{0}", ++count));
    writer.Add("text", "SceneObject", {{"name", "Thing"}});
    return AssetBundle::LoadFromMemory(writer.Write());
}

/// The class itself if objects of it can be created, otherwise a derived class, or null.
const TypeInfo* FindMakeable(const TypeInfo& type) {
    if (type.create) return &type;
    for (const TypeInfo* heir : TypeInfo::All())
        if (heir->create && heir->Is(type)) return heir;
    return nullptr;
}

/// `Make(class)`: a new object, or nothing if that takes more than a constructor.
int Make(lua_State* lua, const ScriptMember&) {
    const TypeInfo* wanted = TypeInfo::Find(lua_tostring(lua, 1));
    if (wanted == &TypeOf<SceneObject>() || wanted == &TypeOf<Object>()) return lua::PushResult(lua, &AddThing(nullptr));
    if (wanted == &TypeOf<Mesh>()) return lua::PushResult(lua, Mesh::Cube());
    if (wanted == &TypeOf<Shader>()) return lua::PushResult(lua, LitShader());
    if (wanted == &TypeOf<Material>()) return lua::PushResult(lua, Material::Create(LitShader()));
    if (wanted == &TypeOf<AssetBundle>()) return lua::PushResult(lua, NewBundle());
    const TypeInfo* type = wanted ? FindMakeable(*wanted) : nullptr;
    if (!type) return 0;
    if (type->Is(TypeOf<Component>())) return lua::PushResult(lua, AddThing(type).GetComponentByType(*type));
    void* made = type->create();
    if (type->Is(TypeOf<Object>())) {
        static_cast<Object*>(made)->GetLife()->diesUnreferenced = true;
        return lua::PushResult(lua, static_cast<Object*>(made));
    }
    lua::PushShared(lua, *type, std::shared_ptr<void>(made, [](void*) {}));
    return 1;
}

/// `ValuesOf(enumeration)`: all named values, then some without a name. Nothing for other names.
int ValuesOf(lua_State* lua, const ScriptMember&) {
    const EnumInfo* info = EnumInfo::Find(lua_tostring(lua, 1));
    if (!info || TypeInfo::Find(lua_tostring(lua, 1))) return 0;
    std::vector<int> values;
    for (const auto& [name, value] : info->values) values.push_back(value);
    values.insert(values.end(), {std::ranges::max(values) + 1, -2, std::numeric_limits<int>::max()});
    lua_newtable(lua);
    for (std::size_t i = 0; i < values.size(); ++i) {
        lua::PushEnum(lua::Core::Current(), lua, *info, values[i]);
        lua_rawseti(lua, -2, static_cast<int>(i) + 1);
    }
    return 1;
}

/// `MembersOf(class)`: its own members, and those of its base classes that need an object.
int MembersOf(lua_State* lua, const ScriptMember&) {
    using Kind = ScriptMember::Kind;
    const TypeInfo& type = *TypeInfo::Find(lua_tostring(lua, 1));
    const auto set = [lua](const char* name, const auto& value) {
        lua::PushResult(lua, value);
        lua_setfield(lua, -2, name);
    };
    lua_newtable(lua);
    int count = 0;
    for (const TypeInfo* owner = &type; owner; owner = owner->base)
        for (const ScriptMember& member : owner->members) {
            const bool hasSelf = ScriptMember::HasSelf(member.kind);
            if (owner != &type && !hasSelf) continue;
            lua_newtable(lua);
            set("name", member.name);
            set("isOwn", owner == &type);
            set("hasSelf", hasSelf);
            set("isGetter", member.kind == Kind::Getter || member.kind == Kind::StaticGetter);
            set("isSetter", member.kind == Kind::Setter);
            set("isOperator", member.kind == Kind::Operator);
            set("count", member.kind == Kind::Setter ? 1 : member.most);
            lua::PushMember(lua::Core::Current(), lua, member);
            lua_setfield(lua, -2, "call");
            lua_rawseti(lua, -2, ++count);
        }
    return 1;
}

/// `IsNameless(value)`: whether scripts have no name for the value's enumeration, so that they can neither compare nor pass it.
int IsNameless(lua_State* lua, const ScriptMember&) {
    static const std::set<const EnumInfo*> named = [] {
        std::set<const EnumInfo*> found;
        for (const auto& modules : {ScriptModules(), ScriptValues()})
            for (const ScriptModule& module : modules)
                for (const ScriptEntry& entry : ClassesOf(module)) found.insert(entry.enumeration);
        return found;
    }();
    const EnumInfo* info = lua::FindEnum(lua, 1);
    return lua::PushResult(lua, info && !named.contains(info));
}

int ClassOf(lua_State* lua, const ScriptMember&) { return lua::PushResult(lua, lua::TypeNameAt(lua, 1)); }

/// Simulates taps, drags and typing in the middle of the screen, where the objects are.
void Play(int frame) {
    constexpr bool isDown[] = {true, false, true, true, true, false};
    const int beat = frame % std::ssize(isDown);
    Input::MoveMouse({200, beat < 3 ? 150 : 150 + 10 * beat});
    if (beat == 0 || isDown[beat] != isDown[beat - 1]) isDown[beat] ? Input::PressMouse(0) : Input::ReleaseMouse(0);
    Input::TypeText("a");
}

/// Starts the client and runs the script on these classes, with a frame each time it yields.
void TryClasses(const std::vector<const TypeInfo*>& types, int mixedCalls, const Note& note) {
    Application application({.step = 0.1, .data = "data"}, {.width = 400, .height = 300, .isSilent = true});
    UseLocalPhone();
    Scene::SetFirst("stage", BuildStage);
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    Scene::LoadFirst();
    for (int i = 0; i < 2; ++i) application.RunFrame();

    lua::ScriptReader noFiles;
    lua::State state(noFiles);
    LuaBinder::Bind(state);
    {
        lua::Modules modules(state);
        modules.AddRaw("Make", Make);
        modules.AddRaw("ValuesOf", ValuesOf);
        modules.AddRaw("MembersOf", MembersOf);
        modules.AddRaw("IsNameless", IsNameless);
        modules.AddRaw("ClassOf", ClassOf);
        modules.AddFunction("ClearStage", &ClearStage);
        modules.AddFunction("Note", note);
    }
    state.Run(ReadFile(Path(SOURCE_DIR) / "tests/script/WildArguments.lua").value(), "WildArguments.lua");
    for (const TypeInfo* type : types) {
        note(type->name);
        const bool isForContentAlone = !type->fields.empty() && !type->Is(TypeOf<Object>());
        const auto step = state.GetFunction("TryClass").Call<lua::Function>(type->name, isForContentAlone, mixedCalls);
        while (step.Call<bool>()) {
            MainThread::Post([] { Play(Clock::FrameCount()); });    // after the frame has reset the last input
            application.RunFrame();
            state.CollectReleased();
        }
        note(type->name + ": the collection of what is left");
        state.CollectGarbage();
    }
    note(types.back()->name + ": the frames after the scripts' end");
    state.Close();
    for (int i = 0; i < 3; ++i) application.RunFrame();
}

/// Each class is tested in its own process, so that a crash does not hide later ones. Small classes share a process, because
/// starting the client takes longer than their calls.
std::vector<std::vector<const TypeInfo*>> GroupClasses(std::string_view partOfName) {
    constexpr std::size_t fewMembers = 5, mostInGroup = 20;
    std::vector<std::vector<const TypeInfo*>> groups, shared;
    for (const TypeInfo* type : TypeInfo::All()) {
        if (type->name.find(partOfName) == std::string::npos || (type->members.empty() && !(type->base && type->create)))
            continue;
        if (type->members.size() > fewMembers) {
            groups.push_back({type});
            continue;
        }
        if (shared.empty() || shared.back().size() == mostInGroup) shared.emplace_back();
        shared.back().push_back(type);
    }
    groups.insert(groups.begin(), shared.begin(), shared.end());
    return groups;
}

// Whatever scripts pass to any member, the worst result is a script error with a helpful text. WILD_CLASS selects the classes
// whose name contains it.
TEST(WildArguments, NeverEndTheProgram) {
    DescribeAll();
    const char* const only = std::getenv("WILD_CLASS");
    const int mixedCalls = Rounds(5);
    std::vector<IsolatedWork> works;
    for (const auto& types : GroupClasses(only ? only : ""))
        works.push_back([=](const Note& note) { TryClasses(types, mixedCalls, note); });
    for (const std::string& failure : RunInProcesses(works, 10)) ADD_FAILURE() << failure;
}

}    // namespace
}    // namespace client
