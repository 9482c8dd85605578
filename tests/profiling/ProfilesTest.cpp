#include "profiling/WebGLProfiles.h"

#include <gtest/gtest.h>

#include "profiling/assets/WebGLMemoryProfile.h"

namespace client {
namespace {

struct Recorder : WebGLBaseProfile {
    explicit Recorder(std::string& notes) : notes(notes) {}
    ~Recorder() override { notes += "gone "; }
    void Update() override { notes += "frame "; }
    void AddEventName(const std::string& eventName) override { notes += eventName + ", "; }
    void OnEnterGameScene() override { notes += "scene "; }
    void OnGameStop() override { notes += "stop "; }
    std::string& notes;
};

TEST(Profiles, GetEventsOnlyWhileTheHubIsOpen) {
    const auto play = [] {
        WebGLProfiles::OnGameUpdateBegin();
        WebGLProfiles::OnPipelineMonitorRenderBegin();
        WebGLProfiles::OnPipelineMonitorRenderEnd();
        WebGLProfiles::OnNetClientProcessReadBufferBegin();
        WebGLProfiles::OnNetClientProcessReadBufferEnd();
        WebGLProfiles::OnLoadSceneBegin("Town");
        WebGLProfiles::OnLoadSceneEnd("Town");
        WebGLProfiles::OnEnterGameScene();
        WebGLProfiles::OnRoleLevelUp(12);
        WebGLProfiles::OnOtherEvent("quest");
        WebGLProfiles::OnGameUpdateEnd();
        WebGLProfiles::Update();
    };
    WebGLProfiles::OnGameStop();    // other tests may have created profiles
    play();
    for (const auto& profile : WebGLProfiles::profileList) EXPECT_FALSE(profile) << "no profile is created before its first use";
    const WebGLBaseProfile* const early = &WebGLProfiles::GetProfile<WebGLMemoryProfile>();
    EXPECT_FALSE(early->IsOpen());

    WebGLProfiles::OpenProfile();
    std::string notes;
    WebGLProfiles::profileList[0] = std::make_unique<Recorder>(notes);
    play();
    EXPECT_EQ(notes, "OnLoadScene Town, scene OnRoleLevelUp 12, quest, frame ");
    notes.clear();
    WebGLProfiles::OnGameStop();
    play();
    EXPECT_EQ(notes, "stop gone ");
}

}    // namespace
}    // namespace client
