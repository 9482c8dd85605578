/*
 * Downloads one pack, checks it and keeps its bundles in a shared buffer with an index by bundle
 * name. `Initialize` must switch it on before `StartLoadLzmas`, which passes a good download to
 * `UnSerialize` and records the outcome in `loadState`. `OnGameStop` frees the buffer and resets
 * the state, including the switch.
 */
#include "assets/pools/images/UIMinLods.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/MemoryStreamUtility.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/tables/StringPool.h"
#include "engine/base/ByteReader.h"
#include "engine/base/Text.h"

namespace client {

struct UIMinLods::Run {
    bool isUse = false;
    LoadState loadState = LoadState::None;
    std::vector<HeaderItem> headers;
    std::unordered_map<std::string, int> abHeaderDic;
    SharedBufferRef abBuffersStream;    // the bundles
};
UIMinLods::Run UIMinLods::run;
// Read-only views of the members of `run`. They survive a reset because it assigns to `run` in
// place.
const bool& UIMinLods::isUse = run.isUse;
const UIMinLods::LoadState& UIMinLods::loadState = run.loadState;
const std::vector<UIMinLods::HeaderItem>& UIMinLods::headers = run.headers;
const std::unordered_map<std::string, int>& UIMinLods::abHeaderDic = run.abHeaderDic;

void UIMinLods::Initialize(const Ref<UIMinLodsSetting>& setting) { run.isUse = setting && setting->isUse; }

void UIMinLods::OnGameStop() {
    // Must come before the reset, which would drop the only reference to the buffer held here.
    WebGLSharedBuffers::Release(run.abBuffersStream, WebGLSharedBuffers::DestroyType::Immediate);
    run = {};
}

void UIMinLods::StartLoadLzmas() {
    constexpr int tryCount = 1, timeout = 15;
    const std::string lzmaName = "lzmas/minlods";
    // Leaves the state `None` once, so there is one download per run of the game. A failed one is
    // not repeated until `OnGameStop` has reset the state.
    if (!run.isUse || run.loadState != LoadState::None) return;
    run.loadState = LoadState::Loading;
    const std::string url =
        Format("{0}/{1}_{2}", WebGLUpdateUrl::GetUpdateUrl(), lzmaName, WebGLLzmaBundles::GetLzmaMd5(lzmaName));
    const auto onDone = [url](bool isGood, const SharedBufferRef& buffer) {
        // Only a view into the buffer, so the buffer has to be held until `UnSerialize` has copied
        // what it needs.
        const std::string_view pack = isGood ? buffer->Content() : std::string_view();
        MemoryStreamUtility::LzmaHeader header;
        if (!isGood) {
            // `LoadFail` stands for a failed download, `LoadError` for one that arrived with a
            // wrong size or content.
            run.loadState = LoadState::LoadFail;
            Log::Error("[UIMinLods] StartLoadLzmas 加载失败 {0}", url);
        } else if (!MemoryStreamUtility::TryReadLzmaHeader(pack, header) || header.bytesSize != buffer->length) {
            run.loadState = LoadState::LoadError;
            Log::Error("[UIMinLods] StartLoadLzmas Fail, 大小不一致， {0}, {1}", buffer->length, header.bytesSize);
        } else if (!UnSerialize(pack)) {
            run.loadState = LoadState::LoadError;
            Log::Error("[UIMinLods] StartLoadLzmas Fail, 数据错误， {0}", url);
        } else {
            run.loadState = LoadState::LoadSucc;
        }
        // Common to all outcomes. After a success this is possible because the bundles have been
        // copied to a buffer of their own.
        WebGLSharedBuffers::Release(buffer, WebGLSharedBuffers::DestroyType::Delay);
    };
    WebGLLoadUtility::RequestGetLzma(url, onDone, tryCount, timeout, true);
}

// Format after the header: the number of bundles (int32); for each the id of its name, offset and size (all int32); then the
// bundles.
bool UIMinLods::UnSerialize(std::string_view pack) {
    ByteReader reader(pack);
    reader.Seek(MemoryStreamUtility::LzmaHeadByteSize);
    const auto count = reader.Read<std::int32_t>();
    // Each entry takes three `int32`, 12 bytes. Checking before the allocation keeps a damaged
    // count from requesting a huge vector.
    if (!reader.HasRoomFor(count, 12)) return false;
    std::vector<HeaderItem> items(static_cast<std::size_t>(count));
    std::unordered_map<std::string, int> places;
    for (int i = 0; i < count; ++i) {
        const std::string name = StringPool::GetString(reader.Read<std::int32_t>());
        const auto offset = reader.Read<std::int32_t>(), size = reader.Read<std::int32_t>();
        items[static_cast<std::size_t>(i)] = {offset, size};
        reader.Part(offset, size);    // makes `IsGood` false if the part is out of range
        // Brings the name into the form of the full version: "uis\minlods\a_atlas" becomes
        // "uis/a_atlas". The slashes must be replaced first, or the prefix wouldn't match. For a
        // repeated name, the first index stays.
        places.try_emplace(Replace(Replace(name, "\\", "/"), "uis/minlods/", "uis/"), i);
    }
    const std::string_view bundles = reader.ReadBytes(static_cast<std::int64_t>(reader.Remaining()));
    // One check covers all reads above. `run` is changed only after it, so a damaged pack leaves
    // the state as it was.
    if (!reader.IsGood()) return false;
    run.headers = std::move(items);
    run.abHeaderDic = std::move(places);
    run.abBuffersStream = WebGLSharedBuffers::Allocate(static_cast<std::int32_t>(bundles.size()), "UIMinLodBuffer");
    bundles.copy(run.abBuffersStream->bytes.data(), bundles.size());
    run.abBuffersStream->length = static_cast<std::int32_t>(bundles.size());
    return true;
}

}    // namespace client
