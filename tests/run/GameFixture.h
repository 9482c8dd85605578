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

/// All that the client holds and must give back: the same whenever the game is at the same point.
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

/// What the services have added up, by name, without the accounts that stand at 0: none is left when the game has stopped.
using Accounts = std::map<std::string, std::int64_t>;
Accounts ReadAccounts();

/// The whole client in this program, on the sample's content with a start script of the test's own. A server in the same
/// program serves it; time is handed in, and all but stands still while the client waits for that server. The test fails
/// for a "BigBug" in the log, for an exception that it has not allowed, and for an account that is not settled at its end.
class GameFixture : public testing::Test {
protected:
    GameFixture();
    ~GameFixture() override;

    /// Builds the game around the script and starts the client. `files` are further sources by their path in the sample.
    void Start(const std::string& startScript, const Json& settings = Json::object(),
               const std::map<std::string, std::string>& files = {});
    /// Runs frames until the condition holds; fails when it never does.
    [[nodiscard]] testing::AssertionResult RunUntil(const std::function<bool()>& condition);
    /// The same for what must come within so many frames.
    [[nodiscard]] bool RunUntil(const std::function<bool()>& condition, int mostFrames);
    void RunFrames(int count);
    /// Presses and releases a place of the screen, and lets the frames run that this takes.
    void Tap(int x, int y);
    /// The test provokes exceptions or errors of scripts that contain this text.
    void AllowException(std::string text) { allowedExceptions.push_back(std::move(text)); }

    SampleQuality quality = SampleQuality::Lowest;    // of the next `Start`
    Path folder;
    /// What reached the server since the last time: paths, and the bodies of what was sent, below the path if it has a query.
    std::vector<std::string> TakeRequests();
    /// Changes what the server answers for these paths: a text, or a failure for an empty one.
    void SetAnswers(const std::map<std::string, std::string>& changes);
    /// Keeps back all answers for paths with one of these texts in them, until the next call.
    void HoldAnswers(const std::vector<std::string>& texts);
    std::string ServerUrl() const { return server.Url(""); }
    std::optional<Application> application;
    CapturedLog log{[this](const CapturedLog::Message& message) { Judge(message); }};

private:
    bool Answer(const Exchange& exchange);
    void Judge(const CapturedLog::Message& message) const;
    void RunFrame();
    bool IsHoldingAnswers();

    int variables = 0;    // of the environment
    std::vector<std::string> allowedExceptions;
    std::mutex mutex;
    std::map<std::string, std::string> answers;
    std::vector<std::string> heldAnswers;
    std::condition_variable released;
    std::vector<std::string> requests;
    LoopbackServer server;
};

}    // namespace client
