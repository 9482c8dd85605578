#include "assets/delivery/download/WebGLDiskCache.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/files/EncryptMgr.h"
#include "assets/delivery/files/FilesUtility.h"
#include "assets/delivery/files/PackagedFiles.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/delivery/startup/ReportMgr.h"
#include "assets/delivery/tables/StringUtiltiy.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/json/JsonConvert.h"
#include "support/DeliveryFixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class HostTest : public DeliveryFixture {};

TEST_F(HostTest, TheHostGetsTheDiskCacheModeForThePlayersLevel) {
    std::vector<std::string> calls;
    const auto take = [&] { return std::exchange(calls, {}); };
    WebGLDiskCache::setDiskCacheMode = [&](WebGLDiskCache::CacheMode mode, float interval, std::int32_t count,
                                           std::int32_t perFrame) {
        calls.push_back(Format("{0} {1} {2} {3}", static_cast<int>(mode), interval, count, perFrame));
    };
    WebGLDiskCache::Initialize(true);
    WebGLDiskCache::SetInterval(2, 30, 5);
    WebGLGameEngineEvent::roleLevel = 31;
    WebGLDiskCache::OnRoleLevelChange();
    EXPECT_THAT(take(), IsEmpty()) << "not in the game yet";
    WebGLGameEngineEvent::loginStepAction = WebGLGameEngineEvent::LoginStepAction::LoginStep_EnterGameScene;
    WebGLDiskCache::OnEnterGameScene();
    EXPECT_THAT(take(), ElementsAre("2 0 30 5", "2 0 30 5"));
    for (const int level : {32, 50, 51, 71, 91, 101, 102}) {
        WebGLGameEngineEvent::roleLevel = level;
        WebGLDiskCache::OnRoleLevelChange();
    }
    EXPECT_THAT(take(), ElementsAre("3 0 30 5", "4 0 30 5", "5 0 30 5", "0 2 30 5"));
    WebGLDiskCache::SetInterval(0, 20, 3);
    EXPECT_THAT(take(), ElementsAre("0 0 20 3"));
    WebGLGameEngineEvent::roleLevel = 1;
    WebGLMemory::memoryCapacity = MemoryCapacity::Low;
    WebGLDiskCache::OnRoleLevelChange();
    EXPECT_THAT(take(), IsEmpty()) << "devices with little memory store everything";
    WebGLDiskCache::setDiskCacheMode = nullptr;
}

TEST_F(HostTest, ReportsGoWhereTheQueryReplySays) {
    const std::pair<const char*, const char*> cases[] = {
        {R"("report_url": "http:\/\/a\/r")", "http://a/r"},
        {R"("report_url": "http://a", "report_url2": "http://b")", "http://b"},
        {R"("report_url": "http://a", "report_url2": "")", ""},    // the operator has turned reports off
        {R"("report_url": null)", ""},
        {"", ""},
    };
    for (const auto& [reply, url] : cases) {
        ReportMgr::queryTab = *JsonConvert::AnalysisJson(R"({"param_list": {)" + std::string(reply) + "}}").AsObject();
        EXPECT_EQ(ReportMgr::GetReportUrl(), url) << reply;
    }
    ReportMgr::queryTab.reset();
}

TEST_F(HostTest, EncipheredFilesOfTheAppAreReadWithTheKeyOfTheBuild) {
    const std::string file = (package / "list.txt").string();
    WriteFile(file, "bc`bc");
    EXPECT_EQ(EncryptMgr::ReadEncryptFile(file) + EncryptMgr::DecryptAgentAssets(file), "")
        << "nothing is encrypted without a key";
    EncryptMgr::keyText = "1,2,3";
    EncryptMgr::InitEncryptKey();
    EXPECT_EQ(EncryptMgr::ReadEncryptFile(file), "cacca");
    EXPECT_EQ(EncryptMgr::DecryptAgentAssets(file), (data / "AgentAssets/list.txt").string());
    EXPECT_EQ(ReadFile(data / "AgentAssets/list.txt"), "cacca");
    EXPECT_EQ(EncryptMgr::DecryptAgentAssets((package / "../data/x").string()), "");
    EncryptMgr::keyText = "";
    EncryptMgr::InitEncryptKey();
}

TEST_F(HostTest, FilesOfTheAppPackageAreReadAndMeasured) {
    WriteFile(package / "here/text", "a\xC3\xA4");
    EXPECT_EQ(PackagedFiles::ReadAllText("here/text"), "a??");
    EXPECT_EQ(PackagedFiles::ReadAllText("here/none") + PackagedFiles::ReadAllText("../data"), "");
    EXPECT_TRUE(PackagedFiles::Existed("here/text"));
    EXPECT_FALSE(PackagedFiles::Existed("here/none"));
    EXPECT_EQ(WebGLLoadCache::PathToLocalUrl("/a/b"), "jar:file:///a/b");
    EXPECT_EQ(WebGLLoadCache::PathToLocalUrl("file:///a/b"), "file:///a/b");

    const std::string file = (data / "sized").string();
    FilesUtility::WriteAllText(file, std::string(1536, 'x'));
    EXPECT_EQ(FilesUtility::GetFileSize(file, "kb"), 1);
    EXPECT_NEAR(FilesUtility::GetFileSize(file, "mb"), 0.00146f, 0.00001f);
    EXPECT_EQ(FilesUtility::GetFileSize(file, "") + FilesUtility::GetFileSize("none", ""), 1536);
    EXPECT_EQ(StringUtiltiy::GetMatchStrCount("aaaa [Lua报错] [Lua报错]", "aa"), 2);
}

TEST_F(HostTest, AFailedRequestSwitchesTheUpdateUrlOnce) {
    std::string told;
    WebGLUpdateUrl::Init("http://one/game/PackagedFiles/dxt", "http://two", [&](const std::string& url) { told += url + "|"; });
    const auto failed = [](const char* url) {
        WebGLUpdateUrl::SwitchUpdateUrl(url);
        return WebGLUpdateUrl::GetUpdateUrl();
    };
    EXPECT_EQ(failed("http://two/a"), "http://one/game/PackagedFiles/dxt") << "the failed URL is not the current one";
    EXPECT_EQ(failed("http://one/game/PackagedFiles/dxt/a"), "http://two");
    EXPECT_EQ(failed("http://one/game/PackagedFiles/dxt/b"), "http://two") << "it has already switched";
    EXPECT_EQ(failed("http://two/a"), "http://one/game/PackagedFiles/dxt");
    EXPECT_EQ(told, "http://one/game/|http://two|http://one/game/|");
    EXPECT_EQ(WebGLUpdateUrl::PathBelowBase("http://one/game/PackagedFiles/dxt/a/b"), "a/b");
    EXPECT_EQ(WebGLUpdateUrl::PathBelowBase("http://one/game/PackagedFiles/dxtra"), "");
    EXPECT_EQ(WebGLUpdateUrl::EscapeName("a/c#4?%23"), "a/c%234%3F%2523");
    EXPECT_EQ(WebGLUpdateUrl::PathBelowBase("http://two/a/c%234%3F%2523"), "a/c#4?%23");
    WebGLUpdateUrl::Init("http://only", "", nullptr);
    EXPECT_EQ(failed("http://only/a"), "http://only");
}

}    // namespace
}    // namespace client
