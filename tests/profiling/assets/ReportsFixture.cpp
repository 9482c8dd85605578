#include "profiling/assets/ReportsFixture.h"

#include "engine/base/Text.h"
#include "engine/object/Scene.h"
#include "render/kernel/SRPEngine.h"

namespace client {

ReportsFixture::ReportsFixture() {
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    SRPEngine::isAutoUpdate = false;
    WebGLProfiles::OpenProfile();
    Wait(0);
}

ReportsFixture::~ReportsFixture() {
    for (const ReportHost::Upload& upload : host.uploads) {
        const bool isTable = upload.fileName.ends_with(".csv") && upload.fileName != "title_mem_graph.csv";
        EXPECT_EQ(upload.type, isTable ? "application/csv" : "application/txt") << upload.fileName;
    }
    WebGLProfiles::OnGameStop();
    Scene::Clear();
}

void ReportsFixture::Wait(double seconds) {
    Pass(seconds);
    SRPEngine::ExecuteUpdate();
    WebGLProfiles::Update();
}

std::string ReportsFixture::Generate(WebGLBaseProfile& profile) {
    std::string text, answer;
    profile.GenerateReport(text, [&](bool isSucc, const std::string& info) { answer = isSucc ? info : "failed"; });
    Wait(0);
    EXPECT_EQ(text + answer, "") << "the upload has not answered yet";
    host.Answer();
    EXPECT_EQ(answer, "thanks");
    return text;
}

std::vector<std::string> ReportsFixture::RowsOf(const std::string& fileName) const {
    const std::vector<std::string> lines = Split(host[fileName], '\n');
    EXPECT_EQ(lines.back(), "") << "each line has its end";
    return {lines.begin() + 1, lines.end() - 1};
}

}    // namespace client
