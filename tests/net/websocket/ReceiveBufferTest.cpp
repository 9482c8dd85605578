#include "net/websocket/ReceiveBuffer.h"

#include "net/NetFixture.h"

namespace client {
namespace {

TEST(ReceiveBuffer, CutsMessagesWhateverThePiecesTheyComeIn) {
    ReceiveBuffer buffer;
    const auto fetch = [&] {
        std::string message(buffer.PeekBufferLength(), ' ');
        buffer.FetchMessageInQueue(message.data());
        return message;
    };
    const std::string frames = MakeFrame("one") + MakeFrame("") + MakeFrame("three");
    for (const char byte : frames) EXPECT_TRUE(buffer.WriteBuffer({&byte, 1}));
    EXPECT_TRUE(buffer.WriteBuffer(frames + frames.substr(0, 3)));
    ASSERT_EQ(buffer.MessageCount(), 6);
    for (const char* expected : {"one", "", "three", "one", "", "three"}) EXPECT_EQ(fetch(), expected);
    EXPECT_TRUE(buffer.WriteBuffer(frames.substr(3)));
    EXPECT_EQ(fetch(), "one");

    // The buffer never runs empty, and still its size stays limited.
    const std::string large(100000, 'z');
    for (int i = 0; i < 200; ++i) {
        EXPECT_TRUE(buffer.WriteBuffer(MakeFrame(large + std::to_string(i))));
        if (i < 3) continue;
        EXPECT_EQ(fetch(), i == 3 ? "" : i == 4 ? "three" : large + std::to_string(i - 5));
    }
    EXPECT_LE(buffer.Capacity(), 2u * ReceiveBuffer::defaultBufferSize);
    EXPECT_FALSE(buffer.WriteBuffer("\xFF\xFF\xFF\xFF"));
}

}    // namespace
}    // namespace client
