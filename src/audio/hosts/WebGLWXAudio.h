#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "audio/hosts/IAudioHandler.h"
#include "audio/hosts/WebGLWXAudioSetting.h"
#include "engine/base/Callback.h"

namespace client {

/// The sounds of the WeChat host, which plays them itself. This keeps the books: what has been asked for, what plays, and
/// which finished clips the host still holds. Nothing here reaches the host yet: who connects it takes the new items from
/// `waitCreateClipQueue`, and puts finished ones into `audioClipPool`.
class WebGLWXAudio {
public:
    class ClipItem final : public IAudioHandler {
    public:
        static void Describe();

        void Play();
        void Stop();
        void OnPlayEndTimeOut();
        void Seek(float) override {}

        std::string path;    // after the choice of quality
        bool isBgm = false;
        bool loop = false;
        std::int32_t audioClipSize = 0;    // of its file
        float length = 0;                  // in seconds; 0 for music
        float volume = 1;
        float playTime = 0;    // when it started; 0 until then
        bool isPlaying = false, isEnded = false, isPlayEndTimeOut = false;
        int unloadTime = 0;    // in seconds: from then on the host may forget a finished one
        Callback<void()> playEndCallback, playStartCallback;
    };
    using Clips = std::vector<Ref<ClipItem>>;

    static void Describe();

    static void Initialize();
    static void Update();
    static void OnGameStop();
    /// Null: there are no sounds. Throws for a path that is there twice.
    static void SetAudioSetting(const WebGLWXAudioSetting* setting);

    static void SetVolume(float volume, bool isBgm);
    static void PlayBgm(const std::string& path);
    static void PlayBgmInId(std::int32_t pathId);
    static void StopBgm();
    /// Null when sounds are mute or the path is unknown.
    static Ref<ClipItem> PlayAudioClip(const std::string& path, bool isLoop, const Callback<void()>& playEndCallback = {},
                                       const Callback<void()>& playStartCallback = {});
    static Ref<ClipItem> PlayAudioClipInId(std::int32_t pathId, bool isLoop, const Callback<void()>& playEndCallback = {},
                                           const Callback<void()>& playStartCallback = {});
    static void StopAudioClip(const Ref<ClipItem>& item);

    // These end with the game.
    static std::int32_t &totalAudioClipCount, &totalAudioClipSize;    // that the host holds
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
