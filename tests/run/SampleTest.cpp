#include <SDL2/SDL.h>

#include <iterator>
#include <random>
#include <set>
#include <sstream>

#include "actors/cutscene/AttachTransform.h"
#include "actors/cutscene/CGController.h"
#include "actors/mounts/ActorAttachment.h"
#include "actors/render/ActorRender.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/warmup/ShaderWarmup.h"
#include "audio/hosts/WebGLWXAudio.h"
#include "audio/hosts/WebGLWebAudio.h"
#include "core/host/WebGLPlayerPrefs.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Sound.h"
#include "engine/base/Clock.h"
#include "engine/base/MemoryUse.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/object/Scene.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Text.h"
#include "engine/web/Web.h"
#include "root/GameRoot.h"
#include "run/SampleFixture.h"
#include "scene/RSceneEngine.h"
#include "support/Mix.h"
#include "support/Rounds.h"
#include "tools/server/Player.h"
#include "tools/server/ServerProcess.h"
#include "ui/buttons/ClickSound.h"
#include "ui/emoji/EmojiTexts.h"
#include "ui/order/OverrideOrderGroupMgr.h"

namespace client {
namespace {

using server::Message;
using testing::HasSubstr;

class SampleTest : public SampleFixture {
protected:
    void VisitAndAskForARestart(int visits) {
        ServerProcess server;
        const auto leave = [&] {
            PlayArrival();
            RunFrames(10);    // then restart before the cutscene ends
            Click("isle/Again");
            Click("message/Panel/Yes");
        };
        std::optional<Holdings> first;
        VisitAndRestart(visits, server.gamePort, leave, [&] {
            if (!first) first = Holdings::Count();
            EXPECT_EQ(Holdings::Count(), *first);
        });
    }
};

TEST_F(SampleTest, PlayersMeetAndTalkOnTheIsle) {
    ServerProcess server;
    Play(server.gamePort);
    Click("login/Panel/Enter");
    EXPECT_THAT(TextOf("login/Panel/State"), HasSubstr("name"));
    Enter("小海");
    EXPECT_EQ(TextOf("isle/Who/Name"), "小海");

    // Two clicks open only one message box, even while it is still being loaded.
    Click("isle/Again");
    Click("isle/Again");
    Click("message/Panel/No");
    EXPECT_TRUE(RunUntil([] { return !Find("message"); }));
    EXPECT_FALSE(Find("SnapShotBackground")) << "the world is drawn again";

    Player anna(server.gamePort);
    anna.Say(Message::Login, "Anna");
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Welcome));
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Moved));
    EXPECT_THAT(anna.heard, HasSubstr("小海"));
    anna.Say(Message::Move, 2.0f, 0.0f, 3.0f);
    EXPECT_TRUE(WaitForCompany("2"));
    anna.Say(Message::Chat, "hello");
    EXPECT_TRUE(RunUntil([] { return TextOf("isle/Talk/Text").find("hello") != std::string::npos; }));
    anna.Say(Message::Chat, "<size=200>{Amber}[smile]");    // emojis and links to things are kept, tags are not
    EXPECT_TRUE(RunUntil([] { return TextOf("isle/Talk/Text").find("Amber") != std::string::npos; }));
    EXPECT_THAT(TextOf("isle/Talk/Text"),
                HasSubstr("＜size=200><color=#8fe0ff><line><button><1>Amber</button></line></color>[smile]"));

    // The panel appends an emoji to the typed text, but only if all of it fits.
    Click("isle/Pick");
    ASSERT_TRUE(WaitFor("isle/Picker/Emojis"));
    RunFrames(2);
    const auto corners = Find("isle/Picker/Emojis")->GetComponent<RectTransform>()->GetWorldCorners();
    const Vector3 first = corners[1] + (corners[2] - corners[1]) * 0.05f + (corners[0] - corners[1]) * 0.25f;
    const Vector2 emoji = WorldToScreenPoint(Scene::Find("GameRoot/UICamera")->GetComponent<Camera>(), first);
    for (const auto& [letters, isFitting] : {std::pair(60, true), std::pair(78, false)}) {
        std::string typed;
        for (int i = 0; i < letters; ++i) typed += "海";
        Type("isle/Words", typed);
        Tap(RoundToInt(emoji.x), Screen::GetHeight() - RoundToInt(emoji.y));
        EXPECT_EQ(Find("isle/Words")->GetComponent<InputField>()->GetText(), typed + (isFitting ? "[smile]" : ""));
    }

    Type("isle/Words", "你好");
    Click("isle/Say");
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Said));    // her own messages come first
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Said));
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Said));
    EXPECT_THAT(anna.heard, HasSubstr("你好"));
    Type("isle/Words", "再见");
    SDL_Event enter{.key = {.type = SDL_KEYDOWN, .keysym = {.sym = SDLK_RETURN}}};    // while no input field has the focus
    SDL_PushEvent(&enter);
    RunFrames(2);
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Said));
    EXPECT_THAT(anna.heard, HasSubstr("再见"));

    // In a slow frame, the last letters and the Return key arrive together.
    Find("isle/Words")->GetComponent<InputField>()->ActivateInputField();
    SDL_Event released{.key = {.type = SDL_KEYUP, .keysym = {.sym = SDLK_RETURN}}};
    SDL_Event begun{.text = {.type = SDL_TEXTINPUT, .text = "bis "}}, last{.text = {.type = SDL_TEXTINPUT, .text = "bald"}};
    SDL_PushEvent(&released);
    SDL_PushEvent(&begun);
    RunFrames(1);
    SDL_PushEvent(&last);
    SDL_PushEvent(&enter);
    RunFrames(2);
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Said));
    EXPECT_THAT(anna.heard, HasSubstr("bis bald"));

    Click("isle/Throw");
    RunFrames(1);    // lets the client send the message
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Thrown));
    const auto seeAStar = [&] {
        EXPECT_TRUE(RunUntil([] { return Scene::Find("Burst(Clone)"); }));
        EXPECT_TRUE(RunUntil([] { return !Scene::Find("Burst(Clone)") && !Scene::Find("Star(Clone)"); }));
    };
    seeAStar();

    // Tap on the ground in the middle of the screen, again and again, as a villager may stand there.
    const Transform& own = Scene::Find("小海")->GetTransform();
    EXPECT_TRUE(RunUntil([&, start = own.GetPosition()] {
        Tap(40, 80);
        return glm::distance(own.GetPosition(), start) > 0.1f;
    }));
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Moved));
    anna.Say(Message::Throw, 4.0f, 0.0f, -2.0f);
    seeAStar();
    anna.stream.close();
    EXPECT_TRUE(WaitForCompany("1"));

    // Another client may allow longer names and texts than ours.
    Player bo(server.gamePort);
    bo.Say(Message::Login, std::string(20'000, 'B'));
    bo.Say(Message::Move, 2.0f, 0.0f, 3.0f);
    EXPECT_TRUE(WaitForCompany("2"));
    bo.Say(Message::Chat, "{1}");
    EXPECT_TRUE(RunUntil([] { return TextOf("isle/Talk/Text").ends_with("{1}"); }));
    EXPECT_THAT(TextOf("isle/Talk/Text"), HasSubstr("<color=#ffd98a>" + std::string(12, 'B') + "</color>"));

    // The lines are above the joystick while the phone is upright, and below it otherwise.
    Click("isle/Pick");    // closes the panel, which also lifts them
    for (const auto& [width, height, place] : {std::tuple(128, 72, 118), std::tuple(72, 160, 356), std::tuple(128, 72, 118)}) {
        SDL_Event turned{
            .window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_SIZE_CHANGED, .data1 = width, .data2 = height}};
        SDL_PushEvent(&turned);
        RunFrames(30);    // less than a second
        EXPECT_EQ(Find("isle/Talk")->GetComponent<RectTransform>()->GetAnchoredPosition().y, static_cast<float>(place));
    }
}

TEST_F(SampleTest, ATapOnTheLightOutsideLeadsOutOfTheCave) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("Kai");
    Travel(3);
    ASSERT_TRUE(WaitFor("place/cave"));
    EXPECT_TRUE(RunUntil([&] {
        if (Find("place/wood")) return true;
        const SceneObject* door = RSceneEngine::GetLinkTransform("door_wood");
        if (!door) return false;    // the player is already travelling
        const Vector3 light = Camera::Main()->WorldToViewport(door->GetTransform().GetPosition() + 2.0f * up);
        Tap(RoundToInt(light.x * static_cast<float>(Screen::GetWidth())),
            RoundToInt((1 - light.y) * static_cast<float>(Screen::GetHeight())));
        RunFrames(20);
        return false;
    }));
}

/// Reads the overlay's numbers by their labels. Other programs read this text, so all labels must be there, in this order.
std::map<std::string, std::string> ReadFigures(const std::string& shown) {
    constexpr const char* labels[] = {
        ", bl:",     ", dc:",       ", all:",    " \nreserve:", " graphic:",   ", heap:",     ", lua:",    ", buffer:",
        ": net:",    ", download:", ", ab:",     ", load:",     "\nanim:",     ", skeleton:", ", rt:",     ", atexture:",
        ", atlas:",  ", mat:",      ", amesh:",  ", template:", "\ngo:",       ",  audio:",   ", asset:",  ", wait:",
        ", policy:", ", steal:",    ", storge:", ", io:",       "\nparticle:", ", screen:",   ", memtag:", ", uiLodStr:"};
    std::map<std::string, std::string> figures;
    std::string label;
    std::size_t start = 0;
    for (const char* next : labels) {
        const std::size_t end = shown.find(next, start);
        if (end == std::string::npos) return ADD_FAILURE() << next << " is missing in " << shown, figures;
        figures[label] = shown.substr(start, end - start);
        label = next;
        start = end + label.size();
    }
    figures[label] = shown.substr(start);
    return figures;
}

TEST_F(SampleTest, TheFiguresOnTheScreenFollowTheGame) {
    // The memory of the process may not grow, as earlier tests have needed more.
    WebGLMemory::measure = [] { return MemoryUse{.reserved = 200 << 20, .inUse = 100 << 20}; };
    ServerProcess server;
    Play(server.gamePort);
    ASSERT_TRUE(WaitFor("login"));
    GameRoot::Instance()->ExecuteGm(
        "StartRoutine(function() require('screens').Open('figures') ShowFPS.SetSwich('true') end) return 'shown'");
    ASSERT_TRUE(WaitFor("figures"));
    ASSERT_TRUE(Settle());
    const auto read = [] { return ReadFigures(TextOf("figures/Safe/Lines/Text")); };
    const auto atLogin = read();

    // Count the draws in the trace. This works because this screen has no instanced draws, which would count as a single call.
    std::string trace;
    RenderTrace::WriteTo(&trace);
    RunFrames(1);
    RenderTrace::Close();
    RunFrames(1);
    int draws = 0;
    std::istringstream lines(trace);
    for (std::string line; std::getline(lines, line);)
        draws += line.find("  draw ") != line.npos || line.find("  blit ") != line.npos;
    EXPECT_THAT(read()[", dc:"], testing::ContainsRegex("^[0-9]+/[0-9]+/" + std::to_string(draws) + "/")) << trace;

    WebGLMemory::measure = [] { return MemoryUse{.reserved = 300 << 20, .inUse = 200 << 20}; };
    Enter("Kai");
    ASSERT_TRUE(Settle());
    RunFrames(60);    // frame rate and memory are measured only once a second
    const auto onTheIsle = read();
    WebGLMemory::measure = MemoryUse::Read;
    // All numbers change except for these, which the visit does not touch or which are always 0 in this build.
    const std::set<std::string> resting = {
        ", bl:", ", heap:", ": net:", "\nanim:", ", skeleton:", ", wait:", ", policy:", ", screen:", ", uiLodStr:"};
    for (const auto& [label, figure] : onTheIsle) {
        if (!resting.contains(label)) {
            EXPECT_NE(figure, atLogin.at(label)) << label;
        }
    }
}

TEST_F(SampleTest, AFingerSendsThePlayerAndGreetsPeopleButASwipeDoesNeither) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("Kai");
    const auto slide = [&](Vector2 from, Vector2 to) {    // from 0 to 1 on each axis
        for (const auto& [type, place] :
             {std::pair(SDL_FINGERDOWN, from), std::pair(SDL_FINGERMOTION, to), std::pair(SDL_FINGERUP, to)}) {
            SDL_Event event{.tfinger = {.type = static_cast<Uint32>(type), .fingerId = 7, .x = place.x, .y = 1 - place.y}};
            SDL_PushEvent(&event);
            RunFrames(2);
        }
    };
    const auto find = [](const char* name) -> Transform& { return Scene::FindRoot(name)->GetTransform(); };
    Transform& kai = find("Kai");
    const Vector3 start = kai.GetPosition();
    const Quaternion ahead = find("View").GetRotation();
    slide({0.35f, 0.4f}, {0.6f, 0.4f});
    RunFrames(10);
    EXPECT_EQ(kai.GetPosition(), start);
    EXPECT_NEAR(Angle(find("View").GetRotation(), ahead), 45, 5) << "it turns the camera";
    slide({0.35f, 0.4f}, {0.35f, 0.4f});
    EXPECT_TRUE(RunUntil([&] { return glm::distance(kai.GetPosition(), start) > 1; }));

    // Another villager may stand in front of the baker for a while.
    EXPECT_TRUE(RunUntil([&] {
        Transform& baker = find("Baker");
        const Vector3 view = Camera::Main()->WorldToViewport(baker.GetPosition() + up);
        slide(view, view);
        RunFrames(20);
        return Angle(baker.GetForward(), kai.GetPosition() - baker.GetPosition()) < 15;
    }));
}

TEST_F(SampleTest, AfterAJourneyTheJoystickRestsUntilTheThumbIsLifted) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("Kai");
    const Transform& kai = Scene::FindRoot("Kai")->GetTransform();
    const auto touch = [&](Uint32 type, float y) {
        SDL_Event event{.tfinger = {.type = type, .fingerId = 1, .x = 0.1f, .y = y}};
        SDL_PushEvent(&event);
        RunFrames(2);
    };
    const auto isWalking = [&] {
        const Vector3 start = kai.GetPosition();
        RunFrames(20);
        return glm::distance(kai.GetPosition(), start) > 0.1f;
    };
    touch(SDL_FINGERDOWN, 0.8f);
    touch(SDL_FINGERMOTION, 0.6f);
    EXPECT_TRUE(isWalking());
    Travel(2);
    ASSERT_TRUE(WaitFor("place/wood"));
    ASSERT_TRUE(Settle());    // until he stands on the ground
    EXPECT_FALSE(isWalking()) << "he could walk straight back through the door";
    touch(SDL_FINGERUP, 0.6f);
    touch(SDL_FINGERDOWN, 0.8f);
    touch(SDL_FINGERMOTION, 0.6f);
    EXPECT_TRUE(isWalking());
    touch(SDL_FINGERUP, 0.6f);
}

TEST_F(SampleTest, TravellersMeetThoseOnTheirMapAndStayWhereNoMapComes) {
    ServerProcess server;
    Play(server.gamePort);
    Answer(server.gamePort, {{FindDownload("/lzmas/cave_main"), ""}});
    Enter("小海");
    Player anna(server.gamePort);
    const auto follow = [&](int scene) {
        anna.Say(Message::Travel, scene);
        anna.Say(Message::Arrive, scene);
        anna.Say(Message::Move, 2.0f, 0.0f, 3.0f);
    };
    anna.Say(Message::Login, "Anna");
    anna.Say(Message::Move, 2.0f, 0.0f, 3.0f);
    ASSERT_TRUE(WaitForCompany("2"));

    Travel(2);
    ASSERT_TRUE(WaitFor("place/wood"));
    EXPECT_TRUE(WaitForCompany("1"));
    follow(2);
    EXPECT_TRUE(WaitForCompany("2"));
    Travel(3);
    Click("message/Panel/Yes");
    EXPECT_TRUE(RSceneEngine::GetLinkTransform("to_cave")) << "he is still in the wood";
    EXPECT_TRUE(WaitForCompany("2"));
    Travel(1);
    ASSERT_TRUE(WaitFor("place/isle"));
    follow(1);
    EXPECT_TRUE(WaitForCompany("2"));
}

TEST_F(SampleTest, TheTitleOfAMapStaysWhileTheLastOneIsFading) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("小海");
    const auto alpha = [] { return Find("place")->GetComponent<CanvasGroup>()->GetAlpha(); };
    ASSERT_TRUE(WaitFor("place/isle"));
    ASSERT_TRUE(RunUntil([&] { return alpha() < 1; }));
    Travel(2);
    ASSERT_TRUE(WaitFor("place/wood"));
    RunFrames(60);
    EXPECT_EQ(alpha(), 1);
}

TEST_F(SampleTest, AMissingGroundIsLoadedLaterOrReportedToThePlayer) {
    ServerProcess server;
    Play(server.gamePort);
    const auto failGround = [&](const std::string& map) {
        const std::string place = "/scenes/map/" + map + "/scenemeshs/";
        std::map<std::string, std::string> answers;
        for (const auto& file : std::filesystem::directory_iterator(folder / ("game/server" + place)))
            answers[place + file.path().filename().string()] = "";
        Answer(server.gamePort, answers);
    };
    failGround("wood");
    Enter("Kai");
    const auto height = [] { return Scene::FindRoot("Kai")->GetTransform().GetPosition().y; };
    const float usual = height();
    Travel(2);
    ASSERT_TRUE(WaitFor("place/wood"));
    EXPECT_GT(height(), usual + 10) << "he waits above the missing ground";
    Answer(server.gamePort);
    EXPECT_TRUE(RunUntil([&] { return height() < usual + 10; }));

    failGround("cave");
    Travel(3);
    ASSERT_TRUE(WaitFor("place/cave"));
    Clock::Advance(20);
    const Ref<GameRoot> root = GameRoot::Instance();
    Click("message/Panel/Yes");
    EXPECT_TRUE(RunUntil([&] { return !root && Find("login"); }));
}

TEST_F(SampleTest, ThePonyGoesWhereItsRiderGoes) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("小海");
    const auto rider = [] { return Scene::Find("小海")->GetComponentInChildren<ActorAttachment>(); };
    const auto run = [](const char* script) { GameRoot::Instance()->ExecuteGm(script); };
    ASSERT_TRUE(RunUntil([&] { return rider(); }));
    run("StartRoutine(function() local pony = require 'pony' while not pony.IsHere() do WaitFrames() end pony.Tap() end)");
    ASSERT_TRUE(RunUntil([&] { return rider()->HasMount(); })) << "he walks up to it first";

    Travel(2);
    ASSERT_TRUE(WaitFor("place/wood"));
    const Ref<SceneObject> pony = rider()->GetMount();
    ASSERT_TRUE(pony && pony->IsActive());
    run("require('pony').Tap()");
    EXPECT_FALSE(rider()->HasMount());
    Travel(1);
    ASSERT_TRUE(WaitFor("place/isle"));
    EXPECT_TRUE(pony->IsActive()) << "the pony is back on the isle";
    const float ground = pony->GetTransform().GetPosition().y;
    Travel(3);
    ASSERT_TRUE(WaitFor("place/cave"));
    Travel(1);
    ASSERT_TRUE(WaitFor("place/isle"));
    EXPECT_NEAR(pony->GetTransform().GetPosition().y, ground, 0.1f);
}

TEST_F(SampleTest, PicturesAreHiddenThenCoarseThenSharp) {
    ServerProcess server;
    const auto pictureOf = [](const std::string& path) {
        const auto* image = Find(path) ? Find(path)->GetComponent<Image>() : nullptr;
        return image && image->GetSprite() && image->GetSprite()->texture ? image->GetSprite() : nullptr;
    };
    const auto widthOf = [&](const std::string& path) { return pictureOf(path) ? pictureOf(path)->GetSize().x : 0; };
    const auto atlasOf = [&](const std::string& path) { return pictureOf(path) ? pictureOf(path)->texture->name : ""; };
    std::vector<std::string> asked;
    const auto isAsked = [&](const std::string& text) {
        for (const std::string& request : TakeRequests()) asked.push_back(request);
        return std::any_of(asked.begin(), asked.end(), [&](const std::string& path) { return path.find(text) != path.npos; });
    };

    HoldAnswers({"smallparts", "aliasatlas"});
    Play(server.gamePort);
    ASSERT_TRUE(RunUntil([&] { return isAsked("smallparts"); }));
    RunFrames(30);
    EXPECT_FALSE(Find("login")) << "the screen waits for its small pictures";
    HoldAnswers({"aliasatlas"});
    ASSERT_TRUE(WaitFor("login"));
    ASSERT_TRUE(RunUntil([&] { return isAsked("login_atlas"); }));
    EXPECT_EQ(widthOf("login/Panel"), 26);
    HoldAnswers({});
    ASSERT_TRUE(RunUntil([&] { return widthOf("login/Panel") == 104; }));
    EXPECT_FALSE(isAsked("xinshou0_atlas") || isAsked("images/parts"));

    Enter("小海");
    ASSERT_TRUE(RunUntil([&] { return atlasOf("isle/Who") == "uis/icons/aliasatlas/xinshou0_atlas"; }));
    EXPECT_FALSE(isAsked("common_atlas"));
    GameRoot::Instance()->ExecuteGm(R"(WebGLGameEngineEvent.OnRoleLevelUp(11)
        Engine.SceneObject.FindByPath("GameRoot/UILayer/isle/Say"):GetComponent("ImageAttach"):LoadSprite("uis/images/parts", "button", nil))");
    ASSERT_TRUE(RunUntil([&] { return atlasOf("isle/Who") == "uis/icons/aliasatlas/common_atlas"; }));
    EXPECT_TRUE(isAsked("common_atlas"));
    EXPECT_FALSE(isAsked("images/parts_")) << "the original atlas is not needed";
}

TEST_F(SampleTest, NothingIsLeftOfMapsThatThePlayerHasLeft) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("小海");
    Holdings first;
    for (int round = 1; round <= 3; ++round) {
        for (int i = 0; i < 2; ++i) Click("isle/Time");    // leaves the isle while its light is still changing
        for (const auto& [scene, name] : {std::pair(2, "wood"), std::pair(3, "cave"), std::pair(1, "isle")}) {
            Travel(scene);
            ASSERT_TRUE(WaitFor(std::string("place/") + name));
            ASSERT_TRUE(Settle());
        }
        Clock::Advance(round == 1 ? 600 : 60);    // assets that are only kept for some time can now be freed
        CollectScriptGarbage();
        RunFrames(50);
        ASSERT_TRUE(Settle());
        if (round == 2) first = Holdings::Count();
        if (round == 3) {
            EXPECT_TRUE(HoldsNoMoreThan(first));
        }
    }
}

/// Compiling a shader program during the game would cause a slow frame.
TEST_F(SampleTest, OnceTheShadersAreWarmTheIsleNeedsNoOthers) {
    quality = SampleQuality::AsItIs;
    ServerProcess server;
    Play(server.gamePort);
    ASSERT_TRUE(WaitFor("login"));
    Scene::Find("GameRoot/UILayer/login/Panel/Bar")->SetActive(true);    // shown while the game is being downloaded
    GameRoot::Instance()->ExecuteGm("WebGLGameEngineEvent.OnReqRoleLogin(1, 0, 0)");
    ASSERT_TRUE(RunUntil(ShaderWarmup::IsAllWamupComplete));
    const int programs = Graphics::CountResources().programs;
    Enter("小海");
    Click("isle/View");
    Click("isle/Time");
    RunFrames(50);
    PlayArrival();
    RunFrames(50);
    EXPECT_EQ(Graphics::CountResources().programs, programs);
}

TEST_F(SampleTest, CameraAndFigureAreRestoredHoweverTheArrivalSceneEnds) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("小海");
    const Ref<Camera> camera = Camera::Main();
    const auto findScene = [] { return Camera::Main() ? Camera::Main()->owner.GetComponentInParents<CGController>() : nullptr; };
    Ref<SceneObject> figure;
    std::optional<Vector3> place;
    const std::pair<const char*, std::function<void(CGController&)>> endings[] = {
        {"at once", [&](CGController& scene) { scene.Skip(); }},
        {"by itself", [&](CGController&) { ASSERT_TRUE(RunUntil([&] { return !findScene(); })); }},
        {"in a pause", [&](CGController& scene) { RunFrames(20), scene.Pause(), RunFrames(5), scene.Skip(); }},
        {"by a touch, which does nothing else", [&](CGController&) { RunFrames(20), Tap(40, 80); }},
        {"by leaving the isle",
         [&](CGController&) {
             Travel(2);
             ASSERT_TRUE(WaitFor("place/wood"));
         }},
    };
    for (const auto& [name, end] : endings) {
        SCOPED_TRACE(name);
        const RenderSettings before = RenderSettings::Current();
        PlayArrival();
        ASSERT_TRUE(RunUntil([&] {
            if (!findScene()) return false;
            const auto* director = findScene()->owner.GetComponentInChildren<TimelineDirector>();
            figure = director->GetBound(*director->timeline->FindTrack("MainRoleActTrack"));
            return figure->GetComponent<ActorRender>() != nullptr;    // the player's figure may arrive later
        }));
        EXPECT_NE(RenderSettings::Current().fogColor, before.fogColor);
        end(*findScene());
        RunFrames(2);
        EXPECT_EQ(Camera::Main(), camera);
        EXPECT_TRUE(figure->GetComponent<Animator>()->IsEnabled());
        EXPECT_FALSE(figure->GetComponent<AttachTransform>());
        if (Find("place/wood")) break;
        if (!place) place = figure->GetTransform().GetPosition();
        EXPECT_EQ(figure->GetTransform().GetPosition(), *place);
        EXPECT_EQ(RenderSettings::Current().fogColor, before.fogColor);
        EXPECT_EQ(RenderSettings::Current().fogEnd, before.fogEnd);
    }
    // The cutscene has changed nothing for good: the wood still has its own fog.
    const RenderSettings air = RenderSettings::Current();
    Travel(1);
    ASSERT_TRUE(WaitFor("place/isle"));
    EXPECT_NE(RenderSettings::Current().fogEnd, air.fogEnd);
    Travel(2);
    ASSERT_TRUE(WaitFor("place/wood"));
    EXPECT_EQ(RenderSettings::Current().fogColor, air.fogColor);
    EXPECT_EQ(RenderSettings::Current().fogStart, air.fogStart);
    EXPECT_EQ(RenderSettings::Current().fogEnd, air.fogEnd);
}

TEST_F(SampleTest, ANotchMovesTheButtons) {
    ServerProcess server;
    Answer(server.gamePort);
    // The notch takes a tenth of the screen at the left. The client also leaves a hundredth free at the bottom.
    Start(*ReadFile(Path(SOURCE_DIR) / "sample/scripts/login/lib/startup.lua"),
          {{"bridge", {{"com.zolten.android.DeviceTool", {{"getNotchScreenInfo", "100_0_900_1000_1000_1000"}}}}}});
    ASSERT_TRUE(WaitFor("login"));
    GameRoot::Instance()->ExecuteGm(R"(StartRoutine(function()
        local screens = require "screens"
        for _ = 1, 2 do
            screens.Part(screens.Open("isle"), "Words", "InputField").text = "old"
            WaitFrames(5)
            screens.Close("isle")    -- the next one is new
        end
        print_log("all are closed")
    end))");
    ASSERT_TRUE(RunUntil([&] { return log.Count("all are closed") > 0; }));
    Enter("Kai");
    EXPECT_EQ(Find("isle/Words")->GetComponent<InputField>()->GetText(), "");
    const Vector2 size = Find("isle")->GetComponent<RectTransform>()->GetSize();
    const auto middleOf = [&](const char* path) {
        return Find(path)->GetComponent<RectTransform>()->GetRectInParent().Center() + size / 2.0f;
    };
    const std::pair<const char*, Vector2> places[] = {{"isle/Who", {0.1f * size.x + 158, size.y - 66}},
                                                      {"isle/Again", {size.x - 76, size.y - 66}},
                                                      {"isle/Say", {0.55f * size.x + 276, 0.01f * size.y + 64}}};
    for (const auto& [path, place] : places) {
        EXPECT_TRUE(RunUntil([&] { return glm::distance(middleOf(path), place) < 0.1f; }, 30))
            << path << " is at " << middleOf(path).x << ' ' << middleOf(path).y;
    }
}

TEST_F(SampleTest, PeopleFindTheirWaysAroundHousesAndTheGate) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("小海");
    GameRoot::Instance()->ExecuteGm(R"(
        local gate, ways = require "gate", require "ways"
        local function Walk(from, to)    -- how far it is, and where it ends
            local length = 0
            for _, place in ipairs(ways.Find(from, to.x, to.z)) do length, from = length + (place - from).magnitude, place end
            return length, from
        end
        for _, villager in ipairs(require "villagers") do
            local from = villager.way[#villager.way]
            for _, to in ipairs(villager.way) do
                local _, last = Walk(Vector3(from[1], 0, from[2]), Vector3(to[1], 0, to[2]))
                assert((last - Vector3(to[1], 0, to[2])).magnitude < 2, villager.name .. " can't go where he wants to")
                from = to
            end
        end
        local house = Vector3(-10.5, 0, 3.5)
        local _, beside = Walk(Vector3(), house)
        assert((beside - house).magnitude < 6 and (beside - house).magnitude > 1, "a tap on a house leads to its wall")

        local village, lane = Vector3(0, 0, -11), Vector3(0, 0, -16)
        assert(Walk(village, lane) < 6)
        gate.Toggle()
        assert(Walk(village, lane) > 10, "the gate is shut")
        gate.Toggle()
        assert(Walk(village, lane) < 6)
        return "all is well"
    )");
    EXPECT_EQ(log.Count("all is well"), 1);

    // Tap on the minimap, north-east of the village.
    Player anna(server.gamePort);
    anna.Say(Message::Login, "Anna");
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Welcome));
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Moved));
    ASSERT_TRUE(WaitFor("minimap/Map/Picture"));
    const auto corners = Find("minimap/Map/Picture")->GetComponent<RectTransform>()->GetWorldCorners();
    const Vector2 point = WorldToScreenPoint(Scene::Find("GameRoot/UICamera")->GetComponent<Camera>(),
                                             corners[0] + (corners[2] - corners[0]) * 0.65f);
    Tap(RoundToInt(point.x), Screen::GetHeight() - RoundToInt(point.y));
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Moved));
    float goal[3];    // the last three numbers of the message
    std::memcpy(goal, &anna.heard[anna.heard.size() - sizeof(goal)], sizeof(goal));
    EXPECT_LT(glm::distance(Vector2(goal[0], goal[2]), Vector2(13.5f, 13.5f)), 9) << "a pixel is some metres wide here";
}

TEST_F(SampleTest, TheIsleOpensWithoutItsLampsAndSoundsAndGetsThemLater) {
    ServerProcess server;
    Play(server.gamePort);
    Answer(server.gamePort, {{FindDownload("/scenes/lights"), ""}, {FindDownload("/sounds"), ""}});
    ASSERT_TRUE(Sound::OpenFile(folder / "mix.wav"));    // sounds only play when there is an output
    Enter("Kai");
    const auto countLamps = [] {
        int count = 0;
        for (SceneObject* root : Scene::Roots())
            root->ForEachObject(false, [&](SceneObject& object) {
                count += object.name.starts_with("Lamplight");
                return true;
            });
        return count;
    };
    EXPECT_EQ(countLamps(), 0);
    const auto travel = [&](int scene, const char* place) {
        Travel(scene);
        ASSERT_TRUE(WaitFor(place));
    };
    travel(3, "place/cave");    // the mill of the first visit must stay silent when the second one begins
    travel(1, "place/isle");
    ASSERT_TRUE(Settle());    // until all downloads have failed
    Answer(server.gamePort);
    Clock::SetStep(0.25);
    RunFrames(60);    // the pauses between the first attempts
    Clock::SetStep(0.02);
    EXPECT_TRUE(RunUntil([&] { return countLamps() > 1; }));
    const auto countSounds = [](const std::string& clip) {
        const std::vector<AudioSource*> sources = Scene::Find("GameRoot/Sounds")->GetComponentsInChildren<AudioSource>();
        return std::ranges::count_if(sources, [&](AudioSource* source) { return source->GetClip()->name.starts_with(clip); });
    };
    EXPECT_TRUE(RunUntil([&] { return countSounds("step") > 0; })) << "villagers walk about";
    EXPECT_EQ(countSounds("mill"), 1);
}

TEST_F(SampleTest, TheGameComesBackFromAllThatGoesWrong) {
    auto server = std::make_unique<ServerProcess>();
    const int port = server->gamePort;
    Play(port);
    HoldAnswers({"lua_game_"});
    Type("login/Panel/Name", "小海");
    Click("login/Panel/Enter");
    ASSERT_TRUE(RunUntil([] { return TextOf("login/Panel/Enter/Label") == "Start over"; })) << "the network is slow";
    Ref<GameRoot> root = GameRoot::Instance();
    Click("login/Panel/Enter");
    ASSERT_TRUE(RunUntil([&] { return !root && Find("login"); }));
    EXPECT_EQ(TextOf("login/Panel/Enter/Label"), "Go ashore");

    HoldAnswers({});
    Answer(port, {{FindDownload("/lzmas/lua_game_brotli"), ""}});
    Click("login/Panel/Enter");
    ASSERT_TRUE(WaitFor("message/Panel/Yes")) << "the download fails";
    Answer(port);
    root = GameRoot::Instance();
    Click("message/Panel/Yes");
    ASSERT_TRUE(RunUntil([&] { return !root && Find("login"); }));
    EXPECT_EQ(Find("login/Panel/Name")->GetComponent<InputField>()->GetText(), "小海") << "the typed name is kept";

    AllowException("a faulty isle");
    root = GameRoot::Instance();
    root->ExecuteGm("package.loaded.isle = {Enter = function() error('a faulty isle') end}");
    Click("login/Panel/Enter");
    ASSERT_TRUE(WaitFor("message/Panel/Yes")) << "the scripts fail";
    Click("message/Panel/Yes");
    ASSERT_TRUE(RunUntil([&] { return !root && Find("login"); }));

    Enter("小海");
    Type("isle/Words", "还没说完");
    SDL_Event turned{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_SIZE_CHANGED, .data1 = 128, .data2 = 72}};
    SDL_PushEvent(&turned);
    server->Stop();
    ASSERT_TRUE(WaitFor("message/Panel/Yes")) << "the server has gone";
    Click("message/Panel/Yes");
    RunFrames(3);
    ASSERT_TRUE(WaitFor("message/Panel/Yes")) << "it is still away";
    server = std::make_unique<ServerProcess>(std::vector<std::string>{"--game-port", std::to_string(port)});
    Click("message/Panel/Yes");
    ASSERT_TRUE(RunUntil([] { return !Find("message") && TextOf("isle/Talk/Text").find("again") != std::string::npos; }));
    EXPECT_EQ(Find("isle/Words")->GetComponent<InputField>()->GetText(), "还没说完");

    root = GameRoot::Instance();
    Click("isle/Again");
    Click("message/Panel/Yes");
    ASSERT_TRUE(RunUntil([&] { return !root && Find("login"); }));
    Enter("小海");
}

TEST_F(SampleTest, AnErrorNamesTheFunctionThatEndsWithTheFailedCall) {
    Play(0);
    ASSERT_TRUE(WaitFor("login"));
    AllowException("odd");
    GameRoot::Instance()->ExecuteGm("StartRoutine(function() return error('odd', 0) end)");
    EXPECT_EQ(log.Count("in a call of function <[string \"StartRoutine"), 1);
}

TEST_F(SampleTest, PressingReturnTwiceLogsInOnce) {
    ServerProcess server;
    Play(server.gamePort);
    Type("login/Panel/Name", "Kai");
    HoldAnswers({"isle_main_"});
    for (int i = 0; i < 2; ++i) {
        const Vector2 field = EventSystem::FindPlaceToTap("GameRoot/UILayer/login/Panel/Name").value();
        Tap(RoundToInt(field.x), Screen::GetHeight() - RoundToInt(field.y));
        SDL_Event enter{.key = {.type = SDL_KEYDOWN, .keysym = {.sym = SDLK_RETURN}}};
        SDL_PushEvent(&enter);
        RunFrames(2);
        EXPECT_TRUE(Find("login/Panel/Bar"));
    }
    HoldAnswers({});
    ASSERT_TRUE(RunUntil([] { return Find("isle") && !Find("login"); }));
    ASSERT_TRUE(Settle());
    EXPECT_EQ(std::ranges::count(Scene::Roots(), "Kai", &SceneObject::name), 1);
}

TEST_F(SampleTest, WithoutAGameServerThePlayerIsAskedWhatToDo) {
    SetAnswers({{"/query", R"({"param_list": {"update_url": ")" + ServerUrl() + R"(", "server_list": []}})"}});
    Start(*ReadFile(Path(SOURCE_DIR) / "sample/scripts/login/lib/startup.lua"));
    Type("login/Panel/Name", "小海");
    Click("login/Panel/Enter");
    EXPECT_TRUE(WaitFor("message/Panel/Yes"));
}

TEST_F(SampleTest, AnAttemptToConnectEndsWhenItIsOnlyReportedAsADisconnect) {
    Play(1);
    ASSERT_TRUE(WaitFor("login"));
    GameRoot::Instance()->ExecuteGm(R"(
        local onLost
        local client = {Connect = function() StartRoutine(function() WaitFrames() onLost() end) end,
                        Disconnect = function() end, Clear = function() end}
        WebGLSocketNetClient = {CreateNetClient = function() return client end, ListenMessage = function() end,
                                ListenDisconnect = function(_, call) onLost = call end}
        StartRoutine(function()
            print_log("connected: " .. tostring(require("server").Connect(function() print_log "lost" end)))
        end)
        require("server").Send("Ping", "I", 0)    -- too early; the client would end the attempt)");
    EXPECT_TRUE(RunUntil([&] { return log.Count("connected: false") == 1; }));
    EXPECT_EQ(log.Count("lost"), 0);
}

TEST_F(SampleTest, TwentyVisitsWithARestartLeaveNothingBehind) { VisitAndAskForARestart(20); }

TEST_F(SampleTest, ShadowsAndTheOtherPassesOfTheBestQualityLeaveNothingBehind) {
    quality = SampleQuality::AsItIs;
    VisitAndAskForARestart(3);
}

TEST_F(SampleTest, AWrongBitInACachedFileLocksNobodyOut) {
    ServerProcess server;
    Play(server.gamePort);
    // Enters the isle and returns the number of instances there, or 0 if that has failed.
    const auto visit = [&] {
        const auto hasFailed = [] { return Find("Loading/MessageBox") || Find("message"); };
        EXPECT_TRUE(RunUntil([&] { return Find("login") || hasFailed(); }));
        if (!hasFailed()) {
            Type("login/Panel/Name", "Anna");
            Click("login/Panel/Enter");
            EXPECT_TRUE(RunUntil([&] { return (Find("isle") && !Find("login")) || hasFailed(); }));
        }
        EXPECT_TRUE(Settle());
        const int instances = hasFailed() ? 0 : SceneObjects::GetGoCount();
        const Ref<GameRoot> root = GameRoot::Instance();
        root->Restart();    // waits until all files are written
        EXPECT_TRUE(RunUntil([&] { return !root; }));
        return instances;
    };
    const int whole = visit();
    ASSERT_GT(whole, 0);
    std::vector<Path> files;    // the names of all downloaded files have the form NAME_MD5
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "data"))
        if (entry.is_regular_file() && entry.path().filename().string().find('_') != std::string::npos) files.push_back(entry);
    std::ranges::sort(files);

    const int count = Rounds(6);
    std::mt19937 random(count);
    std::ranges::shuffle(files, random);
    int atOnce = 0, mended = 0;
    for (int i = 0; i < count; ++i) {
        const Path& file = files[i % files.size()];
        const std::string good = ReadFile(file).value();
        const std::size_t bit = random() % (good.size() * 8);
        std::string bad = good;
        bad[bit / 8] ^= static_cast<char>(1 << bit % 8);
        WriteFile(file, bad);
        const bool isWhole = visit() == whole;
        atOnce += isWhole;
        EXPECT_TRUE(isWhole || visit() == whole) << "bit " << bit << " of " << file;
        mended += ReadFile(file) == good;
        WriteFile(file, good);
    }
    std::cout << count << " wrong bits in " << files.size() << " files: " << atOnce << " isles at the first start, " << mended
              << " files mended\n";
    EXPECT_EQ(mended, count);
}

TEST_F(SampleTest, MusicAndClicksAreAsLoudAsThePlayerLikes) {
    const Path file = folder / "mix.wav";
    const auto listen = [&](double seconds) {
        EXPECT_TRUE(Sound::OpenFile(file));
        RunFrames(static_cast<int>(seconds / Clock::GetStep()));
        Sound::Close();
        return Mix(file).Peak(0, seconds);
    };
    const auto sliderOf = [](const std::string& name) {
        return Scene::Find("GameRoot/UILayer/sounds/Corner/Panel/" + name + "/Slider")->GetComponent<Slider>();
    };
    const auto click = [&] {
        Find("login/Panel/Enter")->GetComponent<ClickSound>()->OnPointerClick(*MakeAsset<PointerEventData>());
    };
    ServerProcess server;
    Play(server.gamePort);
    ASSERT_TRUE(WaitFor("sounds/Corner/Open"));
    ASSERT_TRUE(Settle());
    EXPECT_GT(listen(2), 0.03);
    sliderOf("Music")->SetValue(0);
    EXPECT_LT(listen(2), Mix::silence);
    click();
    ASSERT_TRUE(Settle());    // until the clip is loaded
    click();
    EXPECT_GT(listen(1), 0.03);

    const Ref<GameRoot> root = GameRoot::Instance();
    GameRoot::Instance()->Restart();
    ASSERT_TRUE(RunUntil([&] { return !root && Find("sounds/Corner/Open"); }));
    ASSERT_TRUE(Settle());
    EXPECT_LT(listen(2), Mix::silence);
    EXPECT_EQ(sliderOf("Music")->GetValue(), 0);
    sliderOf("Music")->SetValue(1);
    ASSERT_TRUE(Settle());
    EXPECT_GT(listen(2), 0.03);
}

class SampleOnHostTest : public SampleTest, public testing::WithParamInterface<const char*> {};

/// On mini-game platforms the host plays the sounds, or there are none.
TEST_P(SampleOnHostTest, ReachesTheIsleAndPlaysByPathOnlyOnTheWeb) {
    ServerProcess server;
    Answer(server.gamePort);
    Start(*ReadFile(Path(SOURCE_DIR) / "sample/scripts/login/lib/startup.lua"), {{"platType", GetParam()}});
    Enter("小海");
    ASSERT_TRUE(Settle());
    EXPECT_EQ(WebGLWebAudio::totalAudioClipCount > 0, std::string_view(GetParam()) == "Web");
    EXPECT_EQ(WebGLWXAudio::playingList.size(), std::string_view(GetParam()) == "Weixin" ? 2u : 0u);    // music and sea
}

INSTANTIATE_TEST_SUITE_P(All, SampleOnHostTest, testing::Values("Web", "Weixin", "HwQuick", "ByteGame"));

TEST_F(SampleTest, NothingGrowsWhileThePlayerStaysAndOthersComeAndGo) {
    const int minutes = Rounds(4), warmMinutes = std::min(minutes / 2, 10);
    constexpr int framesAMinute = 240;
    ServerProcess server;
    Play(server.gamePort);
    Enter("小海");
    Clock::SetStep(60.0 / framesAMinute);
    Holdings warm;
    float warmScripts = 0;
    for (int minute = 1; minute <= minutes; ++minute) {
        const std::clock_t start = std::clock();
        Player guest(server.gamePort);
        guest.Say(Message::Login, "Anna");
        guest.Say(Message::Move, 2.0f, 0.0f, 3.0f);
        guest.Say(Message::Chat, "hello");
        ASSERT_TRUE(WaitForCompany("2"));
        RunFrames(framesAMinute / 2);
        guest.stream.close();
        ASSERT_TRUE(WaitForCompany("1"));
        RunFrames(framesAMinute / 2);
        if (minute != warmMinutes && minute != minutes) continue;

        const float scripts = CollectScriptGarbage();
        RunFrames(2);    // frees the objects that the collected garbage referred to
        const Holdings now = Holdings::Count();
        std::cout << "minute " << minute << ": " << testing::PrintToString(now) << ", scripts " << scripts << " kB, heap "
                  << MemoryUse::Read().inUse << " bytes, " << (std::clock() - start) * 1000 / CLOCKS_PER_SEC << " ms of work\n";
        if (minute == warmMinutes) {
            warm = now;
            warmScripts = scripts;
        } else {
            EXPECT_TRUE(HoldsNoMoreThan(warm));
            EXPECT_LT(scripts, warmScripts + 20) << "kB";
        }
    }
}

/// Lists what the visible objects are drawn with: their meshes, materials and pictures. Leaves out what comes and goes: the names
/// of places, and what people say.
void ListDrawn(SceneObject& object, const std::string& parent, std::set<std::string>& lines) {
    const std::string path = parent + "/" + object.name;
    if (!object.IsActive() || path == "/GameRoot/UILayer/place" || path == "/GameRoot/UILayer/isle/Tags") return;
    std::string line;
    const auto add = [&](const auto& asset) { line += (asset ? asset->name : "nothing") + " "; };
    const auto addMaterial = [&](const Ref<Material>& material) {
        add(material);
        if (!material) return;
        for (const PropertyId id : material->GetTextureProperties()) add(material->GetTexture(id));
    };
    for (Component* component : object.GetComponents()) {
        if (!component->IsActiveAndEnabled()) continue;
        if (auto* graphic = As<Graphic>(component)) {
            line = path + ": ";
            add(graphic->GetMainTexture());
            addMaterial(graphic->GetMaterial());
        } else if (auto* renderer = As<MeshRenderer>(component)) {
            line = parent + ": ";    // without the name, because a map uses the objects of the last one in any order
            add(object.GetComponent<MeshFilter>()->mesh);
            for (const Ref<Material>& material : renderer->materials) addMaterial(material);
        } else {
            continue;
        }
        lines.insert(line);
    }
    for (SceneObject* child : object.GetChildren()) ListDrawn(*child, path, lines);
}

TEST_F(SampleTest, WhatThePlayerSeesStaysTheSameForHours) {
    const auto stay = [&](int minutes) {
        constexpr int framesAMinute = 30;
        Clock::SetStep(60.0 / framesAMinute);
        RunFrames(minutes * framesAMinute);
        Clock::SetStep(0.02);
    };
    const auto listAll = [] {
        std::set<std::string> lines;
        for (SceneObject* root : Scene::Roots()) ListDrawn(*root, "", lines);
        return lines;
    };
    const auto lookAt = [&](const std::string& screen) {
        EXPECT_TRUE(WaitFor(screen));
        EXPECT_TRUE(Settle());
        return listAll();
    };
    ServerProcess server;
    Play(server.gamePort);
    const std::set<std::string> login = lookAt("login");
    stay(6);    // the client keeps the bundles of a pack for five minutes
    EXPECT_THAT(lookAt("login"), testing::ContainerEq(login));
    HoldAnswers({"lua_"});
    Type("login/Panel/Name", "小海");
    Click("login/Panel/Enter");
    EXPECT_TRUE(RunUntil([&] {
        return std::ranges::any_of(listAll(), [](const std::string& line) {
            return line.find("/Percent: ") != line.npos && line.find("fontatlas.png") != line.npos;
        });
    })) << "the numbers of the bar have a font of their own";
    HoldAnswers({});
    ASSERT_TRUE(RunUntil([] { return Find("isle") && !Find("login"); }));

    const auto visitAll = [&] {
        std::vector<std::set<std::string>> sights = {lookAt("isle")};
        Click("isle/Bag");
        sights.push_back(lookAt("bag"));
        Click("bag/Panel/Close");
        Travel(2);
        sights.push_back(lookAt("place/wood"));
        Travel(1);
        sights.push_back(lookAt("place/isle"));
        return sights;
    };
    const auto early = visitAll();
    WebGLMemory::measure = [] { return MemoryUse{.reserved = std::int64_t{2000} << 20}; };    // more than any device has
    stay(Rounds(20));
    const auto late = visitAll();
    WebGLMemory::measure = MemoryUse::Read;
    for (std::size_t i = 0; i < early.size(); ++i) EXPECT_THAT(late[i], testing::ContainerEq(early[i])) << "place " << i;
}

TEST_F(SampleTest, ABagOfThousandsStaysStillWhileMoreArrives) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("小海");
    const auto run = [](const std::string& script) { GameRoot::Instance()->ExecuteGm(script); };
    const auto cells = [] {
        std::map<std::pair<int, int>, std::string> seen;    // picture and number of each cell, by its place
        for (const SceneObject* cell : Find("bag/Panel/List/Content")->GetChildren()) {
            if (!cell->IsActive()) continue;
            const Vector3 place = cell->GetTransform().GetPosition() * 1000.0f;
            const Ref<Sprite> icon = cell->Find("Icon")->GetComponent<Image>()->GetSprite();
            seen[{std::lround(place.x), std::lround(place.y)}] =
                (icon ? icon->name : "no icon") + " x" + cell->Find("Count")->GetComponent<Text>()->GetText();
        }
        return seen;
    };
    Click("isle/Bag");
    ASSERT_TRUE(RunUntil([&] { return Find("bag") && !cells().empty(); }));
    ScrollView& view = *Find("bag/Panel/List")->GetComponent<ScrollView>();
    view.SetNormalizedPosition(RectAxis::Vertical, 0.7f);
    RunFrames(3);
    const auto before = cells();
    EXPECT_GE(before.size(), 20);
    EXPECT_LE(before.size(), 30) << "only the visible ones of 2,000";
    for (int i = 0; i < 20; ++i) {
        run("for i = 1, 7 do require('bag').Add(require('goods')[i]) end");
        RunFrames(1);
        ASSERT_EQ(cells(), before) << "after " << i;
    }
    // Cells are reused, but picture and number always belong to the same thing.
    run("local names = {} for i, good in ipairs(require 'goods') do names[i] = good.icon end return table.concat(names, ' ')");
    std::istringstream names(log.Last());
    const std::vector<std::string> icons{std::istream_iterator<std::string>(names), {}};
    ASSERT_EQ(icons.size(), 24);
    std::set<std::string> things;
    for (int i = 1; i <= 2000; ++i) things.insert(icons[i * 7 % 24] + " x" + std::to_string(i * 13 % 99 + 1));
    for (int i = 0; i < 40; ++i) {
        view.SetNormalizedPosition(RectAxis::Vertical, 0.2f + static_cast<float>(i * 17 % 40) * 0.02f);
        RunFrames(1);
        for (const auto& [place, thing] : cells()) EXPECT_TRUE(things.contains(thing)) << thing;
    }
    view.SetNormalizedPosition(RectAxis::Vertical, 0.7f);
    view.SetVelocity({0, 500});
    RunFrames(3);
    run("require('bag').Add(require('goods')[1])");
    RunFrames(2);
    EXPECT_GT(view.GetVelocity().y, 50) << "a flick goes on";

    const auto count = [&] {
        run("collectgarbage()");
        RunFrames(2);
        const Holdings all = Holdings::Count();
        // Count only instances in use: the number in the pool depends on when they were released.
        const int shown = all.instances - SceneObjects::GetGoCountInPool();
        return std::tuple(Object::CountByType()["Sprite"], Object::CountByType()["SpriteAtlas"], shown, all.bundles);
    };
    const auto openOften = [&](int times) {
        while (times-- > 0) {
            Click("bag/Panel/Close");
            RunFrames(2);
            Click("isle/Bag");
            RunFrames(2);
        }
    };
    openOften(5);
    RunFrames(30);
    const auto first = count();
    openOften(50);
    // Wait for it, because the tide sometimes adds things to the bag, which rebuilds the cells and their effects.
    EXPECT_TRUE(RunUntil([&] { return count() == first; }));
}

TEST_F(SampleTest, ATapInTheBagCountsAlsoWhenMoreArrivesMeanwhile) {
    ServerProcess server;
    Play(server.gamePort);
    Enter("小海");
    Click("isle/Bag");
    const SceneObject* corner = nullptr;    // the cell at the top right
    ASSERT_TRUE(RunUntil([&] {
        const auto rank = [](const SceneObject* cell) {
            const Vector3 place = cell->GetTransform().GetPosition();
            return place.x + 2 * place.y;
        };
        if (!Find("bag/Panel/List/Content")) return false;
        for (const SceneObject* cell : Find("bag/Panel/List/Content")->GetChildren())
            if (cell->IsActive() && (!corner || rank(cell) > rank(corner))) corner = cell;
        return corner != nullptr;
    }));
    const std::string thing = "x" + corner->Find("Count")->GetComponent<Text>()->GetText(), all = TextOf("bag/Panel/Count");
    EXPECT_THAT(TextOf("bag/Panel/Details/Name"), Not(HasSubstr(thing)));
    const Vector2 point = WorldToScreenPoint(Scene::Find("GameRoot/UICamera")->GetComponent<Camera>(),
                                             corner->Find("Icon")->GetTransform().GetPosition());
    const int x = RoundToInt(point.x), y = Screen::GetHeight() - RoundToInt(point.y);
    Clock::SetStep(0.2);    // long frames, so that the tide adds things while the finger is down
    SDL_Event event{.motion = {.type = SDL_MOUSEMOTION, .x = x, .y = y}};
    SDL_PushEvent(&event);
    for (const Uint32 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
        event = {.button = {.type = type, .button = SDL_BUTTON_LEFT, .x = x, .y = y}};
        SDL_PushEvent(&event);
        RunFrames(20);
    }
    EXPECT_THAT(TextOf("bag/Panel/Details/Name"), HasSubstr(thing));
    EXPECT_TRUE(RunUntil([&] { return TextOf("bag/Panel/Count") != all; }));
}

TEST_F(SampleTest, AThingIsDraggedToAQuickSlotAndARestartLeavesNothingOfIt) {
    ServerProcess server;
    Play(server.gamePort);
    ASSERT_TRUE(WaitFor("login"));
    const std::size_t canvases = Canvas::All().size();
    Enter("小海");
    Click("isle/Bag");
    ASSERT_TRUE(WaitFor("bag/Panel/Details/Icon"));
    RunFrames(5);
    const Ref<Transform> icon = &Find("bag/Panel/Details/Icon")->GetTransform();
    const Vector3 home = icon->GetPosition();
    Touch(SDL_FINGERDOWN, "bag/Panel/Details/Icon");
    Touch(SDL_FINGERMOTION, "quick/First");
    EXPECT_GT(glm::distance(icon->GetPosition(), home), 0.1f);
    Touch(SDL_FINGERUP, "quick/First");
    EXPECT_EQ(icon->GetPosition(), home);
    EXPECT_TRUE(Find("quick/First/Icon"));

    Touch(SDL_FINGERDOWN, "bag/Panel/Details/Icon");
    Touch(SDL_FINGERMOTION, "quick/First");
    GameRoot::Instance()->Restart();
    ASSERT_TRUE(RunUntil([&] { return !icon && Find("login"); }));
    EXPECT_EQ(Canvas::All().size(), canvases);
    Enter("小海");
    EXPECT_FALSE(Find("quick/First/Icon"));
}

TEST_F(SampleTest, TheStartPictureIsFreedWhenThePlayerIsAshore) {
    ServerProcess server;
    Play(server.gamePort);
    const auto findPicture = [] { return AssetBundle::FindLoaded("start")->Load<Texture>("isle.jpg")->GetId(); };
    for (int start = 0; start < 2; ++start) {
        ASSERT_TRUE(WaitFor("login"));
        const ObjectId shown = findPicture();
        Enter("小海");
        RunFrames(5);
        EXPECT_NE(findPicture(), shown) << "it was still loaded";
        const Ref<GameRoot> root = GameRoot::Instance();
        root->Restart();
        ASSERT_TRUE(RunUntil([&] { return !root; }));
    }
}

TEST_F(SampleTest, ScreensLeaveNothingBehind) {
    Play(1);
    ASSERT_TRUE(WaitFor("login"));
    const auto run = [](const std::string& script) { GameRoot::Instance()->ExecuteGm(script); };
    const auto count = [&] {
        run("collectgarbage()");
        RunFrames(5);
        return Holdings::Count();
    };
    // Garbage is collected each time, or the scripts' table of objects grows with the number of those that wait for it.
    const auto openAll = [&](int times) {
        log.Clear();
        run("StartRoutine(function() local screens = require 'screens' for i = 1, " + std::to_string(times) +
            " do collectgarbage() for _, name in ipairs {'login', 'message', 'isle', 'bag', 'talks', 'quick', 'stick', 'clicks'} "
            "do "
            "screens.Open(name) WaitFrames() "
            "screens.Hide(name) "
            "screens.Open(name) WaitFrames() screens.Close(name) end end print_log('all are closed') end)");
        EXPECT_TRUE(RunUntil([&] { return log.Count("all are closed") > 0; }));
        EXPECT_TRUE(Settle());
    };
    openAll(3);
    const auto before = count();
    const float scriptMemory = CollectScriptGarbage();
    openAll(50);
    EXPECT_EQ(count(), before);
    EXPECT_LT(CollectScriptGarbage(), scriptMemory + 20) << "kB";
}

TEST_F(SampleTest, WindowsWithFiguresLieOverEachOtherAndLeaveNothingBehind) {
    ServerProcess server;
    Play(server.gamePort);
    WebGLPlayerPrefs::SetInt("hints", 99);    // skip the hints, as the first one opens a window
    Enter("小海");
    const auto figureIn = [](const char* window) {
        SceneObject* screen = Find(window);
        ActorRender* figure = screen ? screen->GetComponentInChildren<ActorRender>() : nullptr;
        return figure && figure->GetMaterialQuality() == 3 && figure->IsMatAndMeshReady() ? figure : nullptr;
    };
    const auto orderOf = [](const char* path) { return Find(path)->GetComponent<Canvas>()->GetSortingOrder(); };
    const auto orders = [](const ActorRender& figure) {
        std::set<int> all;
        for (const Renderer* renderer : figure.owner.GetComponentsInChildren<Renderer>()) all.insert(renderer->sortingOrder);
        return all;
    };
    const auto visit = [&] {
        Click("isle/Who");
        ASSERT_TRUE(RunUntil([&] { return figureIn("mirror"); }));
        Click("mirror/Panel/Beside");
        ASSERT_TRUE(RunUntil([&] { return figureIn("neighbour"); }));
    };
    const auto leave = [&] {
        Click("mirror/Panel/Close");
        RunFrames(3);
    };
    visit();
    RunFrames(20);    // until their effects are loaded, too
    const std::set<int> mine = orders(*figureIn("mirror")), his = orders(*figureIn("neighbour"));
    EXPECT_GT(*mine.begin(), orderOf("mirror"));
    EXPECT_LT(*mine.rbegin(), orderOf("mirror/Panel/List/Content/Over"));
    EXPECT_LT(orderOf("mirror/UIClearZDepth"), orderOf("neighbour"));
    EXPECT_GT(*his.begin(), orderOf("neighbour"));
    const Ref<SceneObject> body = &figureIn("mirror")->owner;
    leave();
    for (const Renderer* renderer : body->GetComponentsInChildren<Renderer>(true)) EXPECT_EQ(renderer->owner.GetLayer(), 0);

    // Close the windows while their figures are still being loaded.
    Click("isle/Who");
    RunFrames(2);
    leave();
    for (int i = 0; i < 3; ++i) {    // once for each neighbour
        visit();
        leave();
    }
    ASSERT_TRUE(Settle());
    const Holdings before = Holdings::Count();
    const int groups = OverrideOrderGroupMgr::Instance().GetGroupCount();
    for (int i = 0; i < 50; ++i) {
        visit();
        leave();
    }
    ASSERT_TRUE(Settle());
    EXPECT_TRUE(HoldsNoMoreThan(before));
    EXPECT_EQ(OverrideOrderGroupMgr::Instance().GetGroupCount(), groups);
}

}    // namespace
}    // namespace client
