#include "net/websocket/WebSocketNetClient.h"

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <future>
#include <thread>

#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "net/NetFixture.h"
#include "profiling/ReportHost.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/timing/WebGLCpuProfile.h"

namespace client {
namespace {

namespace websocket = boost::beast::websocket;
using boost::asio::ip::tcp;
using testing::ElementsAre;
using Strings = std::vector<std::string>;

// For the name "localhost", valid until 2120.
constexpr const char* certificate = R"(-----BEGIN CERTIFICATE-----
MIIBMDCB16ADAgECAgEBMAoGCCqGSM49BAMCMBQxEjAQBgNVBAMMCWxvY2FsaG9z
dDAgFw0yMDAxMDEwMDAwMDBaGA8yMTIwMDEwMTAwMDAwMFowFDESMBAGA1UEAwwJ
bG9jYWxob3N0MFkwEwYHKoZIzj0CAQYIKoZIzj0DAQcDQgAEzt+FtQhgeW9X+P34
mO4G3ZiQ7oyn+R8k0l/6zaUO96VRjmXBIGJ//uT/zZhuSVTQcBWC54t6VUDVIDiF
rWLgyKMYMBYwFAYDVR0RBA0wC4IJbG9jYWxob3N0MAoGCCqGSM49BAMCA0gAMEUC
IQCCP1BIFhQd5HsIaF9ICS5ooSHv6PMqpxY49xx+jjfDhQIgS8AgEVP/kznZer+i
P7H+u9nn3oSSPRYlT/aPCks8DYs=
-----END CERTIFICATE-----
)";
constexpr const char* privateKey = R"(-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgThFLPTIrXVuaDg0c
jUsd4r18wuzP1jHWtt1mcCtW0VmhRANCAATO34W1CGB5b1f4/fiY7gbdmJDujKf5
HyTSX/rNpQ73pVGOZcEgYn/+5P/NmG5JVNBwFYLni3pVQNUgOIWtYuDI
-----END PRIVATE KEY-----
)";

class WebSocketTest : public NetFixture {
protected:
    using Stream = websocket::stream<tcp::socket>;

    WebSocketTest() {
        client->ReceiveEvent += [this](std::string_view message, int) { received.emplace_back(message); };
        client->DisconnectEvent += [this] { ++ends; };
    }
    ~WebSocketTest() override {
        client->Clear();
        if (server.valid()) server.get();
        Scene::Clear();
    }

    static void RunFrame() {
        FrameCalls::RunFrame();
        NetFixture::RunFrame();
    }
    static void RunUntil(const std::function<bool()>& isDone, const char* what) {
        ASSERT_TRUE(WaitUntil(isDone, RunFrame)) << what;
    }

    /// Accepts the next client and runs `talk` with it, on another thread.
    void Serve(std::function<void(Stream&)> talk) {
        server = std::async(std::launch::async, [this, talk = std::move(talk)] {
            Stream stream(acceptor.accept());
            stream.accept();
            stream.binary(true);
            try {
                talk(stream);
                for (boost::beast::flat_buffer rest;; rest.clear()) stream.read(rest);
            } catch (const boost::system::system_error&) {
                closeReason = stream.reason();
            }
        });
    }
    static std::string Read(Stream& stream) {
        boost::beast::flat_buffer buffer;
        stream.read(buffer);
        return boost::beast::buffers_to_string(buffer.data());
    }
    static void Write(Stream& stream, const std::string& message) { stream.write(boost::asio::buffer(message)); }

    void Connect(const std::string& host = "127.0.0.1", bool isWss = false) {
        client->Connect(host, acceptor.local_endpoint().port(), isWss, [this](bool isCompleted) { isOpen = isCompleted; });
    }

    boost::asio::io_context context;
    tcp::acceptor acceptor{context, {boost::asio::ip::address_v4::loopback(), 0}};
    std::future<void> server;
    websocket::close_reason closeReason;
    Ref<WebSocketNetClient> client = MakeAsset<WebSocketNetClient>();
    Strings received;
    bool isOpen = false;
    int ends = 0;
};

TEST_F(WebSocketTest, FramesMaySpanWebSocketMessages) {
    const std::string large(200000, 'l'), huge(600000, 'h');
    Connect();
    client->SendMsg("too early");
    Serve([&](Stream& stream) {
        EXPECT_EQ(Read(stream), MakeFrame("hello"));
        stream.text(true);
        Write(stream, MakeFrame("texts don't count"));
        stream.binary(true);
        const std::string all = MakeFrame("one") + MakeFrame("two") + MakeFrame("three");
        Write(stream, all.substr(0, 20));
        Write(stream, all.substr(20));
        Write(stream, MakeFrame(large) + MakeFrame(huge));
        stream.close({websocket::close_code(4000), "good night"});
    });
    RunUntil([&] { return isOpen; }, "connect callback");
    const int before = BaseNetClient::totalTransportSize;
    client->SendMsg("hello");
    RunUntil([&] { return ends > 0; }, "end");
    EXPECT_THAT(received, ElementsAre("one", "two", "three", large, huge));
    EXPECT_EQ(BaseNetClient::totalTransportSize - before, 5 + 11 + 800000);
    EXPECT_EQ(log.Count("msgId=27756, size=195kb"), 1);
    EXPECT_EQ(log.Count("receiveBuffer length too long, 600000 600000"), 1);
    EXPECT_EQ(log.Count("StatusCode: Unknown, Reason: good night"), 1);
    for (int i = 0; i < 3; ++i) RunFrame();
    EXPECT_EQ(ends, 1);
}

TEST_F(WebSocketTest, TheProfilesSeeWhatMessagesCost) {
    ReportHost host;
    WebGLProfiles::OpenProfile();
    auto& cpu = WebGLProfiles::GetProfile<WebGLCpuProfile>();
    cpu.Start();
    client->ReceiveEvent += [](std::string_view, int) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        throw std::runtime_error("also when it goes wrong");
    };
    Connect();
    Serve([](Stream& stream) {
        Write(stream, MakeFrame("slow"));
        stream.close(websocket::close_code::normal);
    });
    RunUntil([&] { return ends > 0; }, "end");
    cpu.Stop({});
    WebGLProfiles::Update();
    EXPECT_THAT(host["title_cpuprofile.json"], testing::HasSubstr("{\"name\": \"NetClient_Update\", "));
    WebGLProfiles::OnGameStop();
}

TEST_F(WebSocketTest, ClosingSendsTheWaitingMessagesFirst) {
    Strings heard;
    Serve([&](Stream& stream) {
        for (;;) heard.push_back(Read(stream));
    });
    Connect();
    RunUntil([&] { return isOpen; }, "connect callback");
    Strings sent;
    for (int i = 0; i < 50; ++i) {
        client->SendMsg(std::string(i * 1000, 'x'));
        sent.push_back(MakeFrame(std::string(i * 1000, 'x')));
    }
    client->Disconnect();
    RunUntil([&] { return ends > 0; }, "end");
    server.get();
    EXPECT_EQ(heard, sent);
    EXPECT_EQ(closeReason.code, websocket::close_code::normal);
    EXPECT_STREQ(closeReason.reason.c_str(), "Normal Closure");
    EXPECT_EQ(log.Count("StatusCode: Normal"), 1);
}

TEST_F(WebSocketTest, AClosedSocketEndsEvenIfTheServerKeepsTheConnectionOpen) {
    const auto usual = WebSocketStream::longestClose;
    const std::string normal("\x88\x02\x03\xE8", 4);           // a close frame with the code 1000
    const std::string cutReason("\x88\x03\x03\xE8\xE6", 5);    // with a text that ends inside a character
    struct Case {
        bool isClosedByServer;
        std::string frame;    // from the server
    };
    for (const Case& test : {Case{false, normal}, Case{false, ""}, Case{true, normal}, Case{true, cutReason}}) {
        std::promise<void> isDone;
        Serve([test, isOver = isDone.get_future().share()](Stream& stream) {
            std::array<char, 100> frame;
            if (!test.isClosedByServer) stream.next_layer().read_some(boost::asio::buffer(frame));
            boost::asio::write(stream.next_layer(), boost::asio::buffer(test.frame));
            isOver.wait();
            stream.next_layer().close();
        });
        log.Clear();
        isOpen = false;
        ends = 0;
        Connect();
        RunUntil([&] { return isOpen; }, "connect callback");
        if (test.frame.empty()) WebSocketStream::longestClose = std::chrono::milliseconds(100);
        if (!test.isClosedByServer) client->Disconnect();
        RunUntil([&] { return ends > 0; }, "end");
        EXPECT_EQ(log.Count("StatusCode: Normal"), test.frame == normal ? 1 : 0);
        EXPECT_EQ(log.Count("OnSocketError"), test.frame == normal ? 0 : 1);
        WebSocketStream::longestClose = usual;
        isDone.set_value();
        server.get();
    }
}

TEST_F(WebSocketTest, AFailedAttemptIsALostConnection) {
    acceptor.close();
    client->Connect("127.0.0.1", 1, false, [this](bool) { isOpen = true; });
    RunUntil([&] { return ends == 2; }, "error and end");
    EXPECT_FALSE(isOpen);
    EXPECT_EQ(log.Count("StatusCode: Abnormal, Reason: "), 1);
}

TEST_F(WebSocketTest, ASilentAddressLeavesTimeForTheNextOne) {
    const SilentAddress silent(acceptor.local_endpoint().port());
    if (silent.error) GTEST_SKIP() << silent.error.message();
    Connect("");
    tcp::socket accepted(context);
    acceptor.non_blocking(true);
    const auto hasArrived = [&] {
        boost::system::error_code error;
        acceptor.accept(accepted, error);
        return !error;
    };
    RunUntil([&] { return hasArrived() || ends > 0; }, "outcome");
    EXPECT_EQ(ends, 0);
}

TEST_F(WebSocketTest, AnInvalidPortIsRefused) {
    acceptor.close();
    client->Connect("127.0.0.1", 65537, false, {});
    RunUntil([&] { return ends == 2; }, "error and end");
    EXPECT_EQ(log.Count("Reason: there is no port 65537"), 1);
}

TEST_F(WebSocketTest, NothingIsReadBehindAWrongLength) {
    Serve([](Stream& stream) { Write(stream, MakeFrame("good") + "\xFF\xFF\xFF\xFFmore"); });
    Connect();
    RunUntil([&] { return ends == 2; }, "error and end");
    EXPECT_THAT(received, ElementsAre("good"));
    EXPECT_EQ(log.Count("StatusCode: Abnormal, Reason: the message is too long"), 1);
}

TEST_F(WebSocketTest, AServerThatSendsMoreThanTheGameTakesHasToWait) {
    constexpr int count = 100;
    std::atomic<int> sent = 0;
    Serve([&](Stream& stream) {
        for (const std::string frame = MakeFrame(std::string(1000000, 'x')); sent < count; ++sent) Write(stream, frame);
        stream.close(websocket::close_code::normal);
    });
    const auto buffer = std::make_shared<ReceiveBuffer>();
    const auto socket = std::make_shared<WebSocket>(Format("ws://127.0.0.1:{0}", acceptor.local_endpoint().port()), buffer);
    socket->ConnectAsync();
    RunUntil([&] { return buffer->WaitingBytes() >= mostWaitingBytes; }, "a full buffer");
    std::vector<char> message(1000000);
    for (int fetched = 0; fetched < count; ++fetched) {
        RunUntil([&] { return buffer->MessageCount() > 0; }, "message");
        EXPECT_LE(buffer->WaitingBytes(), mostWaitingBytes + 1100000);
        EXPECT_LE(sent - fetched, 50) << "17 in the buffer, 17 queued for the main thread, some in the system";
        buffer->FetchMessageInQueue(message.data());
    }
}

TEST_F(WebSocketTest, AMessageHasALimit) {
    Serve([](Stream& stream) { Write(stream, std::string(longestMessage + 5, '\0')); });
    Connect();
    RunUntil([&] { return ends == 2; }, "error and end");
    EXPECT_TRUE(received.empty());
}

TEST_F(WebSocketTest, AHandlerMayClearOrStop) {
    std::promise<void> isDone;
    Serve([isOver = isDone.get_future().share()](Stream& stream) {
        std::string frames;
        for (int i = 1; i <= 15; ++i) frames += MakeFrame(std::to_string(i));
        Write(stream, frames);
        isOver.wait();
        stream.next_layer().close();    // a cleared client does not close the connection
    });
    client->ReceiveEvent += [this](std::string_view message, int) {
        const std::string before(message);
        if (before == "1") client->SetStopProcess(true);
        if (before == "12") client->SetStopProcess(false);    // delivers the rest inside this call
        if (before == "14") client->Clear();
        EXPECT_EQ(message, before) << "the inner delivery must use another array";
    };
    Connect();
    RunUntil([&] { return !received.empty(); }, "first message");
    EXPECT_EQ(received.size(), 10u) << "the messages of one frame";
    RunFrame();
    EXPECT_EQ(received.size(), 10u);
    client->SetStopProcess(false);
    for (int i = 0; i < 5; ++i) RunFrame();
    EXPECT_EQ(received.size(), 14u);
    EXPECT_EQ(received.back(), "14");
    EXPECT_EQ(ends, 0);
    isDone.set_value();
}

TEST_F(WebSocketTest, TheHandlerOfTheLastMessageMayConnectAgain) {
    Serve([](Stream& stream) {
        Write(stream, MakeFrame("go elsewhere"));
        stream.close(websocket::close_code::normal);
    });
    client->ReceiveEvent += [this](std::string_view message, int) {
        if (message == "go elsewhere") Connect();
    };
    Connect();
    // Only run the frame calls, without the scheduler. The message then waits until the end of the connection is reported.
    ASSERT_TRUE(WaitUntil([&] { return !received.empty(); }, FrameCalls::RunFrame));
    server.get();
    Serve([](Stream& stream) {
        Write(stream, MakeFrame("welcome"));
        stream.close(websocket::close_code::normal);
    });
    RunUntil([&] { return ends > 0; }, "end of the second connection");
    EXPECT_THAT(received, ElementsAre("go elsewhere", "welcome"));
    EXPECT_EQ(log.Count("Closed by the game, which connects again"), 1);
}

TEST_F(WebSocketTest, OnlyAServerThatProvesItsNameIsTrusted) {
    const std::string file = std::filesystem::temp_directory_path() / ("trusted." + std::to_string(::getpid()));
    std::ofstream(file) << certificate;
    struct Case {
        const char* host;
        std::string trusted;
        bool isFine;
    };
    for (const Case& one : {Case{"localhost", file, true}, {"127.0.0.1", file, false}, {"localhost", "/dev/null", false}}) {
        ::setenv("SSL_CERT_FILE", one.trusted.c_str(), 1);
        auto secured = std::async(std::launch::async, [this] {
            boost::asio::ssl::context keys(boost::asio::ssl::context::tls_server);
            keys.use_certificate_chain(boost::asio::buffer(certificate, std::strlen(certificate)));
            keys.use_private_key(boost::asio::buffer(privateKey, std::strlen(privateKey)), boost::asio::ssl::context::pem);
            websocket::stream<boost::beast::ssl_stream<boost::beast::tcp_stream>> stream(acceptor.accept(), keys);
            boost::system::error_code error;
            stream.binary(true);
            stream.next_layer().handshake(boost::asio::ssl::stream_base::server, error);
            if (!error) stream.accept(error);
            if (!error) stream.write(boost::asio::buffer(MakeFrame("secret")), error);
        });
        received.clear();
        ends = 0;
        isOpen = false;
        log.Clear();
        Connect(one.host, true);
        RunUntil([&] { return !received.empty() || ends > 0; }, "outcome");
        EXPECT_EQ(isOpen, one.isFine) << one.host << " " << one.trusted;
        EXPECT_EQ(received.size(), one.isFine ? 1u : 0u);
        EXPECT_EQ(log.Count("OnSocketError: Error certificate verify failed"), !one.isFine) << "the log shows the cause";
        secured.get();
    }
    ::unsetenv("SSL_CERT_FILE");
    std::filesystem::remove(file);
}

}    // namespace
}    // namespace client
