// The visible objects of a map, by distance from the player.

#include <random>

#include "scene/RGameLayers.h"
#include "scene/parts/PartsFixture.h"
#include "support/AllocationCounter.h"

namespace client {
namespace {

class CullingTest : public PartsFixture {
protected:
    CullingTest() { Publish("effects", {{"fire"}}); }

    RSceneData::EffectItem& AddEffect(Vector3 position) {
        RSceneData::EffectItem& item = data->effects.emplace_back();
        item.transform.positionId = Place(position);
        item.abNameStrId = NumberOf("effects");
        item.assetNameStrId = NumberOf("fire");
        return item;
    }
    void Go(Vector3 position) {
        culling.SetCenterPosition(position);
        effects.SetCenterPosition(position);
    }
    bool IsEffectThere(std::size_t effect) const {
        return !nodeTree.GetEffectNodes()[effect]->sceneObject->GetChildren().empty();
    }
};

TEST_F(CullingTest, AfterAnyWalkAndAPauseTheVisibleItemsMatchTheirDistances) {
    constexpr float thingDistances[] = {70, 80, 90, 110, 120, 150, 180, 220, 260, 300, 1e5f, 1e5f};
    constexpr float effectDistances[] = {30, 50, 70, 90, 120, 150, 180, 220, 260, 300, 1e5f, 1e5f};
    constexpr int thingCount = 900, effectCount = 30;
    std::mt19937 random(7);
    const auto anywhere = [&] { return Vector3(random() % 800, random() % 10, random() % 800); };
    // Half of the objects are on layers that rays look for, whether they are drawn or not.
    const int found[] = {RGameLayers::Walkable, RGameLayers::BigBuilding, RGameLayers::Water};
    for (int i = 0; i < thingCount; ++i) {
        RSceneData::RendererItem& thing = AddThing(anywhere(), 0);
        thing.cullingDisType = static_cast<std::uint8_t>(i % 12);
        thing.useCollider = i % 3 == 0;    // the others wait for a material that does not exist
        if (i % 2 == 0) thing.transform.layer = static_cast<std::uint8_t>(found[i / 6 % 3]);
    }
    for (int i = 0; i < effectCount; ++i) AddEffect(anywhere()).cullingDisType = static_cast<std::uint8_t>(i % 12);
    Build();
    StartLoad();

    for (int walk = 0; walk < 20; ++walk) {
        // Some walks return to their start in the middle of a round.
        const Vector3 start = anywhere();
        Vector3 at = start;
        Go(at);
        for (int step = static_cast<int>(random() % 12); step > 0; --step) {
            Frame(static_cast<int>(random() % 4));
            Go(at = step == 1 && walk % 2 == 0 ? start : anywhere());
        }
        Frame(60);
        int wrong = 0;
        for (int i = 0; i < thingCount; ++i) {
            const float distance = glm::distance(data->float3Pool[data->renderers[i].transform.positionId], at);
            const bool isShown = i % 3 == 0 && distance <= thingDistances[i % 12];
            const int layer = i % 2 == 0 ? found[i / 6 % 3] : isShown ? RGameLayers::Default : RGameLayers::Invisible;
            wrong += RendererOf(i).isForcedOff == isShown || RendererOf(i).owner.GetLayer() != layer;
        }
        for (int i = 0; i < effectCount; ++i) {
            const float distance = glm::distance(data->float3Pool[data->effects[i].transform.positionId], at);
            wrong += IsEffectThere(i) != (distance <= effectDistances[i % 12]);
        }
        ASSERT_EQ(wrong, 0) << "walk " << walk;
    }
}

TEST_F(CullingTest, AFactorTakesEffectWhenThePlayerMoves) {
    AddThing({400, 0, 0}, 0).useCollider = 1;
    AddEffect({400, 0, 0});
    Build();
    StartLoad();
    Frame(20);
    culling.SetCullingDistanceFactor(0);
    effects.SetCullingDistanceFactor(0);
    Frame(20);
    EXPECT_TRUE(RendererOf(0).isForcedOff);
    Go({1, 0, 0});
    Frame(20);
    EXPECT_FALSE(RendererOf(0).isForcedOff);
    EXPECT_TRUE(IsEffectThere(0));
}

TEST_F(CullingTest, NothingIsAllocatedWhileThePlayerStandsOrWalksAmongLoadedObjects) {
    PublishMeshes("base", {"0_0"});
    for (int i = 0; i < 500; ++i) AddThing({i, 0, 0}, 0).useCollider = 1;
    Build();
    StartLoad();
    Frame(3);
    const auto walk = [&] {
        for (int step = 0; step < 100; ++step) {
            Go({step * 5, 0, 0});
            culling.Update();
            meshs.Update();
            materials.Update();
        }
    };
    walk();
    const int before = CountAllocations();
    walk();
    EXPECT_EQ(CountAllocations(), before);
}

}    // namespace
}    // namespace client
