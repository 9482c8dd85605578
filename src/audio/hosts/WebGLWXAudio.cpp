#include "audio/hosts/WebGLWXAudio.h"

#include "assets/delivery/tables/StringPool.h"
#include "audio/hosts/AudioTable.h"
#include "audio/hosts/DescribeAudioHost.h"
#include "core/log/WebGLLogs.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Format.h"

namespace client {
namespace {

constexpr std::int32_t lowestExpectedCount = -1;

}    // namespace

struct WebGLWXAudio::Run {
    bool isInitialized = false;
    std::int32_t totalAudioClipCount = 0, totalAudioClipSize = 0;
    std::int32_t minWarmingTotalAudioClipCount = lowestExpectedCount;    // a count this low is reported as an error
    Clips playingList{}, waitCreateClipQueue{};
    std::map<std::string, Clips> audioClipPool{};
};

struct WebGLWXAudio::Lasting {
    AudioTable table;           // the volumes outlive the game, the setting does not
    std::string muteBgmPath;    // music that was requested while music was muted
};

WebGLWXAudio::Run WebGLWXAudio::run;
std::int32_t& WebGLWXAudio::totalAudioClipCount = run.totalAudioClipCount;
std::int32_t& WebGLWXAudio::totalAudioClipSize = run.totalAudioClipSize;
const WebGLWXAudio::Clips& WebGLWXAudio::playingList = run.playingList;
WebGLWXAudio::Clips& WebGLWXAudio::waitCreateClipQueue = run.waitCreateClipQueue;
std::map<std::string, WebGLWXAudio::Clips>& WebGLWXAudio::audioClipPool = run.audioClipPool;
WebGLWXAudio::Lasting WebGLWXAudio::lasting;

void WebGLWXAudio::Describe() {
    DescribeAudioHost<WebGLWXAudio>("WebGLWXAudio", Callback<void()>(), Callback<void()>())
        .Static("Initialize", Initialize)
        .Static("OnGameStop", OnGameStop)
        .Static("Update", Update);
}

void WebGLWXAudio::Initialize() { run.isInitialized = true; }

void WebGLWXAudio::Update() {
    TryUpdateAudioClipEnd();
    TryUpdateUnloadClip();
}

void WebGLWXAudio::OnGameStop() {
    run.minWarmingTotalAudioClipCount = lowestExpectedCount;
    for (const Ref<ClipItem>& item : run.playingList) {
        item->Stop();
        Forget(*item);
    }
    for (const auto& [path, clips] : run.audioClipPool)
        for (const Ref<ClipItem>& item : clips) Forget(*item);
    run = {.minWarmingTotalAudioClipCount = run.minWarmingTotalAudioClipCount};
    lasting.table.Set(nullptr);
}

void WebGLWXAudio::SetAudioSetting(const WebGLWXAudioSetting* setting) { lasting.table.Set(setting); }

std::string WebGLWXAudio::GetAudioQualityPath(const std::string& path) {
    const AudioTable::Clip* clip = lasting.table.Find(path);
    return clip && !clip->lowQualityPath.empty() ? clip->lowQualityPath : path;
}

void WebGLWXAudio::SetVolume(float volume, bool isBgm) {
    lasting.table.SetVolume(volume, isBgm);
    for (const Ref<ClipItem>& item : run.playingList)
        if (item->isBgm == isBgm) item->volume = lasting.table.GetMixVolume(item->path, isBgm);
    if (!lasting.muteBgmPath.empty() && !lasting.table.IsMute(true)) PlayBgm(std::string(lasting.muteBgmPath));
}

void WebGLWXAudio::PlayBgm(const std::string& path) {
    StopBgm();
    const std::string used = GetAudioQualityPath(path);
    if (lasting.table.IsMute(true))
        lasting.muteBgmPath = used;
    else if (const Ref<ClipItem> item = TryCreateClipItem(used, true, true, 0))
        run.playingList.push_back(item);
}

void WebGLWXAudio::PlayBgmInId(std::int32_t pathId) { PlayBgm(StringPool::IdToLuaString(pathId)); }

void WebGLWXAudio::StopBgm() {
    lasting.muteBgmPath.clear();
    std::erase_if(run.playingList, [](const Ref<ClipItem>& item) {
        if (item->isBgm) item->Stop();
        return item->isBgm;
    });
}

Ref<WebGLWXAudio::ClipItem> WebGLWXAudio::PlayAudioClip(const std::string& path, bool isLoop,
                                                        const Callback<void()>& playEndCallback,
                                                        const Callback<void()>& playStartCallback) {
    if (!run.isInitialized || lasting.table.IsMute(false)) return nullptr;
    const AudioTable::Clip* clip = lasting.table.Find(path);
    const Ref<ClipItem> item = TryCreateClipItem(GetAudioQualityPath(path), false, isLoop, clip ? clip->length : 0);
    if (!item) return nullptr;
    item->playEndCallback = playEndCallback;
    item->playStartCallback = playStartCallback;
    run.playingList.push_back(item);
    return item;
}

Ref<WebGLWXAudio::ClipItem> WebGLWXAudio::PlayAudioClipInId(std::int32_t pathId, bool isLoop,
                                                            const Callback<void()>& playEndCallback,
                                                            const Callback<void()>& playStartCallback) {
    return PlayAudioClip(StringPool::IdToLuaString(pathId), isLoop, playEndCallback, playStartCallback);
}

void WebGLWXAudio::StopAudioClip(const Ref<ClipItem>& item) {
    if (item && std::erase(run.playingList, item) > 0) item->Stop();
}

Ref<WebGLWXAudio::ClipItem> WebGLWXAudio::TryCreateClipItem(const std::string& path, bool isBgm, bool isLoop, float length) {
    const AudioTable::Clip* clip = lasting.table.Find(path);
    if (!clip) {
        WebGLLogs::LogError(WebGLLogType::Error_One, Format("[TryCreateClipItem] Error! 找不到音频配置 {0}", path));
        return nullptr;
    }
    Ref<ClipItem> item;
    const auto finished = run.audioClipPool.find(path);
    const bool isReused = finished != run.audioClipPool.end() && !finished->second.empty();
    if (isReused) {
        item = std::move(finished->second.back());
        finished->second.pop_back();
    } else {
        item = MakeAsset<ClipItem>();
        item->path = path;
        item->length = length;
        item->audioClipSize = clip->size;
        run.waitCreateClipQueue.push_back(item);
    }
    item->isBgm = isBgm;
    item->loop = isLoop;
    item->volume = lasting.table.GetMixVolume(path, isBgm);
    if (isReused) item->Play();
    return item;
}

// The host does not always report that a clip has ended, so this ends it after a time-out.
void WebGLWXAudio::TryUpdateAudioClipEnd() {
    constexpr float timeOutEndTimeLengthRatio = 2;
    constexpr float shortestTimeOut = 3;    // seconds
    const float now = SRPTime::GetFrameTime();
    std::erase_if(run.playingList, [&](const Ref<ClipItem>& item) {
        if (item->loop) return false;
        const float played = now - item->playTime;
        if (!item->isEnded && item->length > 0 && item->playTime > 0 && played >= item->length * timeOutEndTimeLengthRatio &&
            played >= shortestTimeOut)
            item->OnPlayEndTimeOut();
        return item->isEnded;
    });
}

void WebGLWXAudio::TryUpdateUnloadClip() {
    const int now = static_cast<int>(SRPTime::GetFrameTime());
    for (auto entry = run.audioClipPool.begin(); entry != run.audioClipPool.end(); ++entry) {
        std::erase_if(entry->second, [&](const Ref<ClipItem>& item) {
            const bool isDue = item->unloadTime <= now;
            if (isDue) Forget(*item);
            return isDue;
        });
        if (entry->second.empty()) {
            run.audioClipPool.erase(entry);
            return;    // at most one path a frame
        }
    }
}

void WebGLWXAudio::Forget(const ClipItem& item) {
    --run.totalAudioClipCount;
    run.totalAudioClipSize -= item.audioClipSize;
    if (run.totalAudioClipCount > run.minWarmingTotalAudioClipCount) return;
    run.minWarmingTotalAudioClipCount -= 100;
    WebGLLogs::LogError(WebGLLogType::Error_One,
                        Format("[WebGLWxAudio] 音频数量异常，小于0，可能微信又出Bug！{0}", run.totalAudioClipCount));
}

void WebGLWXAudio::ClipItem::Describe() { Description<ClipItem>("WebGLWXAudio.ClipItem").Base<IAudioHandler>(); }

void WebGLWXAudio::ClipItem::Play() {
    if (isPlaying) return;
    isEnded = false;
    isPlaying = true;
    playTime = SRPTime::GetFrameTime();
}

void WebGLWXAudio::ClipItem::Stop() {
    isPlaying = false;
    isEnded = true;
}

void WebGLWXAudio::ClipItem::OnPlayEndTimeOut() {
    isPlayEndTimeOut = true;
    Stop();
}

}    // namespace client
