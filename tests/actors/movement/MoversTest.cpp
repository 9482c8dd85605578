/*
 * Runs the climbing, flying, lightning and rotation-lock components through whole movements and
 * checks both the path and the order of the reported states. Climbers and flyers put their states
 * into `news`, whereas a lightning bolt gets a callback with each `StartMove`. The codes depend on
 * the component: a climber reports 1 to 4 from the start to the landing, and a flyer uses 1 and 2
 * on its way over the ground and 3, 4 and 5 for rising and falling.
 */
#include "actors/movement/ClimbMove.h"
#include "actors/movement/FlyMove.h"
#include "actors/movement/LightningMove.h"
#include "actors/movement/LockRotation.h"
#include "actors/movement/MovementFixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// All movement components but `MoveableObject`.
class MoversTest : public MovementFixture {
protected:
    template <class T>
    T& AddMover(Vector3 position) {
        T& mover = *Add(position).AddComponent<T>();
        // `LightningMove` has no such callback, and `if constexpr` keeps the call from being
        // compiled for it.
        if constexpr (!std::is_same_v<T, LightningMove>)
            mover.SetStateChangeCallBack([this](int state) { news.push_back(state); });
        return mover;
    }
    static Vector3 PlaceOf(const Component& mover) { return mover.GetTransform().GetPosition(); }

    std::vector<int> news;
};

TEST_F(MoversTest, AClimberKeepsToTheWallAndJumpsOntoTheRoof) {
    AddBlock(GameLayers::BigBuilding, {0, 2, 10}, {10, 3, 10});
    ClimbMove& climber = AddMover<ClimbMove>({0, 0.1f, 0});
    climber.Climb(4);
    // The second call replaces the speed without another report: 0.1 + 2 * 0.25 = 0.6. The wall
    // begins at z = 5, and the climber is put one unit in front of it.
    climber.Climb(2);
    RunFrames();
    EXPECT_AT(PlaceOf(climber), Vector3(0, 0.6f, 4));
    EXPECT_AT(climber.GetTransform().GetForward(), Vector3(0, 0, 1));
    Clock::SetScale(0);
    RunFrames(5);
    EXPECT_AT(PlaceOf(climber), Vector3(0, 0.6f, 4)) << "it stops while the game is paused";
    Clock::SetScale(1);
    // Four climbing frames lead to 0.1 + 4 * 0.5 = 2.1, just above the roof at 2. Only the next
    // frame notices that the wall has ended, and then it reports the end of the climb and the
    // start of the jump together.
    RunFrames(3);
    EXPECT_THAT(news, ElementsAre(1));
    RunFrames();
    EXPECT_THAT(news, ElementsAre(1, 2, 3)) << "it has got over the edge";
    RunFrames();
    // A quarter of the jump from (0, 2.1, 4) to (0, 2, 6).
    EXPECT_AT(PlaceOf(climber), Vector3(0, 2.075f, 4.5f));
    RunFrames(5);
    EXPECT_THAT(news, ElementsAre(1, 2, 3, 4));
    EXPECT_LT(glm::distance(PlaceOf(climber), Vector3(0, 2, 6)), 0.1f);
}

TEST_F(MoversTest, AClimberWithoutAWallOrWithBrokenNumbersStops) {
    ClimbMove& climber = AddMover<ClimbMove>({0, 0, 0});
    climber.Climb(1);
    RunFrames(2);
    EXPECT_THAT(news, ElementsAre(1, 2)) << "no roof, no jump";
    AddBlock(GameLayers::BigBuilding, {0, 2, 10}, {10, 3, 10});
    for (const float wrong : {noNumber, infinite}) {
        climber.Climb(wrong);
        // Both the speed and the size are broken, and the climber must still stay where it is.
        climber.Size = wrong;
        RunFrames(2);
        EXPECT_AT(PlaceOf(climber), Vector3());
    }
    climber.SetStateChangeCallBack([&](int) { Destroy(&climber.owner); });
    climber.GetTransform().SetEuler({0, 180, 0});
    RunFrames(2);
}

TEST_F(MoversTest, AFlyerGoesOverTheGround) {
    FlyMove& flyer = AddMover<FlyMove>({0, 5, 0});
    // The arguments are x, z and the speed. The height of 5 is kept, and 8 * 0.25 gives 2 units in
    // the first frame.
    flyer.MoveTo(4, 0, 8);
    EXPECT_THAT(news, IsEmpty());
    RunFrames();
    EXPECT_AT(PlaceOf(flyer), Vector3(2, 5, 0));
    EXPECT_NEAR(flyer.GetTransform().GetEuler().y, 90, 1e-3f);
    flyer.StopMove();
    RunFrames();
    EXPECT_AT(PlaceOf(flyer), Vector3(2, 5, 0));
    EXPECT_THAT(news, ElementsAre(0));

    news.clear();
    flyer.AdjustMoveMent(0, 1, 4);
    // Repeating the same adjustment must not push the target further away.
    flyer.AdjustMoveMent(0, 1, 4);
    EXPECT_AT(flyer.Target, Vector3(2, 0, 4));
    flyer.AdjustMoveMent(0, 0, -8);    // slows it down
    RunFrames();
    EXPECT_AT(PlaceOf(flyer), Vector3(2, 5, 0.5f));
    // The frame before still moved it by 0.5, but now the speed has been used up and it stands
    // still without having arrived.
    RunFrames(3);
    EXPECT_AT(PlaceOf(flyer), Vector3(2, 5, 0.5f));
    flyer.MoveTo(2, 4, 7);    // at full speed again
    // From z = 0.5 it is 3.5 units to go, and 7 * 0.25 = 1.75 per frame needs two of these three
    // frames. At the reduced speed it would not get there.
    RunFrames(3);
    EXPECT_AT(PlaceOf(flyer), Vector3(2, 5, 4));
    EXPECT_THAT(news, ElementsAre(1, 2));

    flyer.MoveTo(noNumber, 0, 1);
    RunFrames();
    flyer.MoveTo(0, 0, noNumber);
    RunFrames();
    EXPECT_AT(PlaceOf(flyer), Vector3(2, 5, 4));
    EXPECT_THAT(news, ElementsAre(1, 2, 0, 0));
}

TEST_F(MoversTest, AFlyerRisesToAHeightAboveTheGround) {
    SceneObject& ground = AddBlock(GameLayers::Walkable, {0, 0, 0});
    FlyMove& flyer = AddMover<FlyMove>({0, 0, 0});
    // Three units above the ground, with a speed of 1 and no acceleration.
    flyer.MoveY(3, 1, 0);
    EXPECT_THAT(news, ElementsAre(3));
    EXPECT_NEAR(flyer.Target.y, 3, 1e-4f);
    RunFrames(2);
    EXPECT_THAT(news, ElementsAre(3));
    EXPECT_AT(PlaceOf(flyer), Vector3(0, 2, 0)) << "its speed is one per frame";
    RunFrames();
    EXPECT_THAT(news, ElementsAre(3, 4));

    // With any frame length it accelerates, slows down, and reaches its height.
    for (const double step : {0.05, 0.1, 0.25, 0.3}) {
        Clock::SetStep(step);
        flyer.GetTransform().SetPosition({});
        news.clear();
        flyer.MoveY(3, 0, 1);
        // The limit of 200 frames turns a flyer that never arrives into a failed test instead of
        // an endless loop.
        for (int frames = 0; news.size() < 2 && frames < 200; ++frames) RunFrames();
        EXPECT_THAT(news, ElementsAre(3, 4)) << step;
        EXPECT_GE(PlaceOf(flyer).y, 3);
    }
    Destroy(&ground);
    // `Destroy` waits for the frame, so the ground is gone only after it.
    RunFrames();
    flyer.MoveY(5, 1, 1);
    EXPECT_FALSE(flyer.MovingY) << "there is no ground";
}

TEST_F(MoversTest, AFlyerFallsUntilItLandsOrHasFallenTooLong) {
    // A fall ends on a building as well, not only on walkable ground.
    AddBlock(GameLayers::BigBuilding, {0, 1, 0});
    FlyMove& flyer = AddMover<FlyMove>({0, 3, 0});
    flyer.MoveY(0, -1, 7);
    RunFrames(2);
    EXPECT_AT(PlaceOf(flyer), Vector3(0, 1, 0));
    EXPECT_THAT(news, ElementsAre(3));
    RunFrames();
    EXPECT_THAT(news, ElementsAre(3, 5));
    EXPECT_AT(PlaceOf(flyer), Vector3(0, 1, 0));

    news.clear();
    flyer.GetTransform().SetPosition({100, 0, 0});
    // There is nothing below x = 100, so only the time ends this fall: one second is four frames
    // of one unit each, down to -4.
    flyer.MaxFallingSecs = 1;
    flyer.MoveY(-1, -1, 0);
    RunFrames(20);
    EXPECT_THAT(news, ElementsAre(3, 5));
    EXPECT_AT(PlaceOf(flyer), Vector3(100, -4, 0));
    flyer.MoveY(0, -infinite, 0);
    RunFrames();
    EXPECT_AT(PlaceOf(flyer), Vector3(100, -4, 0));
}

TEST_F(MoversTest, LightningZigzagsAndItsParentSlides) {
    SceneObject& carrier = Add({1, 1, 1});
    LightningMove& bolt = *Add({3, 3, 3}, &carrier).AddComponent<LightningMove>();
    int arrivals = 0;
    bolt.Speed = 8;
    bolt.StartMove({0, 0, 0}, {0, 0, 12}, [&] { ++arrivals; });
    float widest = 0;
    for (int i = 0; i < 60 && arrivals == 0; ++i) {
        const Vector3 place = PlaceOf(bolt), line = carrier.GetTransform().GetPosition();
        // The bolt swings out in x while its parent stays on the straight line, level with it in
        // z.
        EXPECT_AT(line, Vector3(0, 0, place.z));
        widest = std::max(widest, std::abs(place.x));
        // Frames 2 to 5 run paused, and the place is compared over frame 3, which lies within the
        // pause.
        if (i == 2) bolt.Pause = true;
        RunFrames();
        if (i == 3) {
            EXPECT_AT(PlaceOf(bolt), place);
        }
        if (i == 5) bolt.Pause = false;
    }
    EXPECT_EQ(arrivals, 1);
    EXPECT_AT(PlaceOf(bolt), Vector3(0, 0, 12));
    EXPECT_GT(widest, 6);
    EXPECT_LE(widest, 10);
}

TEST_F(MoversTest, LightningEndsAtOnceWithoutADistanceToMove) {
    LightningMove& bolt = AddMover<LightningMove>({3, 3, 3});
    int arrivals = 0;
    const auto dash = [&](Vector3 end) { bolt.StartMove({}, end, [&] { ++arrivals; }); };
    dash({0, 0, 3});
    EXPECT_EQ(arrivals, 1) << "shorter than the distance between two corners";
    EXPECT_AT(PlaceOf(bolt), Vector3(0, 0, 3));
    // A dash to a broken place ends at once and leaves the bolt where it was, but its callback
    // still runs, as it does when the corners have no distance.
    dash({0, noNumber, 0});
    bolt.PointDistance = 0;
    dash({0, 0, 3});
    EXPECT_EQ(arrivals, 3);
    EXPECT_AT(PlaceOf(bolt), Vector3(0, 0, 3));

    bolt.PointDistance = 1;
    bolt.Width = bolt.Speed = infinite;
    dash({0, 0, 30});
    // A stopped dash does not call back, so the count stays at 3. A dash replaced by another one
    // does, so the next two add 2.
    bolt.StopMove();
    RunFrames(40);
    EXPECT_EQ(arrivals, 3);
    dash({0, 0, 30});
    dash({0, 0, 30});
    RunFrames(40);
    EXPECT_EQ(arrivals, 5) << "the first dash calls back, too";
    bolt.Speed = noNumber;
    // The callback destroys the bolt that is calling it. With a speed that is no number the first
    // frame must do no harm, and the infinite speed then lets it arrive.
    bolt.StartMove({}, {0, 0, 30}, [&] { DestroyNow(&bolt.owner); });
    RunFrames();
    bolt.Speed = infinite;
    RunFrames(40);
}

TEST_F(MoversTest, ALockedRotationIsPureYaw) {
    SceneObject& parent = Add();
    LockRotation& lock = *Add({}, &parent).AddComponent<LockRotation>();
    lock.SetOffY(70);
    parent.GetTransform().SetEuler({20, 180, 0});
    RunFrames();
    EXPECT_NEAR(lock.GetTransform().GetEuler().x, 20, 0.01f) << "it is free without a parent to look at";
    lock.SetParentTransform(&parent.GetTransform());
    RunFrames();
    // The pitch of 20 that it took over from its parent is gone, and only a yaw is left.
    EXPECT_AT(lock.GetTransform().GetEuler(), Vector3(0, 70 - parent.GetTransform().GetRotation().y, 0));
}

}    // namespace
}    // namespace client
