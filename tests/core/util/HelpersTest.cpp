#include <gtest/gtest.h>

#include <numeric>
#include <set>

#include "core/DescribeCore.h"
#include "core/json/JsonUtil.h"
#include "core/util/ArrayExtensions.h"
#include "core/util/AssetID.h"
#include "core/util/GameLayers.h"
#include "core/util/Signal.h"
#include "core/util/TransformExtensions.h"
#include "engine/lua/Modules.h"
#include "engine/object/Describe.h"
#include "engine/object/Layers.h"
#include "engine/object/Scene.h"

namespace client {
namespace {

TEST(Signal, CallbacksMayEndAnySubscriptionWhileItIsRaised) {
    Signal signal;
    std::string calls;
    SignalHandle first, second;
    first = signal.Add([&](const SignalArguments& arguments) {
        calls += std::any_cast<std::string>(arguments.at(0)) + "1 ";
        first.Dispose();
        first.Dispose();
        second.Dispose();
    });
    second = signal.Add([&](const SignalArguments&) { calls += "never "; });
    signal.Add([&](const SignalArguments&) {
        calls += "3 ";
        signal.Add([&](const SignalArguments&) { calls += "late "; });
    });
    signal.Invoke({std::string("a")});
    EXPECT_EQ(calls, "a1 3 ") << "callbacks added by the last one wait for the next call";
    signal.Clear();
    signal.Invoke({std::string("b")});
    EXPECT_EQ(calls, "a1 3 ");

    signal.Add([&](const SignalArguments&) { throw std::runtime_error("on purpose"); });
    EXPECT_THROW(signal.Invoke({}), std::runtime_error);
    signal.Clear();
    signal.Invoke({});
    SignalHandle().Dispose();
}

TEST(AssetID, ComparesOnlyTheNames) {
    const AssetID id{"a", "b"};
    EXPECT_EQ(id.ToString(), "a: b");
    EXPECT_EQ(id, (AssetID{"a", "b", "guid"}));
    EXPECT_EQ(id.GetHashCode(), (AssetID{"a", "b", "guid"}).GetHashCode());
    EXPECT_NE(id, (AssetID{"b", "a"}));
    EXPECT_FALSE(id.IsEmpty());
    for (const AssetID& empty : {AssetID(), AssetID{"a", ""}, AssetID{"", "b"}}) EXPECT_TRUE(empty.IsEmpty());
}

TEST(GameLayers, AreLookedUpOnceByTheirNames) {
    std::vector<std::string> names{"Default"};
    for (const char* name : {"Walkable", "Invisible", "ImportantCullingInc1", "ImportantCulling2"}) names.emplace_back(name);
    Layers::SetNames(names);
    EXPECT_EQ(GameLayers::Walkable, 1);
    EXPECT_EQ(GameLayers::Invisible, 2);
    EXPECT_EQ(GameLayers::FlyRoad, 2);
    EXPECT_EQ(GameLayers::ImportantCulling1, 3);
    EXPECT_EQ(GameLayers::ImportantCulling2, -1);
    Layers::SetNames({"Default", "Other"});
    EXPECT_EQ(GameLayers::Walkable, 1);
}

TEST(Extensions, FindObjectsInTheTree) {
    DescribeObjects();
    SceneObject& root = SceneObject::Create("root");
    SceneObject& a = SceneObject::Create("a", &root);
    SceneObject& secondA = SceneObject::Create("a", &root);
    SceneObject& deep = SceneObject::Create("b", &a);
    SceneObject& shallow = SceneObject::Create("b", &root);
    SceneObject::Create("c", &secondA);
    deep.SetActive(false);
    const auto hard = [&](const char* path) { return TransformExtensions::FindHard(root.GetTransform(), path); };
    EXPECT_EQ(hard(""), &root.GetTransform());
    EXPECT_EQ(hard("a/b"), &deep.GetTransform());
    EXPECT_EQ(hard("b"), &shallow.GetTransform());
    EXPECT_EQ(hard("a/c"), nullptr) << "the first child of the name decides";
    EXPECT_EQ(hard("a/"), nullptr);

    const auto named = [&](std::initializer_list<std::string_view> names) {
        return TransformExtensions::FindByName(root.GetTransform(), names);
    };
    EXPECT_EQ(named({"b"}), &deep.GetTransform());
    EXPECT_EQ(named({"b", "root"}), &root.GetTransform());
    EXPECT_EQ(named({"x", "y"}), nullptr);

    SceneObjectExtensions::SetLayerRecursively(root, 7);
    EXPECT_EQ(deep.GetLayer() + shallow.GetLayer() + root.GetLayer(), 21);
    Scene::Clear();
}

TEST(Extensions, AreMembersOfTheirClassesForTheScripts) {
    DescribeObjects();
    DescribeCore();
    DescribeCore();
    lua::ScriptReader files;
    lua::State state(files);
    lua::Modules(state).AddClass<AssetID>();
    SceneObject& root = SceneObject::Create("root");
    SceneObject::Create("child", &root);
    state.SetGlobal("root", &root);
    state.SetGlobal("id", AssetID{"bundle", "asset"});
    state.Run(R"(
        local child = root.transform:FindByName('x', 'child')
        assert(child == root.transform:FindHard('child') and root.transform:FindByName('x') == nil)
        child:SetLocalPosition(1, 2, 3)
        assert(child.localPosition.z == 3)
        root:SetLayerRecursively(4)
        assert(child.sceneObject.layer == 4)
        assert(not id.IsEmpty and AssetID.Empty.IsEmpty and id:ToString() == 'bundle: asset')
        id.AssetName = 'other'
        assert(id.AssetName == 'other' and not id:Equals(AssetID.Empty))
    )",
              "test");
    Scene::Clear();
}

TEST(JsonUtil, ReadsListsAndDistinguishesNullFromInvalidText) {
    EXPECT_EQ(JsonUtil::FromJson<std::vector<int>>("[1, 2]"), (std::vector<int>{1, 2}));
    EXPECT_EQ(JsonUtil::FromJson<std::vector<std::string>>("null"), std::nullopt);
    EXPECT_ANY_THROW(JsonUtil::FromJson<std::vector<int>>("[1, 2"));
    EXPECT_ANY_THROW(JsonUtil::FromJson<std::vector<int>>("[1, \"2\"]"));
}

TEST(Shuffle, KeepsTheElementsAndMovesThem) {
    std::vector<int> numbers(100);
    std::iota(numbers.begin(), numbers.end(), 0);
    const std::vector<int> old = numbers;
    Shuffle(numbers);
    EXPECT_NE(numbers, old);
    EXPECT_EQ(std::set<int>(numbers.begin(), numbers.end()), std::set<int>(old.begin(), old.end()));
}

}    // namespace
}    // namespace client
