#pragma once

#include <gtest/gtest.h>

#include "engine/animation/Animator.h"
#include "engine/animation/DescribeAnimation.h"
#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "support/Frames.h"

namespace engine {

/// The first base class of a fixture: its members need the described classes.
struct AnimationClasses {
    AnimationClasses() {
        DescribeObjects();
        DescribeGraphics();
        DescribeAnimation();
    }
};

/// A figure of three bones, "hips", "hips/chest" and "hips/chest/arm", and clips that move them.
class AnimationFixture : public testing::Test, AnimationClasses {
protected:
    AnimationFixture() { Clock::SetStep(0.25); }
    ~AnimationFixture() override {
        Destroy(&figure);
        FinishDestroys();
        Clock::SetStep(0);
    }

    /// A clip of one second that moves a bone from one x to another.
    static Ref<AnimationClip> MakeClip(const char* bone, float from, float to, bool isLooping = true) {
        Ref<AnimationClip> clip = MakeAsset<AnimationClip>();
        clip->name = std::string(bone) + std::to_string(static_cast<int>(from));
        clip->length = 1;
        clip->isLooping = isLooping;
        clip->AddPositions(bone, std::array{0.0f, 1.0f}, std::array{Vector3(from, 0, 0), Vector3(to, 0, 0)});
        return clip;
    }

    float XOf(const char* path) const { return figure.Find(path)->GetTransform().GetLocalPosition().x; }

    using Controller = AnimatorController;
    Animator& Play(const Ref<Controller>& controller) {
        controller->OnLoaded();
        Animator* animator = figure.AddComponent<Animator>();
        animator->controller = controller;
        return *animator;
    }

    SceneObject& figure = SceneObject::Create("figure");
    SceneObject& hips = SceneObject::Create("hips", &figure);
    SceneObject& chest = SceneObject::Create("chest", &hips);
    SceneObject& arm = SceneObject::Create("arm", &chest);
};

}    // namespace engine
