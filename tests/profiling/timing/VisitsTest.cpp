#include "core/schedule/SRPTime.h"
#include "profiling/HubFixture.h"
#include "profiling/logs/WebGLLoginLog.h"
#include "profiling/timing/WebGLAutomatedProfile.h"
#include "profiling/timing/WebGLLoginProfile.h"
#include "profiling/timing/WebGLSceneProfile.h"
#include "profiling/timing/WebGLUIProfile.h"

namespace client {
namespace {

class VisitsTest : public HubFixture {
protected:
    /// Loads a scene for a second, and stays there for some seconds.
    void Visit(const std::string& name, int seconds, int rate) {
        WebGLProfiles::OnLoadSceneBegin(name);
        RunFrames(1, 1);
        WebGLProfiles::OnLoadSceneEnd(name);
        RunFrames(seconds * rate, 1.0 / rate);
    }
    WebGLSceneProfile& scenes = WebGLProfiles::GetProfile<WebGLSceneProfile>();
    WebGLUIProfile& screens = WebGLProfiles::GetProfile<WebGLUIProfile>();
};

TEST_F(VisitsTest, ASceneShowsTheBestOfItsVisits) {
    const std::string head = "name, enterCount, totalTime(s), fps, 1%low, avgDC, maxDC, avgTriangle(k), maxTriangle(k)\n";
    scenes.Start();
    Visit("town", 4, 32);
    for (const auto& [calls, triangles] : {std::pair(100, 3000), {0, 0}, {201, 6001}})
        scenes.RecordGLRenderInfo(calls, triangles);
    Visit("wood, dark", 2, 16);
    Visit("town", 3, 64);
    scenes.RecordGLRenderInfo(170, 1000);
    WebGLProfiles::OnLoadSceneBegin("never comes");
    RunFrames(64, 1);
    const std::string town = "town,2,7,64.0,64.0,170,201,4,6\n", wood = "wood  dark,1,2,16.0,0.0,0,0,0,0\n";
    WebGLProfiles::OnLoadSceneBegin("isle");
    WebGLProfiles::OnLoadSceneEnd("isle");
    EXPECT_EQ(Report<WebGLSceneProfile>("scene.csv"), head + town + wood);

    // The player leaves the isle while the profile is stopped, so the length of that visit is unknown.
    Visit("town", 1, 32);
    scenes.Start();
    RunFrames(64, 1);
    WebGLProfiles::OnLoadSceneBegin("wood");
    std::string text = "before";
    scenes.GenerateReport(text, Note());
    EXPECT_EQ(text, "before");
    host.Answer();
    EXPECT_EQ(text, "before\n【Scene】\n待完善\n");
    EXPECT_EQ(host["title_scene.csv"], head + town + wood);
}

TEST_F(VisitsTest, DrawCallsGoToTheScreenThatWasOpenedLast) {
    const auto event = [](const char* name) { WebGLProfiles::OnOtherEvent(name); };
    event("OpenView isle");    // the profile has not begun, but the screen stays open
    screens.RecordGLRenderInfo(99);
    screens.Start();
    RunFrames(2, 1);
    event("OpenView bag, old");
    event("OpenView bag, old");
    event("CloseView chat");
    event("OpenViews");
    screens.RecordGLRenderInfo(40);
    screens.RecordGLRenderInfo(30);
    RunFrames(3, 0.5);
    event("CloseView bag, old");
    screens.RecordGLRenderInfo(20);
    event("OpenView bag, old");
    RunFrames(1, 1);
    event("CloseView bag, old");
    event("CloseView isle");
    EXPECT_EQ(Report<WebGLUIProfile>("ui.csv"), "name, openCount, totalTime(s), dc\nbag  old,2,2,40\nisle,1,4,20\n");
    std::string text;
    screens.GenerateReport(text, Note());
    host.Answer();
    EXPECT_EQ(text, "\n【UI】\n待完善\n");
}

TEST_F(VisitsTest, TheLoginProfileRecordsTheLogin) {
    auto& login = WebGLProfiles::GetProfile<WebGLLoginProfile>();
    WebGLLoginLog::LogStep("before");
    login.Start();
    WebGLLoginLog::LogStep("login");
    const std::string text = Report<WebGLLoginProfile>("login_alllog.txt");
    EXPECT_THAT(text, testing::AllOf(testing::HasSubstr("】login\n"), testing::Not(testing::HasSubstr("before"))));
    WebGLProfiles::OnGameStop();
    EXPECT_FALSE(WebGLLoginLog::IsRecording());
}

TEST_F(VisitsTest, AClickIsRecordedOnceWithItsPlace) {
    SceneObject& layer = SceneObject::Create("Layer");
    SceneObject::Create("Other", &layer);
    SceneObject& button = SceneObject::Create("Button", &layer);
    SceneObject& own = SceneObject::Create("Button", &SceneObject::Create("ProfileWindow", &layer));
    const std::string path = Format("Layer|{0}/Button|1", layer.GetSiblingIndex());
    WebGLAutomatedProfile::TrackClick(&button);
    EXPECT_THAT(WebGLAutomatedProfile::recordList, testing::IsEmpty());
    WebGLAutomatedProfile::isOpen = true;
    WebGLAutomatedProfile::startRecordTime = SRPTime::GetFrameTime();
    for (SceneObject* target : {&button, &button, &own, static_cast<SceneObject*>(nullptr)})
        WebGLAutomatedProfile::TrackClick(target);
    RunFrames(1, 0.5);
    WebGLAutomatedProfile::TrackClick(&button);
    std::string clicks;
    for (const auto& [where, time] : WebGLAutomatedProfile::recordList) clicks += Format("{0} at {1}, ", where, time);
    EXPECT_EQ(clicks, Format("{0} at 0, {0} at 0.5, ", path));
    WebGLAutomatedProfile::isOpen = false;
    WebGLAutomatedProfile::recordList.clear();
}

}    // namespace
}    // namespace client
