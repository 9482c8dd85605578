#include <gtest/gtest.h>

#include "net/NetFixture.h"
#include "net/ReadMessage.h"
#include "net/WriteMessageGroup.h"

namespace client {
namespace {

TEST(NetBuffer, GrowsOnlyWhenItsFreeSpaceDoesNotSuffice) {
    const auto make = [] {
        NetBuffer buffer(16);
        buffer.Submit(12);
        std::memcpy(buffer.Buffer() + 10, "ab", 2);
        buffer.Consume(10);
        return buffer;
    };
    NetBuffer buffer = make();
    EXPECT_EQ(buffer.Prepare(4), 12u);
    EXPECT_EQ(buffer.Capacity(), 16u);
    EXPECT_EQ(buffer.Prepare(6), 2u);
    EXPECT_EQ(buffer.Capacity(), 32u);
    EXPECT_EQ(std::string(buffer.Buffer(), 2), "ab");
    EXPECT_EQ(buffer.Prepare(100), 2u);
    EXPECT_EQ(buffer.Capacity(), 102u);

    NetBuffer level = make();
    EXPECT_EQ(level.PrepareLevel(6), 2u);
    EXPECT_EQ(level.Capacity(), 16u) << "the room of read bytes is reused";
    EXPECT_EQ(std::string(level.Buffer(), 2), "ab");
    EXPECT_FALSE(level.Submit(15));
    EXPECT_EQ(level.Payload(), 16u);
    level.Consume(16);
    EXPECT_EQ(level.Prepare(16), 0u);
}

TEST(ReadMessage, StaysSmallEvenIfItIsNeverEmpty) {
    ReadMessage messages;
    std::string out(300, ' ');
    int pushed = 0, fetched = 0;
    const auto make = [](int number) { return std::string(number % 300, static_cast<char>(number)); };
    for (; pushed < 100; ++pushed) messages.PushBuffer(make(pushed).data(), pushed % 300);
    for (; fetched < 100000; ++fetched, ++pushed) {
        messages.PushBuffer(make(pushed).data(), pushed % 300);
        ASSERT_EQ(messages.PeekBufferLength(), fetched % 300);
        messages.PeekBuffer(out.data());
        ASSERT_EQ(out.substr(0, fetched % 300), make(fetched));
        messages.ConsumeBuffer();
    }
    EXPECT_EQ(messages.MessageCount(), 100);
    EXPECT_LE(messages.Capacity(), 2u * ReadMessage::ReadLength);
    const std::size_t waiting = messages.WaitingBytes();
    for (int i = 0; i < 1000; ++i) messages.PushBuffer("", 0);
    EXPECT_GE(messages.WaitingBytes(), waiting + 4000) << "empty messages need memory, too";
}

TEST(WriteMessage, FramesAndReusesItsMemory) {
    const auto message = WriteMessage::Alloc();
    message->SetData(std::string(300, 'x'));
    EXPECT_EQ(message->BufferLength(), 304u);
    EXPECT_EQ(std::string(message->Buffer(), 5), std::string("\x2C\x01\0\0x", 5));
    message->SetData("y");
    EXPECT_EQ(std::string(message->Buffer(), message->BufferLength()), std::string("\1\0\0\0y", 5));

    std::vector<std::unique_ptr<WriteMessageGroup>> groups;
    for (int i = 0; i < 3; ++i) {
        groups.push_back(std::make_unique<WriteMessageGroup>());
        for (int j = 0; j < 10; ++j) groups.back()->SetData("data");
    }
    for (auto& group : groups) WriteMessageGroup::Free(std::move(group));
    EXPECT_EQ(WriteMessage::CountFree(), 20);
    EXPECT_EQ(WriteMessageGroup::CountFree(), 2);
    EXPECT_EQ(WriteMessageGroup::Alloc()->TotalMessageCount(), 0);
}

}    // namespace
}    // namespace client
