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

/// Runs the sound services on the whole engine, without pictures. The test controls the time, a server in the test process
/// provides the clips, and the sound output is recorded to a file:
///     AddClip("bell", {{440, 2}});
///     WebGLWebAudio::PlayAudioClip("bell", false);
///     Run(3);
///     EXPECT_GT(Listen().HowLoud(440, 0.5, 1.5), 0.1);
/// Time stands still until the server has answered all requests. So a downloaded clip starts some frames after its request.
class AudioFixture : public testing::Test {
protected:
    static constexpr double frame = 0.02;    // seconds

    AudioFixture();
    ~AudioFixture() override;

    void RunFrame();
    void Run(double seconds);
    /// Skips a long time, with one frame a second.
    void Pass(int seconds);
    /// The sound since the beginning of the test or the last call. Time 0 is the first frame after that.
    Mix Listen();

    /// Adds a clip to the server and to the setting. Missing values of `fields` are filled in.
    void AddClip(const std::string& path, const std::vector<Tone>& tones, WebGLWXAudioSetting::AudioCliptem fields = {},
                 SoundFormat format = SoundFormat::Wav);
    void AddFile(const std::string& path, const std::string& bytes, WebGLWXAudioSetting::AudioCliptem fields = {});
    /// Sets what the server sends for a file, by its name without folders.
    void SetAnswer(const std::string& name, const std::string& bytes);
    /// Passes the setting to the web back end again.
    void UseSetting();
    /// Restarts the web back end, as a restart of the game does. Downloaded files stay on disk.
    static void StartAnew();

    /// The names of the files that were requested since the last call, without their folders.
    std::vector<std::string> TakeRequests();

    const Path folder = Path(testing::TempDir()) / ("audio-" + std::to_string(::getpid()));
    const Path cache = folder / "data/Assets";
    Ref<WebGLWXAudioSetting> setting;
    std::function<void()> onRequest;    // called on a server thread before it answers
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
