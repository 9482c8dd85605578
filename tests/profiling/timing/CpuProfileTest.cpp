#include <chrono>
#include <thread>

#include "engine/object/Json.h"
#include "profiling/HubFixture.h"
#include "profiling/timing/WebGLCpuProfile.h"

namespace client {
namespace {

class CpuProfileTest : public HubFixture {
protected:
    static void Sleep() { std::this_thread::sleep_for(std::chrono::milliseconds(5)); }
    /// Stops the profile, and returns its file, which must be valid JSON.
    Json Stop(bool isSucc = true) {
        const std::size_t count = host.uploads.size();
        cpu.Stop(Note());
        while (host.uploads.size() == count) RunFrames(1, 1.0 / 64);
        host.Answer(isSucc);
        return Json::parse(host[file]);
    }
    const std::string file = "title_cpuprofile.json";
    WebGLCpuProfile& cpu = WebGLProfiles::GetProfile<WebGLCpuProfile>();
};

std::string NamesOf(const Json& events) {
    std::string names;
    for (const Json& event : events) names += event.at("name").get<std::string>() + ' ';
    return names;
}

TEST_F(CpuProfileTest, TheFileListsAStalledFrame) {
    WebGLProfiles::OnGameUpdateBegin();    // before the start
    cpu.Start();
    WebGLProfiles::OnGameUpdateEnd();
    WebGLProfiles::OnGameUpdateBegin();
    Sleep();
    WebGLProfiles::OnNetClientProcessReadBufferBegin();
    Sleep();
    WebGLProfiles::OnNetClientProcessReadBufferEnd();
    WebGLProfiles::OnGameUpdateEnd();
    WebGLProfiles::OnPipelineMonitorRenderBegin();
    Sleep();
    const Json events = Stop()["traceEvents"];    // before the end of the rendering
    ASSERT_EQ(NamesOf(events), "GameRoot_Update NetClient_Update ");
    const Json &outer = events[0], &inner = events[1];
    EXPECT_GE(outer["dur"].get<int>(), 10'000);    // microseconds, also while the game's clock stands still
    EXPECT_GE(inner["dur"].get<int>(), 5'000);
    EXPECT_GE(inner["ts"].get<int>(), outer["ts"].get<int>() + 5'000);
    EXPECT_LE(inner["ts"].get<int>() + inner["dur"].get<int>(), outer["ts"].get<int>() + outer["dur"].get<int>());
    const std::string text = host[file];
    EXPECT_TRUE(text.starts_with("{\n\"traceEvents\": [\n{\"name\": \"GameRoot_Update\", \"ph\": \"X\", \"dur\": ")) << text;
    EXPECT_TRUE(text.ends_with(", \"pid\": 1}]}")) << text;
}

TEST_F(CpuProfileTest, SamplesAreKeptUntilTheyAreUploaded) {
    const auto record = [&](const char* name) {
        cpu.Start();
        cpu.Begin(name);
        Sleep();
        cpu.End();
    };
    record("first");
    Stop(false);
    record("second");
    EXPECT_EQ(NamesOf(Stop()["traceEvents"]), "first second ");
    record("third");
    EXPECT_EQ(NamesOf(Stop()["traceEvents"]), "third ");
    EXPECT_THAT(outcomes, testing::ElementsAre("failed thanks", "ok thanks", "ok thanks"));
    cpu.Start();
    Stop();
    EXPECT_EQ(host[file], "{\n\"traceEvents\": [\n]}") << "nothing has happened";
}

TEST_F(CpuProfileTest, TheFileIsWrittenOverSeveralFramesWithoutShortSections) {
    cpu.Start();
    for (int i = 0; i < 2500; ++i) {
        cpu.Begin("short");
        cpu.End();
    }
    cpu.Stop(Note());
    RunFrames(2, 1.0 / 64);
    EXPECT_EQ(host.uploads.size(), 0u);
    RunFrames(1, 1.0 / 64);
    ASSERT_EQ(host.uploads.size(), 1u);
    EXPECT_EQ(host.uploads[0].type, "application/json");
    EXPECT_LT(Json::parse(host[file])["traceEvents"].size(), 50u) << "the machine may have been busy with something else";
}

}    // namespace
}    // namespace client
