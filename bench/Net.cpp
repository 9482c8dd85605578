// The cost of sending and receiving messages, compared with the simplest code that does the same.
#include "net/NetClient.h"

#include <benchmark/benchmark.h>

#include <cstring>
#include <thread>

#include <boost/asio/read.hpp>
#include <boost/asio/write.hpp>

#include "net/DescribeNet.h"
#include "render/kernel/SRPScheduler.h"

namespace client {
namespace {

using boost::asio::ip::tcp;

// Measures two paths. For receiving, the same block of frames is cut up by a plain loop and by
// NetClient, and both count the bytes that reach a listener. For the round trip, a bare socket and
// a NetClient each send a message to EchoServer and wait until it has come back. Frames consist of
// a length in four bytes and the message itself.
constexpr std::size_t messageSize = 64;
constexpr int messageCount = 1000;

std::string MakeFrames(int count) {
    std::string frames;
    // The length is written with its lowest byte first: 0x40 is 64 and must agree with
    // messageSize. The explicit 4 is needed because the zeros would otherwise end the string. A
    // frame has 68 bytes, so 1,000 of them have 68,000.
    for (int i = 0; i < count; ++i) frames += std::string("\x40\0\0\0", 4) + std::string(messageSize, 'x');
    return frames;
}

void CopiedAndCalled(benchmark::State& bench) {
    const std::string frames = MakeFrames(messageCount);
    std::vector<char> message(messageSize);
    std::size_t bytes = 0;
    // Has the delegate type of the client, so that the call itself costs the same in both
    // benchmarks.
    const BaseNetClient::ReceiveDelegate listener = [&](std::string_view text, int) { bytes += text.size(); };
    for (auto _ : bench)
        for (std::size_t place = 0; place < frames.size();) {
            std::uint32_t length;
            std::memcpy(&length, frames.data() + place, sizeof(length));
            // The buffer holds messageSize bytes, so no frame may be longer than that.
            std::memcpy(message.data(), frames.data() + place + sizeof(length), length);
            listener(std::string_view(message.data(), length), static_cast<int>(length));
            place += sizeof(length) + length;
        }
    benchmark::DoNotOptimize(bytes);
    bench.SetItemsProcessed(bench.iterations() * messageCount);
}
BENCHMARK(CopiedAndCalled);

// Takes the place of the socket: it copies bytes into the read buffer, lets the client cut them
// into messages and runs one Update, all on the calling thread.
class FedClient : public NetClient {
public:
    void Feed(const std::string& bytes) {
        std::memcpy(readBuffer->Buffer() + readBuffer->PrepareLevel(bytes.size()), bytes.data(), bytes.size());
        ProcessReadBuffer(bytes.size());
        Update();
    }
};

void CutAndHandedOut(benchmark::State& bench) {
    const std::string frames = MakeFrames(messageCount);
    const Ref<FedClient> client = MakeAsset<FedClient>();
    // One Feed has to deliver all 1,000 messages, so that nothing is left over for the next
    // iteration. The setting is static and is therefore turned on again at the end.
    BaseNetClient::SetUseProcessBudgetLimit(false);
    std::size_t bytes = 0;
    client->ReceiveEvent = [&](std::string_view text, int) { bytes += text.size(); };
    for (auto _ : bench) client->Feed(frames);
    // Each iteration must bring 1,000 * 64 = 64,000 bytes to the listener. Without this check,
    // lost messages would look like a better speed.
    if (bytes != static_cast<std::size_t>(bench.iterations()) * messageCount * messageSize)
        bench.SkipWithError("messages are missing");
    bench.SetItemsProcessed(bench.iterations() * messageCount);
    BaseNetClient::SetUseProcessBudgetLimit(true);
    client->Clear();
}
BENCHMARK(CutAndHandedOut);

/// Sends all received bytes back.
struct EchoServer {
    boost::asio::io_context context;
    // Port 0 lets the system choose a free port, which the benchmarks then read from
    // local_endpoint.
    tcp::acceptor acceptor{context, {boost::asio::ip::address_v4::loopback(), 0}};
    // Must stay the last member, because the thread starts at once and uses the acceptor. It
    // serves a single connection and ends when reading fails, which includes the other side
    // closing it.
    std::thread thread{[this] {
        tcp::socket socket = acceptor.accept();
        socket.set_option(tcp::no_delay(true));
        char bytes[4096];
        boost::system::error_code error;
        for (;;) {
            const std::size_t count = socket.read_some(boost::asio::buffer(bytes), error);
            if (error) return;
            boost::asio::write(socket, boost::asio::buffer(bytes, count), error);
        }
    }};
    // Waits for the thread, so the connection must be closed before. The benchmarks create the
    // server first, and their own socket or client is gone or disconnected when this runs.
    ~EchoServer() { thread.join(); }
};

/// The reference sends a message and waits for the answer: either it polls the socket, as a client without a frame limit does, or
/// it sleeps until data arrives.
void EchoWithBareSocket(benchmark::State& bench, bool isPolling) {
    EchoServer server;
    boost::asio::io_context context;
    tcp::socket socket(context);
    socket.connect(server.acceptor.local_endpoint());
    // Turns off the delay that collects small packets. Otherwise the times could contain waiting
    // instead of work.
    socket.set_option(tcp::no_delay(true));
    const std::string frame = MakeFrames(1);
    std::string answer(frame.size(), ' ');
    for (auto _ : bench) {
        bool isDone = false;
        boost::asio::async_write(socket, boost::asio::buffer(frame), [&](auto, auto) {
            boost::asio::async_read(socket, boost::asio::buffer(answer), [&](auto, auto) { isDone = true; });
        });
        while (!isDone) {
            // A context that has run out of work is stopped, and poll and run_one would then
            // return 0 at once. Restarting it lets them process the next handlers.
            context.restart();
            if (isPolling ? context.poll() == 0 : context.run_one() == 0) std::this_thread::yield();
        }
    }
}
BENCHMARK_CAPTURE(EchoWithBareSocket, polling, true)->UseRealTime();
// Real time is needed because the thread sleeps while the answer is on its way, and its processor
// time would leave that out.
BENCHMARK_CAPTURE(EchoWithBareSocket, sleeping, false)->UseRealTime();

void EchoWithClient(benchmark::State& bench) {
    EchoServer server;
    const Ref<NetClient> client = MakeAsset<NetClient>();
    bool isConnected = false;
    int answers = 0;
    client->ReceiveEvent = [&](std::string_view, int) { ++answers; };
    client->Connect("127.0.0.1", server.acceptor.local_endpoint().port(), false,
                    [&](bool isCompleted) { isConnected = isCompleted; });
    while (!isConnected) SRPScheduler::Instance().Update();
    client->StartReceive();
    const std::string message(messageSize, 'x');
    for (auto _ : bench) {
        // Remembers the count before sending, so the loop ends with the answer to this message and
        // exactly one message is on its way at a time.
        const int before = answers;
        client->SendMsg(message);
        for (;;) {
            SRPScheduler::Instance().Update();
            if (answers > before) break;
            if (client->ReadMessageCount() == 0) std::this_thread::yield();    // like the loop above
        }
    }
    // Closes the connection, which ends the read in the server's thread. Otherwise the server's
    // destructor would wait for it.
    client->Disconnect();
    client->Clear();
}
BENCHMARK(EchoWithClient)->UseRealTime();

}    // namespace
}    // namespace client
