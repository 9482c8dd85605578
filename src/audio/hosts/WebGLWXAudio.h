#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "audio/hosts/IAudioHandler.h"
#include "audio/hosts/WebGLWXAudioSetting.h"
#include "engine/base/Callback.h"

namespace client {

/// Plays sounds on WeChat, where the host itself plays them. This class only keeps track of the requested sounds, the playing
/// ones, and the finished clips that the host still holds. It is not connected to the host yet. The connection must take new
/// items from `waitCreateClipQueue` and put finished ones into `audioClipPool`.
class WebGLWXAudio {
public:
    class ClipItem final : public IAudioHandler {
    public:
        static void Describe();

        void Play();
        void Stop();
        void OnPlayEndTimeOut();
        void Seek(float) override {}

        std::string path;    // path of the clip in the chosen quality
        bool isBgm = false;
        bool loop = false;
        std::int32_t audioClipSize = 0;    // size of its file in bytes
        float length = 0;                  // in seconds; 0 for music
        float volume = 1;
        float playTime = 0;    // time at which it started; 0 before that
        bool isPlaying = false, isEnded = false, isPlayEndTimeOut = false;
        int unloadTime = 0;    // time in seconds after which the host may unload the finished clip
        Callback<void()> playEndCallback, playStartCallback;
    };
    using Clips = std::vector<Ref<ClipItem>>;

    static void Describe();

    static void Initialize();
    static void Update();
    static void OnGameStop();
    /// Null: no sounds. Throws if a path occurs twice.
    static void SetAudioSetting(const WebGLWXAudioSetting* setting);

    static void SetVolume(float volume, bool isBgm);
    static void PlayBgm(const std::string& path);
    static void PlayBgmInId(std::int32_t pathId);
    static void StopBgm();
    /// Returns null if sounds are muted or the path is unknown.
    static Ref<ClipItem> PlayAudioClip(const std::string& path, bool isLoop, const Callback<void()>& playEndCallback = {},
                                       const Callback<void()>& playStartCallback = {});
    static Ref<ClipItem> PlayAudioClipInId(std::int32_t pathId, bool isLoop, const Callback<void()>& playEndCallback = {},
                                           const Callback<void()>& playStartCallback = {});
    static void StopAudioClip(const Ref<ClipItem>& item);

    // Reset when the game stops.
    static std::int32_t &totalAudioClipCount, &totalAudioClipSize;    // clips that the host holds
    static const Clips& playingList;
    static Clips& waitCreateClipQueue;
    static std::map<std::string, Clips>& audioClipPool;    // finished clips, by path

private:
    struct Run;
    struct Lasting;
    static Run run;
    static Lasting lasting;

    static std::string GetAudioQualityPath(const std::string& path);
    static Ref<ClipItem> TryCreateClipItem(const std::string& path, bool isBgm, bool isLoop, float length);
    static void TryUpdateAudioClipEnd();
    static void TryUpdateUnloadClip();
    static void Forget(const ClipItem& item);
};

}    // namespace client
