#include "actors/camera/CameraShake.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

#include "actors/camera/Billboard.h"
#include "engine/base/Clock.h"
#include "engine/object/Scene.h"
#include "script/DescribeAll.h"
#include "support/Frames.h"

namespace client {
namespace {

class CameraShakeTest : public testing::Test {
protected:
    static void SetUpTestSuite() { DescribeAll(); }
    CameraShakeTest() {
        Clock::SetStep(0.01);
        stand.tag = "MainCamera";
        stand.GetTransform().SetPosition({1, 2, 3});
        stand.GetTransform().SetEuler({20, 30, 0});
    }
    ~CameraShakeTest() override {
        Scene::Clear();
        Clock::SetStep(0);
    }

    SceneObject& stand = SceneObject::Create("camera");
    Ref<Camera> camera = stand.AddComponent<Camera>();
    SceneObject& object = SceneObject::Create("shake");
    CameraShake& shake = *object.AddComponent<CameraShake>();
};

TEST_F(CameraShakeTest, TheViewSwingsLessAndLessAndReturnsToTheCamera) {
    shake.numberOfShakes = 4;
    shake.speed = pi * 5;    // 20 frames a swing
    shake.decay = 0.5f;
    shake.distance = 1;
    shake.Shake();
    std::vector<float> peaks(4);
    for (int frame = 0; shake.IsShaking() && frame < 1000; ++frame) {
        stand.GetTransform().Translate({0.1f, 0, 0});    // the camera keeps moving while it shakes
        const Vector3 place = stand.GetTransform().GetPosition();
        RunFrames();
        EXPECT_EQ(stand.GetTransform().GetPosition(), place);
        const Vector3 eye(glm::inverse(camera->GetView())[3]);
        float& peak = peaks[static_cast<std::size_t>(std::min(frame / 20, 3))];
        peak = std::max(peak, glm::distance(eye, place));
    }
    EXPECT_FALSE(shake.IsShaking());
    for (std::size_t swing = 0; swing < 4; ++swing) EXPECT_NEAR(peaks[swing], std::pow(0.5f, swing), 0.02f) << swing;
    const Transform& transform = stand.GetTransform();
    EXPECT_EQ(camera->GetView(), ViewMatrix(transform.GetPosition(), transform.GetRotation()));
}

TEST_F(CameraShakeTest, TheViewIsRestoredHoweverTheShakeEnds) {
    const Matrix4 still = camera->GetView();
    const auto isStill = [&] { return !shake.IsShaking() && camera->GetView() == still; };
    const float wild = std::numeric_limits<float>::quiet_NaN(), endless = std::numeric_limits<float>::infinity();
    const std::vector<std::function<void()>> ends = {
        [&] { shake.Cancel(); },
        [&] { shake.SetEnabled(false); },
        [&] { object.SetActive(false); },
        [&] { shake.speed = wild; },
        [&] { shake.speed = 0; },
        [&] { shake.distance = endless; },
        [&] { shake.numberOfShakes = -1; },
        [&] { shake.speed = 1e30f; },
    };
    for (std::size_t i = 0; i < ends.size(); ++i) {
        SceneObject& next = SceneObject::Create("next");
        object.SetActive(true);
        shake.SetEnabled(true);
        shake.speed = 5, shake.distance = 1, shake.decay = 0, shake.numberOfShakes = std::numeric_limits<int>::max();
        shake.Shake();
        RunFrames();
        EXPECT_NE(camera->GetView(), still) << i;
        ends[i]();
        RunFrames();
        EXPECT_TRUE(isStill()) << i;
        DestroyNow(&next);
    }
    shake.cameras = {camera, nullptr};
    shake.Shake();
    DestroyNow(&stand);
    RunFrames();
}

TEST_F(CameraShakeTest, ABillboardShowsItsFrontToTheCamera) {
    Billboard& sign = *object.AddComponent<Billboard>();
    RunFrames();
    const Transform& transform = object.GetTransform();
    EXPECT_LT(glm::distance(transform.GetEuler(), {0, 30, 0}), 1e-3f);
    sign.axis = Billboard::Axis::billboard;
    RunFrames();
    EXPECT_LT(glm::distance(transform.GetEuler(), {20, 30, 0}), 1e-3f);
    // When the camera looks straight down, the sign turns with the top of the picture.
    sign.axis = Billboard::Axis::up;
    stand.GetTransform().SetEuler({90, 50, 0});
    RunFrames();
    EXPECT_LT(glm::distance(transform.GetEuler(), {0, 50, 0}), 1e-2f);
}

}    // namespace
}    // namespace client
