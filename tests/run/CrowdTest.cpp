// Runs the sample with many other players on the map.
#include <deque>
#include <iostream>
#include <random>

#include "actors/render/ActorRender.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "engine/audio/Sound.h"
#include "engine/base/MemoryUse.h"
#include "engine/ui/controls/ScrollView.h"
#include "guests/Guests.h"
#include "run/SampleFixture.h"
#include "scene/RSceneEngine.h"
#include "support/Rounds.h"
#include "tools/server/Player.h"

namespace client {
namespace {

using server::Message;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr int wood = 2;    // the scene's number

class CrowdTest : public SampleFixture {
protected:
    static void Tell(const std::string& script) { GameRoot::Instance()->ExecuteGm(script); }
    /// The player's body and clothes, as far as they are loaded.
    static std::vector<ActorRender*> FigureOf(const std::string& name) {
        SceneObject* person = Scene::FindRoot(name);
        return person ? person->GetComponentsInChildren<ActorRender>(true) : std::vector<ActorRender*>();
    }
    static bool IsShown(const ActorRender& look) {
        return std::ranges::any_of(look.renderList, [](const ActorRender::RenderItem& item) {
            return item.renderer && item.renderer->IsActiveAndEnabled() && !item.renderer->isForcedOff;
        });
    }
    /// Runs frames, and lets the guests act for the same time.
    void Live(std::initializer_list<Guests*> crowds, int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            for (Guests* guests : crowds) guests->Live(Clock::GetStep());
            RunFrames(1);
        }
    }
};

TEST_F(CrowdTest, TheNearOnesComeFirstAndNobodyIsSeenHalfDressed) {
    ServerProcess server;
    Play(server.gamePort);
    std::deque<Player> others;
    const std::string names = "123456789";    // each is called after his distance in metres from the player's place of arrival
    for (const char name : std::string("729418365")) {
        Player& one = others.emplace_back(server.gamePort);
        one.Say(Message::Login, std::string(1, name));
        one.Say(Message::Move, 0.0f, 0.0f, static_cast<float>(name - '0') - 7);
    }
    HoldAnswers({"villager_scarf"});
    Enter("Kai");
    ASSERT_TRUE(WaitForCompany("10"));
    std::string came;
    const auto look = [&] {
        int count = 0, shown = 0;
        for (const char name : names) {
            const std::vector<ActorRender*> figure = FigureOf(std::string(1, name));
            if (!figure.empty() && came.find(name) == came.npos) came += name, ++count;
            const auto parts = std::ranges::count_if(figure, [](const ActorRender* look) { return IsShown(*look); });
            EXPECT_TRUE(parts == 0 || parts == 2) << name << " is half dressed";
            shown += parts == 2;
        }
        EXPECT_LE(count, 1) << "at most one player appears in a frame";
        return shown;
    };
    for (int frame = 0; frame < 20; ++frame) {
        RunFrames(1);
        EXPECT_EQ(look(), 0);
    }
    HoldAnswers({});
    EXPECT_TRUE(RunUntil([&] { return look() >= 5; }));
    EXPECT_TRUE(RunUntil([&] { return look(), came.size() == names.size(); }));
    EXPECT_EQ(came, names);
}

TEST_F(CrowdTest, AMissingFigureCostsTheServerLittleAndComesBack) {
    ServerProcess server;
    Play(server.gamePort);
    Answer(server.gamePort, {{FindDownload("/actors/villager"), ""}});
    Guests guests(server.gamePort);
    guests.SetCount(10);
    Enter("Kai");
    ASSERT_TRUE(WaitForCompany("11"));
    constexpr int framesAMinute = 60;
    Clock::SetStep(60.0 / framesAMinute);
    Live({&guests}, 2 * framesAMinute);
    TakeRequests();
    Live({&guests}, framesAMinute);
    const std::vector<std::string> requests = TakeRequests();
    EXPECT_LT(std::ranges::count_if(requests, [](const std::string& path) { return path.starts_with("/actors/"); }), 30)
        << "in the third minute";

    Answer(server.gamePort);
    Live({&guests}, framesAMinute + 10);    // longer than any pause
    Clock::SetStep(0.02);
    EXPECT_TRUE(RunUntil([&] {
        return std::ranges::count_if(Scene::Roots(), [](SceneObject* root) { return !FigureOf(root->name).empty(); }) > 10;
    }));
}

TEST_F(CrowdTest, NoNameKeepsItsSizeWhenTheCameraGoesFarAway) {
    ServerProcess server;
    Play(server.gamePort);
    Guests guests(server.gamePort);
    guests.SetCount(30);
    Enter("Kai");
    ASSERT_TRUE(WaitForCompany("31"));
    const auto countNames = [] {
        const std::vector<SceneObject*>& tags = Find("isle/Tags")->GetChildren();
        return std::ranges::count_if(tags, [](SceneObject* tag) { return tag->GetTransform().GetLocalScale().x > 0; });
    };
    ASSERT_TRUE(RunUntil([&] { return countNames() > 25; }));
    const auto distance = [] { return glm::length(Camera::Main()->GetTransform().GetPosition()); };
    Click("isle/View");
    ASSERT_TRUE(RunUntil([&] { return distance() > 60; }));
    RunFrames(2);
    EXPECT_EQ(countNames(), 0);
}

TEST_F(CrowdTest, NothingGrowsWhileThePlayerTravelsAndManyComeAndGo) {
    const int minutes = Rounds(4), warmMinutes = std::min(minutes / 2, 10), count = IsLongRun() ? 200 : 24;
    constexpr int framesAMinute = 240;
    ServerProcess server;
    Play(server.gamePort);
    Enter("Kai");
    ASSERT_TRUE(Settle());
    log.Clear();
    Clock::SetStep(60.0 / framesAMinute);
    Guests onTheIsle(server.gamePort), inTheWood(server.gamePort, wood);
    // Lets the pools free what is unused, which they do only when memory is short. How much it is depends on the players that were
    // there.
    const auto freeUnused = [this] {
        WebGLMemory::measure = [] { return MemoryUse{.reserved = 700 << 20}; };
        Clock::Advance(1200);
        RunFrames(300);
        WebGLMemory::measure = MemoryUse::Read;
    };
    Holdings warm;
    float warmScripts = 0;
    for (int minute = 1; minute <= minutes; ++minute) {
        const std::clock_t start = std::clock();
        onTheIsle.SetCount(count);
        inTheWood.SetCount(count / 2);
        const bool isGoing = minute % 2 == 1;
        Travel(isGoing ? wood : server::firstScene);
        Live({&onTheIsle, &inTheWood}, framesAMinute);
        ASSERT_TRUE(RunUntil([&] { return RSceneEngine::GetLinkTransform(isGoing ? "to_cave" : "to_wood"); }));
        EXPECT_TRUE(WaitForCompany(std::to_string(1 + (isGoing ? count / 2 : count)).c_str()));
        const double work = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
        if (minute != warmMinutes && minute != minutes) continue;

        onTheIsle.SetCount(0);
        inTheWood.SetCount(0);
        ASSERT_TRUE(WaitForCompany("1 "));
        RunFrames(20);    // until the last players have faded out
        freeUnused();
        ASSERT_TRUE(Settle());
        const float scripts = CollectScriptGarbage();
        RunFrames(2);    // frees the objects that the collected garbage referred to
        const Holdings now = Holdings::Count();
        std::cout << "minute " << minute << ": " << testing::PrintToString(now) << ", scripts " << scripts << " kB, heap "
                  << MemoryUse::Read().inUse << " bytes, " << work << " s of work\n";
        if (minute == warmMinutes) {
            warm = now;
            warmScripts = scripts;
        } else {
            EXPECT_TRUE(HoldsNoMoreThan(warm));
            // Up to 200 lines of talk are kept, and the scripts' table of texts may grow by 32 kB at once.
            EXPECT_LT(scripts, warmScripts + 90) << "kB";
        }
    }
    EXPECT_THAT(log.WarningsAndErrors(), ElementsAre());
}

TEST_F(CrowdTest, ARestartAtAnyMomentLeavesNothingBehind) {
    ServerProcess server;
    Guests guests(server.gamePort);
    guests.SetCount(20);
    std::mt19937 random;
    const std::function<void()> moments[] = {
        [&] { Travel(wood); },
        [&] { PlayArrival(); },
        [&] {
            Click("isle/Bag");
            ASSERT_TRUE(WaitFor("bag/Panel/Details/Icon"));
            RunFrames(5);
            Touch(SDL_FINGERDOWN, "bag/Panel/Details/Icon");
            Touch(SDL_FINGERMOTION, "quick/First");
        },
        [&] {
            GameRoot::ReportUrl = ServerUrl() + "/upload";
            GameRoot::Instance()->UploadFile("a.txt", std::string(100000, 'a'), "text/plain", [](bool, const std::string&) {});
        },
        [&] { guests.SetCount(guests.GetCount() == 20 ? 40 : 20); },
    };
    constexpr int kinds = std::size(moments);
    int visit = 0;
    const auto leave = [&] {
        moments[visit++ % kinds]();
        const int frames = static_cast<int>(random() % 60);
        SCOPED_TRACE("after " + std::to_string(frames) + " frames");
        Live({&guests}, frames);
        GameRoot::Instance()->Restart();
    };
    Holdings warm;    // after one restart of each kind
    VisitAndRestart(Rounds(kinds + 3), server.gamePort, leave, [&] {
        if (visit == kinds) warm = Holdings::Count();
        if (visit > kinds) {
            EXPECT_TRUE(HoldsNoMoreThan(warm));
        }
    });
}

TEST_F(CrowdTest, TypedTextAndTheScrollPositionStayWhileOthersTalk) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("Kai");
    Player anna(server.gamePort);
    anna.Say(Message::Login, "Anna");
    anna.Say(Message::Move, 2.0f, 0.0f, 3.0f);
    int said = 0;
    const auto talk = [&](int lines) {
        for (int i = 0; i < lines; ++i) anna.Say(Message::Chat, "no" + std::to_string(++said) + ".");
        ASSERT_TRUE(
            RunUntil([&] { return TextOf("isle/Talk/Text").find("no" + std::to_string(said) + ".") != std::string::npos; }));
        RunFrames(3);
    };
    talk(60);
    Type("isle/Words", "not yet sa");
    Click("isle/Talks");
    ASSERT_TRUE(WaitFor("talks/Panel/List"));
    RunFrames(5);
    ScrollView& view = *Find("talks/Panel/List")->GetComponent<ScrollView>();
    view.SetNormalizedPosition(RectAxis::Vertical, 0.5f);
    RunFrames(3);
    const auto rows = [&] {
        std::map<long, std::string> seen;    // the rows' texts by their height
        for (Text* text : view.owner.GetComponentsInChildren<Text>())
            seen[std::lround(text->owner.GetTransform().GetPosition().y * 1000)] = text->GetText();
        return seen;
    };
    const auto before = rows();
    EXPECT_GE(before.size(), 4);
    for (int i = 0; i < 5; ++i) {
        talk(10);
        EXPECT_EQ(rows(), before);
    }
    EXPECT_EQ(Find("isle/Words")->GetComponent<InputField>()->GetText(), "not yet sa");
}

TEST_F(CrowdTest, TheStepsOfHundredsLeaveRoomForOtherSounds) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("Kai");
    ASSERT_TRUE(Settle());
    ASSERT_TRUE(Sound::OpenFile(folder / "mix.wav"));    // sounds only play when there is an output
    Tell(R"(walkers = {}
        for i = 1, 300 do
            walkers[i] = {place = Vector3(i % 20, 0, -i / 20)}
            require('sounds').Walk(walkers[i])
        end)");
    ASSERT_TRUE(Settle());
    log.Clear();
    for (int i = 0; i < 100; ++i) {
        Tell("for _, walker in ipairs(walkers) do walker.place = walker.place + Vector3(0.3, 0, 0) end");
        RunFrames(2);
        EXPECT_LT(Sound::CountVoices(), 60);
    }
    EXPECT_GT(Sound::CountVoices(), 2) << "music, sea and steps";
    Tell("for _, walker in ipairs(walkers) do walker.isGone = true end walkers = nil");
    EXPECT_THAT(log.WarningsAndErrors(), ElementsAre());
}

}    // namespace
}    // namespace client
