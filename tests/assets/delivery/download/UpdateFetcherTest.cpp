/*
 * Runs an update fetcher against loopback servers and checks which server a file comes from, how
 * many attempts a failing server gets and how long the fetcher keeps trying. `Ask` starts a fetch
 * whose callbacks write to `outcome`, and `Wait` then runs frames and the load utility until
 * `outcome` has a value. The server handlers share state with the test thread, so that state is
 * atomic or behind a mutex. Some handlers keep a `thread_local` value to tell connections apart,
 * which relies on the server using one thread for each connection. The update URLs are static, so
 * a test sets them before it fetches.
 */
#include "assets/delivery/download/UpdateFetcher.h"

#include <atomic>
#include <condition_variable>
#include <mutex>

#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/web/Web.h"
#include "support/DeliveryFixture.h"
#include "support/LoopbackServer.h"
#include "support/PackWriter.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

/// Answers all requests in the same way, and counts them.
class FileServer {
public:
    enum class Mood { Good, Missing, Spoiled, Silent };

    explicit FileServer(std::string name) : name(std::move(name)) {}
    // Leaving `Silent` wakes a request that is still blocked in `Answer`. Members are destroyed
    // after this body and in reverse order, so `server` goes while the mutex and the condition
    // still exist.
    ~FileServer() { Become(Mood::Good); }
    void Become(Mood newMood) {
        std::lock_guard lock(mutex);
        mood = newMood;
        changed.notify_all();
    }
    // Resets the count as well, so the next check sees only the requests made since this one.
    int TakeCount() {
        std::lock_guard lock(mutex);
        return std::exchange(count, 0);
    }
    // `Answer` counts a request before it blocks, so a count above zero in this mood means that
    // one has arrived. Requests from an earlier mood must have been taken with `TakeCount` first.
    bool IsSittingOnARequest() {
        std::lock_guard lock(mutex);
        return mood == Mood::Silent && count > 0;
    }
    std::string Url() const { return server.Url(""); }

private:
    bool Answer(const Exchange& exchange) {
        std::unique_lock lock(mutex);
        ++count;
        // Waiting gives up the mutex, so `Become` and the counters can run meanwhile. The request
        // is then answered according to the new mood, not the one it arrived in.
        changed.wait(lock, [&] { return mood != Mood::Silent; });
        if (mood == Mood::Missing)
            exchange.Answer(404, "");
        else
            exchange.Answer(200, packs::Plain(mood == Mood::Spoiled ? "bad" : "good from " + name));
        return true;
    }

    const std::string name;
    std::mutex mutex;
    std::condition_variable changed;
    Mood mood = Mood::Good;
    int count = 0;
    // Must stay the last member: its handler uses all the others, so they have to be constructed
    // before it and destroyed after it.
    LoopbackServer server{[this](const Exchange& exchange) { return Answer(exchange); }};
};

class UpdateFetcherTest : public DeliveryFixture {
protected:
    using Mood = FileServer::Mood;

    // The two servers are members and already exist when this body runs, so their URLs are known
    // here.
    UpdateFetcherTest() {
        WebGLUpdateUrl::Init(first.Url(), second.Url(), nullptr);
        WebGLLoadUtility::Initialize("");
        WebGLLoadCache::TurnOff();    // so that each download reaches a server
    }
    // Runs before the members are destroyed, so the load utility is cleared while the fetcher and
    // both servers are still there.
    ~UpdateFetcherTest() override { WebGLLoadUtility::Clear(); }

    // Starts a fetch and returns without waiting for the result. The callbacks use only members,
    // so they capture just `this` and may run after this method has returned.
    void Ask(bool isVersion = false) {
        outcome.clear();
        const auto use = [&](const std::string&, const SharedBufferRef& pack) {
            // Skips the 12-byte head of the pack. The content is copied because the buffer is
            // released on the next line.
            const std::string content(pack->Content().substr(12));
            WebGLSharedBuffers::Release(pack, WebGLSharedBuffers::DestroyType::Immediate);
            // Returning false tells the fetcher that the file is unreadable. `outcome` stays
            // empty, so `Wait` goes on through the following attempts.
            if (content == "bad") return false;
            outcome = content;
            return true;
        };
        const auto fail = [&](const std::string&) { outcome = "failed"; };
        if (isVersion)
            fetcher->FetchVersion(use, fail, {});
        else
            fetcher->FetchPack("pack", use, fail);
    }
    /// Returns the content, or "failed".
    std::string Wait() {
        // An empty `outcome` means "not finished", so test content must not be empty. Tests with
        // callbacks of their own can use this method too if they set `outcome`.
        EXPECT_TRUE(WaitUntil([&] { return !outcome.empty(); },
                              [] {
                                  NextFrameWithAnswers();
                                  WebGLLoadUtility::Update();
                              }));
        return outcome;
    }
    std::string Fetch(bool isVersion = false) {
        Ask(isVersion);
        return Wait();
    }

    FileServer first{"first"}, second{"second"};
    // Optional so that a test can put a new fetcher in its place, without anything the old one
    // remembers about failures.
    std::optional<UpdateFetcher> fetcher{std::in_place};
    std::string outcome;
};

TEST_F(UpdateFetcherTest, OnlyTheLastServerIsRetriedForALongTime) {
    for (const bool isVersion : {false, true}) {
        // The previous round ended with a failure, so the version round starts with a new fetcher.
        fetcher.emplace();
        WebGLUpdateUrl::Init(refusingUrl, second.Url(), nullptr);
        const float begin = Clock::RealTime();
        EXPECT_EQ(Fetch(isVersion), "good from second");
        WebGLUpdateUrl::SetCurUpdateUrl(refusingUrl);    // the probe switches back
        EXPECT_EQ(Fetch(isVersion), "good from second");
        EXPECT_LT(Clock::RealTime() - begin, 1);
        // With no second URL, the refusing server is also the last one. The 15 seconds count from
        // `begin`, but the two fetches before took less than one of them.
        WebGLUpdateUrl::Init(refusingUrl, "", nullptr);
        EXPECT_EQ(Fetch(isVersion), "failed");
        EXPECT_GT(Clock::RealTime() - begin, 15);
    }
}

TEST_F(UpdateFetcherTest, AnOnlyServerThatComesSecondIsWaitedForToo) {
    std::atomic<int> requests = 0;
    const LoopbackServer server([&](const Exchange& exchange) {
        // Requests 1 to 3 end without an answer and the fourth gets the pack, so the fetcher has
        // to pause between attempts to exceed 1.5 seconds.
        const bool isBack = ++requests > 3;
        if (isBack) exchange.Answer(200, packs::Plain("good"));
        return isBack;
    });
    WebGLUpdateUrl::Init("", server.Url(""), nullptr);
    const float begin = Clock::RealTime();
    EXPECT_EQ(Fetch(), "good");
    EXPECT_GT(Clock::RealTime() - begin, 1.5f);
}

TEST_F(UpdateFetcherTest, TheSecondServerTakesOverWhenTheFirstHasFailedForGood) {
    EXPECT_EQ(Fetch(), "good from first");
    first.TakeCount();
    struct Case {
        const char* what;
        Mood mood;
        int attempts;
    };
    const Case cases[] = {{"missing", Mood::Missing, 8}, {"unreadable", Mood::Spoiled, 8}};
    for (const Case& test : cases) {
        // Makes the first server current again. The second case expects eight new attempts there,
        // although the first case has already used eight.
        WebGLUpdateUrl::SetCurUpdateUrl(first.Url());
        first.Become(test.mood);
        EXPECT_EQ(Fetch(), "good from second") << test.what;
        EXPECT_EQ(first.TakeCount(), test.attempts) << test.what;
        EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), second.Url()) << test.what;
    }
    // The first server has already failed in this run and is not tried again.
    second.Become(Mood::Missing);
    second.TakeCount();
    EXPECT_EQ(Fetch(), "failed");
    EXPECT_EQ(first.TakeCount(), 0);
    EXPECT_EQ(second.TakeCount(), 8);
    // Bad packs were handed to the callback as well, and their buffers must have been given back
    // too.
    EXPECT_EQ(WebGLSharedBuffers::usingBufferSize, 0);
}

TEST_F(UpdateFetcherTest, AnUnreadableFileIsFetchedFromAnotherServerBehindTheAddress) {
    first.Become(Mood::Spoiled);
    for (const bool isSecondUrl : {false, true}) {
        std::atomic<int> connections = 0;
        const LoopbackServer servers([&](const Exchange& exchange) {
            // Set once per server thread, so a connection keeps its answer: the first one delivers
            // "bad" however often it is asked. Only a new connection can bring the good file.
            thread_local const bool isFirst = connections++ == 0;
            exchange.Answer(200, packs::Plain(isFirst ? "bad" : "good"));
            return true;
        });
        // In the second round the spoiled `first` has to fail before the fetcher gets to the
        // address under test.
        WebGLUpdateUrl::Init(isSecondUrl ? first.Url() : servers.Url(""), isSecondUrl ? servers.Url("") : "", nullptr);
        EXPECT_EQ(Fetch(), "good");
    }
}

TEST_F(UpdateFetcherTest, EachGoodFileAllowsNewConnectionsForTheNext) {
    std::atomic<int> connections = 0;
    const LoopbackServer servers([&](const Exchange& exchange) {
        // Connections 0, 1 and 2 are bad, 3 is good, 4 to 6 are bad again, and so on. The good
        // answer closes its connection, so the next file starts on a bad one and ten files need
        // forty connections. An allowance that was not renewed would run out.
        thread_local const bool isBad = connections++ % 4 != 3;
        exchange.Answer(isBad ? 404 : 200, packs::Plain("good"), isBad ? "" : "Connection: close\r\n");
        return isBad;
    });
    WebGLUpdateUrl::Init(servers.Url(""), "", nullptr);
    for (int i = 0; i < 10; ++i) EXPECT_EQ(Fetch(), "good");
}

TEST_F(UpdateFetcherTest, AFileThatIsMissingEverywhereDoesNotUseUpItsNewConnections) {
    std::atomic<bool> isFirstServer = true;    // of two behind one address, for new connections
    const LoopbackServer servers([&](const Exchange& exchange) {
        // Remembers the state at the first request of a connection. Connections made before the
        // flag is cleared answer 404 from then on, even for "/pack".
        thread_local const bool isLate = isFirstServer;    // with the update
        exchange.Answer(isLate || exchange.target != "/pack" ? 404 : 200, packs::Plain("good"));
        return true;
    });
    WebGLUpdateUrl::Init(servers.Url(""), "", nullptr);
    const auto onMissing = [&](bool, const SharedBufferRef& pack) {
        WebGLSharedBuffers::Release(pack, WebGLSharedBuffers::DestroyType::Immediate);
        outcome = "missing";
    };
    // Leaves behind a connection to the late server. "/map" is missing on both servers, so this
    // failure must not use up what "/pack" needs.
    WebGLLoadUtility::RequestGetLzma(servers.Url("/map"), onMissing, 30, 60, false);
    EXPECT_EQ(Wait(), "missing");
    isFirstServer = false;
    EXPECT_EQ(Fetch(), "good");

    // But it doesn't take new connections without end, either.
    const LoopbackServer all([](const Exchange& exchange) { return exchange.Answer(404, ""), true; });
    WebGLUpdateUrl::Init(all.Url(""), "", nullptr);
    for (int i = 0; i < 10; ++i) EXPECT_EQ(Fetch(), "failed");
    // Eight attempts for each of ten files would make 80 requests, so they have to share
    // connections to stay below 30.
    EXPECT_LT(all.CountConnections(), 30);
}

TEST_F(UpdateFetcherTest, EachServerGetsEightAttemptsEvenIfTheProbeSwitchesBack) {
    int count = 0;
    const auto use = [&](const std::string&, const SharedBufferRef& pack) {
        WebGLSharedBuffers::Release(pack, WebGLSharedBuffers::DestroyType::Immediate);
        // Changes the current URL in the middle of the attempts, at packs 5, 10 and 15. Both
        // servers answer well here; it is the callback that refuses every pack.
        if (++count % 5 == 0) WebGLUpdateUrl::SwitchUpdateUrl(second.Url());
        return false;
    };
    fetcher->FetchPack("pack", use, [&](const std::string&) { outcome = "failed"; });
    EXPECT_EQ(Wait(), "failed");
    // Puts both counts into one number: 8 * 100 + 8. A failure then shows how the attempts were
    // divided.
    EXPECT_EQ(first.TakeCount() * 100 + second.TakeCount(), 808);
}

TEST_F(UpdateFetcherTest, OneUrlMayBeginWithTheOther) {
    // Both addresses lead to the same server, which ignores the path. Eight attempts for each URL
    // make 16; taking one URL for the other because of the common beginning would give a different
    // count.
    WebGLUpdateUrl::Init(first.Url() + "/new", first.Url(), nullptr);
    first.Become(Mood::Spoiled);
    EXPECT_EQ(Fetch(), "failed");
    EXPECT_EQ(first.TakeCount(), 16);
}

TEST_F(UpdateFetcherTest, AnOnlyServerGetsEightAttempts) {
    WebGLUpdateUrl::Init(first.Url(), "", nullptr);
    first.Become(Mood::Missing);
    EXPECT_EQ(Fetch(), "failed");
    EXPECT_EQ(first.TakeCount(), 8);
}

TEST_F(UpdateFetcherTest, TheLogTellsOnceForEachServerWhyItHasFailed) {
    const LoopbackServer portal([](const Exchange& exchange) { return exchange.Answer(200, "<html>"), true; });
    first.Become(Mood::Missing);
    const std::pair<std::string, const char*> cases[] = {
        {first.Url(), "status 404"}, {refusingUrl + "/content", "connect"}, {portal.Url(""), "6 bytes is not a pack"}};
    // `ElementsAre` with a single matcher demands exactly one log entry, although the server is
    // tried several times.
    for (const auto& [url, cause] : cases) {
        WebGLUpdateUrl::Init(url, "", nullptr);
        EXPECT_EQ(Fetch(), "failed");
        EXPECT_THAT(log.Take(),
                    testing::ElementsAre(testing::AllOf(testing::HasSubstr(url + "/pack"), testing::HasSubstr(cause))));
    }
}

TEST_F(UpdateFetcherTest, AFileOnTheDiskThatIsNoGoodIsFetchedAnew) {
    // The fixture has turned the cache off. The file on the disk has a correct head, so only the
    // callback can find out that it is no good.
    WebGLLoadCache::Initialize();
    WriteFile(data / "pack", packs::Plain("bad"));
    EXPECT_EQ(Fetch(), "good from first");
    WebGLLoadCache::Clear();    // waits until files are written
    EXPECT_EQ(ReadFile(data / "pack"), packs::Plain("good from first"));
}

TEST_F(UpdateFetcherTest, ASlowServerIsAskedOnceAndWaitedFor) {
    first.Become(Mood::Silent);
    Ask();
    ASSERT_TRUE(WaitUntil([&] { return first.IsSittingOnARequest(); }));
    // Lets 59 seconds pass in frames of one second while the server holds the request. A second
    // attempt in that time would show as another open or counted request.
    for (int seconds = 0; seconds < 59; ++seconds) {
        NextFrame(1);
        MainThread::RunPosted();
    }
    EXPECT_EQ(Web::CountOpen(), 1);
    first.Become(Mood::Good);
    EXPECT_EQ(Wait(), "good from first");
    // One request to the first server and none to the second: 1 * 10 + 0.
    EXPECT_EQ(first.TakeCount() * 10 + second.TakeCount(), 10);
}

}    // namespace
}    // namespace client
