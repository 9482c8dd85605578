/*
 * Tests audio items by ear: each test plays tones of known pitch, lets engine time pass with Run,
 * then asks the recorded mix which frequency was loud in which stretch of time. Most expectations
 * are therefore seconds on a timeline that starts afresh after AudioFixture::Listen, so changing
 * one Run shifts the windows behind it. Make builds the items and remembers them, and
 * ExpectAllAreBack later replays each one to prove that sources and play counts were given back.
 * Most tests go through AudioManager; two near the end drive controllers and a source pool by
 * hand.
 */
#include "audio/items/AudioItem.h"

#include <algorithm>

#include "audio/AudioFixture.h"
#include "audio/items/AudioManager.h"
#include "engine/audio/AudioListener.h"
#include "engine/base/Random.h"
#include "engine/object/Scene.h"

namespace client {
namespace {

using Mode = AudioItem::AudioPlayMode;
using Elimination = AudioGroup::EliminationMode;

/// Items whose clips are tones of 500, 1000, 1500 ... Hz, each one second long.
class AudioItemTest : public AudioFixture {
protected:
    // A fixed seed makes the shuffled, weighted and random-call tests take the same course on each
    // run, so a failure can be repeated.
    AudioItemTest() { Random::SetSeed(7); }

    static Ref<AudioClip> Tone(double frequency, double seconds = 1) {
        return AudioClip::Decode(MakeSound({{frequency, seconds, 0.2f}}));
    }
    // Clip i sounds at 500 * i Hz, so a frequency found in the mix identifies the entry that was
    // played. The item must also go into the items list, or ExpectAllAreBack would not check it.
    Ref<AudioItem> Make(Mode mode, int choices = 1, double seconds = 1) {
        Ref<AudioItem> item = MakeAsset<AudioItem>();
        item->name = "sound";
        item->playMode = mode;
        for (int i = 1; i <= choices; ++i) item->subItems.push_back({.audioClip = Tone(500 * i, seconds)});
        items.push_back(item);
        return item;
    }
    /// The number of the loudest tone: 1 for 500 Hz, 0 for silence.
    static int Heard(const Mix& mix, double from, double to) {
        int loudest = 0;
        // A tone must exceed this floor to count, so faint remains of other sounds read as silence
        // and the result stays 0.
        double most = 0.02;
        for (int i = 1; i <= 5; ++i)
            if (const double loudness = mix.HowLoud(500 * i, from, to); loudness > most) {
                most = loudness;
                loudest = i;
            }
        return loudest;
    }
    /// Plays the item several times, one play after the other, and returns the tones that were heard.
    std::vector<int> Listen(const Ref<AudioItem>& item, int plays) {
        // Each play gets 1.1 s for a clip of one second, so plays don't overlap. Play i is judged
        // from 1.1 * i + 0.1 to 1.1 * i + 0.9, for example 2.3 to 3.1 s for i = 2, which keeps
        // clear of both edges of the clip. Longer clips would run into the next window.
        for (int i = 0; i < plays; ++i) {
            AudioManager::Play(item);
            Run(1.1);
        }
        // The class name is needed because this method hides the one of the fixture.
        const Mix mix = AudioFixture::Listen();
        std::vector<int> heard;
        for (int i = 0; i < plays; ++i) heard.push_back(Heard(mix, 1.1 * i + 0.1, 1.1 * i + 0.9));
        return heard;
    }
    /// Checks that all sources are back in the pool, and that each item allows as many plays as at first.
    void ExpectAllAreBack() {
        AudioManager::StopAll();
        // Leaves time for fade-outs, which last at most one second in the tests that call this.
        Run(1.1);
        const SceneObject& manager = AudioManager::Instance().owner;
        // The only child left is the pool of free sources; a source still in use would be a second
        // one.
        EXPECT_EQ(manager.GetChildren().size(), 1u);
        for (const SceneObject* source : manager.Find("Audio Source Pool")->GetChildren()) {
            EXPECT_EQ(source->name, "Free Audio Source");
            EXPECT_FALSE(source->IsActive());
            EXPECT_FALSE(source->GetComponent<AudioSource>()->GetClip());
        }
        // With a limit of one, a single play that was not given back makes the next one refused.
        // The intervals are cleared so that a recent play can't be the cause of a refusal. This
        // overwrites the settings of the items, so a test can't rely on its own limits afterwards.
        for (const Ref<AudioItem>& item : items) {
            item->interval = 0;
            item->maxCount = 1;
            if (item->audioGroup) item->audioGroup->interval = 0;
            const Ref<IAudioPlayer> player = AudioManager::Play(item);
            EXPECT_TRUE(player->IsPlaying());
            player->Stop();
            // The stopped sound may still fade out, and the next item may share its group, so it
            // gets time to end first.
            Run(2);
        }
    }

    // Holds what Make created, in order, for the replay in ExpectAllAreBack.
    std::vector<Ref<AudioItem>> items;
};

TEST_F(AudioItemTest, TheModeSaysWhichClipIsNext) {
    // Each play is a separate call, so the item itself must remember its position: the fourth play
    // wraps around to clip 1.
    EXPECT_EQ(Listen(Make(Mode::SequencePick, 3), 5), (std::vector{1, 2, 3, 1, 2}));
    EXPECT_EQ(Listen(Make(Mode::ShuffleLoop, 3), 1), (std::vector{0}));

    // Twelve plays of four clips are cut into three rounds. A shuffle must use up all four clips
    // before one comes again, so each round holds every number once, while the order must change
    // at least once between rounds.
    std::vector<int> shuffled = Listen(Make(Mode::ShufflePick, 4), 12), rounds[3];
    for (int i = 0; i < 3; ++i) {
        rounds[i].assign(shuffled.begin() + 4 * i, shuffled.begin() + 4 * i + 4);
        EXPECT_THAT(rounds[i], testing::UnorderedElementsAre(1, 2, 3, 4));
    }
    EXPECT_TRUE(rounds[0] != rounds[1] || rounds[1] != rounds[2]);

    const Ref<AudioItem> weighted = Make(Mode::RandomPick, 3);
    EXPECT_THAT(Listen(weighted, 20), testing::IsSupersetOf({1, 2, 3}));    // without weights, all clips are equally likely
    // Once some entries have a weight, the middle one, left at its default, must not be picked any
    // more. The others share the plays 1 to 3, so about 7 and 22 of the 30 are to be expected; the
    // checks only ask for the order of the counts.
    weighted->subItems[0].weight = 1;
    weighted->subItems[2].weight = 3;
    const std::vector<int> heard = Listen(weighted, 30);
    EXPECT_EQ(std::count(heard.begin(), heard.end(), 2), 0);
    EXPECT_GT(std::count(heard.begin(), heard.end(), 3), std::count(heard.begin(), heard.end(), 1));
    EXPECT_GT(std::count(heard.begin(), heard.end(), 1), 0);
}

TEST_F(AudioItemTest, ASequenceRepeatsAtItsPositionUntilItIsStopped) {
    SceneObject& ears = SceneObject::Create("ears");
    ears.AddComponent<AudioListener>();
    const Ref<AudioItem> item = Make(Mode::SequenceLoop, 3, 2);
    item->spatialBlend = 1;
    item->subItems[0].fadeOutTime = 0.5f;
    item->subItems[1].fadeOutTime = 0.5f;
    const Ref<IAudioPlayer> player = AudioManager::Play(item, Vector3(1, 0, 0));
    // The clips start at 0, 2, 4 and 6 s, and the second one starts again at 8 s. The stop at 9 s
    // therefore meets a clip with a fade-out of 0.5 s, which is why the sound ends at 9.5 s.
    Run(9);
    player->Stop();
    Run(1);
    const Mix mix = AudioFixture::Listen();
    const int expected[] = {1, 2, 3, 1};
    for (int i = 0; i < 4; ++i) {
        SCOPED_TRACE(i);
        EXPECT_EQ(Heard(mix, 2 * i + 0.2, 2 * i + 1.4), expected[i]);
        const double frequency = 500 * expected[i];
        // The position is given once, for the whole sequence, so each later clip must also come
        // from the right.
        EXPECT_GT(mix.HowLoud(frequency, 2 * i + 0.2, 2 * i + 1.4, Mix::Right),
                  2 * mix.HowLoud(frequency, 2 * i + 0.2, 2 * i + 1.4, Mix::Left));
    }
    // The fade-out before the natural end of the clip runs from 1.5 to 2 s. Between 1.75 and 1.95
    // s the level falls from 0.5 to 0.1, well under the limit of 0.6.
    EXPECT_LT(mix.HowLoud(500, 1.75, 1.95), 0.6 * mix.HowLoud(500, 0.5, 1.4));
    EXPECT_NEAR(mix.FindEnd(), 9.5, 0.05);
    ExpectAllAreBack();

    // With a single clip, the sequence is a loop.
    AudioFixture::Listen();
    const Ref<IAudioPlayer> loop = AudioManager::Play(Make(Mode::SequenceLoop));
    // More than two rounds of the clip, so the window from 1.1 to 2.4 s lies wholly in the
    // repeats.
    Run(2.5);
    EXPECT_TRUE(loop->IsPlaying());
    EXPECT_EQ(Heard(AudioFixture::Listen(), 1.1, 2.4), 1);
    ExpectAllAreBack();
}

TEST_F(AudioItemTest, FadesAreRamps) {
    // Eight seconds are long enough that the clip's own end plays no part: the fade-out seen here
    // comes from Stop alone.
    const Ref<AudioItem> item = Make(Mode::SequencePick, 1, 8);
    item->subItems[0].fadeInTime = 2;
    item->subItems[0].fadeOutTime = 1;
    const Ref<IAudioPlayer> player = AudioManager::Play(item);
    Run(4);
    player->Stop();
    // Stop only begins the fade-out; the player counts as playing until that second is over.
    EXPECT_TRUE(player->IsPlaying());
    Run(2);
    EXPECT_FALSE(player->IsPlaying());
    const Mix mix = AudioFixture::Listen();
    // The reference level, taken after the fade-in ends at 2 s and before the stop at 4 s. The
    // parts below are fractions of it: 0.5 s into a fade-in of 2 s gives 0.25, and 0.25 s into the
    // fade-out of 1 s gives 0.75.
    const double whole = mix.HowLoud(500, 2.5, 3.5);
    for (const auto& [second, part] :
         {std::pair{0.05, 0.03}, {0.5, 0.25}, {1.0, 0.5}, {1.5, 0.75}, {4.25, 0.75}, {4.5, 0.5}, {4.75, 0.25}})
        EXPECT_NEAR(mix.HowLoud(500, second - 0.05, second + 0.05) / whole, part, 0.05) << second;
    EXPECT_NEAR(mix.FindEnd(), 5, 0.05);
    // A jump in level would show as a step between samples larger than those of the steady tone.
    EXPECT_LT(mix.LargestStep(0, 6), 1.2 * mix.LargestStep(2.5, 3.5));    // no click

    // Stop it in the middle of its fade-in, and again in the middle of the fade-out.
    const Ref<IAudioPlayer> early = AudioManager::Play(item);
    Run(1);
    // A fade-out starts from the level reached so far. At 1 s that is 0.5, so the level falls by
    // 0.5 per second and is 0.3 at 1.4 s.
    early->Stop();
    Run(0.5);
    // The second stop finds a level of 0.25 at 1.5 s and begins a new ramp of one second from
    // there: 0.225 at 1.6 s, 0.125 at 2 s, and silence at 2.5 s instead of 2 s.
    early->Stop();
    Run(2);
    const Mix soft = AudioFixture::Listen();
    for (const auto& [second, part] : {std::pair{0.95, 0.475}, {1.1, 0.45}, {1.4, 0.3}, {1.6, 0.225}, {2.0, 0.125}})
        EXPECT_NEAR(soft.HowLoud(500, second - 0.05, second + 0.05) / whole, part, 0.03) << second;
    EXPECT_NEAR(soft.FindEnd(), 2.5, 0.05);
    ExpectAllAreBack();
}

TEST_F(AudioItemTest, ASequencePlaysClipsThatAreShorterThanTheirFades) {
    const Ref<AudioItem> item = Make(Mode::SequenceLoop, 2, 0.5);
    // The fades of 0.6 s don't fit into clips of 0.5 s. The clips must still be audible and keep
    // their times: the first until 0.5 s, then the delay of one second, then the second from 1.5
    // to 2 s.
    item->subItems[0].fadeInTime = item->subItems[0].fadeOutTime = 0.6f;
    item->subItems[1].fadeOutTime = 0.6f;
    item->subItems[1].delay = 1;
    AudioManager::Play(item);
    Run(2);
    const Mix mix = AudioFixture::Listen();
    EXPECT_EQ(Heard(mix, 0.1, 0.4), 1);
    EXPECT_EQ(Heard(mix, 0.6, 1.4), 0);
    EXPECT_EQ(Heard(mix, 1.6, 1.9), 2);
    ExpectAllAreBack();
}

TEST_F(AudioItemTest, ADelayedSoundBeginsInTimeWithItsPitchAndFromItsPlace) {
    const Ref<AudioItem> item = Make(Mode::SequencePick);
    item->delay = 0.5f;
    // Starting at 1 s skips the 500 Hz half. The pitch of 2 turns the remaining 1000 Hz into 2000
    // Hz and its one second into half a second. The delays of item and entry add up to 1 s, so the
    // sound lasts from 1 to 1.5 s.
    item->subItems[0] = {
        .audioClip = AudioClip::Decode(MakeSound({{500, 1}, {1000, 1}})), .pitch = 2, .delay = 0.5f, .startAt = 1};
    AudioManager::Play(item);
    Run(3);
    const Mix mix = AudioFixture::Listen();
    EXPECT_NEAR(mix.FindBegin(), 1, 0.05);
    EXPECT_NEAR(mix.FindEnd(), 1.5, 0.05);
    EXPECT_GT(mix.HowLoud(2000, 1.1, 1.4), 0.1);
    ExpectAllAreBack();
}

TEST_F(AudioItemTest, AnItemIsRefusedTooSoonOrTooOften) {
    const Ref<AudioItem> item = Make(Mode::SequencePick, 1, 2);
    item->interval = 0.5f;
    item->maxCount = 2;
    // A refused play still returns a player, one that isn't playing, so the result can be used
    // without a null check.
    const auto play = [&] { return AudioManager::Play(item)->IsPlaying(); };
    EXPECT_TRUE(play());
    Run(0.2);
    // Only 0.2 s have passed, less than the interval. The refusal must not restart the interval,
    // or the play at 0.6 s would be refused too.
    EXPECT_FALSE(play());
    Run(0.4);
    EXPECT_TRUE(play());
    Run(0.6);
    // The interval has passed, but the plays from 0 and 0.6 s both still sound, which is the limit
    // of two.
    EXPECT_FALSE(play());
    Run(1);    // the first play has ended
    EXPECT_TRUE(play());
    ExpectAllAreBack();
}

TEST_F(AudioItemTest, AnItemThatIsResetInMidPlayKeepsItsLimit) {
    const Ref<AudioItem> item = Make(Mode::SequencePick, 1, 0.5);
    item->maxCount = 1;
    AudioManager::Play(item);
    // The count of running plays must survive this. The first check below fails if the ended play
    // still counts, the second if its end is subtracted from a count that was already cleared.
    item->Reset();
    Run(1);
    EXPECT_TRUE(AudioManager::Play(item)->IsPlaying());
    EXPECT_FALSE(AudioManager::Play(item)->IsPlaying());
    ExpectAllAreBack();
}

TEST_F(AudioItemTest, AFullGroupRefusesASoundOrStopsAnotherOne) {
    const Ref<AudioItem> first = Make(Mode::SequencePick, 1, 4), second = Make(Mode::SequencePick, 2, 4);
    // Leaves only the 1000 Hz clip, so that the two items can be told apart in the mix.
    second->subItems.erase(second->subItems.begin());
    first->audioGroup = second->audioGroup = MakeAsset<AudioGroup>();
    first->audioGroup->maxCount = 1;
    const Ref<IAudioPlayer> playing = AudioManager::Play(first);
    Run(0.5);
    // In its default mode the full group turns the newcomer away and leaves the running sound
    // alone.
    EXPECT_FALSE(AudioManager::Play(second)->IsPlaying());
    playing->Stop();
    Run(0.5);
    AudioFixture::Listen();

    // Now the group makes room instead: the first item has to fall silent when the second one
    // starts, at 1 s.
    first->audioGroup->eliminationMode = Elimination::StopByLeftTime;
    AudioManager::Play(first);
    Run(1);
    EXPECT_TRUE(AudioManager::Play(second)->IsPlaying());
    Run(1);
    const Mix mix = AudioFixture::Listen();
    EXPECT_EQ(Heard(mix, 0.1, 0.9), 1);
    EXPECT_EQ(Heard(mix, 1.1, 1.9), 2);
    EXPECT_LT(mix.HowLoud(500, 1.1, 1.9), 0.01);
    ExpectAllAreBack();
}

TEST_F(AudioItemTest, ASoundThatMakesRoomFadesOutOnlyOnce) {
    const auto group = MakeAsset<AudioGroup>();
    group->maxCount = 1;
    group->eliminationMode = Elimination::StopByLeftTime;
    for (int i = 1; i <= 4; ++i) {
        const Ref<AudioItem> item = Make(Mode::SequencePick, i, 10);
        // Keeps only the last clip, so item i sounds at 500 * i Hz.
        item->subItems.erase(item->subItems.begin(), item->subItems.end() - 1);
        item->subItems[0].fadeOutTime = 1;
        item->audioGroup = group;
        // Items start every 0.4 s but fade out for a whole second, so several old ones still sound
        // when the next arrives. Those must neither block the newcomer nor be stopped again, as a
        // second stop would begin a new fade-out and prolong the sound. Item 1, for example, fades
        // from 0.4 to 1.4 s.
        EXPECT_TRUE(AudioManager::Play(item)->IsPlaying());
        Run(0.4);
    }
    Run(1.4);
    const Mix mix = AudioFixture::Listen();
    for (int i = 1; i <= 3; ++i) {    // each one starts to fade out when the next one starts, and is silent a second later
        EXPECT_GT(mix.HowLoud(500 * i, 0.4 * i + 0.1, 0.4 * i + 0.8), 0.02) << i;
        EXPECT_LT(mix.HowLoud(500 * i, 0.4 * i + 1.05, 3), 0.002) << i;
    }
    // The last item had no successor, so it still plays in full after the third has faded out at
    // 2.2 s.
    EXPECT_GT(mix.HowLoud(2000, 2.3, 2.9), 0.1);
    ExpectAllAreBack();
}

TEST_F(AudioItemTest, ASourceFollowsATransformAndStaysWhereThatIsDestroyed) {
    SceneObject& ears = SceneObject::Create("ears");
    ears.AddComponent<AudioListener>();
    SceneObject& walker = SceneObject::Create("walker");
    walker.GetTransform().SetPosition({2, 0, 0});
    const Ref<AudioItem> item = Make(Mode::SequenceLoop);
    item->spatialBlend = 1;
    AudioManager::Play(item, &walker.GetTransform());
    Run(1);
    // The source must move along in mid play: the sound changes from the right to the left side.
    walker.GetTransform().SetPosition({-4, 0, 0});
    Run(1);
    // The looping sound outlives the object it follows and keeps the last position, so the third
    // second is as loud as the second one.
    Destroy(&walker);
    Run(1);
    const Mix mix = AudioFixture::Listen();
    const auto loudness = [&](int second, Mix::Side side) { return mix.HowLoud(500, second + 0.2, second + 0.9, side); };
    EXPECT_GT(loudness(0, Mix::Right), 2 * loudness(0, Mix::Left));
    EXPECT_GT(loudness(1, Mix::Left), 2 * loudness(1, Mix::Right));
    EXPECT_NEAR(loudness(1, Mix::Left) / loudness(0, Mix::Right), 0.5, 0.05);    // twice the distance
    EXPECT_NEAR(loudness(2, Mix::Left), loudness(1, Mix::Left), 0.01);
    ExpectAllAreBack();
}

TEST_F(AudioItemTest, DestroyingTheManagerReleasesItsItems) {
    const Ref<AudioItem> item = Make(Mode::SequenceLoop, 2);
    item->subItems[0].fadeOutTime = 0.5f;
    item->maxCount = 1;
    AudioManager::Play(item);
    Run(0.1);
    // A reference to a destroyed object tests as false, which the check below uses to see that the
    // manager is really gone.
    const Ref<SceneObject> old = &AudioManager::Instance().owner;
    Destroy(old);
    Run(0.1);
    EXPECT_FALSE(old);
    // The item was playing with a limit of one when its manager was destroyed, so the replay in
    // here succeeds only if that play was given back.
    ExpectAllAreBack();    // the next call creates a new manager
}

TEST_F(AudioItemTest, ASoundWithoutAPositionPlaysAtThatOfItsPool) {
    SceneObject& ears = SceneObject::Create("ears");
    ears.AddComponent<AudioListener>();
    SceneObject &mill = SceneObject::Create("mill"), &attic = SceneObject::Create("attic");
    mill.GetTransform().SetPosition({2, 0, 0});
    // The first transform takes the sources in use, the second the free ones. No position is given
    // below, so the sound has to come from the mill, on the right.
    const auto pool = MakeAsset<AudioSourcePool>(&mill.GetTransform(), &attic.GetTransform());
    const Ref<AudioItem> item = Make(Mode::SequenceLoop, 2);
    item->spatialBlend = 1;
    const Ref<IAudioController> controller = item->Play(pool);
    controller->Play();
    // Without the manager, the caller must update the controller each frame, and the second clip,
    // due at 1 s, depends on that. The frames have to reach beyond 1.4 s, where the last window
    // ends.
    for (int i = 0; i < 75; ++i) {
        RunFrame();
        controller->Update();
    }
    controller->FinshAudio();
    const Mix mix = AudioFixture::Listen();
    EXPECT_GT(mix.HowLoud(500, 0.2, 0.9, Mix::Right), 2 * mix.HowLoud(500, 0.2, 0.9, Mix::Left));
    EXPECT_GT(mix.HowLoud(1000, 1.1, 1.4, Mix::Right), 2 * mix.HowLoud(1000, 1.1, 1.4, Mix::Left));
}

// Scripts call controllers directly.
TEST_F(AudioItemTest, AControllerTakesItsCallsInAnyOrder) {
    SceneObject &used = SceneObject::Create("used"), &spare = SceneObject::Create("spare");
    const auto pool = MakeAsset<AudioSourcePool>(&used.GetTransform(), &spare.GetTransform());
    for (const Mode mode : {Mode::SequencePick, Mode::SequenceLoop}) {
        const Ref<AudioItem> item = Make(mode, 2);
        // Each round needs the only play the item allows. If the round before did not give it
        // back, Play returns the dummy controller and the assertion ends the test.
        item->maxCount = 1;
        item->subItems[0].fadeOutTime = 0.1f;
        for (int round = 0; round < 50; ++round) {
            const Ref<IAudioController> controller = item->Play(pool);
            ASSERT_NE(controller, AudioDummyController::Default()) << "round " << round;
            for (int call = 0; call < 20; ++call) {
                switch (Random::Below(7)) {
                    case 0:
                        controller->Play();
                        break;
                    case 1:
                        controller->Update();
                        break;
                    case 2:
                        controller->Stop();
                        break;
                    case 3:
                        // Positions that are not a number or are huge must pass without a message
                        // in the log.
                        controller->SetPosition(Vector3(std::nanf(""), 1e30f, 0));
                        break;
                    case 4:
                        // Odd calls attach the source to a transform, even ones pass null.
                        controller->SetTransform(call % 2 ? &used.GetTransform() : nullptr);
                        break;
                    case 5:
                        // Finishing is possible only from call 11 on, so the controller first
                        // lives through a good number of other calls, and the remaining ones then
                        // hit a finished controller. Before that, this case lets time pass, as
                        // long as the first clip's fade-out.
                        call > 10 ? controller->FinshAudio() : Run(0.1);
                        break;
                    case 6:
                        EXPECT_GE(controller->GetLeftTime(), 0);
                        break;
                }
            }
            // May well be the second time for this controller, which must do no harm.
            controller->FinshAudio();
            EXPECT_FALSE(controller->IsPlaying());
            EXPECT_TRUE(used.GetChildren().empty());
            // Exactly one free source after each round shows that the rounds reuse the same one
            // instead of adding more.
            EXPECT_EQ(spare.GetChildren().size(), 1u);
        }
    }
    EXPECT_THAT(log.Take(), testing::IsEmpty());
}

TEST_F(AudioItemTest, ItemsWithMissingPartsAreHarmless) {
    EXPECT_TRUE(Make(Mode::SequencePick)->IsValid());
    const Ref<AudioItem> item = Make(Mode::SequenceLoop, 2);
    item->subItems[0].audioClip = nullptr;    // the item has an entry without a clip
    EXPECT_FALSE(item->IsValid());
    const Ref<IAudioPlayer> player = AudioManager::Play(item);
    Run(1);
    // The entry without a clip is passed over without taking up time: the second clip is already
    // heard in the first second.
    EXPECT_EQ(Heard(AudioFixture::Listen(), 0.2, 0.9), 2);
    player->Stop();

    for (const float number : {-1.0f, -1e30f, 1e30f}) {
        const Ref<AudioItem> wild = Make(Mode::RandomPick, 2);
        for (AudioSubItem& choice : wild->subItems)
            choice = {.audioClip = choice.audioClip,
                      .weight = number,
                      .volume = number,
                      .pitch = number,
                      .startAt = number,
                      .fadeInTime = number,
                      .fadeOutTime = number};
        AudioManager::Play(wild);
        // Set only after a first play, since a huge delay would keep the sound from starting and
        // the other extreme values from being used.
        wild->subItems[0].delay = wild->subItems[1].delay = number;
        AudioManager::Play(wild);
        Run(0.5);
    }
    AudioManager::Play(MakeAsset<AudioItem>());    // an item without any clips
    // Has to come before the null item, which does write a message.
    EXPECT_THAT(log.Take(), testing::IsEmpty());
    EXPECT_FALSE(AudioManager::Play(nullptr)->IsPlaying());
    EXPECT_THAT(log.Take(), testing::ElementsAre("There is no sound to play"));
}

}    // namespace
}    // namespace client
