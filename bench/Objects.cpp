// The cost of objects and scripts, compared with the simplest code that does the same.
#include <benchmark/benchmark.h>

#include "engine/lua/Modules.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"

namespace engine {
namespace {

class Counter : public Component {
public:
    static void Describe() {
        Description<Counter>("Counter")
            .Base<Component>()
            .Field("count", &Counter::count)
            .Field("scale", &Counter::scale)
            .Field("target", &Counter::target)
            .Method("Add", &Counter::Add);
    }
    double Add(double a, double b) { return a + b; }
    void OnFrame() override {}
    int count = 0;
    Vector3 scale;
    Ref<SceneObject> target;
};

class NoFiles final : public lua::ScriptReader {
    std::optional<std::string_view> ReadFile(const std::string&) override { return std::nullopt; }
};

struct World {
    World() {
        DescribeObjects();
        Counter::Describe();
        lua::DescribeCallback<Callback<double(double)>>("Callback_double");
    }
    ~World() { Scene::Clear(); }
};

int PlainAdd(lua_State* lua) {
    luaL_checkudata(lua, 1, "Plain");
    lua_pushnumber(lua, luaL_checknumber(lua, 2) + luaL_checknumber(lua, 3));
    return 1;
}

/// Measures a script loop that runs `step` 1,000 times. The step can use `i` and the global `object`.
void MeasureLoop(benchmark::State& bench, lua::State& state, const std::string& step) {
    state.Run("function Loop(object, n) for i = 1, n do " + step + " end result = object end", "loop");
    lua_State* lua = state.Raw();
    for (auto _ : bench) {
        lua_getglobal(lua, "Loop");
        lua_getglobal(lua, "object");
        lua_pushinteger(lua, 1000);
        lua_call(lua, 2, 0);
    }
    bench.SetItemsProcessed(bench.iterations() * 1000);
}

void MethodOfUserdata(benchmark::State& bench) {
    NoFiles files;
    lua::State state(files);
    lua_State* lua = state.Raw();
    lua_newuserdata(lua, 32);
    luaL_newmetatable(lua, "Plain");
    lua_pushvalue(lua, -1);
    lua_setfield(lua, -2, "__index");
    lua_pushcfunction(lua, PlainAdd);
    lua_setfield(lua, -2, "Add");
    lua_setmetatable(lua, -2);
    lua_setglobal(lua, "object");
    MeasureLoop(bench, state, "object:Add(i, 2)");
}
BENCHMARK(MethodOfUserdata);

void MethodOfComponent(benchmark::State& bench) {
    World world;
    NoFiles files;
    lua::State state(files);
    state.SetGlobal("object", SceneObject::Create("a").AddComponent<Counter>());
    MeasureLoop(bench, state, "object:Add(i, 2)");
}
BENCHMARK(MethodOfComponent);

void PositionFromScript(benchmark::State& bench) {
    World world;
    NoFiles files;
    lua::State state(files);
    lua::Modules(state).AddClass<Vector3>();
    state.SetGlobal("object", &SceneObject::Create("a").GetTransform());
    MeasureLoop(bench, state, "object.localPosition = Vector3(i, 2, 3)");
}
BENCHMARK(PositionFromScript);

void VectorArithmetic(benchmark::State& bench) {
    World world;
    NoFiles files;
    lua::State state(files);
    state.SetGlobal("object", Vector3(1, 2, 3));
    state.SetGlobal("step", Vector3(0.1f, 0.2f, 0.3f));
    MeasureLoop(bench, state, "object = object + step * 0.5");
}
BENCHMARK(VectorArithmetic);

void PlainProtectedCall(benchmark::State& bench) {
    NoFiles files;
    lua::State state(files);
    lua_State* lua = state.Raw();
    state.Run("function Twice(x) return x * 2 end", "twice");
    lua_getglobal(lua, "Twice");
    const int function = luaL_ref(lua, LUA_REGISTRYINDEX);
    for (auto _ : bench) {
        lua_rawgeti(lua, LUA_REGISTRYINDEX, function);
        lua_pushnumber(lua, 4);
        lua_pcall(lua, 1, 1, 0);
        benchmark::DoNotOptimize(lua_tonumber(lua, -1));
        lua_pop(lua, 1);
    }
}
BENCHMARK(PlainProtectedCall);

void CallbackOfScript(benchmark::State& bench) {
    World world;
    NoFiles files;
    lua::State state(files);
    state.Run("function Twice(x) return x * 2 end", "twice");
    const auto callback = lua::MakeCallback<Callback<double(double)>>(state.GetFunction("Twice"));
    for (auto _ : bench) benchmark::DoNotOptimize(callback(4));
}
BENCHMARK(CallbackOfScript);

}    // namespace

// Outside the unnamed namespace and with two derived classes, so that the compiler can't replace the virtual calls by direct ones.
struct Virtual {
    virtual ~Virtual() = default;
    virtual void Frame() = 0;
};
struct Idle final : Virtual {
    void Frame() override {}
};
struct Busy final : Virtual {
    void Frame() override { benchmark::ClobberMemory(); }
};

namespace {

void TenThousandVirtualCalls(benchmark::State& bench) {
    std::vector<std::unique_ptr<Virtual>> all;
    for (int i = 0; i < 10000; ++i) all.push_back(std::make_unique<Idle>());
    for (auto _ : bench)
        for (const auto& one : all) {
            Virtual* opaque = one.get();
            benchmark::DoNotOptimize(opaque);
            opaque->Frame();
        }
}
BENCHMARK(TenThousandVirtualCalls);

void TenThousandFrameCalls(benchmark::State& bench) {
    World world;
    for (int i = 0; i < 10000; ++i) SceneObject::Create("a").AddComponent<Counter>();
    FrameCalls::RunFrame();
    for (auto _ : bench) FrameCalls::RunFrame();
}
BENCHMARK(TenThousandFrameCalls);

// The reference for the template below: the same tree and data, without ids, references or scripts.
struct PlainComponent {
    virtual ~PlainComponent() = default;
    std::string name;
    bool isEnabled = true;
    int count = 0;
    Vector3 scale;
    void* target = nullptr;
};
struct PlainNode {
    std::string name, tag;
    int layer = 0;
    bool isActive = true;
    PlainNode* parent = nullptr;
    Vector3 position, scale{1, 1, 1};
    Quaternion rotation = noRotation;
    Matrix4 matrix{1.0f};
    std::vector<std::unique_ptr<PlainNode>> children;
    std::vector<std::unique_ptr<PlainComponent>> components;
};

std::unique_ptr<PlainNode> CopyByHand(const PlainNode& source, PlainNode* parent) {
    auto copy = std::make_unique<PlainNode>();
    copy->name = source.name;
    copy->tag = source.tag;
    copy->layer = source.layer;
    copy->isActive = source.isActive;
    copy->parent = parent;
    copy->position = source.position;
    copy->scale = source.scale;
    copy->rotation = source.rotation;
    copy->matrix = Pose(copy->position, copy->rotation, copy->scale);
    if (parent) copy->matrix = parent->matrix * copy->matrix;
    copy->components.reserve(source.components.size());
    for (const auto& component : source.components) copy->components.push_back(std::make_unique<PlainComponent>(*component));
    copy->children.reserve(source.children.size());
    for (const auto& child : source.children) copy->children.push_back(CopyByHand(*child, copy.get()));
    return copy;
}

void TwentyNodesByHand(benchmark::State& bench) {
    PlainNode pattern;
    pattern.name = "Root";
    for (int i = 0; i < 19; ++i) {
        pattern.children.push_back(std::make_unique<PlainNode>());
        pattern.children.back()->name = "Child";
        pattern.children.back()->components.push_back(std::make_unique<PlainComponent>());
    }
    for (auto _ : bench) {
        auto copy = CopyByHand(pattern, nullptr);
        benchmark::DoNotOptimize(copy.get());
    }
}
BENCHMARK(TwentyNodesByHand);

void TwentyObjectsCloned(benchmark::State& bench) {
    World world;
    const Ref<SceneObject> pattern = SceneObject::CreateTemplate("Root");
    for (int i = 0; i < 19; ++i) {
        SceneObject& child = SceneObject::Create("Child");
        child.SetParent(pattern.Get(), false);
        child.AddComponent<Counter>()->target = pattern;
    }
    for (auto _ : bench) {
        Destroy(&Clone(*pattern));
        FinishDestroys();
    }
}
BENCHMARK(TwentyObjectsCloned);

}    // namespace
}    // namespace engine
