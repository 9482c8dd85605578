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

    Ref<AudioSource> audioSource;    // lent until the play has ended
    std::shared_ptr<AudioClipItem> clipItem;
    bool isBgm = false;
    float beginRealPlayTime = 0;    // 0 until it sounds
    Callback<void()> playStartCallback, playEndCallback;
};

/// Plays music and sounds by the paths of the audio setting. Clips come from the content server when they are first asked
/// for, stay on the disk, and leave the memory when nobody has used them for long.
///     WebGLWebAudio::PlayBgm("music/isle");
///     Ref<AudioSourceItem> rain = WebGLWebAudio::PlayAudioClip("weather/rain", true);
///     WebGLWebAudio::StopAudioClip(rain);    // harmless if it has ended
/// Each play that returned a handle ends with one call of its end callback, unless the game is stopped.
class WebGLWebAudio {
public:
    static void Describe();

    static void Initialize();
    static void Update();
    static void OnGameStop();
    /// Null: there are no sounds. Throws for a path that is there twice.
    static void SetAudioSetting(const WebGLWXAudioSetting* setting);

    /// Changes what plays as well. Music that was asked for while it was mute, and not stopped since, begins now.
    static void SetVolume(float volume, bool isBgm);

    /// In place of the music that plays.
    static void PlayBgm(const std::string& path);
    static void PlayBgmInId(std::int32_t pathId);
    static void StopBgm();

    /// Null when sounds are mute or the path is unknown. A clip that is loaded starts, and says so, inside this call.
    static Ref<AudioSourceItem> PlayAudioClip(const std::string& path, bool isLoop, const Callback<void()>& playEndCallback = {},
                                              const Callback<void()>& playStartCallback = {});
    static Ref<AudioSourceItem> PlayAudioClipInId(std::int32_t pathId, bool isLoop, const Callback<void()>& playEndCallback = {},
                                                  const Callback<void()>& playStartCallback = {});
    static void StopAudioClip(const Ref<AudioSourceItem>& item);

    /// Where the clips lie, beside the content.
    static const std::string& GetAudioRootUrl();
    static float GetMixVolume(const std::string& path, bool isBgm);

    // These end with the game.
    static const std::int32_t &totalAudioClipCount, &totalAudioClipSize;                    // loaded now; bytes of their files
    static const std::int32_t &totalDownloadAudioClipCount, &totalDownloadAudioClipSize;    // loaded since the start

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
