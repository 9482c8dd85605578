#include "engine/web/Web.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <fstream>
#include <map>
#include <mutex>
#include <thread>

#include "engine/base/MainThread.h"
#include "engine/lua/Modules.h"
#include "engine/object/Describe.h"
#include "engine/web/ScriptRequest.h"
#include "support/LoopbackServer.h"
#include "support/WaitUntil.h"

namespace engine {
namespace {

using testing::HasSubstr;

// There is no proxy at this address. That must not matter, as all servers here are on this machine.
const int deadProxy = ::setenv("http_proxy", "http://127.0.0.1:9", 1);

/// Sends a request and waits for the answer. Everything that holds for all requests is checked here.
WebAnswer Ask(WebRequest request) {
    WebAnswer result;
    int calls = 0;
    Web::Send(std::move(request), [&](WebAnswer answer) {
        EXPECT_TRUE(MainThread::IsCurrent());
        result = std::move(answer);
        ++calls;
    });
    EXPECT_EQ(calls, 0) << "answered inside the call";
    EXPECT_EQ(Web::CountOpen(), 1);
    EXPECT_TRUE(WaitUntil([&] { return calls > 0; }, MainThread::RunPosted)) << "no answer";
    MainThread::RunPosted();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(Web::CountOpen(), 0);
    return result;
}

bool Serve(const Exchange& exchange) {
    const std::string& target = exchange.target;
    if (target == "/hello")
        exchange.Answer(200, exchange.acceptEncoding.empty() ? "Guten Tag" : "unexpected coding");
    else if (target == "/missing")
        exchange.Answer(404, "no such page");
    else if (target == "/moved")
        exchange.Answer(302, "not this", "Location: /hello\r\n");
    else if (target == "/trap")
        exchange.Answer(302, "", "Location: file:///etc/passwd\r\n");
    else if (target == "/circle")
        exchange.Answer(302, "", "Location: /circle\r\n");
    else if (target == "/cut")
        return exchange.send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf a sen"), false;
    else if (target == "/close")
        return false;
    else if (target == "/garbage")
        return exchange.send("what?\r\n\r\n"), false;
    else if (target == "/silent")
        return true;
    else if (target == "/long")
        exchange.Answer(200, std::string(40 << 20, 'x'));
    else
        exchange.Answer(200, exchange.method + "|" + target + "|" + exchange.contentType + "|" + exchange.body);
    return true;
}

TEST(Web, EveryRequestEndsInOneAnswerWhateverHappens) {
    LoopbackServer server(Serve);
    struct Case {
        std::string url;
        WebResult result;
        int status;
        std::string body, error;
    };
    const Case cases[] = {
        {server.Url("/hello"), WebResult::Success, 200, "Guten Tag", ""},
        {server.Url("/missing"), WebResult::ServerFailure, 404, "no such page", "404"},
        {server.Url("/moved"), WebResult::Success, 200, "Guten Tag", ""},
        {server.Url("/trap"), WebResult::NetworkFailure, 302, "", "Protocol"},
        {server.Url("/circle"), WebResult::NetworkFailure, 302, "", "redirects"},
        {server.Url("/cut"), WebResult::NetworkFailure, 200, "half a sen", "bytes"},
        {server.Url("/close"), WebResult::NetworkFailure, 0, "", "Empty reply"},
        {server.Url("/garbage"), WebResult::NetworkFailure, 0, "", "HTTP/0.9"},
        {server.Url("/silent"), WebResult::NetworkFailure, 0, "", "timed out"},
        {refusingUrl, WebResult::NetworkFailure, 0, "", "connect"},
        {"", WebResult::NetworkFailure, 0, "", "URL"},
        {"file:///etc/passwd", WebResult::NetworkFailure, 0, "", "Protocol"},
        {"jar:file:///etc/passwd", WebResult::NetworkFailure, 0, "", "URL"},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.url);
        const WebAnswer answer = Ask({.url = expected.url, .timeout = expected.error == "timed out" ? 1 : 0});
        EXPECT_EQ(answer.result, expected.result);
        EXPECT_EQ(answer.status, expected.status);
        EXPECT_EQ(answer.body, expected.body);
        EXPECT_THAT(answer.error, HasSubstr(expected.error));
        EXPECT_EQ(answer.error.empty(), expected.result == WebResult::Success);
    }
    EXPECT_EQ(Ask({.url = server.Url("/moved")}).url, server.Url("/hello"));
}

// When a phone changes its network, all open connections are dead, and nothing tells it.
TEST(Web, AfterATimeOutNoOlderConnectionIsUsed) {
    constexpr int most = 4;
    std::atomic<int> connections{0}, arrived{0};
    std::atomic<bool> isNetworkChanged{false};
    LoopbackServer server([&](const Exchange& exchange) {
        thread_local const int connection = ++connections;
        if (isNetworkChanged && connection <= most) return true;    // without an answer
        ++arrived;
        EXPECT_TRUE(WaitUntil([&] { return arrived >= most; }));    // so that each request gets a connection
        exchange.Answer(200, "here");
        return true;
    });
    Web::Stop();    // earlier time-outs no longer count
    for (int i = 0; i < most; ++i) Web::Send({.url = server.Url()}, {});
    ASSERT_TRUE(WaitUntil([] { return Web::CountOpen() == 0; }, MainThread::RunPosted));
    isNetworkChanged = true;
    EXPECT_FALSE(Ask({.url = server.Url(), .timeout = 1}));
    EXPECT_TRUE(Ask({.url = server.Url(), .timeout = 5}));
    std::this_thread::sleep_for(std::chrono::milliseconds(2100));    // until connections are kept again
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(Ask({.url = server.Url(), .timeout = 5}));
    EXPECT_LE(connections, most + 2) << "younger connections are used again";
}

TEST(Web, AFreshRequestUsesANewConnection) {
    LoopbackServer server(Serve);
    Web::Stop();    // earlier time-outs no longer count
    for (const bool isFresh : {false, true, false}) EXPECT_TRUE(Ask({.url = server.Url("/hello"), .isFresh = isFresh}));
    EXPECT_EQ(server.CountConnections(), 2) << "the last request uses an open one";
}

TEST(Web, ARequestMayFailWhenItStandsStill) {
    LoopbackServer server([](const Exchange& exchange) {
        exchange.send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf a sen");
        return true;
    });
    const WebAnswer answer = Ask({.url = server.Url(), .stallTimeout = 1});
    EXPECT_EQ(answer.result, WebResult::NetworkFailure);
    EXPECT_EQ(answer.body, "half a sen");
    EXPECT_THAT(answer.error, HasSubstr("too slow"));
}

TEST(Web, AnAnswerEndsSoonAfterItsLimit) {
    LoopbackServer server(Serve);
    for (const std::size_t most : {std::size_t{100000}, WebRequest().maxBytes}) {
        const WebAnswer answer = Ask({.url = server.Url("/long"), .maxBytes = most});
        EXPECT_EQ(answer.result, WebResult::BadContent);
        EXPECT_LE(answer.body.size(), most + 100000);
    }
    EXPECT_TRUE(Ask({.url = server.Url("/hello"), .maxBytes = 9}));
}

TEST(Web, TextAndFormsArriveAsTheServerExpectsThem) {
    LoopbackServer server(Serve);
    EXPECT_EQ(Ask({.url = server.Url("/a b/c%20d?e=f+g&h=\xC3\xA9")}).body, "GET|/a%20b/c%20d?e=f+g&h=%C3%A9||");
    EXPECT_EQ(Ask({.url = server.Url("/t"), .text = "a b&c=d\t\xE4\xB8\xAD%~"}).body,
              "POST|/t|application/x-www-form-urlencoded|a+b%26c%3Dd%09%E4%B8%AD%25~");
    EXPECT_THAT(Ask({.url = server.Url("/t"), .text = ""}).body, HasSubstr("POST|/t|"));

    const std::string bytes("a\0b\r\n", 5);
    const std::string form =
        Ask({.url = server.Url("/f"), .parts = {{"file", bytes, "log.txt", "application/txt"}, {"note", "hi"}}}).body;
    EXPECT_THAT(form, HasSubstr("POST|/f|multipart/form-data; boundary="));
    EXPECT_THAT(form, HasSubstr("name=\"file\"; filename=\"log.txt\"\r\nContent-Type: application/txt\r\n\r\n" + bytes));
    EXPECT_THAT(form, HasSubstr("name=\"note\"\r\n\r\nhi"));
}

TEST(Web, LocalFilesAreReadOnlyWhenTheRequestAllowsIt) {
    const std::string path = testing::TempDir() + "web%20test file";
    std::ofstream(path) << "local";
    for (const char* scheme : {"file://", "jar:file://"}) {
        EXPECT_EQ(Ask({.url = scheme + path, .mayReadFiles = true}).body, "local");
        EXPECT_FALSE(Ask({.url = scheme + path}));
    }
    EXPECT_THAT(Ask({.url = "file:///no/such/file", .mayReadFiles = true}).error, HasSubstr("/no/such/file"));
}

TEST(Web, AnAnswerNeverComesAfterCancel) {
    LoopbackServer server(Serve);
    int calls = 0;
    const auto count = [&](const WebAnswer&) { ++calls; };
    const Web::Id answered = Web::Send({.url = server.Url("/hello")}, count);
    const Web::Id silent = Web::Send({.url = server.Url("/silent")}, count);
    Web::Send({.url = server.Url("/silent")}, count);
    ASSERT_TRUE(WaitUntil(Web::HasAnswerWaiting));
    Web::Cancel(answered);
    Web::Cancel(silent);
    Web::Cancel(silent);
    EXPECT_EQ(Web::CountOpen(), 1);
    Web::Stop();
    EXPECT_EQ(Web::CountOpen(), 0);
    MainThread::RunPosted();
    EXPECT_EQ(calls, 0);
    EXPECT_EQ(Ask({.url = server.Url("/hello")}).body, "Guten Tag") << "the next request starts over";
}

TEST(Web, ManyFilesComeAtOnceAndUnmixed) {
    // The server answers only when twenty requests are waiting.
    std::atomic<int> arrived{0};
    LoopbackServer server([&](const Exchange& exchange) {
        ++arrived;
        EXPECT_TRUE(WaitUntil([&] { return arrived >= 20; }));
        exchange.Answer(200, std::string(100000, exchange.target.back()) + exchange.target);
        return true;
    });
    std::map<int, std::string> bodies;
    for (int i = 0; i < 300; ++i)
        Web::Send({.url = server.Url("/" + std::to_string(i))}, [&, i](WebAnswer answer) { bodies[i] = answer.body; });
    EXPECT_TRUE(WaitUntil([&] { return Web::CountOpen() == 0; }, MainThread::RunPosted));
    ASSERT_EQ(bodies.size(), 300u);
    for (const auto& [i, body] : bodies) {
        const std::string target = "/" + std::to_string(i);
        EXPECT_EQ(body, std::string(100000, target.back()) + target);
    }
}

TEST(Web, ARoutineWaitsForItsAnswerAndCancelsWhenItIsStopped) {
    LoopbackServer server(Serve);
    Routines routines;
    std::string heard;
    const auto ask = [&](std::string path) -> Routine {
        WebCall first({.url = server.Url(path)});
        WebCall second({.url = server.Url("/missing")});
        const WebAnswer answer = co_await first;
        heard += answer.body;
        heard += (co_await second).error;
    };
    routines.Start(ask("/hello"));
    EXPECT_TRUE(WaitUntil([&] { return routines.Step(), routines.IsEmpty(); }, MainThread::RunPosted));
    EXPECT_EQ(heard, "Guten TagThe server answered with status 404");

    const int waiting = routines.Start(ask("/silent"));
    EXPECT_EQ(Web::CountOpen(), 2);
    routines.Stop(waiting);
    EXPECT_EQ(Web::CountOpen(), 0);
}

TEST(Web, ScriptsAskAndReadTheAnswer) {
    DescribeObjects();
    DescribeWeb();
    lua::DescribeCallback<Callback<void()>>("Std.Callback");
    LoopbackServer server(Serve);
    lua::ScriptReader reader;
    lua::State state(reader);
    lua::Modules modules(state);
    for (const char* name : {"Engine.Web.WebRequest", "Engine.WebForm", "Engine.LegacyWebRequest"})
        modules.AddClass(FindType(name));
    modules.Begin("WebRequest");
    modules.AddEnum<WebResult>("Result");
    modules.End();
    state.SetGlobal("url", server.Url("/form"));
    state.SetGlobal("missing", server.Url("/missing"));
    state.Run(R"(
        local form = WebForm()
        form:AddField('name', 'Ann')
        done = 0
        local request = WebRequest.Post(url, form)
        request.timeout = 600
        request:Send().completed = function()
            done = done + 1
            assert(request.result == WebRequest.Result.Success and request.responseCode == 200, request.error)
            assert(request.downloadHandler.text:find('name="name"\r\n\r\nAnn', 1, true))
        end
        older = LegacyWebRequest(missing)
        WebRequest.Get(missing):Dispose()
        function IsDone() return done == 1 and older.isDone end)",
              "test");
    FinishDestroys();    // running requests stay
    state.CollectGarbage();
    EXPECT_TRUE(WaitUntil([&] { return state.GetFunction("IsDone").Call<bool>(); }, MainThread::RunPosted));
    state.Run("assert(older.result == WebRequest.Result.ServerFailure and older.responseCode == 404)", "test");
    EXPECT_EQ(Web::CountOpen(), 0);
}

}    // namespace
}    // namespace engine
