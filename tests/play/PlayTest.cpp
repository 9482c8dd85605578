// Runs the real programs (builder, server and client) as players do, and checks downloads, pictures, logs and exit codes.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "support/WaitUntil.h"
#include "support/WholeRun.h"
#include "tools/server/ServerProcess.h"

namespace {

using engine::Path;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

class PlayTest : public testing::Test {
protected:
    PlayTest() {
        std::filesystem::create_directories(folder);
        PrepareDriver();
    }
    ~PlayTest() override { std::filesystem::remove_all(folder); }

    /// Builds the sample game, with its own start script unless one is given.
    void Build(SampleQuality quality, const std::string& startScript = {}) const {
        const Path source = folder / "source";
        CopySample(source, quality);
        if (!startScript.empty()) engine::WriteFile(source / "scripts/login/lib/startup.lua", startScript);
        Build(source);
    }
    void Build(const Path& source) const {
        const std::string command =
            engine::Format("'{0}' '{1}' '{2}'", BUILD_DIR "/builder", source.string(), (folder / "game").string());
        EXPECT_EQ(std::system(command.c_str()), 0);
    }
    void WriteSetting(int port, const std::string& package = "game/app", bool isProfiling = false) const {
        const std::string server = "http://127.0.0.1:" + std::to_string(port);
        engine::WriteFile(folder / "setting.json", R"({"queryUrl": ")" + server + R"(/query", "reportUrl": ")" + server +
                                                       R"(/profile/report", "useProfile": )" + (isProfiling ? "true" : "false") +
                                                       R"(, "isDebug": true, "engine": {"packagePath": ")" +
                                                       (folder / package).string() + R"("}})");
    }

    /// Starts the client. `Wait` then waits for its end, reads its output into `log`, and returns its exit code, or the negative
    /// number of the signal that ended it. It fails the test if the log has an exception or a "BigBug".
    void StartClient(std::vector<std::string> words) {
        words.insert(words.begin(), {BUILD_DIR "/client", "--headless", "--size", "72x128"});
        std::vector<char*> arguments;
        for (std::string& word : words) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        process = ::fork();
        if (process == 0) {
            ::prctl(PR_SET_PDEATHSIG, SIGKILL);
            if (!std::freopen((folder / "log").c_str(), "w", stderr)) ::_exit(126);
            ::execv(arguments[0], arguments.data());
            ::_exit(127);
        }
    }
    bool HasEnded() const {
        siginfo_t end{};
        return ::waitid(P_PID, process, &end, WEXITED | WNOHANG | WNOWAIT) != 0 || end.si_pid != 0;
    }
    int Wait() {
        int status = 0;
        ::waitpid(process, &status, 0);
        log = engine::ReadFile(folder / "log").value_or("");
        EXPECT_THAT(log, AllOf(Not(HasSubstr("BigBug")), Not(HasSubstr("exception:")), Not(testing::Truly(IsScriptError)),
                               Not(HasSubstr("runtime error"))));
        return WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
    }
    int Run(const std::vector<std::string>& words) {
        StartClient(words);
        return Wait();
    }
    std::vector<std::string> Visit(const std::string& game = "sample") const {
        return {"--setting", (folder / "setting.json").string(),    "--data", (folder / "data").string(), "--step", "0.05",
                "--input",   SOURCE_DIR "/" + game + "/visit.input"};
    }

    const Path folder = Path(testing::TempDir()) / "play here";    // folders may have blanks
    int process = 0;
    std::string log;
};

std::set<std::string> FilesFetched(const ServerProcess& server) {
    std::set<std::string> files;
    for (const auto& line : server.ReadLog())
        if (line.method == "GET" && line.path.find("/query") != 0) files.insert(line.path);
    return files;
}

TEST_F(PlayTest, AVisitorReachesTheIsleAndTheNextVisitFetchesNothing) {
    Build(SampleQuality::AsItIs);
    const Path picture = folder / "picture.png", trace = folder / "trace";
    std::vector<std::string> visit = Visit();
    visit.insert(visit.end(), {"--screenshot", picture, "--trace", trace});
    {
        ServerProcess server({}, folder / "game");
        WriteSetting(server.port);
        EXPECT_EQ(Run(visit), 0) << log;
        EXPECT_FALSE(FilesFetched(server).empty());
        const auto hasLeft = [&] {    // the server writes this a moment after the client has ended
            return std::ranges::count(server.ReadLog(), "by the player", &ServerProcess::Line::note) > 0;
        };
        EXPECT_TRUE(WaitUntil(hasLeft));
        std::string said;
        for (const auto& line : server.ReadLog()) said += line.method + " " + line.path + " " + line.note + "\n";
        EXPECT_THAT(said, HasSubstr("login"));
        EXPECT_LT(said.find("/actors/villager"), said.find("CONNECT")) << "the figures are fetched ahead";
        EXPECT_THAT(log, HasSubstr("[NetClient]Closed by the game"));
    }
    EXPECT_THAT(log, HasSubstr("OnAllSucc"));
    EXPECT_THAT(engine::ReadFile(trace).value_or(""), HasSubstr("MainShadowmap"));
    EXPECT_GT(std::filesystem::file_size(picture), 5000u) << "a picture of one colour is much smaller";

    ServerProcess server({}, folder / "game");
    WriteSetting(server.port);
    EXPECT_EQ(Run(Visit()), 0) << log;
    EXPECT_THAT(FilesFetched(server), testing::IsEmpty());
}

TEST_F(PlayTest, AllProfilesSendTheirReports) {
    Build(SampleQuality::Lowest);
    ServerProcess server({"--uploads", folder / "reports"}, folder / "game");
    WriteSetting(server.port, "game/app", true);
    std::vector<std::string> visit = Visit();
    visit.back() = SOURCE_DIR "/tests/play/profiles.input";
    EXPECT_EQ(Run(visit), 0) << log;

    std::set<std::string> reports;
    for (const auto& file : std::filesystem::directory_iterator(folder / "reports")) reports.insert(file.path().filename());
    for (const char* kind : {"errorlog.txt",
                             "fps_graph.csv",
                             "cpuprofile.json",
                             "glrenderinfo_graph.csv",
                             "dc_graph.csv",
                             "triangle_graph.csv",
                             "glcmd_graph.csv",
                             "memlog.txt",
                             "mem_graph.csv",
                             "download.csv",
                             "load.csv",
                             "ab.csv",
                             "asset.csv",
                             "go.csv",
                             "login_alllog.txt",
                             "particlesystem.csv",
                             "skin.csv",
                             "effect.csv",
                             "scene.csv",
                             "ui.csv",
                             "socket.csv",
                             "socketMsg.csv",
                             "0_shaderresource.txt",
                             "reports.txt"})
        EXPECT_TRUE(reports.contains(std::string("sample_") + kind)) << kind;

    // The client's reports of downloads and messages agree with the requests that the server has logged up to then.
    const auto report = [&](const std::string& name) { return engine::ReadFile(folder / "reports" / name).value_or(""); };
    const std::string downloads = report("sample_download.csv"), messages = report("sample_socketMsg.csv");
    const std::map<std::string, int> numbers = {{"login", 1001}, {"chat", 1002}, {"ping", 1003}, {"move", 1004}};
    std::map<std::string, int> heard;
    int bundles = 0;
    for (const auto& line : server.ReadLog()) {
        if (line.note.starts_with("sample_socketMsg.csv")) break;
        if (line.method == "MESSAGE") ++heard[line.path];
        const bool isBundle = line.method == "GET" && line.path.find('.') == std::string::npos &&
                              !line.path.starts_with("/lzmas/") && !line.path.starts_with("/query");
        if (!isBundle) continue;
        ++bundles;
        const std::string name = line.path.substr(1, line.path.rfind('_') - 1);
        EXPECT_THAT(downloads, testing::ContainsRegex(", " + name + ", [^\n]*, " +
                                                      engine::Format("{0:0.0}", static_cast<double>(line.bytes) / 1024) + ", "));
    }
    EXPECT_GT(bundles, 10);
    EXPECT_EQ(heard["login"], 1);
    for (const auto& [name, count] : heard) {
        // A ping may be on its way while the report is made.
        const std::string told =
            name == "ping" ? engine::Format("({0}|{1}|{2})", count - 1, count, count + 1) : std::to_string(count);
        EXPECT_THAT(messages, testing::ContainsRegex(engine::Format("\n{0}, Send, {1}, ", numbers.at(name), told))) << name;
    }
}

TEST_F(PlayTest, EachPageOfTheGalleryShows) {
    Build(Path(SOURCE_DIR "/tests/gallery"));
    ServerProcess server({}, folder / "game");
    WriteSetting(server.port);
    EXPECT_EQ(Run(Visit("tests/gallery")), 0) << log;
}

TEST_F(PlayTest, TheSmallestGameIsWhatItsPageShows) {
    const Path source = SOURCE_DIR "/docs/smallest-game";
    const std::string page = engine::ReadFile(source.string() + ".md").value();
    for (const auto& file : std::filesystem::recursive_directory_iterator(source)) {
        const std::string name = file.path().lexically_relative(source).generic_string();
        if (!file.is_regular_file()) continue;
        EXPECT_THAT(page, HasSubstr("`" + name + "`"));
        if (file.path().extension() == ".png") continue;
        EXPECT_THAT(page, HasSubstr("\n" + *engine::ReadFile(file) + "```\n")) << name;
    }

    Build(source);
    ServerProcess server({}, folder / "game");
    WriteSetting(server.port);
    const Path picture = folder / "picture.png";
    std::vector<std::string> visit = Visit("docs/smallest-game");
    visit.insert(visit.end(), {"--screenshot", picture});
    EXPECT_EQ(Run(visit), 0) << log;
    EXPECT_THAT(log, HasSubstr("greeting 1")) << "the button was pressed";
    const auto isWarning = [](const std::string& line) { return line.find("warning: ") != std::string::npos; };
    EXPECT_LE(std::ranges::count_if(engine::Split(log, '\n'), isWarning), 2) << "the client's warnings hide those of a game\n"
                                                                             << log;
    EXPECT_GT(std::filesystem::file_size(picture), 1500u) << "a picture of one colour is much smaller";
}

TEST_F(PlayTest, AClientThatWasKilledAnywhereStartsAgain) {
    Build(SampleQuality::Lowest);
    ServerProcess server({"--rate", "2000000"}, folder / "game");
    WriteSetting(server.port);
    // Each start is killed after more requests than the one before, until one reaches the game server.
    const auto hasConnected = [&] { return std::ranges::count(server.ReadLog(), "CONNECT", &ServerProcess::Line::method) > 0; };
    for (std::size_t requests = 1; !hasConnected(); requests = requests * 3 / 2 + 1) {
        const std::size_t before = server.ReadLog().size();
        StartClient(Visit());
        EXPECT_TRUE(WaitUntil([&] { return server.ReadLog().size() >= before + requests || hasConnected() || HasEnded(); }));
        ::kill(process, SIGKILL);
        ASSERT_EQ(Wait(), -SIGKILL) << log;
        if (HasFailure()) return;
    }
    EXPECT_EQ(Run(Visit()), 0) << log;
}

TEST_F(PlayTest, ASignalEndsTheGameWhileAScriptHangs) {
    Build(SampleQuality::Lowest, "io.open([[" + (folder / "hangs").string() + "]], 'w') while true do end");
    ServerProcess server({}, folder / "game");
    WriteSetting(server.port);
    StartClient(Visit());
    EXPECT_TRUE(WaitUntil([&] { return std::filesystem::exists(folder / "hangs") || HasEnded(); }));
    ::kill(process, SIGTERM);
    if (!WaitUntil([&] { return HasEnded(); })) ::kill(process, SIGKILL);
    EXPECT_EQ(Wait(), -SIGTERM);
}

TEST_F(PlayTest, AFailureIsAnExitCodeAndOneClearLine) {
    Build(SampleQuality::Lowest);
    EXPECT_EQ(Run({"--frames"}), 2);
    EXPECT_THAT(log, HasSubstr("--frames needs a value"));
    EXPECT_EQ(Run({"--setting", "/nowhere.json"}), 1);
    EXPECT_THAT(log, HasSubstr("/nowhere.json"));
    WriteSetting(1);    // no server listens on port 1
    const std::vector<std::string> words = {
        "--setting", (folder / "setting.json").string(), "--data", (folder / "data").string(), "--step", "0.05", "--frames",
        "100"};
    EXPECT_EQ(Run(words), 1);
    EXPECT_THAT(log, HasSubstr("The game did not start"));
    WriteSetting(1, "nothing");
    EXPECT_EQ(Run(words), 1);
    EXPECT_THAT(log, HasSubstr("nothing/start"));
}

}    // namespace
