/*
 * Steps tweens by hand and checks what they write and which callbacks they call, so that no result
 * depends on a clock. A test starts tweens through TweenManager, then hands seconds to
 * TweenManager::Update, first the scaled and then the unscaled time, and reads the variable that
 * the setter wrote. Callbacks append letters to a string, which turns their order and number into
 * one comparison. The curves of Ease and the mixing of values are tested directly, without a
 * running tween.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/lua/Modules.h"
#include "engine/object/Describe.h"
#include "engine/tween/TweenManager.h"
#include "support/Evaluate.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::FloatNear;

class TweenTest : public testing::Test {
protected:
    TweenTest() {
        DescribeObjects();
        DescribeTweens();
    }
    // The functions of the tweens hold `this` or variables of a test, so the tweens must not stay
    // in the manager after it.
    ~TweenTest() override {
        TweenManager::KillAll();
        FinishDestroys();
    }
    // Linear, so that expected values follow by proportion. The getter is read when the tween
    // begins to move and not here, so a test may still change `value` during a delay.
    Tweener& Start(float end, float seconds) {
        Tweener& tween = TweenManager::To<float>([this] { return value; }, [this](float now) { value = now; }, end, seconds);
        tween.SetEase(Ease::Linear);
        return tween;
    }
    void Note(const std::string& text) { notes += text; }

    float value = 0;
    std::string notes;
};

TEST(Ease, EveryCurveLeadsFromTheStartToTheEnd) {
    DescribeTweens();
    const EnumInfo& eases = EnumOf<Ease>();
    // The checks below compare eases with < and >= and so rely on the order of the enum. A curve
    // that is added must fit into it, and this count fails first.
    ASSERT_EQ(eases.values.size(), 38u);
    for (const auto& [name, number] : eases.values) {
        const Ease ease = static_cast<Ease>(number);
        EXPECT_EQ(ApplyEase(ease, 1), 1) << name;
        if (ease == Ease::Jump) continue;
        EXPECT_NEAR(ApplyEase(ease, 0), 0, 1e-6) << name;
        if (ease >= Ease::Blink) continue;
        // Neighbouring points lie a hundredth of the time apart, and within that a curve may not
        // move by 0.16 or more.
        for (float part = 0.01f; part <= 1.0f; part += 0.01f)
            EXPECT_LT(std::abs(ApplyEase(ease, part) - ApplyEase(ease, part - 0.01f)), 0.16f) << name << " leaps at " << part;
        if (ease < Ease::InSine) continue;
        // At half of the time, "In" has covered less than half of the way, "Out" more, and "InOut" exactly half.
        const int member = (number - static_cast<int>(Ease::InSine)) % 3;
        const float half = ApplyEase(ease, 0.5f);
        // From InSine on the curves come in threes. The fifth of them has the distance 4 from
        // InSine, and 4 % 3 = 1 makes it an "Out".
        EXPECT_TRUE(member == 0 ? half < 0.5f : member == 1 ? half > 0.5f : std::abs(half - 0.5f) < 1e-5f) << name << half;
    }
    EXPECT_FLOAT_EQ(ApplyEase(Ease::InOutQuad, 0.25f), 0.125f);
    EXPECT_FLOAT_EQ(ApplyEase(Ease::OutCirc, 0.5f), std::sqrt(0.75f));
    // InBack first pulls back below the start, so results are not confined to 0 to 1.
    EXPECT_LT(ApplyEase(Ease::InBack, 0.4f), -0.09f);
    // 1e10 does not fit into an int, yet the answer must be exactly 0 or 1.
    EXPECT_THAT(ApplyEase(Ease::Blink, 0.3f, 1e10f), testing::AnyOf(0, 1));
}

TEST(Mix, EveryKindOfValueIsExactAtItsEnd) {
    EXPECT_EQ(Mix(0.1f, 0.7f, 1), 0.7f);
    // 25.7 is rounded, not cut to 25.
    EXPECT_EQ(Mix(0, 100, 0.257f), 26);
    // This is 2^53 + 1, which a double cannot hold, so the end must not pass through floating
    // point.
    EXPECT_EQ(Mix<std::int64_t>(-5, 9007199254740993, 1), 9007199254740993);
    EXPECT_EQ(Mix<std::uint64_t>(0, ~0ull, 1), ~0ull);
    // Otherwise 5 + (0 - 5) * 1.2 = -1 would wrap around to a huge number.
    EXPECT_EQ(Mix<std::uint32_t>(5, 0, 1.2f), 0u) << "held inside the range";
    EXPECT_EQ(Mix(Color{0, 0, 0, 1}, Color{1, 0.5f, 0, 0}, 0.5f), (Color{0.5f, 0.25f, 0, 0.5f}));
    EXPECT_EQ(Mix(Rectangle{0, 0, 10, 10}, Rectangle{10, 20, 30, 10}, 0.5f), (Rectangle{5, 10, 20, 10}));
    EXPECT_NEAR(ToEuler(Mix(noRotation, FromEuler({0, 90, 0}), 0.5f)).y, 45, 0.001);

    // Tags do not count as letters. There are two letters of three bytes and the four characters
    // of " 1<2", so 0.17 * 6 = 1.02 shows one letter. The lone "<" is text: it is missing at 0.
    const std::string text = "<b>\xE4\xBD\xA0\xE5\xA5\xBD</b> 1<2";
    EXPECT_EQ(Mix({}, text, 0), "<b></b>");
    EXPECT_EQ(Mix({}, text, 0.17f), "<b>\xE4\xBD\xA0</b>") << "a letter is never cut";
    EXPECT_EQ(Mix({}, text, 1), text);
    // "[star]" counts as one and makes four with "!", the space and the last "[", so 0.25 * 4 = 1
    // shows just the emoji.
    const std::string link = "<button><3>[star]!</button> [";
    EXPECT_EQ(Mix({}, link, 0), "<button><3></button>");
    EXPECT_EQ(Mix({}, link, 0.25f), "<button><3>[star]</button>") << "an emoji is never cut";
    EXPECT_EQ(Mix({}, link, 1), link);
}

TEST_F(TweenTest, AValueMovesByTheTimeHandedInAndStopsAtItsEnd) {
    // The Ref turns empty when the tween is gone, which is how its end is seen below.
    Ref<Tween> tween = &Start(10, 2).SetDelay(1).OnStart([&] { Note("s"); }).OnUpdate([&] { Note("u"); }).OnComplete([&] {
        Note("c" + ToText(value));
    });
    value = 4;
    TweenManager::Update(0.5f, 0);
    EXPECT_EQ(value, 4);
    value = 5;    // the tween starts from the value at the end of the delay
    // Half a second finishes the delay, and the remaining second is half of the length: 5 + (10 -
    // 5) / 2 = 7.5.
    TweenManager::Update(1.5f, 0);
    EXPECT_EQ(value, 7.5f);
    tween->Pause();
    TweenManager::Update(9, 9);
    EXPECT_EQ(value, 7.5f);
    tween->Play();
    TweenManager::Update(9, 0);
    EXPECT_EQ(notes, "suuc10");
    EXPECT_FALSE(tween);
    EXPECT_EQ(TweenManager::CountActive(), 0);

    Start(20, 1).SetUnscaled();
    // The 5 scaled seconds must not count. Half an unscaled second leads from 10 to 15.
    TweenManager::Update(5, 0.5f);
    EXPECT_EQ(value, 15);
}

TEST_F(TweenTest, ScriptsCountToALargeNumberExactly) {
    lua::ScriptReader noFiles;
    lua::State state(noFiles);
    lua::Modules(state).AddClass(FindType("TweenManager"));
    // A float would turn 123456789 into 123456792, so numbers from scripts need a wider type all
    // the way.
    Evaluate(state, "gold = 0 TweenManager.To(function() return gold end, function(now) gold = now end, 123456789, 1)");
    TweenManager::Update(2, 0);
    EXPECT_EQ(Evaluate(state, "return gold"), "123456789");
}

TEST_F(TweenTest, LoopsStartOverGoBackOrGoOn) {
    const auto values = [&](LoopType type) {
        value = 0;
        notes.clear();
        Start(10, 1).SetLoops(3, type).OnLoop([&] { Note("l"); });
        std::vector<float> seen;
        // Three loops last six of these steps. The seventh shows that the value then rests.
        for (int i = 0; i < 7; ++i) {
            TweenManager::Update(0.5f, 0);
            seen.push_back(value);
        }
        return seen;
    };
    // On a whole second, Restart already shows the start of the next loop, except after the last
    // one.
    EXPECT_THAT(values(LoopType::Restart), ElementsAre(5, 0, 5, 0, 5, 10, 10));
    EXPECT_THAT(values(LoopType::BackAndForth), ElementsAre(5, 10, 5, 0, 5, 10, 10));
    EXPECT_THAT(values(LoopType::Incremental), ElementsAre(5, 10, 15, 20, 25, 30, 30));
    // The notes are cleared for each type, so these come from the last run. The end of the final
    // loop is told as well.
    EXPECT_EQ(notes, "lll");

    Ref<Tween> endless = &Start(1, 0.1f).SetLoops(-1);
    TweenManager::Update(1000, 0);
    EXPECT_TRUE(endless);
}

TEST_F(TweenTest, NoNumberOfLoopsHoldsUpTheFrame) {
    constexpr int most = std::numeric_limits<int>::max();
    int told = 0;
    // Turns a walk through billions of loops into a failure instead of a hang. The count is shared
    // by the three parts of this test.
    const auto count = [&] {
        if (++told > 100000) throw std::runtime_error("it goes through all its loops");
    };
    Start(10, 1).SetLoops(most - 1, LoopType::BackAndForth).OnLoop(count).OnComplete([&] { Note("c"); });
    TweenManager::Update(0.5f, 0);
    TweenManager::KillAll(true);
    EXPECT_EQ(value, 0) << "an even number of loops ends at the start";
    EXPECT_EQ(notes, "c");

    // Loops inside of loops multiply.
    Tween* nested = &Start(10, 1).SetLoops(900).OnLoop(count);
    // 900 loops on five levels make about 5.9e14 passes of the innermost tween, so Kill has to
    // find the end without playing them.
    for (int i = 0; i < 4; ++i) nested = &TweenManager::NewSequence().Append(nested).SetLoops(900);
    nested->Kill(true);
    EXPECT_EQ(value, 10);

    const Ref<Tween> endless = &Start(1, 0.1f).SetLoops(-1).OnLoop(count);
    // The first step alone spans ten million loops, and the others more than an int can count.
    for (const float seconds : {1e6f, 1e30f, std::numeric_limits<float>::infinity()}) TweenManager::Update(seconds, 0);
    ASSERT_TRUE(endless);
    endless->Kill(true);
}

TEST_F(TweenTest, SequencesNestNeitherInACircleNorWithoutEnd) {
    Sequence& inner = TweenManager::NewSequence().Append(&Start(10, 1));
    Sequence& outer = TweenManager::NewSequence().Append(&inner);
    // outer already holds inner, so this would close a circle. The tween inside must still arrive.
    inner.Append(&outer);
    TweenManager::Update(1, 0);
    EXPECT_EQ(value, 10);

    Sequence* top = &TweenManager::NewSequence();
    // The exact limit is left open: any depth below 1000 may throw.
    EXPECT_THROW(for (int i = 0; i < 1000; ++i) top = &TweenManager::NewSequence().Append(top), std::runtime_error);
}

TEST_F(TweenTest, KillingStopsItWhereItIsOrAtItsEnd) {
    Ref<Tween> tween = &Start(10, 1).OnComplete([&] { Note("c"); }).OnKill([&] { Note("k"); });
    TweenManager::Update(0.5f, 0);
    tween->Kill();
    EXPECT_EQ(value, 5);
    EXPECT_EQ(notes, "k");
    EXPECT_FALSE(tween);

    // This also works from inside its own callbacks.
    Ref<Tween> own = &Start(10, 1).OnComplete([&] { own->Kill(true), Note("c"); }).OnUpdate([&] { own->Kill(true); });
    // OnUpdate kills the tween, which completes it, and OnComplete kills it again. A single "c"
    // shows that the nested call does not complete it twice.
    TweenManager::Update(0.1f, 0);
    EXPECT_EQ(value, 10);
    EXPECT_EQ(notes, "kc");
    EXPECT_FALSE(own);

    // Here the tween is destroyed while Kill is still at work on it, and OnKill must not run
    // again.
    Ref<Tween> twice = &Start(10, 1).OnKill([&] { DestroyNow(twice), Note("d"); });
    twice->Kill();
    EXPECT_EQ(notes, "kcd");

    for (int i = 0; i < 3; ++i) Start(0, 1).OnKill([&] { Start(3, 1); });
    TweenManager::KillAll();
    EXPECT_EQ(TweenManager::CountActive(), 3) << "those that the callbacks started";
    TweenManager::Update(2, 0);
    EXPECT_EQ(value, 3);
}

TEST_F(TweenTest, AFailingTweenEndsAloneAndNewOnesWaitForTheNextFrame) {
    TweenManager::FromTo(0, 1, 5, [](int) { throw std::runtime_error("the control is gone"); });
    Start(10, 1).OnUpdate([&] {
        // The notes are empty in the first update only, so this adds a single tween.
        if (notes.empty()) TweenManager::FromTo(0.0f, 1.0f, 1, [&](float now) { Note(ToText(now) + " "); }).SetEase(Ease::Linear);
        Note("u");
    });
    TweenManager::Update(0.5f, 0);
    EXPECT_EQ(TweenManager::CountActive(), 2);
    EXPECT_EQ(notes, "u");
    TweenManager::Update(0.25f, 0);
    // The new tween gets the 0.25 of the second update and nothing of the 0.5 in which it was
    // made.
    EXPECT_EQ(notes, "uu0.25 ");
    TweenManager::Update(0, 0);
    EXPECT_EQ(value, 7.5f);
}

TEST_F(TweenTest, ASequencePlaysItsPartsInTheirOrderAndBackwards) {
    float other = 0;
    // Timeline in seconds: "a" at 0, to 10 until 0.1, to 30 and beside it `other` to 1 until 0.3,
    // a pause until 0.6, then "c".
    const auto build = [&]() -> Sequence& {
        value = other = 0;
        notes.clear();
        return TweenManager::NewSequence()
            .AppendCallback([&] { Note("a"); })
            .Append(&Start(10, 0.1f))
            .Append(&Start(30, 0.2f).OnComplete([&] { Note("b"); }))
            .Join(&TweenManager::To<float>([&] { return other; }, [&](float now) { other = now; }, 1.0f, 0.2f)
                       .SetEase(Ease::Linear))
            .AppendInterval(0.3f)
            .AppendCallback([&] { Note("c"); });
    };
    build();
    std::vector<float> seen;
    for (int i = 0; i < 8; ++i) {
        TweenManager::Update(0.1f, 0);
        seen.push_back(std::round(value));
    }
    EXPECT_THAT(seen, ElementsAre(10, 20, 30, 30, 30, 30, 30, 30));
    EXPECT_EQ(other, 1);
    EXPECT_EQ(notes, "abc");
    EXPECT_EQ(TweenManager::CountActive(), 0);

    build().SetLoops(2, LoopType::BackAndForth);
    TweenManager::Update(0.6f, 0);
    EXPECT_EQ(value, 30);
    // 0.5 back from the end at 0.6 is the place 0.1, where the first tween had just reached 10.
    TweenManager::Update(0.5f, 0);
    EXPECT_NEAR(value, 10, 0.01);
    TweenManager::Update(0.1f, 0);
    EXPECT_NEAR(value, 0, 0.01);
    EXPECT_NEAR(other, 0, 0.01);
}

TEST_F(TweenTest, ScriptsMakeTweensAndHoldThem) {
    lua::ScriptReader reader;
    lua::State state(reader);
    lua::Modules modules(state);
    for (const char* name : {"Tween", "Sequence", "TweenManager", "Tweener"})
        modules.AddClass(FindType("Tween.Tweens." + std::string(name)));
    modules.AddEnum<Ease>();
    modules.AddCallback<TweenGetter<int>>("Getter_int");
    state.Run(R"(
        x, n, place, log = 1, 0, Vector3, ''
        fade = TweenManager.To(function() return x end, function(value) x = value end, 3, 1)
            :SetEase(Ease.Linear):OnComplete(function() log = log .. 'done' end)
        TweenManager.To(Getter_int(function() return 0 end), function(value) n = value end, 3, 1):SetEase(Ease.Linear)
        TweenManager.Sequence():AppendInterval(0.25):AppendCallback(function() log = log .. 'tick ' end)
        function Report() return x .. ' ' .. n .. ' ' .. log .. tostring(fade:IsPlaying()) end)",
              "test");
    TweenManager::Update(0.5f, 0);
    // Halfway, x is 1 + 2 / 2 = 2. Getter_int makes the other tween one of whole numbers, so its
    // 1.5 is rounded to 2.
    EXPECT_EQ(state.GetFunction("Report").Call<std::string>(), "2 2 tick true");
    TweenManager::Update(0.5f, 0);
    // The script still holds `fade`, but the tween has ended, so using it must raise a Lua error.
    EXPECT_THROW(state.GetFunction("Report").Call<std::string>(), lua::LuaException);
    state.Run("assert(log == 'tick done')", "test");
}

TEST_F(TweenTest, ATweenOfInfiniteLengthDoesNotMove) {
    constexpr float never = std::numeric_limits<float>::infinity();
    float other = 0;
    Start(10, never);
    TweenManager::NewSequence().AppendInterval(never).Append(
        &TweenManager::To<float>([&] { return other; }, [&](float now) { other = now; }, 1.0f, 1));
    Start(20, 1).SetDelay(never);
    for (int i = 0; i < 3; ++i) TweenManager::Update(0.5f, 0);
    EXPECT_NEAR(value, 0, 1e-6);
    EXPECT_EQ(other, 0);
    TweenManager::KillAll(true);
    // Both tweens of `value` are completed, and the one started later has the last word.
    EXPECT_EQ(value, 20);
    EXPECT_EQ(other, 1);
}

TEST_F(TweenTest, AnEndlessLoopOfNoLengthDoesNotHoldUpTheFrame) {
    int loops = 0;
    Start(1, 1e-9f).SetLoops(-1).OnLoop([&] { ++loops; });
    // 0.3 seconds hold 300 million of these loops. The value rests at its end, and OnLoop is not
    // called.
    TweenManager::Update(0.3f, 0.3f);
    EXPECT_EQ(value, 1);
    EXPECT_EQ(loops, 0);
}

}    // namespace
}    // namespace engine
