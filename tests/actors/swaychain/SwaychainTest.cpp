#include "actors/swaychain/Swaychain.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/animation/Skeleton.h"
#include "engine/base/Clock.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/SceneObject.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

/// A man with a braid of three bones on his head, and two legs.
class SwaychainTest : public testing::Test {
protected:
    static void SetUpTestSuite() { DescribeAll(); }
    SwaychainTest() {
        Clock::SetStep(1 / 60.0);
        Add("Model");
        Add("Bip001");
        SceneObject& skeleton = *last;
        Add("Bip001 Pelvis");
        SceneObject* spine = &Add("Bip001 Spine");
        Add("Bip001 L Thigh").GetTransform().SetPosition({0, -0.2f, 0});
        last = spine;
        Add("Bip001 R Thigh").GetTransform().SetPosition({0.3f, -0.2f, 0});
        last = &skeleton;
        for (const char* name : {"bone_01", "braid2", "braid3"}) braid.push_back(&Add(name).GetTransform());
        for (Transform* bone : braid) bone->SetLocalPosition({0, 0, 0.5f});    // points straight back
        chain.m_EndLength = 1;
    }
    ~SwaychainTest() override {
        DestroyNow(&figure);
        Clock::SetStep(0);
    }

    SceneObject& Add(const char* name) { return *(last = &SceneObject::Create(name, last)); }
    /// A force pulls the braid down. Gravity would not, as the rest pose already includes it.
    void Init(float force, float damping = 0.1f, float elasticity = 0, float stiffness = 0, float inert = 0) {
        chain.InitSwaychain(Swaychain::RoleType::Man, 60, damping, elasticity, stiffness, inert, 0.02f, 0, gravity, 0, 0, force,
                            0);
    }
    void Run(int frames, const std::function<void()>& animate = nullptr) {
        for (int i = 0; i < frames; ++i) {
            Clock::BeginFrame();
            FrameCalls::RunFrame();
            if (animate) animate();
            FrameCalls::RunLateFrame();
        }
    }
    Vector3 Tip() const { return braid.back()->GetPosition(); }

    float gravity = 0;
    SceneObject& figure = SceneObject::Create("figure");
    SceneObject* last = &figure;
    std::vector<Transform*> braid;
    Swaychain& chain = *figure.AddComponent<Swaychain>();
};

TEST_F(SwaychainTest, ABraidKeepsItsLengthAndEndsUpHangingDown) {
    Init(-0.01f);
    Run(1);
    EXPECT_LT(Tip().y, 0);
    EXPECT_GT(Tip().y, -0.1f) << "it falls slowly";
    for (int i = 0; i < 600; ++i) {
        Run(1);
        for (std::size_t bone = 1; bone < braid.size(); ++bone)
            ASSERT_NEAR(glm::distance(braid[bone]->GetPosition(), braid[bone - 1]->GetPosition()), 0.5f, 1e-3f);
    }
    EXPECT_LT(glm::distance(Tip(), Vector3(0, -1, 0.5f)), 0.05f);
    // Each bone points to the next one, and the last bone to the additional particle behind it.
    EXPECT_LT(glm::distance(braid.back()->TransformPoint({0, 0, 0.5f}), Vector3(0, -1.5f, 0.5f)), 0.1f);
}

TEST_F(SwaychainTest, TheAnimatedPosePullsItBack) {
    Init(-0.01f, 0.1f, 0.2f, 0.9f);
    const auto raise = [this] { braid.front()->SetLocalRotation(AngleAxis(-60, right)); };
    Run(300, raise);
    const Vector3 animated = Vector3(0, 0, 0.5f) + AngleAxis(-60, right) * Vector3(0, 0, 1);
    EXPECT_LT(glm::distance(Tip(), animated), 0.3f);
    EXPECT_GT(glm::distance(Tip(), animated), 1e-3f);

    chain.SetWeight(0);
    EXPECT_EQ(Tip(), Vector3(0, 0, 1.5f)) << "at rest at once";
    Run(1, raise);
    EXPECT_LT(glm::distance(Tip(), animated), 1e-5f);
    chain.SetWeight(1);
    Run(1, raise);
    EXPECT_LT(glm::distance(Tip(), animated), 0.05f) << "no jump";
}

TEST_F(SwaychainTest, SettingItUpAgainWhileItSwingsKeepsTheRestPose) {
    Init(-0.01f);
    Run(30);
    Init(-0.01f);
    Run(30);
    chain.SetWeight(0);
    EXPECT_EQ(Tip(), Vector3(0, 0, 1.5f));
}

TEST_F(SwaychainTest, ItStaysOutsideOfTheThighsAndInsideOfABall) {
    for (Transform* bone : braid) bone->SetLocalPosition({-0.15f, 0.1f, 0.02f});
    Init(-0.01f);
    Init(-0.01f);    // does not add the colliders again
    EXPECT_EQ(chain.Colliders.size(), 2u);
    const SceneObject& thigh = *figure.Find("Model/Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 L Thigh");
    const auto distanceToThigh = [&](Vector3 point) {
        const Vector3 way = point - thigh.GetTransform().TransformPoint({-0.42f, -0.03f, 0.05f});
        return glm::length(way - Vector3(std::clamp(way.x, -0.26f, 0.26f), 0, 0));
    };
    bool hasTouched = false;
    for (int i = 0; i < 300; ++i) {
        Run(1);
        hasTouched |= distanceToThigh(Tip()) < 0.21f;
        ASSERT_GT(distanceToThigh(Tip()), 0.18f);
    }
    EXPECT_TRUE(hasTouched);

    SwaychainCollider& ball = *SceneObject::Create("ball", &figure).AddComponent<SwaychainCollider>();
    ball.m_Bound = SwaychainCollider::Bound::Inside;
    Vector3 far(3, 0, 0), near(0.2f, 0, 0);
    ball.Collide(far, 0.1f);
    ball.Collide(near, 0.1f);
    EXPECT_LT(glm::distance(far, Vector3(0.6f, 0, 0)), 1e-5f);
    EXPECT_EQ(near, Vector3(0.2f, 0, 0));
}

TEST_F(SwaychainTest, GravityActsOnceTheFigureIsTilted) {
    gravity = -0.01f;
    Init(0);
    Run(60);
    EXPECT_LT(glm::distance(Tip(), Vector3(0, 0, 1.5f)), 1e-4f);
    // The figure lies on its side.
    Run(60, [this] { figure.GetTransform().SetEuler({0, 0, 90}); });
    EXPECT_LT(Tip().y, -0.5f);
}

TEST_F(SwaychainTest, ItStepsAtItsOwnRate) {
    Init(-0.01f, 0);
    // The first frame makes no step, the second makes one. A long frame makes at most three.
    Clock::SetStep(0.01);
    Run(1);
    EXPECT_NEAR(Tip().y, 0, 1e-6f);
    Run(1);
    EXPECT_LT(Tip().y, -0.001f);
    const float before = Tip().y;
    Clock::SetStep(10);
    Run(1);
    EXPECT_GT(Tip().y, before - 0.2f);
    // Between steps the braid moves along with the figure.
    Clock::SetStep(0.001);
    const Vector3 behind = Tip() - figure.GetTransform().GetPosition();
    figure.GetTransform().SetPosition({50, 0, 0});
    Run(1);
    EXPECT_LT(glm::distance(Tip() - figure.GetTransform().GetPosition(), behind), 0.1f);
}

TEST_F(SwaychainTest, BonesMayLoseAndRegainTheirObjects) {
    Init(-0.01f);
    Run(5);
    Skeleton skeleton;
    skeleton.Bind(figure, Avatar::Of(figure));
    const std::string kept[] = {"braid2"};
    skeleton.Optimize(kept);
    Run(5);
    EXPECT_LT(glm::length(figure.Find("braid2")->GetTransform().GetLocalPosition()), 2.0f);
    skeleton.Restore();
    Run(5);
    Init(-0.01f);
    DestroyNow(figure.Find("Model/Bip001/bone_01"));
    Run(5);
    Destroy(chain.Colliders.front());
    Run(5);
    Init(-0.01f);
    Run(5);
    Destroy(&chain);
    Run(1);
    FinishDestroys();
    EXPECT_FALSE(figure.GetComponentInChildren<SwaychainCollider>(true));
}

}    // namespace
}    // namespace client
