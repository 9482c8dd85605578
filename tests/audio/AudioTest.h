#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <mutex>
#include <optional>

#include "audio/hosts/WebGLWXAudioSetting.h"
#include "core/Client.h"
#include "engine/app/Application.h"
#include "support/CapturedLog.h"
#include "support/LoopbackServer.h"
#include "support/Mix.h"
#include "support/Tones.h"

namespace client {

/// The sound services on the whole engine, without pictures. Time is handed in, a server in this program has the clips, and
/// what would be heard goes into a file:
///     AddClip("bell", {{440, 2}});
///     WebGLWebAudio::PlayAudioClip("bell", false);
///     Run(3);
///     EXPECT_GT(Listen().HowLoud(440, 0.5, 1.5), 0.1);
/// Until all answers of the server are there, time stands still; so a fetched clip begins some frames after it was asked for.
class AudioTest : public testing::Test {
protected:
    static constexpr double frame = 0.02;    // seconds

    AudioTest();
    ~AudioTest() override;

    void RunFrame();
    void Run(double seconds);
    /// A long time, a frame each second.
    void Pass(int seconds);
    /// What was heard since the test began, or since the last time; 0 is the time of the first frame behind that.
    Mix Listen();

    /// Puts a clip on the server and into the setting. `fields` is completed.
    void AddClip(const std::string& path, const std::vector<Tone>& tones, WebGLWXAudioSetting::AudioCliptem fields = {},
                 SoundFormat format = SoundFormat::Wav);
    void AddFile(const std::string& path, const std::string& bytes, WebGLWXAudioSetting::AudioCliptem fields = {});
    /// Hands the setting to the web back end once more.
    void UseSetting();
    /// The same start as after a restart of the game, with the files that players have by then.
    static void StartAnew();

    /// The files that reached the server since the last time, without folders.
    std::vector<std::string> TakeRequests();

    const Path folder = Path(testing::TempDir()) / ("audio-" + std::to_string(::getpid()));
    const Path cache = folder / "data/Assets";
    Ref<WebGLWXAudioSetting> setting;
    std::function<void()> onRequest;    // on a thread of the server, before it answers
    CapturedLog log;

private:
    bool Answer(const Exchange& exchange);
    void OpenSound();

    std::mutex mutex;    // guards what follows
    std::map<std::string, std::string> files;
    std::vector<std::string> requests;

    std::optional<LoopbackServer> server;
    std::optional<Application> application;
};

}    // namespace client
