/*
 * Drives a `MoveableObject` frame by frame over box-shaped blocks and compares its place, angles
 * and reported states with numbers worked out by hand. `RunFrames` moves the time on by 0.25
 * seconds a frame, and two callbacks collect the state codes in `moves` and `turns`: 1 for an
 * arrival, 0 for a move that was stopped or refused. On the ground the expected height is the top
 * of the block plus 0.01. Most tests add their blocks before they place or move the object,
 * because the ground is looked up at that moment.
 */
#include "actors/movement/MoveableObject.h"

#include "actors/movement/MovementFixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class MoveableObjectTest : public MovementFixture {
protected:
    MoveableObjectTest() {
        mover.SetMoveCallback([this](int state) { moves.push_back(state); });
        mover.SetRotateCallback([this](int state) { turns.push_back(state); });
    }
    Vector3 Place() const { return mover.GetTransform().GetPosition(); }
    float Yaw() const { return mover.GetTransform().GetEuler().y; }

    // `Add` puts the object below `map`, which exists by now because the base class is constructed
    // before this member.
    MoveableObject& mover = *Add().AddComponent<MoveableObject>();
    std::vector<int> moves, turns;
};

TEST_F(MoveableObjectTest, WalksOverTheGroundInRealTimeAndReportsItsArrival) {
    AddBlock(GameLayers::Walkable, {0, 2, 0});
    // This step covers z from 3.5 to 5.5 with its top at 3, so the walk to z = 4 ends one unit
    // higher than it began.
    AddBlock(GameLayers::Walkable, {0, 3, 4.5f}, {10, 1, 2});
    AddBlock(GameLayers::BigBuilding, {0, 8, 0});
    // At scale 0 the game time stands still, yet the walk must go on.
    Clock::SetScale(0);

    mover.SetPosition({0, 50, 0});
    EXPECT_AT(Place(), Vector3(0, 2.01f, 0));
    // The target's y of -7 is ignored, since the ground gives the height. From (0, 0) to (3, 4) it
    // is 5 units, and speed 8 covers 2 in a frame: 2/5 of the way is (1.2, 1.6), and the third
    // frame arrives.
    mover.MoveTo({3, -7, 4}, 8);
    RunFrames();
    EXPECT_AT(Place(), Vector3(1.2f, 2.01f, 1.6f));
    EXPECT_TRUE(mover.IsMoving());
    RunFrames();
    EXPECT_THAT(moves, IsEmpty());
    RunFrames();
    EXPECT_AT(Place(), Vector3(3, 3.01f, 4));
    EXPECT_THAT(moves, ElementsAre(1));
    EXPECT_FALSE(mover.IsMoving());

    // Even a way of 0.001 units must report an arrival of its own.
    mover.MoveTo({3, 0, 4.001f}, 5);
    RunFrames();
    EXPECT_THAT(moves, ElementsAre(1, 1));
    mover.OnFlyingRoad = true;
    mover.StopMove();
    EXPECT_THAT(moves, ElementsAre(1, 1, 0));
    EXPECT_FALSE(mover.OnFlyingRoad);
}

TEST_F(MoveableObjectTest, AnOffsetToTheSideStaysTheSameOnTheWay) {
    mover.SetOffset({1, 0.5f, 0});
    mover.MoveTo({0, 0, 2}, 4);
    RunFrames();
    EXPECT_AT(Place(), Vector3(1, 0.5f, 1));
    RunFrames();
    EXPECT_AT(Place(), Vector3(1, 0.5f, 2));
    EXPECT_THAT(moves, ElementsAre(1));
}

TEST_F(MoveableObjectTest, TurnsTowardsAPlaceWhileItWalks) {
    mover.RotateTo({0, 9, 0}, 1);
    RunFrames();
    EXPECT_THAT(turns, IsEmpty()) << "a place straight above has no direction";

    // The direction is the one at the time of the call: after 21 frames the walk has reached z =
    // 5.25, but the yaw still ends at 90. Speed 2 turns it by 2 * 0.25 = half of the angle in the
    // first frame, which is 45 degrees.
    mover.RotateTo({5, 3, 0}, 2);
    mover.MoveTo({0, 0, 10}, 1);
    RunFrames();
    EXPECT_NEAR(Yaw(), 45, 0.01f);
    EXPECT_AT(Place(), Vector3(0, 0, 0.25f));
    RunFrames(20);
    EXPECT_NEAR(Yaw(), 90, 1e-3f);
    EXPECT_THAT(turns, ElementsAre(1));

    mover.SetRotation({30, 40, 50});
    mover.SetRotationX(10);
    mover.SetRotationOffset({5, 5, 0});
    // The offset is added to the angles that were set: 10 + 5 = 15 and 40 + 5 = 45. The roll of 50
    // does not survive.
    EXPECT_AT(mover.GetTransform().GetEuler(), Vector3(15, 45, 0));
}

TEST_F(MoveableObjectTest, TheLayersDecideWhatIsGround) {
    SceneObject& low = AddBlock(GameLayers::Walkable, {0, 1, 0});
    AddBlock(GameLayers::FlyRoad, {0, 6, 0});
    EXPECT_EQ(mover.Height(GameLayers::Water, {1, 0, 0}), -infinite);
    // A layer that has no block at this place and a layer number that does not exist both give
    // minus infinity, so callers must expect it.
    EXPECT_EQ(mover.Height(-1, {1, 0, 0}), -infinite);
    EXPECT_NEAR(mover.Height(GameLayers::Walkable, {1, 0, 0}), 1.01f, 1e-5f);
    AddBlock(GameLayers::Walkable, {50, 3, 0});
    mover.GetTransform().SetPosition({50, 0, 0});
    EXPECT_NEAR(mover.Height(GameLayers::Walkable, {}), 3.01f, 1e-5f) << "a zero position means the object's own";
    mover.SetPosition({0, 0, 0});
    EXPECT_AT(Place(), Vector3(0, 1.01f, 0));

    mover.OnFlyingRoad = true;
    mover.SetOffset({0.5f, 2, 0});
    EXPECT_AT(Place(), Vector3(0.5f, 8.01f, 0));
    // The offset is applied to where the object stands now: x was 0.5 already and becomes 1, while
    // the height is measured afresh as 6 + 0.01 + 0.
    mover.SetOffset({0.5f, 0, 0});
    EXPECT_AT(Place(), Vector3(1, 6.01f, 0));

    low.SetLayer(GameLayers::BigBuilding);
    mover.GetTransform().SetPosition({0, 0.5f, -10});
    // The wall begins at z = -5 and the object stands at z = -10. A ray of 12 reaches 6 units
    // ahead, far enough for the 5 units to the wall, but a ray of 9 reaches only 4.5.
    EXPECT_TRUE(mover.CheckCanClimb(0, 12));
    EXPECT_FALSE(mover.CheckCanClimb(0, 9)) << "half of the ray lies behind it";
    EXPECT_FALSE(mover.CheckCanClimb(1, 12));
}

TEST_F(MoveableObjectTest, ItFloatsOnDeepWater) {
    AddBlock(GameLayers::Walkable, {0, 0, 0});
    AddBlock(GameLayers::Water, {0, 1.5f, 0}, {4, 0.2f, 4});
    std::vector<bool> news;
    // The water is 1.5 deep above the ground, so it floats from a depth of 1 on, and no longer
    // when 2 is required below.
    mover.SetWaterHeight(1);
    mover.SetEnterWaterCallBack([&](bool isInWater) {
        news.push_back(isInWater);
        // The size limits this to the one report on leaving the water. The position set in here
        // must win over the outer call's x = 4, which is why it ends at x = 1.
        if (news.size() == 3) mover.SetPosition({1, 0, 0});    // back into the water, from inside the callback
    });
    mover.SetCheckWater(true);
    EXPECT_AT(Place(), Vector3(0, 1.51f, 0));
    mover.UpdatePosition();
    EXPECT_THAT(news, ElementsAre(false, true));
    mover.SetPosition({4, 0, 0});
    EXPECT_THAT(news, ElementsAre(false, true, false, true));
    EXPECT_AT(Place(), Vector3(1, 1.51f, 0));
    mover.SetWaterHeight(2);
    EXPECT_FALSE(mover.IsInWater());
    EXPECT_AT(Place(), Vector3(1, 0.01f, 0));
}

TEST_F(MoveableObjectTest, AFlyerRisesOverHillsAndKeepsItsHeightOverHoles) {
    AddBlock(GameLayers::Walkable, {0, 1, 0});
    AddBlock(GameLayers::Walkable, {0, 4, 10});
    mover.SetPosition({0, 0, 0});
    mover.SetIsFly(true);
    RunFrames();
    // A flyer keeps 2 units above the ground: 1.01 + 2. With the offset of 0.5 the hill gives 4.01
    // + 2 + 0.5 = 6.51.
    EXPECT_NEAR(Place().y, 3.01f, 1e-3f);
    mover.SetOffset({0, 0.5f, 0});
    mover.MoveTo({0, 0, 30}, 4);
    RunFrames(10);
    EXPECT_NEAR(Place().y, 6.51f, 1e-3f);
    // The hill ends at z = 15, and behind it there is no ground to measure. The flyer must keep
    // its last height up to the arrival at z = 30 and after it.
    for (int i = 0; i < 30; ++i) {
        RunFrames();
        ASSERT_NEAR(Place().y, 6.51f, 1e-3f) << "at " << Place().z;
    }
    EXPECT_THAT(moves, ElementsAre(1));
    mover.UpdatePosition();
    EXPECT_NEAR(Place().y, 6.51f, 1e-3f);
    mover.SetIsFly(false);
    EXPECT_NEAR(Place().y, 4.51f, 1e-3f) << "as high as the ground was";

    mover.SetIsFly(true);    // before there is any ground
    AddBlock(GameLayers::Walkable, {0, 1, 30});
    RunFrames();
    // The new ground would ask for only 1.01 + 2 + 0.5 = 3.51, but lower ground does not pull a
    // flyer down.
    EXPECT_NEAR(Place().y, 6.51f, 1e-3f);
}

TEST_F(MoveableObjectTest, SpinsEachFrameUnlessItWalksOrTurns) {
    const auto expectTurn = [&](Vector3 axis, float degrees) {
        // Rotations are compared by the angle between them, because Euler angles are ambiguous: a
        // turn of 150 degrees about x may be read back as 30 with the other two flipped.
        EXPECT_LT(Angle(mover.GetTransform().GetLocalRotation(), AngleAxis(degrees, axis)), 0.1f);
    };
    mover.SetAutoRotate(true, 30, 0);
    RunFrames(5);
    expectTurn(right, 150);
    mover.SetRotation({0, 0, 90});
    RunFrames(4);
    EXPECT_LT(Angle(mover.GetTransform().GetLocalRotation(), FromEuler({120, 0, 90})), 0.1f) << "its roll stays";
    mover.SetRotation({0, 0, 0});
    mover.SetAutoRotate(true, 30, 1);
    // The walk takes the first of the two frames, so only the second one spins, by 30 degrees. The
    // step is per frame, not per second.
    mover.MoveTo({0, 0, 1}, 4);
    RunFrames(2);
    expectTurn(up, 30);
    // An axis of 7 does not exist, so the rotation stays as it was.
    mover.SetAutoRotate(true, 30, 7);
    RunFrames();
    expectTurn(up, 30);
}

TEST_F(MoveableObjectTest, BrokenNumbersLeaveItAtAValidPosition) {
    AddBlock(GameLayers::Walkable, {0, 1, 0});
    struct Case {
        Vector3 target;
        float speed;
        std::vector<int> codes;
    };
    // A target or speed that makes no sense is refused with 0. An infinite speed arrives at once,
    // a y that is no number does not matter, and speed 0 neither arrives nor stops.
    const Case cases[] = {{{noNumber, 0, 0}, 1, {0}}, {{0, 0, infinite}, 1, {0}},   {{2, 0, 2}, noNumber, {0}},
                          {{2, 0, 2}, infinite, {1}}, {{2, noNumber, 2}, 100, {1}}, {{2, 0, 2}, 0, {}}};
    for (const Case& wrong : cases) {
        moves.clear();
        mover.SetPosition({1, 0, 1});
        mover.MoveTo(wrong.target, wrong.speed);
        mover.RotateTo(wrong.target, wrong.speed);
        RunFrames(2);
        EXPECT_EQ(moves, wrong.codes);
        EXPECT_NEAR(Place().y, 1.01f, 1e-3f);
        EXPECT_TRUE(std::isfinite(Yaw()));
    }
    mover.SetPosition({noNumber, 0, 0});
    mover.SetOffset({infinite, 0, 0});
    EXPECT_NEAR(Place().y, 1.01f, 1e-3f);
    mover.Reset();
    mover.SetPosition({1, 0, 1});
    EXPECT_AT(Place(), Vector3(1, 1.01f, 1));
}

TEST_F(MoveableObjectTest, ItsCallbacksMayMoveItOnOrDestroyIt) {
    mover.SetMoveCallback([this](int state) {
        moves.push_back(state);
        if (moves.size() < 3) return mover.MoveTo(Place() + Vector3(1, 0, 0), 4);
        EXPECT_AT(Place(), Vector3(3, 0, 0));
        Destroy(&mover.owner);
    });
    mover.MoveTo({1, 0, 0}, 4);
    // This turn is so slow that it is still under way when the last arrival destroys the object,
    // and the remaining frames must cope with that.
    mover.RotateTo({1, 0, 0}, 0.1f);
    RunFrames(5);
    EXPECT_THAT(moves, ElementsAre(1, 1, 1));

    MoveableObject& other = *Add().AddComponent<MoveableObject>();
    // `DestroyNow` takes effect inside the callback, so the mover must not touch its own members
    // once the callback has returned.
    other.SetMoveCallback([&](int) { DestroyNow(&other.owner); });
    other.MoveTo({1, 0, 0}, 4);
    other.RotateTo({1, 0, 0}, 0.1f);
    RunFrames(2);
}

}    // namespace
}    // namespace client
