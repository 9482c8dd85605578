#include "audio/hosts/WebGLWebAudio.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <deque>
#include <map>
#include <vector>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/RetryPause.h"
#include "assets/delivery/download/Attempts.h"
#include "assets/delivery/download/ContentRequests.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/tables/StringPool.h"
#include "audio/hosts/AudioTable.h"
#include "audio/hosts/DescribeAudioHost.h"
#include "core/schedule/SRPTime.h"
#include "core/util/MD5.h"
#include "engine/base/FileWriter.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/object/Scene.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLDownloadProfile.h"
#include "render/kernel/SRPScheduler.h"

namespace client {
namespace {

/// The file of a clip, relative to the folder of all clips on the server and on disk.
std::string FileOf(const AudioTable::Clip& clip) { return Format("{0}_{1}{2}", clip.path, clip.md5, clip.ext); }

/// Empty if the path leads out of the folder. Such a clip is not cached on disk.
std::optional<Path> LocalCopyOf(const AudioTable::Clip& clip) {
    return PathInside(DeviceFacts::Get().dataPath / "Assets", FileOf(clip));
}

bool HasSize(const Path& file, std::int32_t size) {
    std::error_code error;
    return std::filesystem::file_size(file, error) == static_cast<std::uintmax_t>(size) && !error;
}

std::atomic<bool> isWriteFailureLogged = false;    // for the current game

/// Its thread runs from the first use until the process ends.
FileWriter& CopyWriter() {
    static FileWriter writer([](const Path& copy, int error) {
        if (WebGLLoadCache::RemoveOtherVersions(copy, error)) return true;
        // The disk probably stays full or read-only, so a single line is logged for all clips.
        if (!isWriteFailureLogged.exchange(true))
            Log::Error("音频写入本地失败,path:{0} error:{1}", copy.string(), std::strerror(error));
        return false;
    });
    return writer;
}

int WholeSeconds() { return static_cast<int>(SRPTime::GetFrameTime()); }

}    // namespace

enum class DownLoadState { WaitDownload, Downloading, DownLoadSucc, DownloadFail };

/// A requested clip. Each play of the clip holds a reference, so it may outlive its entry in the map.
struct AudioClipItem {
    std::string path;
    Ref<AudioClip> audioClip;    // null until it is loaded
    std::int32_t size = 0;       // size of its file, as added to the totals
    bool isUnloadNow = false;
    int refCount = 0;
    int lastReleaseTimeStamp = 0;    // in seconds
    Attempts attempts;
    RetryPause retryPause;        // after the last attempt, if loops still wait for the clip
    bool isCopyBroken = false;    // the copy on the disk is damaged, and could not be deleted
    DownLoadState loadState = DownLoadState::WaitDownload;

    void GiveUp() {
        loadState = DownLoadState::DownloadFail;
        retryPause.Start();
    }
};

struct WebGLWebAudio::Run {
    bool isInitialized = false;
    std::int32_t totalAudioClipCount = 0, totalAudioClipSize = 0;
    std::int32_t totalDownloadAudioClipCount = 0, totalDownloadAudioClipSize = 0;
    std::vector<Ref<AudioSource>> audioSourcePool;    // idle sources
    std::map<std::string, std::shared_ptr<AudioClipItem>> audioClipItemDic;
    std::vector<Ref<AudioSourceItem>> logicPlayingList;    // in the order of the requests
    std::deque<std::shared_ptr<AudioClipItem>> waitDownloadAudioClipQueue;
    std::string muteBgmPath;    // music that was requested while music was muted
    Ref<SceneObject> webGLAudioRoot;
    int downloadingCount = 0;
};

struct WebGLWebAudio::Lasting {
    AudioTable table;
    int gameCount = 0;    // number of games that have ended; downloads use it to detect a restart
};

WebGLWebAudio::Run WebGLWebAudio::run;
const std::int32_t& WebGLWebAudio::totalAudioClipCount = run.totalAudioClipCount;
const std::int32_t& WebGLWebAudio::totalAudioClipSize = run.totalAudioClipSize;
const std::int32_t& WebGLWebAudio::totalDownloadAudioClipCount = run.totalDownloadAudioClipCount;
const std::int32_t& WebGLWebAudio::totalDownloadAudioClipSize = run.totalDownloadAudioClipSize;
WebGLWebAudio::Lasting WebGLWebAudio::lasting;

void WebGLWebAudio::Describe() {
    DescribeAudioHost<WebGLWebAudio>("WebGLWebAudio", Callback<void()>(), Callback<void()>()).Static("Initialize", Initialize);
}

void WebGLWebAudio::Initialize() {
    run.isInitialized = true;
    isWriteFailureLogged = false;
}

void WebGLWebAudio::Update() {
    if (!run.isInitialized) return;
    UpdateDownloadAudioClip();
    UpdatePlayingList();
    UpdateUnloadAudioClip();
}

void WebGLWebAudio::OnGameStop() {
    if (!run.isInitialized) return;
    CopyWriter().Flush();    // the next game looks for these files
    ++lasting.gameCount;
    const Run ended = std::exchange(run, {});
    DestroyNow(ended.webGLAudioRoot);    // at once, so that old handles do nothing and the next sound creates a new root
    for (const auto& [path, clipItem] : ended.audioClipItemDic) {
        if (!clipItem->audioClip) continue;
        clipItem->audioClip->UnloadAudioData();
        Destroy(clipItem->audioClip);
    }
}

void WebGLWebAudio::SetAudioSetting(const WebGLWXAudioSetting* setting) { lasting.table.Set(setting); }

float WebGLWebAudio::GetMixVolume(const std::string& path, bool isBgm) { return lasting.table.GetMixVolume(path, isBgm); }

std::string WebGLWebAudio::GetAudioRootUrl() {
    std::string url = WebGLUpdateUrl::GetUpdateUrl();
    for (const char* folder : {"/PackagedFiles", "/Web/PC", "/Web/Mobile", "/Android", "/IOS", "/Windows"})
        url = Replace(url, folder, "");
    return url + "/Assets";
}

// ---- Playing -----------------------------------------------------------------------------------------------------

void WebGLWebAudio::SetVolume(float volume, bool isBgm) {
    lasting.table.SetVolume(volume, isBgm);
    for (const Ref<AudioSourceItem>& item : run.logicPlayingList)
        if (item->isBgm == isBgm && item->audioSource) item->audioSource->SetVolume(GetMixVolume(item->clipItem->path, isBgm));
    if (!run.muteBgmPath.empty() && !lasting.table.IsMute(true)) PlayBgm(std::string(run.muteBgmPath));
}

void WebGLWebAudio::PlayBgm(const std::string& path) {
    StopBgm();
    if (lasting.table.IsMute(true))
        run.muteBgmPath = path;
    else if (const Ref<AudioSourceItem> item = TryGetOrCreateAudioSourceItem(path, true, true))
        item->TryPlayClip();
}

void WebGLWebAudio::PlayBgmInId(std::int32_t pathId) { PlayBgm(StringPool::IdToLuaString(pathId)); }

void WebGLWebAudio::StopBgm() {
    run.muteBgmPath.clear();
    for (std::size_t i = run.logicPlayingList.size(); i-- > 0;)
        if (run.logicPlayingList[i]->isBgm) ReleaseAudioSourceItem(run.logicPlayingList[i]);
}

Ref<AudioSourceItem> WebGLWebAudio::PlayAudioClip(const std::string& path, bool isLoop, const Callback<void()>& playEndCallback,
                                                  const Callback<void()>& playStartCallback) {
    if (!run.isInitialized || lasting.table.IsMute(false)) return nullptr;
    const Ref<AudioSourceItem> item = TryGetOrCreateAudioSourceItem(path, false, isLoop);
    if (!item) return nullptr;
    item->playEndCallback = playEndCallback;
    item->playStartCallback = playStartCallback;
    item->TryPlayClip();
    return item;
}

Ref<AudioSourceItem> WebGLWebAudio::PlayAudioClipInId(std::int32_t pathId, bool isLoop, const Callback<void()>& playEndCallback,
                                                      const Callback<void()>& playStartCallback) {
    return PlayAudioClip(StringPool::IdToLuaString(pathId), isLoop, playEndCallback, playStartCallback);
}

void WebGLWebAudio::StopAudioClip(const Ref<AudioSourceItem>& item) {
    if (item && item->audioSource) ReleaseAudioSourceItem(item);
}

Ref<AudioSourceItem> WebGLWebAudio::TryGetOrCreateAudioSourceItem(const std::string& path, bool isBgm, bool isLoop) {
    const AudioTable::Clip* clip = lasting.table.Find(path);
    if (!clip) {
        Log::Error("[WebGLWebAudio] TryGetOrCreateAudioSourceItem Error! 找不到音频配置 {0}", path);
        return nullptr;
    }
    if (clip->ext != ".wav" && clip->ext != ".mp3") {
        Log::Error("[WebGLWebAudio] TryGetOrCreateAudioSourceItem Error! 只支持wav和mp3格式，否则ios内存爆炸 {0} {1}", path,
                   clip->ext);
        return nullptr;
    }
    Ref<AudioSourceItem> item = MakeAsset<AudioSourceItem>();
    item->isBgm = isBgm;
    item->clipItem = GetOrLoadAudioClip(path);
    item->audioSource = TakeSource();
    item->audioSource->SetLooping(isLoop);
    item->audioSource->SetVolume(GetMixVolume(path, isBgm));
    item->audioSource->SetClip(item->clipItem->audioClip);
    run.logicPlayingList.push_back(item);
    return item;
}

Ref<AudioSource> WebGLWebAudio::TakeSource() {
    while (!run.audioSourcePool.empty()) {
        const Ref<AudioSource> idle = std::move(run.audioSourcePool.back());
        run.audioSourcePool.pop_back();
        if (!idle) continue;    // the source was destroyed together with the root
        idle->owner.SetActive(true);
        return idle;
    }
    if (!run.webGLAudioRoot) {
        SceneObject* known = Scene::Find("GameRoot/WebGLAudio");
        run.webGLAudioRoot = known ? known : &SceneObject::Create("WebGLAudio", Scene::FindRoot("GameRoot"));
    }
    AudioSource* source = SceneObject::Create("AudioSource", run.webGLAudioRoot.Get()).AddComponent<AudioSource>();
    source->isPlayOnAwake = false;
    return source;
}

void WebGLWebAudio::ReleaseAudioSourceItem(Ref<AudioSourceItem> item) {
    constexpr std::size_t mostIdleSources = 50;
    // Call the callback last: it may start a sound that reuses this source, stop this play again, or throw.
    const Callback<void()> onEnd = std::exchange(item->playEndCallback, {});
    item->playStartCallback = {};
    std::erase(run.logicPlayingList, item);
    if (const Ref<AudioSource> source = std::exchange(item->audioSource, {})) {
        source->Stop();
        source->SetClip(nullptr);
        if (run.audioSourcePool.size() < mostIdleSources) {
            source->owner.SetActive(false);
            run.audioSourcePool.push_back(source);
        } else {
            Destroy(&source->owner);
        }
    }
    if (--item->clipItem->refCount == 0) item->clipItem->lastReleaseTimeStamp = WholeSeconds();
    Guarded("End of a sound", [&] { onEnd(); });
}

void WebGLWebAudio::UpdatePlayingList() {
    // The callbacks may start and stop any sound, and so change the list. Sounds that this pass skips for that reason are handled
    // in the next one.
    const std::vector<Ref<AudioSourceItem>>& list = run.logicPlayingList;
    for (std::size_t i = list.size(); i-- > 0;)
        if (i < list.size() && list[i]->IsPlayEnd()) ReleaseAudioSourceItem(list[i]);
    for (std::size_t i = 0; i < list.size(); ++i) {
        const Ref<AudioSourceItem> item = list[i];
        if (item->beginRealPlayTime > 0 || !item->audioSource || !item->clipItem->audioClip) continue;
        item->audioSource->SetClip(item->clipItem->audioClip);
        item->TryPlayClip();
    }
}

void AudioSourceItem::Describe() { Description<AudioSourceItem>("AudioSourceItem").Base<IAudioHandler>(); }

void AudioSourceItem::Seek(float time) {
    if (audioSource) audioSource->SetTime(time);
}

void AudioSourceItem::TryPlayClip() {
    if (!audioSource->GetClip() || beginRealPlayTime > 0) return;
    audioSource->Play();
    beginRealPlayTime = SRPTime::GetFrameTime();
    Guarded("Start of a sound", [&] { std::exchange(playStartCallback, {})(); });
}

bool AudioSourceItem::IsPlayEnd() const {
    constexpr float shortestPlay = 1;    // second
    if (!audioSource) return true;
    // Music and other loops still begin after an outage. With an end callback, the caller decides whether to play them again.
    if (clipItem->loadState == DownLoadState::DownloadFail) return !audioSource->IsLooping() || playEndCallback;
    return beginRealPlayTime > 0 && SRPTime::GetFrameTime() - beginRealPlayTime > shortestPlay && !audioSource->IsPlaying();
}

// ---- Clips -------------------------------------------------------------------------------------------------------

std::shared_ptr<AudioClipItem> WebGLWebAudio::GetOrLoadAudioClip(const std::string& path) {
    std::shared_ptr<AudioClipItem>& clipItem = run.audioClipItemDic[path];
    if (!clipItem) {
        clipItem = std::make_shared<AudioClipItem>();
        clipItem->path = path;
        clipItem->loadState = DownLoadState::Downloading;
        run.waitDownloadAudioClipQueue.push_back(clipItem);
    }
    ++clipItem->refCount;
    return clipItem;
}

void WebGLWebAudio::UpdateDownloadAudioClip() {
    constexpr int maxDownloadingCount = 5;
    constexpr int timeout = 60;    // seconds
    while (run.downloadingCount < maxDownloadingCount) {
        const auto next =
            std::ranges::find_if(run.waitDownloadAudioClipQueue, [](const auto& waiting) { return waiting->attempts.IsDue(); });
        if (next == run.waitDownloadAudioClipQueue.end()) return;
        const std::shared_ptr<AudioClipItem> clipItem = std::move(*next);
        run.waitDownloadAudioClipQueue.erase(next);
        const AudioTable::Clip* clip = lasting.table.Find(clipItem->path);
        if (!clip) {    // the setting was replaced in the meantime
            clipItem->GiveUp();
            continue;
        }
        const std::optional<Path> copy = LocalCopyOf(*clip);
        const bool isFromFile = copy && !clipItem->isCopyBroken && HasSize(*copy, clip->size);
        const std::string url = isFromFile ? WebGLLoadCache::PathToLocalUrl(copy->string())
                                           : Format("{0}/{1}", GetAudioRootUrl(), WebGLUpdateUrl::EscapeName(FileOf(*clip)));
        if (!isFromFile) WebGLProfiles::GetProfile<WebGLDownloadProfile>().OnDownloadStart(clip->path, 0, LoadPriority::Normal);
        WebRequest request = ContentRequests::ForFile(url, clipItem->attempts, timeout, clip->size);
        request.mayReadFiles = isFromFile;
        SRPScheduler::Instance().RunRoutine(RoutineDownload(std::move(request), clipItem, isFromFile));
    }
}

Routine WebGLWebAudio::RoutineDownload(WebRequest request, std::shared_ptr<AudioClipItem> clipItem, bool isFromFile) {
    constexpr int mostAttempts = 9;
    const int gameCount = lasting.gameCount;
    const std::string url = request.url;
    ++run.downloadingCount;
    WebCall call(std::move(request));
    WebAnswer answer = co_await call;
    if (gameCount != lasting.gameCount) co_return;    // the game that requested it has ended
    --run.downloadingCount;
    const WebResult result = answer.result;
    if (TryUseDownload(*clipItem, url, std::move(answer), isFromFile)) co_return;
    clipItem->attempts.Fail(result);
    if (clipItem->attempts.CountFailed() < mostAttempts)
        run.waitDownloadAudioClipQueue.push_back(clipItem);
    else
        clipItem->GiveUp();
}

bool WebGLWebAudio::TryUseDownload(AudioClipItem& clipItem, const std::string& url, WebAnswer answer, bool isFromFile) {
    const bool isLogged = !clipItem.retryPause.IsRepeated();    // not for hours while a loop waits for a missing file
    if (!answer) {
        if (isLogged) Log::Error("[WebGLWebAudio] 下载音频失败 {0}", url);
        return false;
    }
    const auto count = static_cast<std::int32_t>(answer.body.size());
    if (!isFromFile) WebGLProfiles::GetProfile<WebGLDownloadProfile>().OnDownloadComplete(clipItem.path, count);
    const AudioTable::Clip* clip = lasting.table.Find(clipItem.path);
    const std::int32_t size = clip ? clip->size : 0;
    const std::optional<Path> copy = clip ? LocalCopyOf(*clip) : std::nullopt;
    const bool isWrongFile = clip && !MD52::MayBe(answer.body, clip->md5);
    const Ref<AudioClip> audioClip =
        clip && count == size && !(isFromFile && isWrongFile) ? AudioClip::Decode(answer.body) : nullptr;
    // Delete a damaged copy, or it would fail again in each later game.
    if (!audioClip && isFromFile && copy) clipItem.isCopyBroken = !CopyWriter().Delete(*copy);
    if (!audioClip) {
        if (isLogged)
            Log::Error("[WebGLWebAudio] 下载音频失败 {0}，下载大小{1}/{2}, 尝试次数: {3}", url, count, size,
                       clipItem.attempts.CountFailed());
        return false;
    }
    if (audioClip->channels > 1)
        Log::Error("[WebGLWebAudio] 音频请改成单通道资源 {0},  {1}, 以减小下载大小和内存", clipItem.path, audioClip->channels);
    clipItem.audioClip = audioClip;
    clipItem.size = size;
    clipItem.isUnloadNow = clip->isUnloadNow;
    clipItem.loadState = DownLoadState::DownLoadSucc;
    ++run.totalAudioClipCount;
    run.totalAudioClipSize += size;
    ++run.totalDownloadAudioClipCount;
    run.totalDownloadAudioClipSize += size;
    if (copy && !isFromFile && !isWrongFile)
        CopyWriter().Write(*copy, std::make_shared<const std::string>(std::move(answer.body)));
    return true;
}

void WebGLWebAudio::UpdateUnloadAudioClip() {
    constexpr std::int32_t muchMemory = 0x2000000;    // bytes of clip files
    constexpr int shortDelay = 5, longDelay = 900;    // seconds after the last use
    const int now = WholeSeconds();
    for (auto entry = run.audioClipItemDic.begin(); entry != run.audioClipItemDic.end(); ++entry) {
        AudioClipItem& clipItem = *entry->second;
        if (clipItem.loadState == DownLoadState::DownloadFail && clipItem.refCount == 0) {
            run.audioClipItemDic.erase(entry);    // so that the next request tries again
            return;
        }
        if (clipItem.loadState == DownLoadState::DownloadFail && !clipItem.retryPause.IsRunning()) {
            clipItem.attempts = Attempts();
            clipItem.loadState = DownLoadState::Downloading;
            run.waitDownloadAudioClipQueue.push_back(entry->second);
        }
        const bool isDue = clipItem.isUnloadNow || run.totalAudioClipSize >= muchMemory;
        if (!isDue || !clipItem.audioClip || clipItem.refCount > 0) continue;
        if (now < clipItem.lastReleaseTimeStamp + (clipItem.isUnloadNow ? shortDelay : longDelay)) continue;
        clipItem.audioClip->UnloadAudioData();
        Destroy(clipItem.audioClip);
        --run.totalAudioClipCount;
        run.totalAudioClipSize -= clipItem.size;
        run.audioClipItemDic.erase(entry);
        return;    // at most one a frame
    }
}

}    // namespace client
