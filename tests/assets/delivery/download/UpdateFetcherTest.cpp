#include "assets/delivery/download/UpdateFetcher.h"

#include <condition_variable>
#include <mutex>

#include "assets/delivery/DeliveryTest.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/web/Web.h"
#include "support/LoopbackServer.h"
#include "support/PackWriter.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

/// Answers every request in one way, and counts them.
class FileServer {
public:
    enum class Mood { Good, Missing, MissingAtFirst, Spoiled, Silent };

    explicit FileServer(std::string name) : name(std::move(name)) {}
    ~FileServer() { Become(Mood::Good); }
    void Become(Mood newMood) {
        std::lock_guard lock(mutex);
        mood = newMood;
        changed.notify_all();
    }
    int TakeCount() {
        std::lock_guard lock(mutex);
        return std::exchange(count, 0);
    }
    bool IsSittingOnARequest() {
        std::lock_guard lock(mutex);
        return mood == Mood::Silent && count > 0;
    }
    std::string Url() const { return server.Url(""); }

private:
    bool Answer(const Exchange& exchange) {
        std::unique_lock lock(mutex);
        ++count;
        if (mood == Mood::Silent) {
            if (count > 1) return false;    // the second request only asks for a sign of life, and gets none
            changed.wait(lock, [&] { return mood != Mood::Silent; });
        }
        if (mood == Mood::Missing || (mood == Mood::MissingAtFirst && count <= 20))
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
    LoopbackServer server{[this](const Exchange& exchange) { return Answer(exchange); }};
};

class UpdateFetcherTest : public DeliveryTest {
protected:
    using Mood = FileServer::Mood;

    UpdateFetcherTest() {
        WebGLUpdateUrl::Init(first.Url(), second.Url(), nullptr);
        WebGLLoadUtility::Initialize("");
        WebGLLoadCache::TurnOff();    // every fetch reaches a server
    }
    ~UpdateFetcherTest() override { WebGLLoadUtility::Clear(); }

    /// What came of it: the content, or "failed".
    std::string Fetch(double secondsPerFrame = 0.01) {
        std::string outcome;
        fetcher.FetchPack(
            "pack",
            [&](const std::string&, const SharedBufferRef& pack) {
                const std::string content(pack->Content().substr(12));
                WebGLSharedBuffers::Release(pack, WebGLSharedBuffers::DestroyType::Immediate);
                if (content == "bad") return false;
                outcome = content;
                return true;
            },
            [&](const std::string&) { outcome = "failed"; });
        const auto frame = [&] {
            // An answer takes no time, however busy the machine is.
            NextFrame(Web::CountOpen() == 0 || first.IsSittingOnARequest() ? secondsPerFrame : 0);
            MainThread::RunPosted();
            fetcher.Update();
        };
        EXPECT_TRUE(WaitUntil([&] { return !outcome.empty(); }, frame));
        return outcome;
    }

    FileServer first{"first"}, second{"second"};
    UpdateFetcher fetcher;
};

TEST_F(UpdateFetcherTest, TheSecondServerTakesOverWhenTheFirstHasFailedForGood) {
    EXPECT_EQ(Fetch(), "good from first");
    first.TakeCount();
    struct Case {
        const char* what;
        Mood mood;
        int attempts;
    };
    const Case cases[] = {{"missing", Mood::Missing, 8}, {"no good twice", Mood::Spoiled, 2}};
    for (const Case& test : cases) {
        WebGLUpdateUrl::SetCurUpdateUrl(first.Url());
        first.Become(test.mood);
        EXPECT_EQ(Fetch(), "good from second") << test.what;
        EXPECT_EQ(first.TakeCount(), test.attempts) << test.what;
        EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), second.Url()) << test.what;
    }
    // The first one has had its chance in this run.
    second.Become(Mood::Missing);
    EXPECT_EQ(Fetch(), "failed");
    EXPECT_EQ(first.TakeCount(), 0);
    EXPECT_EQ(WebGLSharedBuffers::usingBufferSize, 0);
}

TEST_F(UpdateFetcherTest, AMomentWithoutNetworkCostsNoFile) {
    WebGLUpdateUrl::Init(first.Url(), "", nullptr);
    first.Become(Mood::MissingAtFirst);
    EXPECT_EQ(Fetch(), "good from first");
    EXPECT_EQ(first.TakeCount(), 21);
}

TEST_F(UpdateFetcherTest, AFileOnTheDiskThatIsNoGoodIsFetchedAnew) {
    WebGLLoadCache::Initialize();
    WriteFile(data / "pack", packs::Plain("bad"));
    EXPECT_EQ(Fetch(), "good from first");
    WebGLLoadCache::Clear();    // waits for the disk
    EXPECT_EQ(ReadFile(data / "pack"), packs::Plain("good from first"));
}

TEST_F(UpdateFetcherTest, ASilentServerCostsSecondsAndNotMinutes) {
    first.Become(Mood::Silent);
    const float startTime = Clock::RealTime();
    EXPECT_EQ(Fetch(0.1), "good from second");
    EXPECT_GE(Clock::RealTime() - startTime, 5) << "patience";
    EXPECT_EQ(first.TakeCount(), 2);
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), second.Url());
}

}    // namespace
}    // namespace client
