#include <cmath>
#include <numeric>
#include <random>

#include "actors/effects/ProjectileMulitiply.h"
#include "actors/effects/ProjectileSingle.h"
#include "assets/pools/SceneObjects.h"
#include "engine/base/Clock.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "support/AllocationCounter.h"
#include "support/PoolsFixture.h"
#include "support/Rounds.h"

namespace client {
namespace {

constexpr double step = 0.25;

/// Effects that last a second: "fly", "burst", and "stone", which can't be played.
class ProjectileTest : public PoolsFixture {
protected:
    ProjectileTest() {
        const Json lasting = {
            {"components", {{{"type", "Zolten.EffectControl"}, {"duration", 0.5}, {"fadeout", 0.5}}, {{"type", "Probe"}}}}};
        const Json looping = {
            {"components",
             {{{"type", "Zolten.EffectControl"}, {"looping", true}, {"duration", 0}, {"fadeout", 5}}, {{"type", "Probe"}}}}};
        Publish("effects", {{"fly", "SceneObject", looping}, {"burst", "SceneObject", lasting}, {"stone"}});
    }
    ~ProjectileTest() override { Clock::SetScale(1); }

    static void Frame(double seconds = step) {
        Pass(seconds);
        FrameCalls::RunFrame();
        FrameCalls::RunLateFrame();
        FinishDestroys();
    }
    static void Frames(int count, double seconds = step) {
        while (count-- > 0) Frame(seconds);
    }

    template <class T>
    static T& Make(Vector3 position = {}) {
        SceneObject& object = SceneObject::Create("Projectile");
        object.GetTransform().SetPosition(position);
        return *object.AddComponent<T>();
    }
    static Transform& MakeTarget(Vector3 position) {
        Transform& target = SceneObject::Create("Target").GetTransform();
        target.SetPosition(position);
        return target;
    }
    Callback<void()> Note(char what) {
        return [this, what] { heard += what; };
    }
    /// Returns the callbacks called since the last call of this function.
    std::string TakeHeard() { return std::exchange(heard, {}); }

    std::string heard;
};

testing::AssertionResult IsAt(const Component& component, Vector3 place) {
    const Vector3 found = component.GetTransform().GetPosition();
    if (glm::distance(found, place) < 1e-4f) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "at " << found.x << ", " << found.y << ", " << found.z;
}

TEST_F(ProjectileTest, ASingleProjectileFollowsItsCurvesAndBursts) {
    auto& stone = Make<ProjectileSingle>();
    stone.moveXMultiplier = 1;
    stone.moveYMultiplier = 2;
    stone.moveYCurve = Curve::Line(0, 0, 1, 1);
    stone.hitEffectAsset = {"Effects", "BURST"};
    Transform& target = MakeTarget({0, 0, 8});
    stone.Play({2, 2, 2}, &target, 0, Note('h'), Note('c'));
    Frame();
    EXPECT_TRUE(IsAt(stone, {-1, 0, 1.875f}));
    Clock::SetScale(0);
    Frames(3);
    EXPECT_TRUE(IsAt(stone, {-1, 0, 1.875f})) << "the game is paused";
    Clock::SetScale(1);
    target.SetPosition({0, 0, 10});
    Frame();
    EXPECT_TRUE(IsAt(stone, {-1, 2 * 0.1875f, 4.375f}));
    EXPECT_NEAR(Angle(stone.GetTransform().GetForward(), target.GetPosition() - stone.GetTransform().GetPosition()), 0, 0.1f);
    Destroy(&target.owner);
    Frame();
    EXPECT_TRUE(IsAt(stone, {-1, 2 * 0.4375f, 7.5f})) << "it flies on to where the target was";
    EXPECT_EQ(TakeHeard(), "");
    Frame();
    EXPECT_TRUE(IsAt(stone, {0, 0, 10}));
    EXPECT_EQ(TakeHeard(), "hc");

    // The hit effect appears once it is loaded, and is released when it is over.
    stone.GetTransform().SetPosition({99, 0, 0});
    while (Probe::enabled == 0) Frame(0.01);
    const Ref<SceneObject> burst = Scene::Find("burst(Clone)");
    EXPECT_TRUE(IsAt(burst->GetTransform(), {0, 0, 10}));
    EXPECT_EQ(burst->GetTransform().GetLocalScale(), Vector3(2, 2, 2));
    Frames(4);
    EXPECT_EQ(Probe::enabled, 0);
    EXPECT_EQ(SceneObjects::GetGoCountInPool(), 1);
    EXPECT_EQ(TakeHeard(), "");
}

TEST_F(ProjectileTest, SeveralProjectilesStartAndArriveSeparately) {
    auto& volley = Make<ProjectileMulitiply>();
    volley.projectileObjects.resize(2);
    volley.projectileObjects[0].effectAssetID = {"effects", "fly"};
    volley.projectileObjects[0].hitEffectAssetID = {"effects", "burst"};
    volley.projectileObjects[1].delay = 0.5f;
    volley.projectileObjects[1].targetOffset = {0, 0, 5};
    Transform& target = MakeTarget({0, 0, 15});

    volley.Play({1, 1, 1}, &target, 5, Note('h'), Note('c'));
    const Ref<SceneObject> flying = [] {
        while (Probe::enabled == 0) Frame(0);
        return Scene::Find("fly(Clone)");
    }();
    Frames(2);
    EXPECT_TRUE(IsAt(flying->GetTransform(), {-1, 1, 5}));
    volley.Play({1, 1, 1}, &target, 0, Note('!'), Note('b'));
    EXPECT_EQ(TakeHeard(), "b") << "it is busy";
    Frames(3);
    EXPECT_EQ(TakeHeard(), "");
    Frame();
    EXPECT_EQ(TakeHeard(), "h");
    EXPECT_TRUE(IsAt(flying->GetTransform(), {0, 0, 15}));
    Frames(2);
    EXPECT_EQ(TakeHeard(), "");
    Frame();
    EXPECT_EQ(TakeHeard(), "c");
    while (Probe::enabled == 1) Frame(0.01);
    const Ref<SceneObject> burst = Scene::Find("burst(Clone)");
    EXPECT_TRUE(IsAt(burst->GetTransform(), {0, 0, 15}));
    EXPECT_EQ(burst->GetLayer(), 5);
    Frames(20);
    EXPECT_EQ(Probe::enabled, 0);
    EXPECT_EQ(SceneObjects::GetGoCountInPool(), 2) << "the flying effect and the hit effect";
}

TEST_F(ProjectileTest, FlightsWithoutADistanceOrWithBrokenNumbersEndAtOnce) {
    const Vector3 places[] = {{}, {1e-6f, 0, 0}, {NAN, 0, 0}, {0, INFINITY, 0}, {0, 0, 1e30f}};
    auto& single = Make<ProjectileSingle>();
    auto& volley = Make<ProjectileMulitiply>();
    volley.projectileObjects.resize(3);
    for (Projectile* projectile : {static_cast<Projectile*>(&single), static_cast<Projectile*>(&volley)}) {
        for (const Vector3& place : places) {
            projectile->Play2({1, 1, 1}, place, nullptr, 0, Note('h'), Note('c'));
            Frame();
            EXPECT_EQ(TakeHeard(), "hc") << place.x << " " << place.y << " " << place.z;
            EXPECT_TRUE(std::isfinite(projectile->GetTransform().GetPosition().x));
            projectile->GetTransform().SetPosition({});
        }
    }
    for (const float speed : {NAN, INFINITY, -INFINITY}) {
        single.speed = speed;
        single.Play2({1, 1, 1}, {0, 0, 9}, nullptr, 0, Note('h'), nullptr);
        Frame();
        EXPECT_EQ(TakeHeard(), "h") << speed;
        single.GetTransform().SetPosition({});
    }
}

TEST_F(ProjectileTest, CallbacksMayStartOrDestroyIt) {
    auto& single = Make<ProjectileSingle>();
    const auto playAgain = [&] {
        heard += 'h';
        single.Play2({1, 1, 1}, {0, 0, 1}, nullptr, 0, Note('H'), Note('C'));
    };
    single.Play2({1, 1, 1}, {0, 0, 1}, nullptr, 0, playAgain, Note('c'));
    Frame();
    EXPECT_EQ(TakeHeard(), "hc") << "the new flight has only begun";
    Frame();
    EXPECT_EQ(TakeHeard(), "HC");

    for (Projectile* projectile : {static_cast<Projectile*>(&single), static_cast<Projectile*>(&Make<ProjectileMulitiply>())}) {
        if (auto* volley = As<ProjectileMulitiply>(projectile)) volley->projectileObjects.resize(3);
        const auto destroy = [&] { DestroyNow(&projectile->owner); };
        projectile->Play2({1, 1, 1}, {}, nullptr, 0, destroy, Note('c'));
        Frames(2);
        EXPECT_EQ(TakeHeard(), "c") << "the end callback is still called";
    }
}

TEST_F(ProjectileTest, AReusedProjectileTakesANewTarget) {
    auto& volley = Make<ProjectileMulitiply>();
    volley.projectileObjects.resize(1);
    volley.projectileObjects[0].effectAssetID = {"effects", "fly"};
    volley.Play2({1, 1, 1}, {0, 0, 100}, nullptr, 0, Note('!'), Note('!'));
    while (Probe::enabled == 0) Frame(0.01);
    volley.owner.SetActive(false);
    Frames(20);
    EXPECT_EQ(Probe::enabled, 0) << "a disabled projectile releases its effect";
    volley.owner.SetActive(true);
    volley.Play2({1, 1, 1}, {0, 0, 1}, nullptr, 0, Note('h'), Note('c'));
    Frame();
    EXPECT_EQ(TakeHeard(), "hc");
}

TEST_F(ProjectileTest, AFlightAllocatesNothing) {
    auto& single = Make<ProjectileSingle>();
    auto& volley = Make<ProjectileMulitiply>();
    volley.projectileObjects.resize(3);
    volley.projectileObjects[0].effectAssetID = {"effects", "fly"};
    Transform& target = MakeTarget({0, 0, 1e4f});
    for (Projectile* projectile : {static_cast<Projectile*>(&single), static_cast<Projectile*>(&volley)})
        projectile->Play({1, 1, 1}, &target, 0, Note('h'), Note('c'));
    Frames(20);
    ASSERT_EQ(Probe::enabled, 1);
    const int before = CountAllocations();
    for (int i = 0; i < 10; ++i) {
        FrameCalls::RunFrame();
        FrameCalls::RunLateFrame();
    }
    EXPECT_EQ(CountAllocations(), before);
    EXPECT_EQ(TakeHeard(), "");
}

/// Targets, projectiles and effects are destroyed in mid-flight, and some effects can't be loaded.
TEST_F(ProjectileTest, WhateverGoesAwayNoCallbackRunsTwiceAndAllEffectsAreReleased) {
    const int throws = Rounds(1000);
    const AssetID effects[] = {{"effects", "fly"},  {"effects", "burst"}, {"effects", "stone"},
                               {"effects", "none"}, {"none", "fly"},      {}};
    std::mt19937 random(7);
    const auto isOneIn = [&](unsigned count) { return random() % count == 0; };
    const auto pickFlying = [&] { return effects[random() % std::size(effects)]; };
    const auto pickHit = [&] { return effects[1 + random() % (std::size(effects) - 1)]; };    // one that loops would never end
    const auto somewhere = [&] { return Vector3(random() % 9, random() % 9, random() % 9); };
    std::vector<int> hits(throws), ends(throws);
    std::vector<Ref<Projectile>> throwers(10);
    std::vector<Ref<SceneObject>> targets(10);

    for (int i = 0; i < throws; ++i) {
        Ref<Projectile>& thrower = throwers[random() % throwers.size()];
        if (!thrower && isOneIn(2)) {
            auto& single = Make<ProjectileSingle>(somewhere());
            single.hitEffectAsset = pickHit();
            thrower = &single;
        } else if (!thrower) {
            auto& volley = Make<ProjectileMulitiply>(somewhere());
            volley.projectileObjects.resize(random() % 4);
            for (ProjectileObject& object : volley.projectileObjects) {
                object.effectAssetID = pickFlying();
                object.hitEffectAssetID = pickHit();
                object.delay = isOneIn(2) ? 0 : 0.3f;
            }
            thrower = &volley;
        }
        Ref<SceneObject>& target = targets[random() % targets.size()];
        if (!target) target = &MakeTarget(somewhere()).owner;
        const auto onHit = [&, i] {
            ++hits[i];
            if (isOneIn(10) && thrower) Destroy(&thrower->owner);
        };
        thrower->Play({1, 1, 1}, &target->GetTransform(), 0, onHit, [&, i] { ++ends[i]; });
        if (isOneIn(8)) Destroy(target);
        if (isOneIn(8))
            if (const Ref<Projectile>& gone = throwers[random() % throwers.size()]) Destroy(&gone->owner);
        if (Ref<Projectile>& other = throwers[random() % throwers.size()]; other && isOneIn(4))
            other->owner.SetActive(!other->owner.IsActive());
        if (isOneIn(20)) Destroy(Scene::Find("fly(Clone)"));
        if (isOneIn(50)) {
            Scene::LoadAfterFrame("another map", [] {});
            Scene::FinishLoad();
        }
        Frames(static_cast<int>(random() % 4), 0.1);
    }
    for (const Ref<Projectile>& thrower : throwers)
        if (thrower) thrower->owner.SetActive(true);
    for (int i = 0; i < 10000 && (SceneObjects::GetGoCount() > SceneObjects::GetGoCountInPool() || i < 100); ++i) Frame();
    EXPECT_EQ(SceneObjects::GetGoCount(), SceneObjects::GetGoCountInPool());
    EXPECT_EQ(Probe::enabled, 0);
    for (int i = 0; i < throws; ++i) {
        EXPECT_LE(hits[i], 1) << i;
        EXPECT_LE(ends[i], 1) << i;
    }
    EXPECT_GT(std::accumulate(ends.begin(), ends.end(), 0), throws / 2);
    EXPECT_EQ(log.Count("BigBug"), 0);
}

}    // namespace
}    // namespace client
