#include <gtest/gtest.h>

#include "core/util/ComponentSingleton.h"
#include "core/util/ObjectPool.h"
#include "core/util/Singleton.h"
#include "engine/base/ListPool.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

struct Record {
    int value = 0;
};

TEST(Pools, AnItemIsReusedAsItWasReleased) {
    ObjectPool<Record> pool([](Record& record) { record.value += 100; });
    auto first = pool.Get(), second = pool.Get();
    EXPECT_EQ(pool.GetNewCount(), 2);
    first->value = 1;
    const Record* const old = first.get();
    pool.Release(std::move(first));
    EXPECT_EQ(pool.GetNewCount(), 1);

    const CapturedLog log;
    pool.Release(std::move(first));
    EXPECT_EQ(log.Count("Internal error: an object was released to its pool twice."), 1);
    EXPECT_EQ(pool.GetNewCount(), 1);

    const auto again = pool.Get(), another = pool.Get();
    EXPECT_EQ(again.get(), old);
    EXPECT_EQ(again->value, 101);
    EXPECT_NE(another.get(), old);

    pool.Release(std::move(second));
    pool.Clear();
    EXPECT_EQ(pool.Get()->value, 0);
}

TEST(Pools, AScratchListIsEmptyAndKeepsItsMemory) {
    const int* room = nullptr;
    {
        auto list = ListPool<int>::Get();
        const auto other = ListPool<int>::Get();
        list.assign(1000, 7);
        EXPECT_NE(list, other);
        room = list.data();
    }
    auto list = ListPool<int>::Get();
    EXPECT_TRUE(list.empty());
    EXPECT_GE(list.capacity(), 1000u);
    list.resize(1000);
    EXPECT_EQ(list.data(), room);
}

class LoneComponent final : public ComponentSingleton<LoneComponent> {
public:
    static void Describe() { Description<LoneComponent>("Zolten.LoneComponent").Base<Component>(); }
};

TEST(Pools, AComponentSingletonIsCreatedAgainAfterItsObjectIsDestroyed) {
    DescribeObjects();
    LoneComponent::Describe();
    EXPECT_FALSE(LoneComponent::InstanceExisted());
    const Ref<LoneComponent> first = &LoneComponent::Instance();
    EXPECT_EQ(Scene::Find("LoneComponent")->GetComponent<LoneComponent>(), first.Get());
    EXPECT_TRUE(first->owner.isKeptAcrossScenes);
    EXPECT_EQ(&LoneComponent::Instance(), first.Get());
    DestroyNow(&first->owner);
    EXPECT_FALSE(LoneComponent::InstanceExisted());
    EXPECT_TRUE(LoneComponent::Instance().owner.IsActive());
    FrameCalls::SendQuit();
    EXPECT_FALSE(Scene::Find("LoneComponent"));
    Scene::Clear();
}

}    // namespace
}    // namespace client
