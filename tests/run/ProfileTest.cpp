#include "engine/object/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/Text.h"
#include "profiling/WebGLProfiles.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"

namespace client {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

/// Runs the client in profile mode and taps buttons of the profile window.
class ProfileTest : public GameFixture {
protected:
    void Play(const std::string& reportUrl, const std::string& script = "function GetLuaProfileName() return 'isle' end") {
        Start(script, {{"useProfile", true}, {"reportUrl", reportUrl}});
        ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
        TapPart("Toggle");
    }
    void TapPart(const std::string& name) {
        const std::string path = "GameRoot/ProfileWindow/" + name;
        ASSERT_TRUE(RunUntil([&] { return EventSystem::FindPlaceToTap(path).has_value(); })) << path;
        const Vector2 place = EventSystem::FindPlaceToTap(path).value();
        Tap(static_cast<int>(place.x), 128 - 1 - static_cast<int>(place.y));
    }
    static SceneObject& Panel() { return *Scene::Find("GameRoot/ProfileWindow/BackGround/Panel"); }
    static std::vector<std::string> ButtonsThatSay(const std::string& start) {
        std::vector<std::string> names;
        for (SceneObject* button : Panel().GetChildren())
            if (button->IsActive() && button->GetComponentInChildren<Text>()->GetText().starts_with(start))
                names.push_back(button->name);
        return names;
    }
    static std::string Console() {
        return Scene::Find("GameRoot/ProfileWindow/BackGround/ConsoleTxt")->GetComponent<Text>()->GetText();
    }
    /// Ends all running profiles, and waits until their reports are sent.
    void StopAll() {
        for (const std::string& name : ButtonsThatSay("结束")) TapPart("BackGround/Panel/" + name);
        ASSERT_TRUE(RunUntil([] { return ButtonsThatSay("上传中").empty(); }))
            << testing::PrintToString(ButtonsThatSay("上传中"));
    }
};

TEST_F(ProfileTest, EveryUploadEndsWhateverTheServerDoes) {
    Play(ServerUrl() + "/profile/report", "function GetLuaProfileName() return 'a \"b\", c\\n/d' end");
    StopAll();
    EXPECT_THAT(Console(), HasSubstr("上传成功"));
    EXPECT_THAT(TakeRequests(), Contains(HasSubstr("filename=\"a %22b%22, c%0A/d_socketMsg.csv\"")));

    SetAnswers({{"/profile/report", ""}});
    TapPart("BackGround/Panel/Socket");
    StopAll();
    EXPECT_THAT(Console(), HasSubstr("Socket上传失败，原因："));

    GameRoot::ReportUrl.clear();
    TapPart("BackGround/Panel/Socket");
    StopAll();
    EXPECT_THAT(Console(), HasSubstr("没有指点上报地址"));
    TapPart("BackGround/Panel/GenerateReportsBtn");
    EXPECT_TRUE(RunUntil([] { return Console() == "分析完成"; }));
}

TEST_F(ProfileTest, ARestartDuringAnUploadLeavesAWorkingWindow) {
    Play(ServerUrl() + "/profile/report");
    HoldAnswers({"/profile/report"});
    TapPart("BackGround/Panel/Socket");
    TapPart("BackGround/Panel/GenerateReportsBtn");
    RunFrames(5);
    const Ref<GameRoot> root = GameRoot::Instance();
    root->Restart();
    HoldAnswers({});
    ASSERT_TRUE(RunUntil([&] { return !root && GameRoot::HasStarted(); }));
    TapPart("Toggle");
    EXPECT_THAT(ButtonsThatSay("上传中"), IsEmpty());
    TapPart("BackGround/Panel/Socket");
    ASSERT_TRUE(RunUntil([] { return Console() == "Socket上传成功"; }));
    TapPart("BackGround/Panel/GenerateReportsBtn");
    EXPECT_TRUE(RunUntil([] { return Console() == "分析完成"; }));
}

TEST_F(ProfileTest, ProfilesHoldTheSameAfterARestart) {
    Play(ServerUrl() + "/profile/report");
    std::optional<Holdings> first;
    for (int run = 0; run < 3; ++run) {
        TapPart("BackGround/Panel/Socket");
        TapPart("BackGround/Panel/GenerateReportsBtn");
        RunFrames(10);
        const Ref<GameRoot> root = GameRoot::Instance();
        root->Restart();
        ASSERT_TRUE(RunUntil([&] { return !root && GameRoot::HasStarted(); }));
        TapPart("Toggle");
        RunFrames(20);
        const Holdings now = Holdings::Count();
        if (!first) first = now;
        EXPECT_EQ(now, *first) << run;
    }
}

TEST_F(ProfileTest, AScriptThatAProfileCallsMayAskForARestart) {
    Play("", R"(
        function StartLuaProfile()
            if ClientUtil.GetCacheData("isSecondRun") then return end
            ClientUtil.CacheData("isSecondRun", true)
            GameRoot.Instance:Restart()
        end
    )");
    EXPECT_THAT(ButtonsThatSay("结束"), testing::SizeIs(16));
}

TEST_F(ProfileTest, WithoutProfileModeNothingIsRecordedOrSent) {
    Start("", {{"reportUrl", ServerUrl() + "/profile/report"}});
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    WebGLProfiles::OnEnterGameScene();
    RunFrames(10);
    for (const auto& profile : WebGLProfiles::profileList) EXPECT_FALSE(profile && profile->IsOpen());
    EXPECT_FALSE(Scene::Find("GameRoot/ProfileWindow")->IsActive());
    EXPECT_THAT(TakeRequests(), Not(Contains(HasSubstr("/profile/report"))));
}

}    // namespace
}    // namespace client
