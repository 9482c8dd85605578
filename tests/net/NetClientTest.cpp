#include "net/NetClient.h"

#include <atomic>
#include <fstream>
#include <random>
#include <thread>
#include <utility>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/write.hpp>

#include "engine/lua/Modules.h"
#include "net/NetFixture.h"
#include "net/WebGLSocketNetClient.h"
#include "profiling/ReportHost.h"
#include "profiling/logs/WebGLSocketProfile.h"
#include "server/GameProtocol.h"
#include "support/Rounds.h"
#include "tools/server/ServerProcess.h"

namespace client {
namespace {

using boost::asio::ip::tcp;
using testing::ElementsAre;
using testing::HasSubstr;
using Strings = std::vector<std::string>;

/// A client that gets its messages from the test instead of a server.
class FedClient : public NetClient {
public:
    void Feed(const std::string& bytes) {
        std::memcpy(readBuffer->Buffer() + readBuffer->PrepareLevel(bytes.size()), bytes.data(), bytes.size());
        ProcessReadBuffer(bytes.size());
    }
    void Feed(int id, int count) {
        for (int i = 0; i < count; ++i) Feed(MakeFrame(MakeMessage(id)));
    }
    bool MustWaitForScene(std::string_view) override {
        if (!isSceneMissing) return false;
        SetStopProcess(true);
        return true;
    }
    bool isSceneMissing = false;
};

class NetClientTest : public NetFixture {
protected:
    NetClientTest() {
        client->ReceiveEvent += [this](std::string_view message, int length) {
            EXPECT_EQ(message.size(), static_cast<std::size_t>(length));
            received.emplace_back(message);
        };
    }
    ~NetClientTest() override { BaseNetClient::isUseProcessBudgetLimit = true; }

    std::size_t HandledInOneFrame() {
        received.clear();
        RunFrame();
        return received.size();
    }

    Ref<FedClient> client = MakeAsset<FedClient>();
    Strings received;
};

TEST_F(NetClientTest, AFrameHandsOutAFifthOfTheBacklog) {
    const std::pair<int, std::size_t> cases[] = {{7, 7}, {30, 10}, {49, 10}, {50, 10}, {123, 24}, {1004, 200}, {5000, 200}};
    int warning = 0;
    client->OnReadCountWarningEvent = [&](int count) {
        warning = count;
        throw std::runtime_error("an observer that fails");
    };
    for (const auto& [waiting, handled] : cases) {
        client->Feed(1, waiting);
        EXPECT_EQ(HandledInOneFrame(), handled) << waiting;
        EXPECT_EQ(warning, waiting == 5000 ? 4800 : 0);
        BaseNetClient::SetUseProcessBudgetLimit(false);
        EXPECT_EQ(HandledInOneFrame(), waiting - handled) << "no limit while the loading screen is open";
        BaseNetClient::SetUseProcessBudgetLimit(true);
    }
}

TEST_F(NetClientTest, AMessageLimitEndsTheFrameEarly) {
    client->SetReadMsgMaxCount(500, 3);
    client->SetReadMsgMaxCount(500, 100);    // ignored, only the first call counts
    client->SetReadMsgMaxCount(600, 1);
    client->Feed(500, 5);
    client->Feed(1, 4);
    EXPECT_EQ(HandledInOneFrame(), 3u);
    EXPECT_EQ(HandledInOneFrame(), 1u);
    EXPECT_EQ(HandledInOneFrame(), 1u);
    EXPECT_EQ(HandledInOneFrame(), 4u);
    client->Feed(600, 3);
    EXPECT_EQ(HandledInOneFrame(), 2u) << "a limit of 1 acts like 2";
    client->Feed(500, 2);
    BaseNetClient::SetUseProcessBudgetLimit(false);
    EXPECT_EQ(HandledInOneFrame(), 3u);
}

TEST_F(NetClientTest, AHandlerMayPauseAndResumeTheMessages) {
    Strings order;
    client->ReceiveEvent = [&](std::string_view message, int) {
        const std::string before(message);
        order.push_back(before.substr(4));
        if (order.back() == "2") client->SetStopProcess(true);
        if (order.back() == "4") {
            client->SetStopProcess(false);    // delivers the rest inside this call
            order.push_back("end of 4");
        }
        EXPECT_EQ(message, before) << "the inner delivery must use another array";
    };
    for (int i = 1; i <= 6; ++i) client->Feed(MakeFrame(MakeMessage(1, std::to_string(i))));
    RunFrame();
    EXPECT_THAT(order, ElementsAre("1", "2", "3", "4", "5", "6", "end of 4"));

    client->SetStopProcess(true);
    client->Feed(1, 3);
    EXPECT_EQ(HandledInOneFrame(), 0u);
    order.clear();
    client->SetStopProcess(false);
    EXPECT_EQ(order.size(), 3u) << "at once, not in the next frame";
}

TEST_F(NetClientTest, ASceneChangeDelaysAllLaterMessages) {
    client->isSceneMissing = true;
    client->Feed(1, 1);
    client->Feed(MakeFrame(MakeMessage(1100, "\7")));
    client->Feed(2, 2);
    EXPECT_EQ(HandledInOneFrame(), 1u);
    EXPECT_EQ(HandledInOneFrame(), 0u);
    client->SetStopProcess(false);
    EXPECT_TRUE(received.empty()) << "the message is checked again, and still has to wait";
    client->isSceneMissing = false;
    client->SetStopProcess(false);
    EXPECT_EQ(received.size(), 3u);
    EXPECT_EQ(received[0], MakeMessage(1100, "\7"));
}

TEST_F(NetClientTest, MessagesOfAnyLengthArriveWhole) {
    const Strings messages = {"", "a", std::string(100000, 'x'), "b"};
    std::string stream;
    for (const std::string& message : messages) stream += MakeFrame(message);
    for (std::size_t i = 0; i < stream.size(); i += 777) client->Feed(stream.substr(i, 777));
    RunFrame();
    EXPECT_EQ(received, messages);

    int ends = 0;
    client->DisconnectEvent += [&] { ++ends; };
    client->Feed(std::string("\1\0\0\1more", 8));
    EXPECT_EQ(ends, 1) << "16 MiB and a byte: a wrong length ends the connection";
}

TEST_F(NetClientTest, AFailingHandlerLosesOnlyItsMessage) {
    client->ReceiveEvent += [&](std::string_view, int) {
        if (received.size() == 1) throw std::runtime_error("on purpose");
    };
    client->Feed(1, 3);
    EXPECT_EQ(HandledInOneFrame(), 1u);
    EXPECT_EQ(log.Count("on purpose"), 1);
    RunFrame();
    EXPECT_EQ(received.size(), 3u);
}

TEST_F(NetClientTest, AClearedClientIsSilent) {
    int calls = 0;
    client->ReceiveEvent = [&](std::string_view, int) {
        ++calls;
        client->Clear();
        client->ReceiveEvent = [&](std::string_view, int) { ++calls; };
    };
    client->Feed(1, 5);
    RunFrame();
    client->SetStopProcess(false);
    EXPECT_EQ(calls, 1);
    const int before = Object::CountAlive();
    client = nullptr;
    RunFrame();
    EXPECT_EQ(Object::CountAlive(), before - 1);
}

/// The server's end of a connection. Its functions block, but never for long, because the client has already sent what they wait
/// for.
class Server {
public:
    std::string ReadMessage() {
        std::uint32_t length = 0;
        boost::asio::read(socket, boost::asio::buffer(&length, sizeof(length)), error);
        std::string message(length, ' ');
        if (!error) boost::asio::read(socket, boost::asio::buffer(message), error);
        return message;
    }
    void Write(const std::string& bytes) { boost::asio::write(socket, boost::asio::buffer(bytes)); }
    void Accept() { acceptor.accept(socket); }
    int Port() const { return acceptor.local_endpoint().port(); }

    boost::asio::io_context context;
    tcp::acceptor acceptor{context, {boost::asio::ip::address_v4::loopback(), 0}};
    tcp::socket socket{context};
    boost::system::error_code error;
};

class NetConnectionTest : public NetFixture {
protected:
    ~NetConnectionTest() override {
        client = nullptr;
        SRPScheduler::Instance().Clear();
        FinishDestroys();
        RunUntil([] { return TcpConnection::CountOpen() == 0; }, "all sockets closed");
    }

    Ref<NetClient> MakeClient() {
        Ref<NetClient> made = MakeAsset<NetClient>();
        made->connectTimeout = testTimeout.count();
        made->ReceiveEvent += [this](std::string_view message, int) { received.emplace_back(message); };
        made->DisconnectEvent += [this] { ++ends; };
        return made;
    }
    void Connect(const std::string& host, int port) {
        client->Connect(host, port, false, [this](bool isCompleted) { outcomes.push_back(isCompleted); });
    }
    void Join() {
        outcomes.clear();
        Connect("127.0.0.1", server.Port());
        RunUntil([&] { return !outcomes.empty(); }, "connect callback");
        ASSERT_TRUE(outcomes.back());
        server.Accept();
        client->StartReceive();
    }

    Server server;
    Ref<NetClient> client = MakeClient();
    std::vector<bool> outcomes;
    Strings received;
    int ends = 0;
};

TEST_F(NetConnectionTest, MessagesGoBothWaysUntilTheServerLeaves) {
    Join();
    client->SendMsg(MakeMessage(7, "hello"));
    EXPECT_EQ(server.ReadMessage(), MakeMessage(7, "hello"));
    server.Write(MakeFrame(MakeMessage(8, "welcome")) + MakeFrame("x"));
    RunUntil([&] { return received.size() == 2; }, "two messages");
    EXPECT_EQ(received.front(), MakeMessage(8, "welcome"));
    server.socket.close();
    RunUntil([&] { return ends > 0; }, "end");
    for (int i = 0; i < 3; ++i) RunFrame();
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(log.Count("Closed by the server: ws://127.0.0.1:"), 1);
    client->DisconnectEvent += [&] { client->SendMsg("goodbye"); };
    client->SendMsg("lost");
    EXPECT_EQ(ends, 2) << "each message sent on a closed connection reports a disconnect, but not those of its handlers";
    client->Disconnect();
    EXPECT_EQ(ends, 2);
}

TEST_F(NetConnectionTest, TheLastMessagesArriveBeforeTheEnd) {
    // The server says why, then closes. The second client hangs up when it hears that.
    for (const bool isLeaving : {false, true}) {
        client = MakeClient();
        received.clear();
        ends = 0;
        Join();
        client->DisconnectEvent += [&] { client->Clear(); };
        client->ReceiveEvent += [&](std::string_view message, int) {
            EXPECT_EQ(ends, 0);
            if (message == "logged in elsewhere" && isLeaving) client->Disconnect();
        };
        std::string all;
        for (int i = 0; i < 30; ++i) all += MakeFrame(MakeMessage(i));    // more than one frame delivers
        server.Write(all + MakeFrame("logged in elsewhere"));
        server.socket.close();
        RunUntil([&] { return ends > 0; }, "end");
        EXPECT_EQ(received.size(), 31u);
        EXPECT_EQ(ends, 1);
    }
}

TEST_F(NetConnectionTest, EachAddressOfTheServerIsTried) {
    Connect("", server.Port());    // this computer: "::1", where the server does not listen, then "127.0.0.1"
    RunUntil([&] { return !outcomes.empty(); }, "connect callback");
    EXPECT_THAT(outcomes, ElementsAre(true));
    server.Accept();
}

TEST_F(NetConnectionTest, ASilentAddressLeavesTimeForTheNextOne) {
    const SilentAddress silent(server.Port());
    if (silent.error) GTEST_SKIP() << silent.error.message();
    client->connectTimeout = 60;    // the system would give up later
    Connect("", server.Port());
    RunUntil([&] { return !outcomes.empty(); }, "connect callback");
    EXPECT_THAT(outcomes, ElementsAre(true));
}

TEST_F(NetConnectionTest, ASlowAddressIsWaitedForIfNoOtherAccepts) {
    SilentAddress slow(server.Port());
    if (slow.error) GTEST_SKIP() << slow.error.message();
    const int port = server.Port();
    server.acceptor.close();
    client->connectTimeout = 60;    // the answer may come late on a busy machine
    Connect("", port);
    const auto answerTime = std::chrono::steady_clock::now() + std::chrono::seconds(4);
    RunUntil([&] { return std::chrono::steady_clock::now() > answerTime; }, "a slow answer");
    slow.Answer();
    RunUntil([&] { return !outcomes.empty(); }, "connect callback");
    EXPECT_THAT(outcomes, ElementsAre(true));
}

TEST_F(NetConnectionTest, TheConnectCallbackAlwaysComes) {
    // The port is closed, the name is unknown, the server does not answer.
    Server full;
    full.acceptor.listen(0);
    std::vector<tcp::socket> crowd;
    for (int i = 0; i < 8; ++i) {
        crowd.emplace_back(full.context);
        crowd.back().async_connect(full.acceptor.local_endpoint(), [](auto) {});
    }
    const std::pair<std::string, int> cases[] = {{"127.0.0.1", 1}, {"no such host", 1}, {"127.0.0.1", full.Port()}};
    for (const auto& [host, port] : cases) {
        client = MakeClient();
        if (port == full.Port()) client->connectTimeout = 0.2;
        outcomes.clear();
        Connect(host, port);
        EXPECT_TRUE(outcomes.empty()) << "never inside the call";
        RunUntil([&] { return !outcomes.empty(); }, "connect callback");
        EXPECT_THAT(outcomes, ElementsAre(false)) << host;
        EXPECT_EQ(log.Count("[NetClient]Connect failed: "), 1);
        log.Clear();
        if (host == "127.0.0.1") {
            Connect(host, port);
            EXPECT_THAT(outcomes, ElementsAre(false, false)) << "a client connects once";
        }
    }
    EXPECT_EQ(ends, 0);

    // After an unknown name, the same client may try again.
    client = MakeClient();
    outcomes.clear();
    Connect("no such host", 1);
    RunUntil([&] { return !outcomes.empty(); }, "connect callback");
    Join();
}

TEST_F(NetConnectionTest, AnInvalidPortIsRefused) {
    Connect("127.0.0.1", 65536 + server.Port());
    EXPECT_TRUE(outcomes.empty()) << "never inside the call";
    RunUntil([&] { return !outcomes.empty(); }, "connect callback");
    EXPECT_THAT(outcomes, ElementsAre(false));
    EXPECT_EQ(log.Count("[NetClient]Connect failed: there is no port "), 1);
}

TEST_F(NetConnectionTest, TheLogDistinguishesFailedAndInterruptedSends) {
    for (const bool hasBegun : {false, true}) {
        client = MakeClient();
        outcomes.clear();
        ends = 0;
        Connect("127.0.0.1", server.Port());    // it does not receive, so only sending detects the end
        RunUntil([&] { return !outcomes.empty(); }, "connect callback");
        server.Accept();
        if (hasBegun) client->SendMsg(std::string(20000000, 'x'));    // far more than the system buffers
        server.socket.set_option(tcp::socket::linger(true, 0));
        server.socket.close();
        RunUntil([&] { return ends > 0 || (client->SendMsg("lost"), false); }, "end");
        EXPECT_EQ(log.Count("[NetClient]Socket send error: "), 1);
        EXPECT_EQ(log.Count("[NetClient]SendCallback, Socket send: "), hasBegun);
    }
}

TEST_F(NetConnectionTest, AServerThatSendsMoreThanTheGameTakesHasToWait) {
    Join();
    const std::string frame = MakeFrame(std::string(100000, 'x'));
    std::size_t sent = 0;
    server.socket.non_blocking(true);
    const auto flood = [&] {
        boost::system::error_code error;
        const std::size_t place = sent % frame.size();
        sent += server.socket.write_some(boost::asio::buffer(frame.data() + place, frame.size() - place), error);
        RunFrame();
    };
    const auto countWaiting = [&] { return client->ReadMessageCount() * frame.size(); };
    client->SetStopProcess(true);
    ASSERT_TRUE(WaitUntil([&] { return countWaiting() >= mostWaitingBytes; }, flood));
    const std::size_t waiting = countWaiting();
    EXPECT_LT(waiting, mostWaitingBytes + 2000000);
    for (int i = 0; i < 100; ++i) flood();
    EXPECT_EQ(countWaiting(), waiting);
    client->SetStopProcess(false);
    RunUntil([&] { return received.size() == sent / frame.size(); }, "all that was sent");
}

TEST_F(NetConnectionTest, NothingThatWasSentIsLostWhenWeLeave) {
    ReportHost host;
    WebGLSocketProfile profile;
    profile.Start();
    Join();
    Strings sent;
    std::vector<int> warnings;
    client->OnWriteCountWarningEvent = [&](int count) { warnings.push_back(count); };
    for (int i = 0; i < 102; ++i) {
        sent.push_back(MakeMessage(i, std::string(i * 300, static_cast<char>(i))));
        client->SendMsg(sent.back());
    }
    EXPECT_THAT(warnings, ElementsAre(100));
    EXPECT_EQ(client->WriteMessageCount(), 101) << "the first message is being sent";
    server.Write(MakeFrame("nobody reads this"));
    client->Disconnect();
    EXPECT_EQ(ends, 1);
    client->Clear();
    client = nullptr;
    RunFrame();
    for (const std::string& message : sent) ASSERT_EQ(server.ReadMessage(), message);
    server.ReadMessage();
    EXPECT_EQ(server.error, boost::asio::error::eof);
    server.socket.close();
    profile.Stop(nullptr);
    host.Answer();
    EXPECT_THAT(host["title_socketMsg.csv"], HasSubstr("\n55, Send, 1, 16.12, 16.12\n")) << "also those that leave together";
    profile.OnGameStop();
}

TEST_F(NetConnectionTest, LeavingDoesNotWaitForAServerThatTakesNothing) {
    Join();
    for (int i = 0; i < 20; ++i) client->SendMsg(std::string(1000000, 'x'));    // far more than the system buffers
    const auto start = std::chrono::steady_clock::now();
    client->Disconnect();
    EXPECT_LT(std::chrono::steady_clock::now() - start, testTimeout);
    EXPECT_EQ(log.Count("[NetClient]Socket disconnect: the server does not read"), 1);
    EXPECT_EQ(ends, 0);
}

TEST_F(NetConnectionTest, AHandlerMayLeaveAndConnectAnew) {
    Join();
    client->ReceiveEvent += [&](std::string_view message, int) {
        if (message != MakeMessage(1)) return;
        client->Disconnect();
        client->Clear();
        client = MakeClient();
        Connect("127.0.0.1", server.Port());
    };
    outcomes.clear();
    server.Write(MakeFrame(MakeMessage(1)) + MakeFrame("for nobody"));
    RunUntil([&] { return !outcomes.empty(); }, "second connection");
    EXPECT_TRUE(outcomes.back());
    server.socket.close();
    server.Accept();
    client->StartReceive();
    server.Write(MakeFrame("again"));
    RunUntil([&] { return received.size() == 2; }, "message");
    EXPECT_THAT(received, ElementsAre(MakeMessage(1), "again"));
    EXPECT_EQ(ends, 1);
}

TEST_F(NetConnectionTest, TheConnectCallbackIsCalledEvenForAClearedClientWithoutReferences) {
    Connect("127.0.0.1", server.Port());
    client->Clear();
    client = nullptr;
    RunUntil([&] { return !outcomes.empty(); }, "connect callback");
    RunUntil([] { return TcpConnection::CountOpen() == 0; }, "end of the connection");
}

TEST_F(NetConnectionTest, ScriptsTalkToTheServerUntilTheGameRestarts) {
    lua::ScriptReader files;
    lua::State state(files);
    lua::Modules(state).AddClass<WebGLSocketNetClient>();
    state.SetGlobal("port", server.Port());
    state.Run(R"(
        heard, all = {}, 0
        local client = WebGLSocketNetClient.CreateNetClient()
        local handle = WebGLSocketNetClient.ListenMessage(client, function(message, length)
            heard[#heard + 1] = message
            assert(#message == length)
        end)
        WebGLSocketNetClient.ListenMessage(client, function() all = all + 1 end)
        WebGLSocketNetClient.ListenDisconnect(client, function() heard[#heard + 1] = 'end' end)
        client:Connect('127.0.0.1', port, false, function(isCompleted)
            assert(isCompleted)
            client:StartReceive()
            client:SendMsg('a\0b')
        end)
        function Deafen() WebGLSocketNetClient.UnlistenMessage(client, handle) end
        function Count() return #heard end
        function CountAll() return all end
        function Last() return heard[#heard] end)",
              "test");
    const lua::Function count = state.GetFunction("Count"), countAll = state.GetFunction("CountAll"),
                        last = state.GetFunction("Last");
    server.Accept();
    RunUntil([&] { return server.socket.available() > 0; }, "message of the script");
    EXPECT_EQ(server.ReadMessage(), std::string("a\0b", 3));
    server.Write(MakeFrame(std::string("c\0d", 3)));
    RunUntil([&] { return count.Call<int>() == 1; }, "answer");
    EXPECT_EQ(last.Call<std::string>(), std::string("c\0d", 3));

    state.GetFunction("Deafen").Call();
    server.Write(MakeFrame("unheard"));
    RunUntil([&] { return countAll.Call<int>() == 2; }, "message for the other listener");
    EXPECT_EQ(count.Call<int>(), 1);

    // Restart the game while messages are being sent: no callback is called, and the connection is closed.
    server.Write(MakeFrame("late") + MakeFrame("later"));
    state.Close();
    for (int i = 0; i < 3; ++i) RunFrame();
    SRPScheduler::Instance().Dispose();
    SRPScheduler::Instance().Initialize();
    RunUntil([] { return TcpConnection::CountOpen() == 0; }, "end of the connection");
    server.ReadMessage();
    EXPECT_TRUE(server.error);
}

TEST_F(NetConnectionTest, AClientIsDestroyedAlthoughItsCallbacksReferToIt) {
    lua::ScriptReader files;
    lua::State state(files);
    lua::Modules(state).AddClass<WebGLSocketNetClient>();
    state.SetGlobal("port", server.Port());
    const int before = Object::CountAlive();
    state.Run(R"(
        local client = WebGLSocketNetClient.CreateNetClient()
        WebGLSocketNetClient.ListenMessage(client, function() client:SendMsg('answer') end)
        client:Connect('127.0.0.1', port, false, function()
            client:Disconnect()
            client:Clear()
            isOver = true
        end)
        function IsOver() return isOver end)",
              "test");
    const lua::Function isOver = state.GetFunction("IsOver");
    RunUntil([&] { return isOver.CallOr(false); }, "connect callback");
    for (int i = 0; i < 3; ++i) {
        state.CollectGarbage();
        state.CollectReleased();
        RunFrame();
    }
    EXPECT_EQ(Object::CountAlive(), before);
}

/// Sends numbered messages in pieces of any size to each client until it disconnects. The numbers start at 0 for each client.
class CountingServer {
public:
    ~CountingServer() {
        isStopping = true;
        boost::asio::io_context own;
        tcp::socket(own).connect(acceptor.local_endpoint());    // the thread may be waiting for a client
        thread.join();
    }
    int Port() const { return acceptor.local_endpoint().port(); }

private:
    void Serve(tcp::socket socket) {
        std::mt19937 random(7);
        std::string waiting;
        boost::system::error_code error;
        socket.non_blocking(true);
        for (int number = 0; !isStopping;) {
            char nothing;
            socket.read_some(boost::asio::buffer(&nothing, 1), error);
            if (error != boost::asio::error::would_block) return;
            while (waiting.size() < 3000) waiting += MakeFrame(MakeMessage(1, std::to_string(number++)));
            waiting.erase(0, socket.write_some(boost::asio::buffer(waiting.data(), 1 + random() % waiting.size()), error));
            if (error) std::this_thread::yield();
        }
    }

    std::atomic<bool> isStopping = false;
    boost::asio::io_context context;
    tcp::acceptor acceptor{context, {boost::asio::ip::address_v4::loopback(), 0}};
    std::thread thread{[this] {
        while (!isStopping) Serve(acceptor.accept());
    }};
};

TEST_F(NetConnectionTest, WhateverHandlersDoMessagesComeOnceAndInOrder) {
    CountingServer server;
    std::mt19937 random(1);
    int connections = 0, heard = 0, all = 0, wrong = 0;
    const std::function<void()> join = [&] {
        client->Disconnect();
        client->Clear();
        client = MakeAsset<NetClient>();
        heard = 0;
        const int own = ++connections;
        client->ReceiveEvent += [&, own](std::string_view message, int) {
            wrong += own != connections || message != MakeMessage(1, std::to_string(heard++));
            ++all;
            const auto choice = random() % 500;
            if (choice < 20) client->SetStopProcess(true);
            if (choice < 10) client->SetStopProcess(false);    // delivers more messages inside this call
            if (choice == 20) join();
        };
        client->Connect("127.0.0.1", server.Port(), false, [&, own](bool isCompleted) {
            wrong += !isCompleted;
            if (own == connections) client->StartReceive();
        });
    };
    join();
    const auto live = [&] {
        if (random() % 3 == 0) client->SetStopProcess(false);
        if (random() % 200 == 0) {    // the game restarts
            SRPScheduler::Instance().Dispose();
            SRPScheduler::Instance().Initialize();
            join();
        }
        return wrong > 0 || all >= 20000;
    };
    RunUntil(live, "many messages");
    EXPECT_EQ(wrong, 0);
    EXPECT_GT(connections, 20);
}

TEST_F(NetConnectionTest, TheLogAlwaysTellsWhichSideEndedTheConnection) {
    struct Case {
        std::vector<std::string> switches;
        int fewest, most;    // number of answers received
        const char* end;
    };
    const Case cases[] = {
        {{"--game-delay", "0.05"}, 20, 20, "Closed by the game: "},    // the server answers late,
        {{"--game-bytes"}, 20, 20, "Closed by the game: "},            // byte by byte,
        {{"--game-burst", "20"}, 20, 20, "Closed by the game: "},      // all at once,
        {{"--game-break", "7"}, 6, 6, "Closed by us: "},               // with a length over the limit,
        {{"--game-vanish", "7"}, 0, 7, "[NetClient]C"},                // or closes the connection
    };
    for (const Case& one : cases) {
        ServerProcess process(one.switches);
        client = MakeClient();
        received.clear();
        outcomes.clear();
        log.Clear();
        ends = 0;
        Connect("127.0.0.1", process.gamePort);
        RunUntil([&] { return !outcomes.empty(); }, "connect callback");
        client->StartReceive();
        Strings answers;
        for (int i = 0; i < 20; ++i) {
            const std::string number{static_cast<char>(i), 0, 0, 0};
            client->SendMsg(MakeMessage(static_cast<int>(server::Message::Ping), number));
            answers.push_back(MakeMessage(static_cast<int>(server::Message::Pong), number));
        }
        RunUntil([&] { return ends > 0 || received.size() == answers.size(); }, one.switches.front().c_str());
        for (int i = 0; i < 3; ++i) RunFrame();
        client->Disconnect();
        EXPECT_GE(received.size(), static_cast<std::size_t>(one.fewest)) << one.switches.front();
        EXPECT_LE(received.size(), static_cast<std::size_t>(one.most)) << one.switches.front();
        answers.resize(received.size());
        EXPECT_EQ(received, answers) << one.switches.front();
        EXPECT_EQ(ends, 1) << one.switches.front();
        EXPECT_EQ(log.Count(one.end), 1) << one.switches.front();
    }
}

/// Sends everything back, on its own thread.
class EchoServer {
public:
    int Port() const { return acceptor.local_endpoint().port(); }
    ~EchoServer() { thread.join(); }

private:
    boost::asio::io_context context;
    tcp::acceptor acceptor{context, {boost::asio::ip::address_v4::loopback(), 0}};
    std::thread thread{[this] {
        tcp::socket socket = acceptor.accept();
        std::vector<char> bytes(100000);
        boost::system::error_code error;
        for (;;) {
            const std::size_t count = socket.read_some(boost::asio::buffer(bytes), error);
            if (error) return;
            boost::asio::write(socket, boost::asio::buffer(bytes, count), error);
        }
    }};
};

TEST_F(NetConnectionTest, ManyMessagesComeBackInOrder) {
    const int total = Rounds(200000);
    const auto make = [](std::uint32_t number) {
        std::string message(reinterpret_cast<const char*>(&number), sizeof(number));
        return message.append(number * 7919 % 90, static_cast<char>(number));
    };
    EchoServer echo;
    Connect("127.0.0.1", echo.Port());
    RunUntil([&] { return !outcomes.empty(); }, "connect callback");
    int sent = 0, heard = 0, wrong = 0;
    client->ReceiveEvent = [&](std::string_view message, int) { wrong += message != make(heard++); };
    client->StartReceive();
    while (heard < total && !wrong) {
        for (int i = 0; i < 300 && sent < total && sent - heard < 5000; ++i) client->SendMsg(make(sent++));
        const int before = heard;
        RunFrame();
        ASSERT_TRUE(WaitUntil([&] { return heard > before; }, RunFrame)) << heard << " of " << sent;
        if (IsLongRun() && heard / 1000000 > before / 1000000) {
            std::ifstream memory("/proc/self/statm");
            long long pages = 0, resident = 0;
            memory >> pages >> resident;
            std::printf("%d messages, %lld MB\n", heard, resident / 256);
        }
    }
    EXPECT_EQ(wrong, 0);
    EXPECT_EQ(heard, total);
    client->Disconnect();
    EXPECT_EQ(ends, 1);
}

}    // namespace
}    // namespace client
