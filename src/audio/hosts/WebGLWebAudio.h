#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "audio/hosts/IAudioHandler.h"
#include "audio/hosts/WebGLWXAudioSetting.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Callback.h"
#include "engine/base/Routine.h"
#include "engine/web/Web.h"

namespace client {

struct AudioClipItem;

/// One play of a clip.
class AudioSourceItem final : public IAudioHandler {
public:
    static void Describe();

    void Seek(float time) override;

private:
    friend class WebGLWebAudio;
    void TryPlayClip();
    bool IsPlayEnd() const;

    Ref<AudioSource> audioSource;    // borrowed from the pool until the play has ended
    std::shared_ptr<AudioClipItem> clipItem;
    bool isBgm = false;
    float beginRealPlayTime = 0;    // 0 until the sound starts
    Callback<void()> playStartCallback, playEndCallback;
};

/// Plays music and sounds by the paths of the audio setting. Clips are downloaded from the content server on first use and cached
/// on disk. They are removed from memory when they have not been used for a while. A play ends if its clip can't be downloaded;
/// only loops without an end callback, such as music, wait until it can.
///     WebGLWebAudio::PlayBgm("music/isle");
///     Ref<AudioSourceItem> rain = WebGLWebAudio::PlayAudioClip("weather/rain", true);
///     WebGLWebAudio::StopAudioClip(rain);    // does nothing if it has ended
/// The end callback of each play that returned a handle is called exactly once, unless the game stops first.
class WebGLWebAudio {
public:
    static void Describe();

    static void Initialize();
    static void Update();
    static void OnGameStop();
    /// Null: no sounds. Throws if a path occurs twice.
    static void SetAudioSetting(const WebGLWXAudioSetting* setting);

    /// Also changes the volume of sounds that are playing. Starts the music that was requested while music was muted, unless it
    /// was stopped since.
    static void SetVolume(float volume, bool isBgm);

    /// Replaces the music that is playing.
    static void PlayBgm(const std::string& path);
    static void PlayBgmInId(std::int32_t pathId);
    static void StopBgm();

    /// Returns null if sounds are muted or the path is unknown. A clip that is already loaded starts during this call, which also
    /// calls `playStartCallback`.
    static Ref<AudioSourceItem> PlayAudioClip(const std::string& path, bool isLoop, const Callback<void()>& playEndCallback = {},
                                              const Callback<void()>& playStartCallback = {});
    static Ref<AudioSourceItem> PlayAudioClipInId(std::int32_t pathId, bool isLoop, const Callback<void()>& playEndCallback = {},
                                                  const Callback<void()>& playStartCallback = {});
    static void StopAudioClip(const Ref<AudioSourceItem>& item);

    /// The URL of the folder with all clips, next to the content.
    static std::string GetAudioRootUrl();
    static float GetMixVolume(const std::string& path, bool isBgm);

    // Reset when the game stops.
    static const std::int32_t &totalAudioClipCount, &totalAudioClipSize;                    // loaded clips, bytes of their files
    static const std::int32_t &totalDownloadAudioClipCount, &totalDownloadAudioClipSize;    // clips loaded since the start

private:
    struct Run;
    struct Lasting;
    static Run run;
    static Lasting lasting;

    static Ref<AudioSourceItem> TryGetOrCreateAudioSourceItem(const std::string& path, bool isBgm, bool isLoop);
    static Ref<AudioSource> TakeSource();
    static std::shared_ptr<AudioClipItem> GetOrLoadAudioClip(const std::string& path);
    static void ReleaseAudioSourceItem(Ref<AudioSourceItem> item);

    static void UpdateDownloadAudioClip();
    static Routine RoutineDownload(WebRequest request, std::shared_ptr<AudioClipItem> clipItem, bool isFromFile);
    static bool TryUseDownload(AudioClipItem& clipItem, const std::string& url, WebAnswer answer, bool isFromFile);
    static void UpdatePlayingList();
    static void UpdateUnloadAudioClip();
};

}    // namespace client
