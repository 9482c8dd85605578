#include "actors/effects/EffectControl.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "engine/base/Clock.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "script/DescribeAll.h"
#include "support/AllocationCounter.h"
#include "support/Frames.h"

namespace client {
namespace {

class EffectControlTest : public testing::Test {
protected:
    EffectControlTest() : effect(MakeEffect()) {}
    ~EffectControlTest() override {
        Scene::Clear();
        Clock::SetScale(1);
        Clock::SetStep(0);
    }

    /// Stores the number of the frame in which the callback is called.
    Callback<void()> Note(int& when) {
        when = 0;
        return [&when, this] { when = frame; };
    }

    EffectControl& effect;
    int frame = 0;

private:
    static EffectControl& MakeEffect() {
        DescribeAll();
        Clock::SetStep(0.25);
        return *SceneObject::Create("Effect").AddComponent<EffectControl>();
    }
};

TEST_F(EffectControlTest, FadesOutAndEndsByItsOwnClock) {
    struct Case {
        const char* what;
        std::function<void(EffectControl&)> prepare;
        int stopped = 0;    // the frame in which the effect is stopped, or 0
        int fadedOut, finished;
    };
    const auto nothing = [](EffectControl&) {};
    const Case cases[] = {
        {"as it comes", nothing, 0, 20, 24},
        {"twice as fast", [](EffectControl& it) { it.SetPlaybackSpeed(2); }, 0, 10, 12},
        {"stopped after a second", nothing, 4, 4, 24},
        {"looping, until it is stopped", [](EffectControl& it) { it.looping = true; }, 40, 40, 41},
        {"with a delay", [](EffectControl& it) { it.delay = 5.5f; }, 0, 22, 24},
        {"without any time", [](EffectControl& it) { it.duration = it.fadeout = 0; }, 0, 1, 1},
        {"without a number", [](EffectControl& it) { it.duration = it.fadeout = NAN; }, 0, 1, 1},
        {"by a clock without a number", [](EffectControl& it) { it.SetPlaybackSpeed(NAN); }, 0, 1, 1},
    };
    for (const Case& test : cases) {
        effect.looping = false;
        effect.delay = 0;
        effect.duration = 5;
        effect.fadeout = 1;
        effect.SetPlaybackSpeed(1);
        test.prepare(effect);
        int fadedOut, finished;
        effect.Reset();
        effect.WaitFadout(Note(fadedOut));
        effect.WaitFinsh([] { ADD_FAILURE() << "replaced by a later callback"; });
        effect.WaitFinsh(Note(finished));
        effect.Play();
        for (frame = 1; frame < 50; ++frame) {
            RunFrames();
            if (frame == test.stopped) effect.Stop();
        }
        EXPECT_EQ(fadedOut, test.fadedOut) << test.what;
        EXPECT_EQ(finished, test.finished) << test.what;
        EXPECT_TRUE(effect.IsStopped()) << test.what;
    }
}

TEST_F(EffectControlTest, CallbacksMayPlayItAgainOrDestroyIt) {
    int rounds = 0;
    effect.duration = effect.fadeout = 0.5f;
    const std::function<void()> again = [&] {
        ++rounds;
        effect.Reset();
        effect.WaitFinsh(again);
        effect.Play();
    };
    again();
    RunFrames(13);
    EXPECT_EQ(rounds, 4);

    const Ref<EffectControl> self(&effect);
    effect.WaitFadout([&] { DestroyNow(&effect.owner); });
    effect.WaitFinsh([] { ADD_FAILURE() << "the effect is destroyed"; });
    effect.Stop();
    RunFrames(10);
    EXPECT_FALSE(self);
}

/// An effect with particles, an animator and two players of clips, all of which move an object to x = 1 in a second.
class EffectPartsTest : public EffectControlTest {
protected:
    EffectPartsTest() {
        clip->name = "open";
        clip->length = 1;
        clip->isLooping = true;
        clip->AddPositions("thing", std::array{0.0f, 1.0f}, std::array{Vector3(0, 0, 0), Vector3(1, 0, 0)});
        controller->layers = {{.states = {{.name = "open", .clip = clip}}}};
        controller->OnLoaded();

        Add("animator").AddComponent<Animator>()->controller = controller;
        for (const bool isAutomatic : {true, false}) {
            auto* player = Add(isAutomatic ? "automatic" : "waiting").AddComponent<LegacyAnimation>();
            player->playsAutomatically = isAutomatic;
            player->AddClip(clip, "under another name");
            player->clip = clip;
        }
        for (ParticleSystem* system : {&particles, &particlesBelow}) {
            system->Stop();
            system->cullingMode = ParticleCulling::Always;
            system->rate = 4;
        }
        effect.looping = true;
    }

    SceneObject& Add(const char* name, SceneObject* parent = nullptr) {
        SceneObject& part = SceneObject::Create(name, parent ? parent : &effect.owner);
        SceneObject::Create("thing", &part);
        return part;
    }
    /// Whether all moved objects are at this position.
    testing::AssertionResult AreAllAt(float x) {
        for (const char* name : {"animator", "automatic", "waiting"}) {
            const float found = effect.owner.Find(std::string(name) + "/thing")->GetTransform().GetLocalPosition().x;
            if (std::abs(found - x) > 1e-4f) return testing::AssertionFailure() << name << " is at " << found << ", not " << x;
        }
        return testing::AssertionSuccess();
    }

    Ref<AnimationClip> clip = MakeAsset<AnimationClip>();
    Ref<AnimatorController> controller = MakeAsset<AnimatorController>();
    ParticleSystem& particles = *Add("particles").AddComponent<ParticleSystem>();
    ParticleSystem& particlesBelow = *Add("below", &particles.owner).AddComponent<ParticleSystem>();
};

TEST_F(EffectPartsTest, AllPartsPauseRunAndStopTogether) {
    effect.Play();
    EXPECT_FALSE(particles.IsPlaying());
    RunFrames();
    EXPECT_TRUE(AreAllAt(0)) << "from the beginning, in the frame in which it starts";
    EXPECT_TRUE(particles.IsPlaying() && particlesBelow.IsPlaying());
    RunFrames(2);
    EXPECT_TRUE(AreAllAt(0.5f));

    effect.Pause();
    effect.SetPlaybackSpeed(0.5f);
    const std::size_t count = particles.GetParticles().size();
    RunFrames(3);
    EXPECT_TRUE(AreAllAt(0.5f)) << "a new speed does not end the pause";
    EXPECT_EQ(particles.GetParticles().size(), count);
    effect.Resume();
    RunFrames(2);
    EXPECT_TRUE(AreAllAt(0.75f));
    EXPECT_EQ(particles.GetParticles().size(), count + 1) << "half as many as before";

    Clock::SetScale(0);
    RunFrames(5);
    EXPECT_TRUE(AreAllAt(0.75f)) << "the game is paused";
    Clock::SetScale(1);

    particlesBelow.Play();
    effect.Stop();
    RunFrames(2);
    EXPECT_TRUE(AreAllAt(0.75f));
    EXPECT_FALSE(particles.IsPlaying() || particlesBelow.IsPlaying());
    EXPECT_EQ(particles.GetParticles().size(), count + 1) << "existing particles live on";
}

TEST_F(EffectPartsTest, AfterAStopDuringAPauseItPlaysNormally) {
    for (int round = 0; round < 2; ++round) {
        effect.owner.SetActive(true);
        effect.Reset();
        effect.Play();
        RunFrames(3);
        EXPECT_TRUE(AreAllAt(0.5f)) << round;
        EXPECT_EQ(particles.GetParticles().size(), 3u) << round;
        effect.Pause();
        effect.Stop();
        effect.owner.SetActive(false);    // as the pool does
        RunFrames();
    }
}

TEST_F(EffectPartsTest, PartsMayBeDestroyedAndASteadyFrameAllocatesNothing) {
    effect.Play();
    RunFrames(10);
    DestroyNow(effect.owner.Find("automatic"));
    DestroyNow(&particlesBelow);
    effect.SetPlaybackSpeed(1.5f);
    particles.rate = 0;
    RunFrames(30);
    const int before = CountAllocations();
    RunFrames(20);
    EXPECT_EQ(CountAllocations(), before);
    effect.Pause();
    effect.Resume();
    effect.Stop();
}

}    // namespace
}    // namespace client
