#include <sys/inotify.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <mutex>

#include "assets/delivery/ahead/WebGLStealDownload.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLDownloadProfile.h"
#include "support/DeliveryFixture.h"
#include "support/LoopbackServer.h"
#include "support/PackWriter.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

using testing::AnyOf;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

/// Serves files by path. It can let some answers fail first, or delay all of them.
class ContentServer {
public:
    std::string Url() const { return server.Url(""); }
    int CountConnections() const { return server.CountConnections(); }
    std::vector<std::string> TakeRequests() {
        std::lock_guard lock(mutex);
        return std::exchange(requests, {});
    }
    /// Waits for at least `count` requests.
    std::vector<std::string> WaitForRequests(std::size_t count) {
        EXPECT_TRUE(WaitUntil([&] {
            std::lock_guard lock(mutex);
            return requests.size() >= count;
        }));
        return TakeRequests();
    }
    void Put(const std::string& path, const std::string& content) {
        std::lock_guard lock(mutex);
        files["/" + WebGLUpdateUrl::EscapeName(path)] = content;
    }
    enum class Fault { Missing, Cut, Closed, Broken };
    void Fail(int count, Fault kind = Fault::Missing) {
        std::lock_guard lock(mutex);
        failures = count;
        fault = kind;
    }
    void Hold(bool isHolding) {
        std::lock_guard lock(mutex);
        isHeld = isHolding;
        released.notify_all();
    }
    ~ContentServer() { Hold(false); }

private:
    bool Answer(const Exchange& exchange) {
        std::unique_lock lock(mutex);
        // Skip the probe for the first URL, which is sent every ten seconds of game time and not under the control of the tests.
        if (!exchange.target.starts_with("/SdkUse")) requests.push_back(exchange.target);
        released.wait(lock, [&] { return !isHeld; });
        const auto file = files.find(exchange.target);
        if (failures > 0 && fault == Fault::Closed) return --failures, false;
        if (file == files.end() || (failures > 0 && fault != Fault::Cut)) {
            --failures;
            exchange.Answer(fault == Fault::Broken ? 503 : 404, "nothing");
        } else if (failures > 0) {
            --failures;
            exchange.send("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(file->second.size()) + "\r\n\r\n" +
                          file->second.substr(1));
            return false;
        } else {
            exchange.Answer(200, file->second);
        }
        return true;
    }

    std::mutex mutex;
    std::condition_variable released;
    std::map<std::string, std::string> files;
    std::vector<std::string> requests;
    int failures = 0;
    Fault fault = Fault::Missing;
    bool isHeld = false;
    LoopbackServer server{[this](const Exchange& exchange) { return Answer(exchange); }};
};

class DownloadTest : public DeliveryFixture {
protected:
    DownloadTest() {
        WebGLUpdateUrl::Init(server.Url(), "", nullptr);
        WebGLLoadCache::Initialize();
        WebGLLoadUtility::Initialize("1.2.3.4");
    }

    /// Adds bundles to the manifest and to the server. Their MD5 is "m".
    void Publish(const std::vector<std::string>& names, std::size_t size = 100) {
        for (const std::string& name : names) {
            const std::string bundle = MakeBundle(name, size);
            server.Put(name + "_m", bundle);
            records += texts.Id(name) + texts.Id("m") + packs::Int32(static_cast<std::int64_t>(bundle.size())) + packs::Int32(1) +
                       packs::Int32(0);
        }
        StringPool::ReadDataInBuffer(texts.Section());
        WebGLAssetBundleManifest::ReadDataInBuffer(packs::Int32(0) + records);
    }
    /// Stores the result as "name:result" after `prefix`. Releases a loaded bundle at once unless `isKeeping`.
    void Request(const std::string& name, LoadPriority priority = LoadPriority::Normal,
                 LoadRequester requester = LoadRequester::Unknown, const std::string& prefix = {}) {
        const auto onDone = [=, this](AssetBundle* bundle, LoadResult result) {
            ended.push_back(prefix + name + ":" + ToText(result));
            EXPECT_EQ(bundle != nullptr, result == LoadResult::Succ) << name;
            if (bundle && !isKeeping) WebGLBundleCache::ReleaseAssetBundle(name);
        };
        WebGLLoadUtility::DownloadAssetBundle(name, onDone, priority, requester);
    }
    static void Pass() {
        NextFrameWithAnswers();
        WebGLUpdateUrl::Update();
        WebGLLoadUtility::Update();
        WebGLLoadCache::Update();
    }
    /// Runs frames until `count` requests have ended.
    void RunUntilEnded(std::size_t count) {
        EXPECT_TRUE(WaitUntil([&] { return ended.size() >= count; }, Pass));
        EXPECT_EQ(ended.size(), count);
    }
    /// Makes one attempt. Returns the bytes, or "failed".
    std::string GetPack(const std::string& path) {
        ended.clear();
        const auto onDone = [this](bool ok, const SharedBufferRef& buffer) {
            ended.emplace_back(ok ? buffer->Content() : "failed");
            WebGLSharedBuffers::Release(buffer, WebGLSharedBuffers::DestroyType::Delay);
        };
        WebGLLoadUtility::RequestGetLzma(server.Url() + "/" + path, onDone, 1, 60, true);
        RunUntilEnded(1);
        return ended.at(0);
    }
    /// How often each file was downloaded according to the profile, as one digit per file.
    static std::string CountArrivals() {
        std::string counts;
        for (const std::string& line : Split(WebGLProfiles::GetProfile<WebGLDownloadProfile>().MakeTable(), '\n'))
            if (!line.empty()) counts += line.back();
        return counts.substr(1);    // without the digit of the title
    }

    ContentServer server;
    packs::Texts texts;
    std::string records;
    std::vector<std::string> ended;
    bool isKeeping = false;
};

TEST_F(DownloadTest, TheMostUrgentRequestGoesOutNext) {
    server.Hold(true);
    std::vector<std::string> names = {"urgent", "raised"};
    for (int i = 0; i < 500; ++i) names.push_back("low" + std::to_string(i));
    Publish(names);
    for (int i = 0; i < 500; ++i) Request("low" + std::to_string(i), LoadPriority::Low);
    Request("raised", LoadPriority::Low);
    Pass();
    EXPECT_THAT(server.WaitForRequests(4), UnorderedElementsAre("/low0_m", "/low1_m", "/low2_m", "/low3_m"))
        << "the limit of this priority";
    Request("urgent", LoadPriority::High);
    Request("raised", LoadPriority::UISprite);
    Pass();
    EXPECT_THAT(server.WaitForRequests(2), UnorderedElementsAre("/urgent_m", "/raised_m"));
    EXPECT_EQ(WebGLLoadUtility::downloadingCount, 6);
}

TEST_F(DownloadTest, ABundleWhoseNameHasSignsOfUrlsArrives) {
    Publish({"piano/c#4?%23"});
    Request("piano/c#4?%23");
    RunUntilEnded(1);
    EXPECT_THAT(ended, ElementsAre("piano/c#4?%23:Succ"));
}

TEST_F(DownloadTest, DownloadsInFlightAreLimitedByNumberPriorityAndBytes) {
    server.Hold(true);
    struct Case {
        const char* what;
        int level;
        bool isFullScreen;
        float ratio;
        int kilobytes;
        std::vector<std::pair<LoadPriority, int>> requests;    // number of requests by priority
        int expected;
    };
    using enum LoadPriority;
    const Case cases[] = {
        {"one in the background", 10, false, 1, 10240, {{Steal, 3}, {StealLow, 3}}, 1},
        {"groups on their own", 10, false, 1, 10240, {{SceneLow, 6}, {Normal, 9}, {SceneActorHigh, 9}}, 4 + 6 + 8},
        {"a full-screen view comes first", 10, true, 1, 10240, {{Normal, 9}, {SceneActorHigh, 9}}, 4},
        {"all together", 10, false, 1, 10240, {{Sync, 20}, {High, 20}}, 12 + 8},
        {"fewer for beginners", 9, false, 1, 10240, {{Sync, 20}, {High, 20}}, 10},
        {"half", 10, false, 0.25f, 10240, {{Sync, 20}}, 5},
        {"never none", 10, false, 0, 10240, {{Sync, 20}}, 1},
        {"until so many bytes are on their way", 10, false, 1, 25, {{Sync, 20}}, 3},
        {"at least 100 KB", 10, false, 1, 0, {{Sync, 20}}, 11},
    };
    std::vector<std::string> names;
    for (int i = 0; i < 40; ++i) names.push_back(std::to_string(i));
    Publish(names, 10000);
    for (const Case& test : cases) {
        WebGLGameEngineEvent::roleLevel = test.level;
        WebGLGameEngineEvent::isInFullScreenView = test.isFullScreen;
        WebGLLoadUtility::SetDoloadSpeedRatio(test.ratio);
        WebGLLoadUtility::SetMaxDownloadKbSize(test.kilobytes);
        int next = 0;
        for (const auto& [priority, count] : test.requests)
            for (int i = 0; i < count; ++i) Request(names[next++], priority);
        Pass();
        Pass();
        EXPECT_EQ(std::ssize(server.WaitForRequests(test.expected)), test.expected) << test.what;
        EXPECT_EQ(WebGLLoadUtility::downloadingCount, test.expected) << test.what << ": no more are on their way";
        WebGLLoadUtility::Clear();
        WebGLLoadUtility::Initialize("");
    }
    WebGLLoadUtility::SetMaxDownloadKbSize(10240);
    EXPECT_EQ(Web::CountOpen(), 0) << "a restart cancels all requests";
    EXPECT_EQ(WebGLLoadUtility::CalTimeoutBySize(1119999), 15);
    EXPECT_EQ(WebGLLoadUtility::CalTimeoutBySize(1120000), 16);
}

TEST_F(DownloadTest, AnInvalidPriorityCountsAsTheNearestOne) {
    Publish({"below", "above", "far"});
    Request("below", static_cast<LoadPriority>(-1));
    Request("above", LoadPriority::MaxPriorityCount);
    Request("far");
    WebGLLoadUtility::TryChangeDownloadPriority("far", static_cast<LoadPriority>(99));
    RunUntilEnded(3);
    EXPECT_THAT(ended, Each(testing::EndsWith(":Succ")));
}

TEST_F(DownloadTest, RequestsForOneBundleShareADownload) {
    Publish({"bag", "other"});
    isKeeping = true;
    Request("bag", LoadPriority::Low, LoadRequester::SpritePool, "1 ");
    Request("bag", LoadPriority::High, LoadRequester::TexturePool, "2 ");
    Request("bag", LoadPriority::Low, LoadRequester::TexturePool, "3 ");
    EXPECT_EQ(log.Count("BigBug!!!, 同个模块在请求相同的资源加载 bag, 10, TexturePool"), 1);
    Request("other", LoadPriority::Low, LoadRequester::SpritePool);
    WebGLLoadUtility::CancleDownload("other", LoadRequester::SpritePool);
    Request("nowhere");
    EXPECT_THAT(ended, ElementsAre("nowhere:NotExists"));
    Pass();
    EXPECT_EQ(ended.back(), "other:Cancel");
    WebGLLoadUtility::CancleDownload("bag", LoadRequester::SpritePool);    // too late, as it is being downloaded
    RunUntilEnded(5);
    Request("bag", LoadPriority::Low, LoadRequester::Unknown, "4 ");
    EXPECT_THAT(ended, ElementsAre("nowhere:NotExists", "other:Cancel", "1 bag:Succ", "2 bag:Succ", "3 bag:Succ", "4 bag:Succ"));
    EXPECT_THAT(server.TakeRequests(), ElementsAre("/bag_m"));

    const Ref<AssetBundle> bundle = WebGLBundleCache::PeekAssetBundle("bag");
    for (int i = 0; i < 3; ++i) WebGLBundleCache::ReleaseAssetBundle("bag");
    EXPECT_TRUE(bundle) << "there were four references";
    WebGLBundleCache::ReleaseAssetBundle("bag");
    EXPECT_FALSE(bundle);
    EXPECT_EQ(log.Count("BigBug"), 1);
}

TEST_F(DownloadTest, FilesThatFailAtFirstArriveInTheEnd) {
    std::vector<std::string> names;
    for (int i = 0; i < 20; ++i) names.push_back(std::to_string(i));
    Publish(names, 5000);
    for (const auto fault : {ContentServer::Fault::Missing, ContentServer::Fault::Cut, ContentServer::Fault::Closed}) {
        server.Fail(60, fault);
        ended.clear();
        for (const std::string& name : names) Request(name);
        RunUntilEnded(names.size());
        EXPECT_THAT(ended, Each(testing::EndsWith(":Succ")));
        EXPECT_EQ(server.TakeRequests().size(), 60 + names.size());
        for (const std::string& name : names) WebGLLoadCache::DropFile(name + "_m");
    }
    EXPECT_EQ(WebGLLoadUtility::downloadingCount, 0);
}

TEST_F(DownloadTest, ABundleCachedByOtherCodeMeanwhileCountsAsLoaded) {
    Publish({"a"});
    server.Fail(1000);
    Request("a");
    Pass();
    WebGLBundleCache::CacheAssetBundle("a", AssetBundle::LoadFromMemory(MakeBundle("a")), 100);
    RunUntilEnded(1);
    EXPECT_THAT(ended, ElementsAre("a:Succ"));
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0) << "all references must be released";
}

TEST_F(DownloadTest, HalfWayThroughItsAttemptsARequestMovesToTheOtherServer) {
    ContentServer second;
    Publish({"a", "b"});
    WebGLUpdateUrl::Init(server.Url(), second.Url(), nullptr);
    server.Fail(1000);
    second.Fail(1000);
    Request("a");
    RunUntilEnded(1);
    EXPECT_THAT(ended, ElementsAre("a:BadError"));
    EXPECT_EQ(server.TakeRequests().size(), 7u);
    EXPECT_EQ(second.TakeRequests().size(), 9u);
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), second.Url());

    // The second server is used until the first answers again.
    second.Fail(0);
    second.Put("b_m", MakeBundle("b"));
    Request("b");
    RunUntilEnded(2);
    EXPECT_EQ(ended.back(), "b:Succ");
    server.Fail(0);
    server.Put("SdkUse-NoDelete-DeleteWill-Crash-Crash-Crash.txt", "ok");
    NextFrame(11);
    EXPECT_TRUE(WaitUntil([&] { return WebGLUpdateUrl::GetUpdateUrl() == server.Url(); }, Pass));
}

TEST_F(DownloadTest, ASilentServerGetsItsSevenAttemptsToo) {
    ContentServer second;
    Publish({"a"});
    second.Put("a_m", MakeBundle("a"));
    WebGLUpdateUrl::Init(server.Url(), second.Url(), nullptr);
    server.Hold(true);
    Request("a");
    Pass();
    EXPECT_THAT(server.WaitForRequests(1), ElementsAre("/a_m"));
    NextFrame(15);
    server.Fail(1000, ContentServer::Fault::Closed);
    server.Hold(false);
    RunUntilEnded(1);
    EXPECT_THAT(ended, ElementsAre("a:Succ"));
    EXPECT_EQ(server.TakeRequests().size(), 6u);
}

TEST_F(DownloadTest, OnlyANetworkFailureDelaysTheNextAttempt) {
    Publish({"a", "b"});
    server.Fail(1000, ContentServer::Fault::Broken);
    struct Case {
        const char* name;
        std::string url;
        float seconds;    // for all attempts
    };
    for (const auto& [name, url, seconds] : {Case{"a", refusingUrl, 0.25f + 0.5f + 1 + 2 + 11 * 4}, Case{"b", server.Url(), 0}}) {
        WebGLUpdateUrl::SetCurUpdateUrl(url);
        log.Clear();
        ended.clear();
        Request(name);
        const float begin = Clock::RealTime();
        RunUntilEnded(1);
        EXPECT_THAT(ended, ElementsAre(std::string(name) + ":BadError"));
        EXPECT_EQ(log.Count("下载失败"), 16);
        EXPECT_NEAR(Clock::RealTime() - begin, seconds, 1);
    }

    // The same applies to packs.
    server.Put("x_1", packs::Plain("body"));
    server.Fail(3, ContentServer::Fault::Cut);
    const float begin = Clock::RealTime();
    ended.clear();
    const auto onDone = [this](bool ok, const SharedBufferRef& buffer) {
        ended.emplace_back(ok ? "good" : "bad");
        WebGLSharedBuffers::Release(buffer, WebGLSharedBuffers::DestroyType::Delay);
    };
    WebGLLoadUtility::RequestGetLzma(server.Url() + "/x_1", onDone, 4, 60, true);
    RunUntilEnded(1);
    EXPECT_THAT(ended, ElementsAre("good"));
    EXPECT_NEAR(Clock::RealTime() - begin, 0.25 + 0.5 + 1, 0.2);
}

TEST_F(DownloadTest, AnAnswerThatIsFarTooLongIsEndedEarly) {
    const std::string flood(4 << 20, 'x');
    Publish({"a", "b"});
    for (const char* file : {"a_m", "b_m"}) server.Put(file, flood);
    server.Put("long", packs::Plain("body") + flood);
    server.Put("rubbish", flood);
    server.Put("large", packs::Plain(flood));
    for (const bool isCacheOn : {true, false}) {
        if (!isCacheOn) WebGLLoadCache::TurnOff();
        log.Clear();
        ended.clear();
        const std::string name = isCacheOn ? "a" : "b";
        Request(name);
        RunUntilEnded(1);
        EXPECT_THAT(ended, ElementsAre(name + ":BadError"));
        EXPECT_EQ(log.Count("错误code:BadContent"), 16);
        EXPECT_EQ(log.Count(std::to_string(flood.size())), 0) << "the download must end early";
    }
    WebGLLoadUtility::totalDownloadedAssetBundleSize = 0;
    EXPECT_EQ(GetPack("long") + GetPack("rubbish"), "failedfailed");
    EXPECT_LT(WebGLLoadUtility::totalDownloadedAssetBundleSize, 300000);
    EXPECT_TRUE(GetPack("large") == packs::Plain(flood)) << "it has the size that its header states";
}

TEST_F(DownloadTest, NothingIsFetchedThatTheDiskOrTheAppHolds) {
    Publish({"cached", "short", "spoilt", "packaged", "new"});
    const std::string good = MakeBundle("cached");
    WriteFile(data / "cached_m", good);
    WriteFile(data / "short_m", "short");
    WriteFile(data / "spoilt_m", std::string(MakeBundle("spoilt").size(), '?'));
    WriteFile(package / "file_list.txt", "AssetBundle/packaged_m\nAssetBundle/../escaped_m\n");
    WriteFile(package / "AssetBundle/packaged_m", MakeBundle("packaged"));
    WebGLLoadCache::Initialize();
    WebGLProfiles::GetProfile<WebGLDownloadProfile>().Start();
    for (const char* name : {"cached", "short", "spoilt", "packaged", "new"}) Request(name);
    RunUntilEnded(5);
    EXPECT_THAT(ended, Each(testing::EndsWith(":Succ")));
    EXPECT_THAT(server.TakeRequests(), UnorderedElementsAre("/short_m", "/spoilt_m", "/new_m"));

    // Now all bundles are available, even before they have been written to the disk.
    for (std::size_t round = 1; round <= 2; ++round) {
        for (const char* name : {"short", "spoilt", "new"}) Request(name);
        RunUntilEnded(5 + 3 * round);
        EXPECT_THAT(server.TakeRequests(), IsEmpty());
        WebGLLoadCache::Clear();
        EXPECT_EQ(ReadFile(data / "new_m"), MakeBundle("new"));
    }
    EXPECT_EQ(CountArrivals(), "111");
    WebGLProfiles::OnGameStop();
}

TEST_F(DownloadTest, TheFolderIsNeverListedHoweverManyOldFilesItHolds) {
    Publish({"cached", "new"});
    WriteFile(data / "cached_m", MakeBundle("cached"));
    WriteFile(data / "old", "");
    const int watch = inotify_init1(IN_NONBLOCK);
    ASSERT_GE(inotify_add_watch(watch, data.c_str(), IN_ACCESS), 0);
    const auto isListed = [&] {
        alignas(inotify_event) char events[4096];
        bool isFound = false;
        for (ssize_t size; (size = ::read(watch, events, sizeof(events))) > 0;)
            for (const char* place = events; place < events + size;) {
                const auto* event = reinterpret_cast<const inotify_event*>(place);
                isFound |= (event->mask & IN_ISDIR) != 0;
                place += sizeof(inotify_event) + event->len;
            }
        return isFound;
    };
    WebGLLoadCache::Initialize();
    for (const char* name : {"cached", "new"}) Request(name);
    RunUntilEnded(2);
    WebGLLoadCache::Clear();
    EXPECT_FALSE(isListed());
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(data), {}), 3);
    EXPECT_TRUE(isListed()) << "the watch must report this";
    ::close(watch);
}

TEST_F(DownloadTest, AnUnwritableDiskIsLoggedOnce) {
    Publish({"a", "b", "c", "sub/d"});
    WriteFile(data / "blocker", "");
    DeliveryFixture::data = data / "blocker";    // a file instead of the folder blocks writing even for an administrator
    DeviceFacts::Get().dataPath = data;
    WebGLLoadCache::Initialize();
    Request("a", LoadPriority::StealLow);
    Request("b", LoadPriority::High);
    Request("c");
    Request("sub/d");
    RunUntilEnded(4);
    EXPECT_THAT(ended, Each(testing::EndsWith(":Succ")));
    EXPECT_EQ(server.TakeRequests().size(), 4u) << "each bundle is downloaded once";
    WebGLLoadCache::Clear();
    Log::DeliverWaiting();
    EXPECT_EQ(log.Count("数据写入本地失败"), 1);
    data = data.parent_path();
}

TEST_F(DownloadTest, AFileThatCanNotBeWrittenReplacesItsOtherVersions) {
    const std::string old(32, '1'), current(32, '2'), bundle = MakeBundle("a");
    const std::vector<std::string> replaced = {"a_" + old, "a_" + old + ".md5", "a_" + old.substr(0, 12)};
    const std::vector<std::string> others = {"a_" + current + ".md5", "a_b_" + old, "a_" + old + "_b", "b_" + old, "a_list.txt",
                                             "story_introduction.txt"};
    for (const auto& names : {replaced, others})
        for (const std::string& name : names) WriteFile(data / name, "");
    EXPECT_FALSE(WebGLLoadCache::RemoveOtherVersions(data / ("a_" + current), EROFS)) << "a read-only folder is not searched";
    std::filesystem::create_directories(data / ("a_" + current) / "blocker");    // stops the write, as a full disk does
    WebGLLoadCache::TryWriteCache(
        "a", current, {}, static_cast<std::int32_t>(bundle.size()), bundle,
        [](const Ref<AssetBundle>& loaded, LoadResult) { loaded->Unload(true); }, true, LoadPriority::Normal);
    WebGLLoadCache::Clear();
    EXPECT_FALSE(WebGLLoadCache::RemoveOtherVersions(data / "story_continuation.txt", ENOSPC)) << "a file of the scripts";
    for (const std::string& name : replaced) EXPECT_FALSE(std::filesystem::exists(data / name)) << name;
    for (const std::string& name : others) EXPECT_TRUE(std::filesystem::exists(data / name)) << name;
}

TEST_F(DownloadTest, NamesFromTheManifestCanNotLeaveTheFolder) {
    Publish({"../evil", "good"});
    server.Put("evil_m", MakeBundle("../evil"));    // the HTTP client resolves the path
    WriteFile(data.parent_path() / "evil_m", MakeBundle("../evil"));
    Request("../evil");
    RunUntilEnded(1);
    EXPECT_EQ(server.TakeRequests().size(), 1u) << "the file outside was not read";
    std::filesystem::remove(data.parent_path() / "evil_m");
    WebGLLoadCache::TryCacheTextToFile("../text", "x");
    WebGLLoadCache::TryCacheTextToFile("/tmp/delivery-text", "x");
    WebGLLoadCache::TryCacheTextToFile("version.txt?version=7", "x");
    WebGLLoadCache::TryCacheTextToFile("fine/text", "x");
    WebGLLoadCache::Clear();
    EXPECT_FALSE(std::filesystem::exists(data.parent_path() / "evil_m"));
    EXPECT_FALSE(std::filesystem::exists(data.parent_path() / "text"));
    EXPECT_FALSE(std::filesystem::exists("/tmp/delivery-text"));
    EXPECT_FALSE(std::filesystem::exists(data / "version.txt?version=7"));
    EXPECT_TRUE(std::filesystem::exists(data / "fine/text"));
}

TEST_F(DownloadTest, FilesOfLowPriorityAreWrittenTenAPass) {
    const std::string small = MakeBundle("x"), large = MakeBundle("x", 2 * 1024 * 1024);
    const auto write = [&](const std::string& bytes, int count) {
        std::vector<int> loaded;
        int calls = 0;
        for (int i = 0; i < count; ++i)
            WebGLLoadCache::TryWriteCache(
                "x" + std::to_string(i) + "/" + std::to_string(bytes.size()), "m", "", static_cast<int>(bytes.size()), bytes,
                [&](const Ref<AssetBundle>& bundle, LoadResult) { calls += bundle ? 1 : 0; }, false, LoadPriority::Low);
        for (int pass = 0; pass < 2; ++pass) {
            WebGLLoadCache::Update();
            loaded.push_back(calls);
        }
        return loaded;
    };
    EXPECT_THAT(write(small, 12), ElementsAre(10, 12));
    EXPECT_THAT(write(large, 3), ElementsAre(2, 3));
    EXPECT_EQ(log.Count("file over big"), 0);
    static std::size_t largest = 8 * 1024 * 1024;
    EXPECT_THAT(write(MakeBundle("x", largest++), 2), ElementsAre(1, 2));
    EXPECT_EQ(log.Count("[WebGLLOadCache] WriteCache, file over big!!!! "), 1) << "only a new maximum is logged";
}

TEST_F(DownloadTest, BundlesOfAPackShareItsDownload) {
    const std::string good = packs::Compressed(packs::BundlePackBody({{"a", MakeBundle("a")}, {"b", MakeBundle("b")}}));
    const auto offer = [&](const std::string& name) {
        Publish({});
        WebGLAssetBundleManifest::Clear();
        WebGLLzmaBundles::ReadLzmaInfoInBuffer(packs::Int32(1) + packs::Text16(name) + packs::Text16("p") +
                                               packs::Int32(static_cast<std::int64_t>(good.size())) + packs::Int32(3) +
                                               packs::Text16("a") + packs::Text16("b") + packs::Text16("gone"));
        ended.clear();
        for (const char* bundle : {"a", "b", "gone"}) Request(bundle);
        RunUntilEnded(3);
        EXPECT_EQ(WebGLLoadUtility::downloadingCount, 0);
        WebGLBundleCache::OnGameStop();
        WebGLBundleCache::Initialize();
    };
    server.Put("lzmas/good_p", good);
    offer("lzmas/good");
    EXPECT_THAT(ended, ElementsAre("a:Succ", "b:Succ", "gone:ExceptionFile"));
    EXPECT_THAT(server.TakeRequests(), ElementsAre("/lzmas/good_p"));

    offer("lzmas/good");
    EXPECT_THAT(server.TakeRequests(), IsEmpty()) << "it is on the disk now";

    // A pack that can't be decompressed is deleted from the disk and downloaded once more, then it fails.
    std::string spoilt = good;
    spoilt[20] = static_cast<char>(~spoilt[20]);
    WriteFile(data / "lzmas/healed_p", spoilt);
    server.Put("lzmas/healed_p", good);
    offer("lzmas/healed");
    EXPECT_EQ(ended.front(), "a:Succ");
    EXPECT_THAT(server.TakeRequests(), ElementsAre("/lzmas/healed_p"));
    server.Put("lzmas/spoilt_p", spoilt);
    offer("lzmas/spoilt");
    EXPECT_THAT(ended, Each(testing::EndsWith(":BadError")));
    EXPECT_EQ(server.TakeRequests().size(), 2u);

    // The same applies to a pack with a single damaged bundle. Its other bundles are used even if the new copy is damaged, too.
    const std::string partly = packs::Compressed(packs::BundlePackBody({{"a", "no bundle"}, {"b", MakeBundle("b")}}));
    WriteFile(data / "lzmas/mended_p", partly);
    server.Put("lzmas/mended_p", good);
    offer("lzmas/mended");
    EXPECT_THAT(ended, ElementsAre("a:Succ", "b:Succ", "gone:ExceptionFile"));
    EXPECT_THAT(server.TakeRequests(), ElementsAre("/lzmas/mended_p"));
    server.Put("lzmas/partly_p", partly);
    offer("lzmas/partly");
    EXPECT_THAT(ended, ElementsAre("a:BadError", "b:Succ", "gone:BadError"));
    EXPECT_EQ(server.TakeRequests().size(), 2u);
    EXPECT_EQ(WebGLLoadCache::TryGetCacheFilePath("lzmas/partly_p"), "");

    ContentServer second;
    second.Put("lzmas/moved_p", good);
    WebGLUpdateUrl::Init(server.Url(), second.Url(), nullptr);
    offer("lzmas/moved");
    EXPECT_EQ(ended.front(), "a:Succ") << "the second attempt goes to the other server";
    EXPECT_EQ(WebGLSharedBuffers::usingBufferSize, static_cast<std::int64_t>(texts.Section().size()) - 4);
}

TEST_F(DownloadTest, AfterAFailureANewConnectionMayLeadToAnotherServer) {
    Web::Stop();    // earlier time-outs no longer count
    const std::string pack = packs::Compressed(packs::BundlePackBody({{"packed", MakeBundle("packed")}}));
    std::vector<std::string> names = {"single", "bad1", "bad2"};
    for (int i = 0; i < 20; ++i) names.push_back(std::to_string(i));
    Publish(names);
    WebGLLzmaBundles::ReadLzmaInfoInBuffer(packs::Int32(1) + packs::Text16("lzmas/x") + packs::Text16("p") +
                                           packs::Int32(static_cast<std::int64_t>(pack.size())) + packs::Int32(1) +
                                           packs::Text16("packed"));
    const auto load = [&](const std::string& name) {
        ended.clear();
        Request(name);
        RunUntilEnded(1);
        return ended.front();
    };

    // In a café, the first connection leads to the login page, even after the player has logged in.
    for (const std::string name : {"single", "packed"}) {
        std::atomic<int> connections = 0;
        const LoopbackServer cafe([&](const Exchange& exchange) {
            thread_local const bool isLogin = connections++ == 0;
            exchange.Answer(200, isLogin ? "<html>" : name == "packed" ? pack : MakeBundle(name));
            return true;
        });
        WebGLUpdateUrl::Init(cafe.Url(""), "", nullptr);
        EXPECT_EQ(load(name), name + ":Succ");
    }

    // Half of the servers lack the files. The good ones close their connections, so that each file needs a new one.
    std::atomic<int> connections = 0;
    const LoopbackServer half([&](const Exchange& exchange) {
        thread_local const bool isBad = connections++ % 2 == 0;
        const std::string name = exchange.target.substr(1, exchange.target.find('_') - 1);
        exchange.Answer(isBad ? 404 : 200, isBad ? "" : MakeBundle(name), isBad ? "" : "Connection: close\r\n");
        return isBad;
    });
    WebGLUpdateUrl::Init(half.Url(""), "", nullptr);
    for (int i = 0; i < 20; ++i) EXPECT_EQ(load(std::to_string(i)), std::to_string(i) + ":Succ");

    // Files that are bad on all servers must not cost a connection for each attempt. Many servers answer a missing file with a page.
    for (const int status : {404, 200}) {
        WebGLLoadUtility::Clear();    // a restart
        WebGLLoadUtility::Initialize("");
        const LoopbackServer all([&](const Exchange& exchange) { return exchange.Answer(status, "<html>"), true; });
        WebGLUpdateUrl::Init(all.Url(""), "", nullptr);
        for (const char* name : {"bad1", "bad2"}) EXPECT_EQ(load(name), std::string(name) + ":BadError");
        EXPECT_EQ(all.CountConnections(), 1 + 20);
        NextFrame(2);
        load("bad1");
        EXPECT_EQ(all.CountConnections(), 1 + 20 + 1) << "one a second";
    }
}

TEST_F(DownloadTest, TextsAndPacksAreRetried) {
    server.Put("hello.txt", "hello");
    std::string answers;
    const auto note = [&](bool ok, const std::string& text) {
        answers += ok ? text : "-";
        ended.emplace_back();
    };
    server.Fail(2);
    WebGLLoadUtility::RequestGet(server.Url() + "/hello.txt", note, 3, 60);
    RunUntilEnded(1);
    WebGLLoadUtility::RequestGet(server.Url() + "/no.txt", note, 3, 60);
    RunUntilEnded(2);
    WebGLLoadUtility::RequestGet(server.Url() + "/no.txt", note, 0, 60);
    RunUntilEnded(3);
    EXPECT_EQ(answers, "hello--");
    EXPECT_EQ(server.TakeRequests().size(), 3u + 3u + 1u);
    WebGLLoadCache::Clear();
    EXPECT_EQ(ReadFile(data / "hello.txt"), "hello");

    // A damaged copy on the disk does not count as an attempt. The new copy is found on the disk, even after the base URL has
    // changed.
    const std::string pack = packs::Plain("body");
    server.Put("lzmas/x_1", pack);
    WriteFile(data / "lzmas/x_1", "broken");
    for (int i = 0; i < 3; ++i) {
        if (i == 2) WebGLUpdateUrl::SetCurUpdateUrl("http://elsewhere");
        EXPECT_EQ(GetPack("lzmas/x_1"), pack);
    }
    EXPECT_THAT(server.TakeRequests(), ElementsAre("/lzmas/x_1"));

    WebGLLoadCache::TryCacheTextToFile("dropped", "x");
    WebGLLoadCache::DropFile("dropped");
    WebGLLoadCache::Clear();
    EXPECT_FALSE(std::filesystem::exists(data / "dropped"));
}

TEST_F(DownloadTest, APackThatHasChangedOnTheDiskIsFetchedAnew) {
    const std::string pack = packs::Plain("body"), changed = packs::Plain("bodx");
    const Path file = data / "x_1", digest = data / "x_1.md5";
    server.Put("x_1", pack);
    struct Case {
        const char* what;
        std::function<void()> damage;
        std::string content;
        std::size_t requests;
    };
    const Case cases[] = {
        {"not there yet", [] {}, pack, 1},
        {"as it was", [] {}, pack, 0},
        {"one wrong bit", [&] { WriteFile(file, changed); }, pack, 1},
        {"its digest is damaged", [&] { WriteFile(digest, "?"); }, pack, 1},
        {"only its digest is left", [&] { std::filesystem::remove(file); }, pack, 1},
        {"an older client kept no digest", [&] { WriteFile(file, changed), std::filesystem::remove(digest); }, changed, 0},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        test.damage();
        EXPECT_EQ(GetPack("x_1"), test.content);
        EXPECT_EQ(server.TakeRequests().size(), test.requests);
        WebGLLoadCache::Clear();    // waits until files are written
        EXPECT_EQ(ReadFile(file), test.content);
    }
}

TEST_F(DownloadTest, BundlesAreFetchedAheadWithTheirDependencies) {
    Publish({"a", "b"});
    records += texts.Id("c") + texts.Id("m") + packs::Int32(static_cast<std::int64_t>(MakeBundle("c").size())) + packs::Int32(1) +
               packs::Int32(2) + packs::Text16("a") + packs::Text16("b");
    server.Put("c_m", MakeBundle("c"));
    Publish({});
    const auto note = [&](const std::string& name, bool ok) { ended.push_back(name + (ok ? "+" : "-")); };
    EXPECT_TRUE(WebGLLoadUtility::StealDownload("c", true, note, 60));
    RunUntilEnded(1);
    EXPECT_THAT(ended, ElementsAre(AnyOf("a+", "b+", "c+")));
    EXPECT_EQ(server.TakeRequests().size(), 3u);
    EXPECT_FALSE(WebGLLoadUtility::StealDownload("c", true, note, 60));
    EXPECT_FALSE(WebGLLoadUtility::StealDownload("nowhere", true, note, 60));
    EXPECT_EQ(ended[1] + ended[2], "c+nowhere-");
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 3);
    NextFrame(61);
    WebGLBundleCache::Update();
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);
}

TEST_F(DownloadTest, BundlesFetchedForLaterLevelsOnlyStayInMemoryWithoutADiskCache) {
    SystemInfos::s_isAssetBundle = true;
    Publish({"stored", "kept"});
    for (const bool isCacheOn : {true, false}) {
        if (!isCacheOn) WebGLLoadCache::TurnOff();
        const std::string entry = texts.Id(isCacheOn ? "stored" : "kept") + packs::Int32(1);
        ASSERT_TRUE(WebGLStealDownload::ReadDataInBuffer(packs::Int32(1) + packs::Int32(0) + entry, 0));
        WebGLStealDownload::StartStealXinshou();
        WebGLStealDownload::Update();
        EXPECT_TRUE(WaitUntil([] { return WebGLStealDownload::stealDownloadSize > 0; }, Pass));
        EXPECT_EQ(WebGLBundleCache::totalAbCount, isCacheOn ? 0 : 1);
        WebGLStealDownload::Clear();
    }
    SystemInfos::s_isAssetBundle = false;
}

/// A host with a disk cache that contains one bundle.
class Host final : public IWebGLLoad {
public:
    bool IsExistABInWxCache(const std::string& name, const std::string&) override { return name == "held"; }
    bool IsExistLzmaDecompressInWxCache(const std::string&, std::int32_t&) override { return false; }
    Ref<AssetBundle> TryLoadABInWxCache(const std::string& name, const std::string&, const std::string&, bool,
                                        std::int32_t) override {
        return name == "held" ? AssetBundle::LoadFromMemory(bundle) : nullptr;
    }
    std::int32_t TryLoadBytesInWxCache(const std::string&, SharedBuffer&) override { return 0; }
    std::int32_t TryLoadLzmaDecompressInWxCache(const std::string&, SharedBuffer&) override { return 0; }
    void WriteDecompressLzmaBytesInWxCache(const std::string&, const std::string&, const SharedBuffer&) override {}
    void UploadFile(const std::string&, const std::string&, const std::string&, const UploadCallback&) override {}
    std::string GetReportTitle() override { return {}; }
    std::string bundle;
};

TEST_F(DownloadTest, BundlesAreMadeInMemoryOnHostsThatKeepTheFiles) {
    Publish({"good", "longer", "rubbish", "missing", "held", "ahead"});
    server.Put("longer_m", MakeBundle("longer", 200));
    server.Put("rubbish_m", std::string(MakeBundle("rubbish").size(), '?'));
    server.Put("missing_m", "");
    Host host;
    host.bundle = MakeBundle("held");
    WebGLLoadUtility::iWebglLoad = &host;
    std::vector<std::string> deleted;
    WebGLLoadUtility::delDiskCacheFileAction = [&](const std::string& name) { deleted.push_back(name); };
    WebGLLoadCache::TurnOff();
    WebGLProfiles::GetProfile<WebGLDownloadProfile>().Start();

    struct Case {
        const char* name;
        LoadPriority priority;
        const char* result;
        std::size_t requests;
    };
    const Case cases[] = {
        {"good", LoadPriority::Normal, "Succ", 1},
        {"longer", LoadPriority::Normal, "ErrorFile", 2},    // the same wrong size twice, so further attempts are useless
        {"rubbish", LoadPriority::Normal, "ExceptionFile", 16},
        {"missing", LoadPriority::Normal, "BadError", 16},
        {"held", LoadPriority::WxSync, "Succ", 0},
    };
    for (const Case& test : cases) {
        ended.clear();
        Request(test.name, test.priority);
        RunUntilEnded(1);
        EXPECT_THAT(ended, ElementsAre(std::string(test.name) + ":" + test.result));
        EXPECT_EQ(server.TakeRequests().size(), test.requests) << test.name;
    }
    EXPECT_EQ(log.Count("超时时间:4800 bundleNamemissing"), 1) << "each attempt gets more time";
    EXPECT_FALSE(std::filesystem::exists(data / "good_m"));
    EXPECT_THAT(deleted, IsEmpty());

    EXPECT_EQ(CountArrivals(), "1000");
    WebGLProfiles::OnGameStop();
}

TEST_F(DownloadTest, CallbacksMayRequestCancelAndRestart) {
    Publish({"a", "b", "c", "d"});
    for (const char* name : {"a", "b", "c"}) WriteFile(data / (std::string(name) + "_m"), MakeBundle(name));
    const auto request = [&](const std::string& name, const std::function<void()>& then) {
        WebGLLoadUtility::DownloadAssetBundle(
            name,
            [=, this](AssetBundle*, LoadResult result) {
                ended.push_back(name + ":" + ToText(result));
                then();
            },
            LoadPriority::Normal, LoadRequester::MeshPool);
    };
    request("a", [&] {
        WebGLLoadUtility::CancleDownload("b", LoadRequester::MeshPool);
        WebGLLoadUtility::TryChangeDownloadPriority("c", LoadPriority::High);
        request("a", [] { throw std::runtime_error("a callback fails"); });
        request("d", [] {});
    });
    request("b", [] {});
    request("c", [&] {
        WebGLLoadUtility::Clear();
        WebGLLoadUtility::Initialize("");
    });
    Pass();
    EXPECT_THAT(ended, ElementsAre("a:Succ", "a:Succ", "b:Cancel"));
    Pass();
    EXPECT_EQ(ended.back(), "c:Succ");
    Pass();
    EXPECT_EQ(ended.size(), 4u) << "the restart has cancelled the rest";
    EXPECT_EQ(Web::CountOpen(), 0);
    EXPECT_EQ(WebGLLoadUtility::downloadingCount, 0);
}

}    // namespace
}    // namespace client
