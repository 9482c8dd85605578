#include "assets/delivery/packs/WebGLLzmaBundles.h"

#include <algorithm>
#include <deque>
#include <limits>
#include <unordered_map>
#include <unordered_set>

#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/PackBody.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "engine/base/ByteReader.h"
#include "engine/base/Clock.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLDownloadProfile.h"
#include "profiling/logs/WebGLLoginLog.h"

namespace client {

/// State that ends with the game.
struct WebGLLzmaBundles::Run {
    bool isInitialized = false;
    std::unordered_map<std::string, std::shared_ptr<LzmaItem>> lzmaDic;
    std::deque<std::shared_ptr<LoadABItem>> loadABQueue;
    std::unordered_set<std::string> loadedBundles;    // put into the bundle cache by their pack
};

WebGLLzmaBundles::Run WebGLLzmaBundles::run;

/// A pack whose bundles are being loaded.
struct WebGLLzmaBundles::LoadABItem {
    struct Entry {
        std::string bundleName;
        std::string_view file;    // in the body
    };

    bool ReadTable();

    double startTime = Clock::Seconds();
    PackFile pack;
    PackBody body;
    std::vector<Entry> entries;
    std::size_t next = 0;
    bool hasBrokenBundle = false;
    Callback<void()> callback;
};

namespace {

/// Reads a record of a pack table: name, MD5, size, and the names of the bundles in the pack.
std::shared_ptr<LzmaItem> ReadLzmaItem(ByteReader& reader) {
    auto item = std::make_shared<LzmaItem>();
    item->lzmaName = reader.ReadBytes(reader.Read<std::int16_t>());
    item->md5 = reader.ReadBytes(reader.Read<std::int16_t>());
    item->size = reader.Read<std::int32_t>();
    const auto count = reader.Read<std::int32_t>();
    if (!reader.HasRoomFor(count, sizeof(std::int16_t))) return item;
    item->abNameList.resize(count);
    for (std::string& name : item->abNameList) name = reader.ReadBytes(reader.Read<std::int16_t>());
    item->valid = item->size > 0;
    return item;
}

}    // namespace

void WebGLLzmaBundles::Initialize() { run.isInitialized = true; }

bool WebGLLzmaBundles::ReadLzmaInfoInBuffer(std::string_view section) {
    ByteReader reader(section);
    reader.Read<std::int32_t>();    // skip the count; the records fill the rest of the section
    std::vector<std::shared_ptr<LzmaItem>> items;
    while (reader.IsGood() && !reader.IsAtEnd()) items.push_back(ReadLzmaItem(reader));
    if (!reader.IsGood()) return false;

    run.lzmaDic.clear();
    std::int32_t largest = 0;
    for (const std::shared_ptr<LzmaItem>& item : items) {
        run.lzmaDic.try_emplace(item->lzmaName, item);
        WebGLAssetBundleManifest::AddLzma(item);
        largest = std::max(largest, item->size);
    }
    WebGLSharedBuffers::SetBufferSize(BufferSizeType::CompressBr, largest);
    return true;
}

bool WebGLLzmaBundles::ReadUILodLzmaInfoInBuffer(std::string_view section) {
    constexpr std::size_t smallestRecord = 12;
    ByteReader reader(section);
    const auto count = reader.Read<std::int32_t>();
    if (!reader.HasRoomFor(count, smallestRecord)) return false;
    std::vector<std::shared_ptr<LzmaItem>> items(count);
    for (std::shared_ptr<LzmaItem>& item : items) item = ReadLzmaItem(reader);
    if (!reader.IsGood()) return false;
    for (const std::shared_ptr<LzmaItem>& item : items) run.lzmaDic.try_emplace(item->lzmaName, item);
    return true;
}

// Format: length of the table (int32); for each bundle the length of its name (int16), name, offset (int32), size (int32); then
// the bundles.
bool WebGLLzmaBundles::LoadABItem::ReadTable() {
    ByteReader content(body.buffer->Content());
    if (!pack.header.useCompress) content.Seek(MemoryStreamUtility::LzmaHeadByteSize);
    ByteReader table(content.ReadBytes(content.Read<std::int32_t>()));
    ByteReader files(content.ReadBytes(static_cast<std::int64_t>(content.Remaining())));
    while (table.IsGood() && !table.IsAtEnd()) {
        Entry& entry = entries.emplace_back();
        entry.bundleName = table.ReadBytes(table.Read<std::int16_t>());
        const auto offset = table.Read<std::int32_t>();
        entry.file = files.Part(offset, table.Read<std::int32_t>());
    }
    return content.IsGood() && table.IsGood() && files.IsGood();
}

std::shared_ptr<WebGLLzmaBundles::LoadABItem> WebGLLzmaBundles::Open(const std::string& lzmaName, const std::string& md5,
                                                                     const SharedBufferRef& sharedBuffer,
                                                                     const std::string& filePath) {
    auto item = std::make_shared<LoadABItem>();
    item->pack = {lzmaName, md5, sharedBuffer, filePath};
    bool isGood = item->pack.ReadHeader();
    if (!isGood) {
        Log::Error("[WebGLLzmaBundles] ReadLzmaAndLoadAB Fail, 大小不一致， {0}, {1}", sharedBuffer->length,
                   item->pack.header.bytesSize);
        item->body.buffer = sharedBuffer;
    } else {
        if (item->pack.header.useCompress) {
            item->body = PackBody::Read(item->pack, true, [&](std::int32_t size) {
                const std::string name = "Decompress_" + lzmaName;
                return WebGLSharedBuffers::GetBufferSize(BufferSizeType::ABDecompressBr) >= size
                           ? WebGLSharedBuffers::Allocate(BufferSizeType::ABDecompressBr, name)
                           : WebGLSharedBuffers::Allocate(size, name);
            });
        } else {
            item->body.buffer = sharedBuffer;
        }
        isGood = item->body.buffer && item->ReadTable();
        if (!isGood) Log::Error("[WebGLLzmaBundles] ReadLzmaAndLoadAB Fail, 解压或数据错误， {0}", lzmaName);
    }
    if (!isGood) {
        WebGLSharedBuffers::Release(item->body.buffer, WebGLSharedBuffers::DestroyType::Delay);
        WebGLLoadCache::DropFile(filePath);
        return nullptr;
    }

    std::size_t largest = 0;
    for (const LoadABItem::Entry& entry : item->entries) largest = std::max(largest, entry.file.size());
    if (const auto size = WebGLSharedBuffers::GetBufferSize(BufferSizeType::AssetBundle);
        largest >= static_cast<std::size_t>(size)) {
        Log::Error("[WebGLLzmaBundles] 解压后的的AB文件过大，检查是否有问题！{0}， {1},  {2}，执行扩容", lzmaName, largest, size);
        WebGLSharedBuffers::SetBufferSize(BufferSizeType::AssetBundle, static_cast<std::int32_t>(largest));
    }
    return item;
}

void WebGLLzmaBundles::LoadBundles(LoadABItem& item, int maxLoadCount) {
    constexpr float holdSeconds = 300;    // for requesters to take the bundle
    for (int count = 0; item.next < item.entries.size() && count < maxLoadCount;) {
        const auto& [name, file] = item.entries[item.next++];
        run.loadedBundles.erase(name);
        if (WebGLBundleCache::IsExistsBundle(name)) continue;
        ++count;
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(file);
        if (!bundle) {
            Log::Error("[WebGLLzmaBundles] ReadLzmaAndLoadAB Fail, 解压或数据错误， {0}, {1}", item.pack.lzmaName, name);
            item.hasBrokenBundle = true;
            continue;    // use the others even if the pack can't be replaced
        }
        const auto size = static_cast<std::int32_t>(file.size());
        WebGLBundleCache::CacheAssetBundle(name, bundle, size);
        WebGLBundleCache::GetAssetBundle(name);    // the reference for the delayed release
        WebGLBundleCache::DelayReleaseAssetBundle(name, holdSeconds, true);
        run.loadedBundles.insert(name);
        WebGLProfiles::GetProfile<WebGLDownloadProfile>().OnUnCompressLzma(item.pack.lzmaName, name, size);
    }
}

void WebGLLzmaBundles::Complete(LoadABItem& item) {
    const PackFile& pack = item.pack;
    if (WebGLLoginLog::IsRecording())
        WebGLLoginLog::LogStep(Format("[WebGLLzmaBundles] ReadLzmaAndLoadAB complete，{0},  {1}, cost: {2}s", pack.lzmaName,
                                      pack.SizesText(), Clock::Seconds() - item.startTime));
    if (item.hasBrokenBundle) {
        WebGLLoadCache::DropFile(pack.filePath);
    } else {
        item.body.OfferToHost(pack);
        InvalidLzmaItem(pack.lzmaName);
    }
    WebGLSharedBuffers::Release(item.body.buffer, WebGLSharedBuffers::DestroyType::Delay);
    item.callback();
}

bool WebGLLzmaBundles::ReadLzmaAndLoadAB(const std::string& lzmaName, const std::string& md5, const SharedBufferRef& sharedBuffer,
                                         const std::string& filePath) {
    const std::shared_ptr<LoadABItem> item = Open(lzmaName, md5, sharedBuffer, filePath);
    if (!item) return false;
    LoadBundles(*item, std::numeric_limits<int>::max());
    Complete(*item);
    return !item->hasBrokenBundle;
}

bool WebGLLzmaBundles::AsyncReadLzmaAndLoadAB(const std::string& lzmaName, const std::string& md5,
                                              const SharedBufferRef& sharedBuffer, const std::string& filePath,
                                              const Callback<void()>& readCompleteCallback) {
    const std::shared_ptr<LoadABItem> item = Open(lzmaName, md5, sharedBuffer, filePath);
    if (!item) return false;
    item->callback = readCompleteCallback;
    run.loadABQueue.push_back(item);
    return true;
}

void WebGLLzmaBundles::Update() {
    constexpr int passes = 3;    // one bundle each
    for (int pass = 0; pass < passes && run.isInitialized && !run.loadABQueue.empty(); ++pass) {
        const std::shared_ptr<LoadABItem> item = run.loadABQueue.front();
        LoadBundles(*item, 1);
        if (item->next < item->entries.size()) continue;
        run.loadABQueue.pop_front();
        Complete(*item);
    }
}

void WebGLLzmaBundles::OnGameStop() { run = {}; }

std::string WebGLLzmaBundles::GetLzmaMd5(const std::string& lzmaName) {
    if (lzmaName == initResLzma) return WebGLUpdateUrl::GetAssetVersion();
    const auto found = run.lzmaDic.find(lzmaName);
    return found == run.lzmaDic.end() ? std::string() : found->second->md5;
}

std::string WebGLLzmaBundles::GetFirstABName(const std::string& lzmaName) {
    const std::vector<std::string>* names = GetAllABName(lzmaName);
    return names && !names->empty() ? names->front() : std::string();
}

const std::vector<std::string>* WebGLLzmaBundles::GetAllABName(const std::string& lzmaName) {
    const auto found = run.lzmaDic.find(lzmaName);
    return found == run.lzmaDic.end() ? nullptr : &found->second->abNameList;
}

bool WebGLLzmaBundles::IsValid(const std::string& lzmaName) {
    const auto found = run.lzmaDic.find(lzmaName);
    return found != run.lzmaDic.end() && found->second->valid;
}

void WebGLLzmaBundles::InvalidLzmaItem(const std::string& lzmaName) {
    if (const auto found = run.lzmaDic.find(lzmaName); found != run.lzmaDic.end()) found->second->valid = false;
}

bool WebGLLzmaBundles::IsLoadedFromLzma(const std::string& bundleName) { return run.loadedBundles.contains(bundleName); }

}    // namespace client
