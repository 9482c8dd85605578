#include "core/util/WebGLSharedBuffers.h"

#include <algorithm>

#include "assets/delivery/packs/MemoryStreamUtility.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/object/Describe.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLMemoryProfile.h"

namespace client {

/// State that ends with the game.
struct WebGLSharedBuffers::Run {
    bool isInitialized = false;
    std::vector<SharedBufferRef> buffers;
    Sizes bufferSizes = initialSizes;
    std::size_t loopIndex = 0;
    std::vector<LogItem> logList;    // only while the memory profile is open
    std::int64_t usingBufferSize = 0, totalBufferSize = 0, allocatedSize = 0, allocatedFixedSize = 0;
};

WebGLSharedBuffers::Run WebGLSharedBuffers::run;
const std::int64_t& WebGLSharedBuffers::usingBufferSize = run.usingBufferSize;
const std::int64_t& WebGLSharedBuffers::totalBufferSize = run.totalBufferSize;
const std::int64_t& WebGLSharedBuffers::allocatedSize = run.allocatedSize;
const std::int64_t& WebGLSharedBuffers::allocatedFixedSize = run.allocatedFixedSize;

std::string_view SharedBuffer::Content() const {
    return std::string_view(bytes).substr(0, static_cast<std::size_t>(std::max(0, length)));
}

void WebGLSharedBuffers::Describe() {
    Description<SharedBuffer>("WebGLSharedBuffers.SharedBuffer").Property("length", [](SharedBuffer& self) {
        return self.length;
    });
    DescribeEnum<BufferSizeType>("BufferSizeType", {{"Dynamic", BufferSizeType::Dynamic},
                                                    {"Zero", BufferSizeType::Zero},
                                                    {"CompressBr", BufferSizeType::CompressBr},
                                                    {"ABDecompressBr", BufferSizeType::ABDecompressBr},
                                                    {"LuaDecompressBr", BufferSizeType::LuaDecompressBr},
                                                    {"AssetBundle", BufferSizeType::AssetBundle}});
    DescribeEnum<State>("WebGLSharedBuffers.State",
                        {{"None", State::None}, {"Using", State::Using}, {"Free", State::Free}, {"Destroy", State::Destroy}});
    DescribeEnum<DestroyType>(
        "WebGLSharedBuffers.DestroyType",
        {{"Immediate", DestroyType::Immediate}, {"Delay", DestroyType::Delay}, {"DonotDestory", DestroyType::DonotDestory}});
}

void WebGLSharedBuffers::Initialize() {
    run.bufferSizes = initialSizes;
    run.isInitialized = true;
}

SharedBufferRef WebGLSharedBuffers::Allocate(std::int32_t size, const std::string& name) {
    return Allocate(BufferSizeType::Dynamic, size, name);
}

SharedBufferRef WebGLSharedBuffers::Allocate(BufferSizeType sizeType, const std::string& name) {
    return Allocate(sizeType, GetBufferSize(sizeType), name);
}

SharedBufferRef WebGLSharedBuffers::Wrap(std::string bytes, const std::string& name) {
    const SharedBufferRef buffer = Allocate(BufferSizeType::Zero, name);
    buffer->length = static_cast<std::int32_t>(bytes.size());
    buffer->bytes = std::move(bytes);
    return buffer;
}

SharedBufferRef WebGLSharedBuffers::Allocate(BufferSizeType sizeType, std::int32_t size, const std::string& name) {
    const auto fits = [size](const SharedBufferRef& buffer) { return buffer->state == State::Free && buffer->size == size; };
    const auto found = std::find_if(run.buffers.begin(), run.buffers.end(), fits);
    const bool isReused = found != run.buffers.end();
    const SharedBufferRef buffer = isReused ? *found : std::make_shared<SharedBuffer>();
    buffer->name = name;
    buffer->sizeType = sizeType;
    if (!isReused) {
        buffer->bytes.resize(static_cast<std::size_t>(size));
        buffer->size = size;
        run.buffers.push_back(buffer);
        run.totalBufferSize += size;
        run.allocatedSize += size;
        if (sizeType != BufferSizeType::Dynamic) run.allocatedFixedSize += size;
    }
    buffer->state = State::Using;
    buffer->length = size;
    run.usingBufferSize += size;
    run.totalBufferSize = std::max(run.totalBufferSize, run.usingBufferSize);
    Note(isReused ? "【复用】" : "【分配】", *buffer);
    return buffer;
}

void WebGLSharedBuffers::Release(const SharedBufferRef& buffer, DestroyType disposeType) {
    if (!buffer) return;
    if (buffer->state != State::Using) {
        Log::Error("回收: BigBug!!!: 重复释放: {0}, {1}", buffer->name, buffer->state);
        return;
    }
    if (std::find(run.buffers.begin(), run.buffers.end(), buffer) == run.buffers.end()) {    // from before a restart
        buffer->state = State::Destroy;
        return;
    }
    buffer->state = State::Free;
    buffer->disposeType = buffer->sizeType == BufferSizeType::Zero ? DestroyType::Immediate : disposeType;
    buffer->lastReleaseTime = Clock::RealTime();
    run.usingBufferSize -= buffer->size;
    Note("【回收】 ", *buffer);
    if (buffer->disposeType == DestroyType::Immediate) Destroy(buffer);
}

void WebGLSharedBuffers::Destroy(const SharedBufferRef& buffer) {
    const SharedBufferRef destroyed = buffer;    // `buffer` may refer to an element of the list
    run.totalBufferSize -= destroyed->size;
    destroyed->state = State::Destroy;
    std::erase(run.buffers, destroyed);
    Note("【释放】内存归还托管堆: ", *destroyed);
}

void WebGLSharedBuffers::SetBufferSize(BufferSizeType sizeType, std::int32_t size) {
    std::int32_t& current = run.bufferSizes[static_cast<std::size_t>(sizeType)];
    if (size < MemoryStreamUtility::bodySizeLimit) current = std::max(current, size);    // larger ones are errors
    if (WebGLProfiles::GetProfile<WebGLMemoryProfile>().IsOpen())
        run.logList.push_back({Format("【设置】 sizeType={0}, size={1}m", sizeType, size / mebibyte), Clock::RealTime()});
}

std::int32_t WebGLSharedBuffers::GetBufferSize(BufferSizeType sizeType) {
    return run.bufferSizes[static_cast<std::size_t>(sizeType)];
}

void WebGLSharedBuffers::Update() {
    constexpr float longestRest = 60;
    if (!run.isInitialized || run.buffers.empty()) return;
    if (run.loopIndex >= run.buffers.size()) run.loopIndex = 0;
    const SharedBufferRef buffer = run.buffers[run.loopIndex++];
    if (buffer->state == State::Free && buffer->disposeType == DestroyType::Delay &&
        Clock::RealTime() - buffer->lastReleaseTime > longestRest)
        Destroy(buffer);
}

void WebGLSharedBuffers::DestroyAllUnused() {
    std::erase_if(run.buffers, [](const SharedBufferRef& buffer) {
        if (buffer->state != State::Free || buffer->disposeType != DestroyType::Delay) return false;
        run.totalBufferSize -= buffer->size;
        buffer->state = State::Destroy;
        return true;
    });
}

void WebGLSharedBuffers::Note(std::string_view action, const SharedBuffer& buffer) {
    if (!WebGLProfiles::GetProfile<WebGLMemoryProfile>().IsOpen()) return;
    run.logList.push_back(
        {Format("{0}name={1}, size={2}m, using={3}m, total={4}m, allocated={5}m", action, buffer.name, buffer.size / mebibyte,
                run.usingBufferSize / mebibyte, run.totalBufferSize / mebibyte, run.allocatedSize / mebibyte),
         Clock::RealTime()});
}

void WebGLSharedBuffers::TryCompleteLoginLog() {
    if (!WebGLProfiles::GetProfile<WebGLMemoryProfile>().IsOpen()) return;
    std::string text;
    for (const LogItem& item : run.logList) text += Format("[{0}]{1}\n", item.time, item.log);
    text += "\n正在使用:\n";
    for (const SharedBufferRef& buffer : run.buffers)
        if (buffer->state == State::Using) text += Format("{0}, {1}m\n", buffer->name, buffer->size / mebibyte);
    text += "\n池中但未释放:\n";
    for (const SharedBufferRef& buffer : run.buffers)
        if (buffer->state == State::Free)
            text += Format("{0}, {1}m, {2}\n", buffer->name, buffer->size / mebibyte, buffer->disposeType);
    WebGLProfiles::GetProfile<WebGLMemoryProfile>().AddMemoryLog(text);
}

void WebGLSharedBuffers::OnGameStop() { run = {}; }

}    // namespace client
