#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <mutex>
#include <optional>

#include "core/Client.h"
#include "engine/app/Application.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Json.h"
#include "support/LoopbackServer.h"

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

/// The whole client in this program, on the sample's content with a start script of the test's own. A server in the same
/// program serves it; time is handed in. A "BigBug" in the log fails the test.
class GameFixture : public testing::Test {
protected:
    GameFixture();
    ~GameFixture() override;

    /// Builds the game around the script and starts the client. `files` are further sources by their path in the sample.
    void Start(const std::string& startScript, const Json& settings = Json::object(),
               const std::map<std::string, std::string>& files = {});
    /// Runs frames until the condition holds; false when it never does.
    bool RunUntil(const std::function<bool()>& condition, int mostFrames = 5000);
    void RunFrames(int count);
    /// Presses and releases a place of the screen, and lets the frames run that this takes.
    void Tap(int x, int y);
    /// Log lines so far that contain the text.
    int CountLines(std::string_view text) const;

    Path folder;
    /// What reached the server since the last time: paths, and the bodies of what was sent, below the path if it has a query.
    std::vector<std::string> TakeRequests();
    /// Changes what the server answers for these paths: a text, or a failure for an empty one.
    void SetAnswers(const std::map<std::string, std::string>& changes);
    std::string ServerUrl() const { return server.Url(""); }
    std::optional<Application> application;
    std::vector<std::string> lines;

private:
    bool Answer(const Exchange& exchange);

    std::mutex mutex;
    std::map<std::string, std::string> answers;
    std::vector<std::string> requests;
    LoopbackServer server;
    int listener;
};

}    // namespace client
