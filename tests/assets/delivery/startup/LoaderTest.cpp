/*
 * Drives WebGLLoader against local servers, from the query for the server's settings to the
 * version of the assets, and checks the choice of files, retries, app updates, preload steps and
 * decoding. LearnVersion starts a load and runs frames until a callback stores the version or the
 * reason of a failure in outcome. The servers' handlers work beside the test's thread, so what
 * both change is atomic or locked. A test that starts the loader again calls StopLoad first.
 */
#include "assets/delivery/startup/WebGLLoader.h"

#include <atomic>
#include <mutex>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/startup/DecodeUtility.h"
#include "assets/delivery/startup/ReportMgr.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/web/Web.h"
#include "support/DeliveryFixture.h"
#include "support/LoopbackServer.h"
#include "support/PackWriter.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

// The least that these tests need for a start: an update address and a version. The version is the
// text before the underscore, here 1.
const std::string goodReply = R"({"param_list": {"update_url": "http://x"}, "version_info": {"assets_info": {"version": "1_"}}})";

class LoaderTest : public DeliveryFixture {
protected:
    LoaderTest() { SystemInfos::s_isAssetBundle = true; }
    ~LoaderTest() override {
        // The callbacks write to outcome, which is destroyed before loader because it is declared
        // after it. Stopping here ends the load while both still exist.
        loader.StopLoad();
        SystemInfos::s_isAssetBundle = false;
    }
    void RunFrames(int count) {
        for (int i = 0; i < count; ++i) {
            // A request that a handler holds back on purpose is counted in unanswered and doesn't
            // stop the clock: with one open and one held, 1 > 1 is false and the frame takes 0.05
            // seconds. Otherwise a wait for a slow server would never end.
            NextFrame(Web::CountOpen() > unanswered ? 0 : 0.05);    // time stands still while a request is open
            MainThread::RunPosted();
            loader.Update();
        }
    }
    /// Starts the loader and waits until the version is known. Returns the version, or the reason if the start has failed.
    std::string LearnVersion(const WebGLLoader::LoadParams& parameters) {
        // The wait below ends at the first text in outcome, so one left from an earlier start
        // would end it at once.
        outcome.clear();
        const auto onProgress = [this](WebGLLoader::LoadStepType step, float) {
            if (step == WebGLLoader::LoadStepType::VersionTxt) outcome = loader.GetAssetVersion();
        };
        loader.StartLoad(parameters, onProgress,
                         [this](const WebGLLoader::LoadResult& result) { outcome = result.failedReason; });
        EXPECT_TRUE(WaitUntil([&] { return !outcome.empty(); }, [&] { RunFrames(1); }));
        return outcome;
    }

    WebGLLoader loader;
    std::string outcome;
    std::atomic<int> unanswered = 0;    // requests that a server has received and not answered
};

TEST_F(LoaderTest, EachKindOfDeviceTakesItsOwnFiles) {
    std::string versions;
    // Files other than the query get 404. That does no harm here, since the version is already in
    // the reply to the query.
    LoopbackServer server([&](const Exchange& exchange) {
        const bool isQuery = exchange.target == "/query";
        exchange.Answer(isQuery ? 200 : 404, isQuery ? R"({"param_list": {"update_url": ")" + server.Url("/Web/") +
                                                           R"("}, "version_info": {"assets_info": {"version": ")" + versions +
                                                           R"("}}})"
                                                     : "");
        return true;
    });
    struct Case {
        const char* what;
        bool hasDxt, isMobileWeb, hasWebGL2;
        std::string versions;
        std::string version, folder;
    };
    // The list holds versions for the usual files, for compressed or mobile ones, and for WebGL 2,
    // in this order. DXT wins over the other two flags, a phone's web page wins over WebGL 2, and
    // a missing third entry falls back to the first.
    const Case cases[] = {
        {"usual", false, false, false, "1_a|2_b|3_c", "1", "/Web/PC"},
        {"DXT", true, true, true, "1_a|2_b|3_c", "2", "/Web/dxt"},
        {"a web page on a phone", false, true, true, "1_a|2_b|3_c", "2", "/Web/Mobile"},
        {"WebGL 2", false, false, true, "1_a|2_b|3_c", "3", "/Web/PC"},
        {"not there", false, false, true, "1_a|2_b", "1", "/Web/PC"},
    };
    for (const Case& test : cases) {
        versions = test.versions;
        loader.useDxt = test.hasDxt;
        loader.isMobileWeb = test.isMobileWeb;
        EXPECT_EQ(LearnVersion({.queryUrls = {server.Url("/query")}, .isUseWebGL2 = test.hasWebGL2}), test.version) << test.what;
        EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), server.Url(test.folder)) << test.what;
        loader.StopLoad();
    }
}

TEST_F(LoaderTest, EachQueryServerGetsEightAttemptsInItsTurn) {
    std::mutex mutex;
    std::string asked;
    LoopbackServer server([&](const Exchange& exchange) {
        const std::lock_guard lock(mutex);
        // The last letter of the address stands for the server, so the string shows both the order
        // and the number of attempts.
        asked += exchange.target.back();
        if (exchange.target == "/l")
            exchange.Answer(200, goodReply + std::string(2 << 20, ' '));
        else
            exchange.Answer(exchange.target == "/!" ? 200 : 503, goodReply);
        return true;
    });
    const std::string a = server.Url("/a"), b = server.Url("/b"), good = server.Url("/!"), failure = "连接服务器失败";
    struct Case {
        WebGLLoader::LoadParams parameters;
        std::string outcome, asked;
    };
    // A server is left after eight failed attempts, and the servers behind a good one aren't
    // asked. In the last case the audit address takes the place of the whole list: the good server
    // gets no request.
    const Case cases[] = {
        {{.queryUrls = {a, good, b}}, "1", "aaaaaaaa!"},
        {{.queryUrls = {a, b}}, failure, "aaaaaaaabbbbbbbb"},
        {{.queryUrls = {server.Url("/l"), good}}, "1", "llllllll!"},    // longer than any valid reply
        {{.queryUrls = {good}, .auditQueryUrl = a}, failure, "aaaaaaaa"},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(LearnVersion(test.parameters), test.outcome);
        loader.StopLoad();
        const std::lock_guard lock(mutex);
        // Takes the record and empties it for the next case.
        EXPECT_EQ(std::exchange(asked, {}), test.asked);
        // Eight equal failures of a server leave one line in the log, not eight.
        EXPECT_EQ(log.Count("/a, The server answered with status 503") + log.Count("/l, The answer is too long"), 1)
            << "the log shows the cause";
        log.Clear();
    }
}

TEST_F(LoaderTest, AByteOrderMarkIsNotPartOfAnAnswer) {
    const std::string mark = "\xEF\xBB\xBF";
    LoopbackServer server([&](const Exchange& exchange) {
        const bool isQuery = exchange.target == "/query";
        // The reply has no version, so the loader has to fetch it with a second request. This way
        // the mark comes before both the JSON and the plain text.
        exchange.Answer(200, mark + (isQuery ? R"({"param_list": {"update_url": ")" + server.Url("") + R"("}})" : "7_"));
        return true;
    });
    EXPECT_EQ(LearnVersion({.queryUrls = {server.Url("/query")}}), "7");
}

TEST_F(LoaderTest, AfterTheLoginInACafeTheNextStartSucceeds) {
    std::atomic<bool> isLoggedIn = false;
    const LoopbackServer server([&](const Exchange& exchange) {
        // Set once for each thread, at its first request, so a connection from before the login
        // goes on getting the web page. The second start succeeds only if it opens a new
        // connection.
        thread_local const bool wasLoggedIn = isLoggedIn;    // when the connection was opened
        exchange.Answer(200, wasLoggedIn ? goodReply : "<html>");
        return true;
    });
    EXPECT_EQ(LearnVersion({.queryUrls = {server.Url()}}), "Query解析失败");
    loader.StopLoad();
    isLoggedIn = true;
    EXPECT_EQ(LearnVersion({.queryUrls = {server.Url()}}), "1");
}

// A refused connection costs little time while another server is left: the first start must take
// less than 2 seconds. With no other server the loader keeps trying for more than 15 seconds
// before it gives up.
TEST_F(LoaderTest, OnlyTheLastQueryServerGetsTimeToComeBack) {
    const LoopbackServer server([](const Exchange& exchange) { return exchange.Answer(200, goodReply), true; });
    float begin = Clock::RealTime();
    EXPECT_EQ(LearnVersion({.queryUrls = {refusingUrl, server.Url()}}), "1");
    EXPECT_LT(Clock::RealTime() - begin, 2);
    loader.StopLoad();
    begin = Clock::RealTime();
    EXPECT_EQ(LearnVersion({.queryUrls = {refusingUrl}}), "连接服务器失败");
    EXPECT_GT(Clock::RealTime() - begin, 15);
}

TEST_F(LoaderTest, ASlowQueryServerIsWaitedFor) {
    std::atomic<bool> isOver = false;
    const double answerTime = Clock::Seconds() + 14;
    LoopbackServer slow([&](const Exchange& exchange) {
        // From here RunFrames lets the clock run although the request is open, so the 14 seconds
        // can pass. The count goes down before the answer is sent, and the clock stands still
        // again while that is on its way.
        ++unanswered;
        EXPECT_TRUE(WaitUntil([&] { return Clock::Seconds() >= answerTime || isOver; }));
        --unanswered;
        exchange.Answer(200, goodReply);
        return true;
    });
    LoopbackServer other([](const Exchange& exchange) {
        exchange.Answer(200, "<html>");
        return true;
    });
    EXPECT_EQ(LearnVersion({.queryUrls = {slow.Url(), other.Url()}}), "1");
    // The second server would reply with a page that can't be parsed. No connection to it means
    // that the loader was still waiting for the first one after 14 seconds.
    EXPECT_EQ(other.CountConnections(), 0);
    // Lets a handler that is still waiting return, so that the server can be destroyed if the
    // loader gave up early.
    isOver = true;
}

TEST_F(LoaderTest, AnswersForADestroyedLoaderAreDropped) {
    LoopbackServer server([&](const Exchange& exchange) {
        const bool isQuery = exchange.target == "/query";
        exchange.Answer(isQuery ? 200 : 404, isQuery ? Replace(goodReply, "http://x", server.Url("")) : "");
        return true;
    });
    // Runs frames until no request is open, which also delivers the answers. After a loader is
    // destroyed, this is the moment when a callback into it would do harm.
    const auto runOut = [] {
        const auto pass = [] {
            NextFrameWithAnswers();
            WebGLLoadUtility::Update();
        };
        EXPECT_TRUE(WaitUntil([] { return Web::CountOpen() == 0; }, pass));
    };
    int calls = 0;
    // Destroy the loader while it waits for the query, then for the first pack.
    for (const int requests : {1, 2}) {
        auto gone = std::make_unique<WebGLLoader>();
        gone->StartLoad({.queryUrls = {server.Url("/query")}}, {}, [&](const WebGLLoader::LoadResult&) { ++calls; });
        // Each round finishes the open request, if there is one, and lets the loader send the
        // next. One round stops at the query, two rounds at the pack.
        for (int i = 0; i < requests; ++i) {
            runOut();
            NextFrame(1);
            gone->Update();
            ASSERT_EQ(Web::CountOpen(), 1);
        }
        gone.reset();
        runOut();
    }
    EXPECT_EQ(calls, 0);

    // Destroy it while it waits for a preload step.
    using namespace packs;
    // Makes the pack known first, so that the preload step has something to request.
    ASSERT_TRUE(WebGLLzmaBundles::ReadLzmaInfoInBuffer(Int32(1) + Text16(WebGLLzmaBundles::gameBaseres_lzma) + Text16("m") +
                                                       Int32(100) + Int32(1) + Text16("a")));
    auto gone = std::make_unique<WebGLLoader>();
    gone->AddPreloadStep(WebGLLoader::PreLoadStepType::GamebaseLzma);
    gone->Update();
    gone->Update();
    ASSERT_EQ(Web::CountOpen(), 1);
    gone.reset();
    runOut();
}

TEST_F(LoaderTest, TheAppIsUpdatedOnlyToANewerVersion) {
    std::string newest;
    LoopbackServer server([&](const Exchange& exchange) {
        exchange.Answer(200,
                        R"({"param_list": {"update_url": "http://x", "switch_list": {"update_package": true}}, "version_info":
            {"assets_info": {"version": "1_"}, "package_info": {"version": ")" +
                            newest + R"(", "url": "u", "md5": "m", "size": 1}}})");
        return true;
    });
    // The update can't be carried out here, so its failure is the sign that the loader decided to
    // update. Without an update the start goes on to version 1.
    const std::string usual = DeviceFacts::Get().version, noUpdate = "1", update = "执行换包失败";    // the phone refuses it
    // Parts are compared as numbers, so 1.2.10 is newer than 1.2.3, and a missing part counts as
    // 0, so 1.2 equals 1.2.0. Where one side has no dots, the results fit a comparison without
    // them: 300 is below 1210, 1211 is above it, and 131 is below 1300.
    const struct {
        std::string version, newest, outcome;
    } cases[] = {
        {"1.2.10", "1.3.0", update},
        {"1.3.0", "1.2.10", noUpdate},
        {"1.2.3", "1.2.10", update},
        {"1.2", "1.2.1", update},
        {"1.2", "1.2.0", noUpdate},
        {"1.2.0", "1.2", noUpdate},
        // Without dots, it may be a build number.
        {"1.2.10", "300", noUpdate},
        {"1.2.10", "1211", update},
        {"1300", "1.3.1", noUpdate},
        {"1.3.0", "", noUpdate},
        // not a number
        {"", "2", noUpdate},
        {"2023.12.01.1000", "2", noUpdate},
        {"1.0 beta", "2.0", noUpdate},
    };
    for (const auto& test : cases) {
        DeviceFacts::Get().version = test.version;
        newest = test.newest;
        EXPECT_EQ(LearnVersion({.queryUrls = {server.Url("")}}), test.outcome) << test.version << " and " << test.newest;
        loader.StopLoad();
    }
    // These come from the last three cases, whose own version can't be read. An empty newest
    // version isn't reported.
    EXPECT_EQ(log.Count("Upgrade APK Error"), 3);
    // The device facts are shared by the whole process, so the changed version must not stay for
    // later tests.
    DeviceFacts::Get().version = usual;
}

TEST_F(LoaderTest, TheGameBaseCallbackIsCalledWhenAllStepsAreDone) {
    using Step = WebGLLoader::PreLoadStepType;
    WebGLGameEngineEvent::roleLevel = 2;
    int calls = 0;
    loader.RegisterGameBaseLzmaLoadSuccCallback([&] { ++calls; });
    for (const Step step :
         {Step::GamebaseLzma, Step::GamebaseXinshouLzma, Step::GameAttachLzma, Step::GameAttachXinshouLzma, Step::SmallGameLzma})
        loader.AddPreloadStep(step);
    // There are five steps, and five frames aren't enough for them; after ten the callback has
    // come, once for all steps together.
    RunFrames(5);
    EXPECT_EQ(calls, 0) << "one step at a time";
    RunFrames(5);
    EXPECT_EQ(calls, 1);
    // The steps are already done, so a late registration is answered inside the call, without
    // another frame.
    loader.RegisterGameBaseLzmaLoadSuccCallback([&] { ++calls; });
    EXPECT_EQ(calls, 2) << "at once";
}

TEST_F(LoaderTest, AnswersOfTheServersAreDecoded) {
    // The first code, %25, turns the text into %41%41, and then %41 is replaced in both places. In
    // the next line %41 comes first and finds one match; the %41 that appears after %25 is
    // replaced stays.
    EXPECT_EQ(DecodeUtility::UrlDecode("%2541%41"), "AA") << "each code is replaced in the whole text before the next";
    EXPECT_EQ(DecodeUtility::UrlDecode("%41%2541"), "A%41");
    // A code stands for one character, so e9 gives é by itself. Codes that are incomplete or not
    // hexadecimal stay as they are.
    EXPECT_EQ(DecodeUtility::UrlDecode("%e9%zz%4"), "é%zz%4");
    EXPECT_EQ(DecodeUtility::DecodeBase64("MWF7", "k"), std::string(1, '{' ^ 'k'));
    for (const char* broken : {"eHh4", "!", "", "Mw=="}) EXPECT_EQ(DecodeUtility::DecodeBase64(broken, "k"), "") << broken;
    EXPECT_EQ(DecodeUtility::DecodeBase64("MWF7", ""), "") << "without a key";
    EXPECT_EQ(ReportMgr::StrToInt32("1001"), 825241649);
    // The bytes of the text are taken as a number, with the first as the lowest: '1' is 49 and '2'
    // is 50, so 49 + 50 * 256 = 12849. The digits aren't parsed.
    EXPECT_EQ(ReportMgr::StrToInt32("12"), 12849);
    EXPECT_EQ(ReportMgr::StrToInt32(""), 0);
}

}    // namespace
}    // namespace client
