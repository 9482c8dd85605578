#include "core/util/WebGLSharedBuffers.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

using DestroyType = WebGLSharedBuffers::DestroyType;

class SharedBuffersTest : public testing::Test {
protected:
    void SetUp() override {
        WebGLSharedBuffers::Describe();
        WebGLSharedBuffers::Initialize();
        NextFrame(0);
    }
    void TearDown() override {
        WebGLSharedBuffers::OnGameStop();
        Clock::SetStep(0);
    }
    static void NextFrame(double seconds) {
        Clock::Advance(seconds);
        Clock::BeginFrame();
    }
    CapturedLog log;
};

TEST_F(SharedBuffersTest, AReleasedBufferIsReusedForTheSameSize) {
    const SharedBufferRef pack = WebGLSharedBuffers::Allocate(BufferSizeType::CompressBr, "pack");
    pack->bytes[0] = 'x';
    pack->length = 5;
    WebGLSharedBuffers::Release(pack, DestroyType::Delay);
    const SharedBufferRef other = WebGLSharedBuffers::Allocate(3 * 1024 * 1024, "other");
    EXPECT_EQ(other, pack);
    EXPECT_EQ(other->length, 3 * 1024 * 1024);
    EXPECT_NE(WebGLSharedBuffers::Allocate(3 * 1024 * 1024, "third"), pack);

    WebGLSharedBuffers::Release(other, DestroyType::Delay);
    WebGLSharedBuffers::Release(other, DestroyType::Delay);
    EXPECT_EQ(log.Count("回收: BigBug!!!: 重复释放: other, Free"), 1);
    EXPECT_EQ(WebGLSharedBuffers::usingBufferSize, 3 * 1024 * 1024);

    const SharedBufferRef wrapped = WebGLSharedBuffers::Wrap("download", "wrapped");
    EXPECT_EQ(wrapped->Content(), "download");
    WebGLSharedBuffers::Release(wrapped, DestroyType::Delay);
    EXPECT_EQ(wrapped->state, WebGLSharedBuffers::State::Destroy);
}

TEST_F(SharedBuffersTest, IdleBuffersGoAfterAMinuteOrWhenTheGameSceneOpens) {
    const auto release = [](int size, DestroyType type) {
        WebGLSharedBuffers::Release(WebGLSharedBuffers::Allocate(size, "b"), type);
    };
    const auto update = [] {
        for (int i = 0; i < 5; ++i) WebGLSharedBuffers::Update();
        return WebGLSharedBuffers::totalBufferSize;
    };
    release(1, DestroyType::Immediate);
    release(10, DestroyType::Delay);
    release(100, DestroyType::DonotDestory);
    EXPECT_EQ(update(), 110);
    NextFrame(59);
    EXPECT_EQ(update(), 110);
    NextFrame(2);
    EXPECT_EQ(update(), 100);
    release(10, DestroyType::Delay);
    const SharedBufferRef held = WebGLSharedBuffers::Allocate(1000, "held");
    WebGLSharedBuffers::DestroyAllUnused();
    EXPECT_EQ(update(), 1100);

    WebGLSharedBuffers::OnGameStop();
    held->bytes[999] = 'x';    // a buffer still in use keeps its bytes
    WebGLSharedBuffers::Release(held, DestroyType::Delay);
    EXPECT_EQ(WebGLSharedBuffers::usingBufferSize, 0);
}

}    // namespace
}    // namespace client
