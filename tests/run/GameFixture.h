#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <condition_variable>
#include <map>
#include <mutex>
#include <optional>

#include "core/Client.h"
#include "engine/app/Application.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Json.h"
#include "support/CapturedLog.h"
#include "support/LoopbackServer.h"
#include "support/WholeRun.h"

namespace client {

/// The resources that the client holds. Whenever the game returns to the same point, the numbers are the same again.
struct Holdings {
    int objects = 0, instances = 0, scriptReferences = 0;
    Graphics::Counts graphics;
    int glNames = 0;
    std::size_t bundles = 0;
    std::int64_t borrowedBytes = 0;

    static Holdings Count();
    friend bool operator==(const Holdings&, const Holdings&) = default;
};
void PrintTo(const Holdings& holdings, std::ostream* out);

/// The totals that the services keep, by name, without those that are 0. The map is empty when the game has stopped.
using ServiceTotals = std::map<std::string, std::int64_t>;
ServiceTotals ReadServiceTotals();

/// Runs the whole client in the test's process, with the sample's content and a start script from the test. A server in the same
/// process answers its requests. Frames advance a simulated clock, and while a request is open they wait for its answer, so a slow
/// machine causes no time-outs. The test fails for a "BigBug" in the log, for an exception that it has not allowed, and for a
/// total that is not 0 after the game has stopped.
class GameFixture : public testing::Test {
protected:
    GameFixture();
    ~GameFixture() override;

    /// Builds the sample with this start script and starts the client. `files` adds or replaces source files, by their path in the
    /// sample.
    void Start(const std::string& startScript, const Json& settings = Json::object(),
               const std::map<std::string, std::string>& files = {});
    /// Runs frames until the condition holds; fails when it never does.
    [[nodiscard]] testing::AssertionResult RunUntil(const std::function<bool()>& condition);
    /// Runs at most that many frames. Returns whether the condition holds.
    [[nodiscard]] bool RunUntil(const std::function<bool()>& condition, int mostFrames);
    void RunFrames(int count);
    /// Runs until there has been no download, load or pending instance for some frames.
    testing::AssertionResult Settle();
    /// Presses and releases the mouse button at this pixel, and runs the frames that the UI needs to notice.
    void Tap(int x, int y);
    /// Allows exceptions and script errors that contain this text, for tests that provoke them.
    void AllowException(std::string text) { allowedExceptions.push_back(std::move(text)); }

    SampleQuality quality = SampleQuality::Lowest;    // used by the next `Start`
    Path folder;
    /// The path on the server of a bundle or pack, by its name without the version: "/scenes/lights".
    std::string FindDownload(const std::string& name) const;
    /// Returns the requests since the last call: the path of a GET, the body of a POST. If the address of a POST has a query, the
    /// address comes first, on a line of its own.
    std::vector<std::string> TakeRequests();
    /// Sets the server's answers for these paths, in place of earlier ones. An empty text answers with an error.
    void SetAnswers(const std::map<std::string, std::string>& changes);
    /// Delays the answers to all paths that contain one of these texts, until the next call.
    void HoldAnswers(const std::vector<std::string>& texts);
    std::string ServerUrl() const { return server.Url(""); }
    std::optional<Application> application;
    CapturedLog log{[this](const CapturedLog::Message& message) { CheckMessage(message); }};

private:
    bool Answer(const Exchange& exchange);
    void CheckMessage(const CapturedLog::Message& message) const;
    void RunFrame();
    bool IsHoldingAnswers();

    int variables = 0;    // the number of environment variables at the start
    std::vector<std::string> allowedExceptions;
    std::mutex mutex;
    std::map<std::string, std::string> answers;
    std::vector<std::string> heldAnswers;
    std::condition_variable released;
    std::vector<std::string> requests;
    LoopbackServer server;
};

}    // namespace client
