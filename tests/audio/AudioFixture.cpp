#include "audio/AudioFixture.h"

#include <unistd.h>

#include <cmath>

#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "audio/hosts/WebGLWebAudio.h"
#include "core/host/WebGLPlatSetting.h"
#include "engine/audio/Sound.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/web/Web.h"
#include "render/kernel/SRPEngine.h"
#include "script/DescribeAll.h"
#include "support/WaitUntil.h"

namespace client {

AudioFixture::AudioFixture() {
    DescribeAll();
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    server.emplace([this](const Exchange& exchange) { return Answer(exchange); });
    Options options;
    options.isHeadless = true;
    options.step = frame;
    options.data = folder / "data";
    application.emplace(options, Application::Look{.title = "test", .isSilent = true});
    OpenSound();
    WebGLPlatSetting::Get().platType = WebGLPlatType::Android;
    WebGLUpdateUrl::SetCurUpdateUrl(server->Url("/cdn/Android"));
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    SRPEngine::isAutoUpdate = true;
    setting = MakeAsset<WebGLWXAudioSetting>();
    WebGLWebAudio::Initialize();
    RunFrame();
    log.Clear();
}

AudioFixture::~AudioFixture() {
    WebGLWebAudio::OnGameStop();
    WebGLWebAudio::SetAudioSetting(nullptr);
    for (const bool isBgm : {true, false}) WebGLWebAudio::SetVolume(1, isBgm);
    SRPEngine::DisposeEngine();
    application.reset();
    Clock::SetStep(0);
    WebGLUpdateUrl::SetCurUpdateUrl("");
    server.reset();
    std::filesystem::remove_all(folder);
}

void AudioFixture::OpenSound() { ASSERT_TRUE(Sound::OpenFile(folder / "mix.wav")); }

void AudioFixture::RunFrame() {
    application->RunFrame();
    WebGLWebAudio::Update();
    EXPECT_TRUE(WaitUntil([] { return Web::CountOpen() == 0; }, MainThread::RunPosted));
}

void AudioFixture::Run(double seconds) {
    for (long frames = std::lround(seconds / frame); frames > 0; --frames) RunFrame();
}

void AudioFixture::Pass(int seconds) {
    Clock::SetStep(1);
    while (seconds-- > 0) RunFrame();
    Clock::SetStep(frame);
}

Mix AudioFixture::Listen() {
    Sound::Close();
    Mix mix(folder / "mix.wav");
    OpenSound();
    return mix;
}

void AudioFixture::AddClip(const std::string& path, const std::vector<Tone>& tones, WebGLWXAudioSetting::AudioCliptem fields,
                           SoundFormat format) {
    if (fields.ext.empty()) fields.ext = format == SoundFormat::Mp3 ? ".mp3" : ".wav";
    for (const Tone& tone : tones) fields.length += static_cast<float>(tone.seconds);
    AddFile(path, MakeSound(tones, format), fields);
}

void AudioFixture::AddFile(const std::string& path, const std::string& bytes, WebGLWXAudioSetting::AudioCliptem fields) {
    fields.path = path;
    if (fields.md5.empty()) fields.md5 = "0a1b";
    if (fields.ext.empty()) fields.ext = ".wav";
    if (fields.size == 0) fields.size = static_cast<std::int32_t>(bytes.size());
    setting->audioList.push_back(fields);
    SetAnswer(WebGLUpdateUrl::EscapeName(Path(path).filename().string() + "_" + fields.md5 + fields.ext), bytes);
    UseSetting();
}

void AudioFixture::SetAnswer(const std::string& name, const std::string& bytes) {
    const std::lock_guard lock(mutex);
    files[name] = bytes;
}

void AudioFixture::UseSetting() { WebGLWebAudio::SetAudioSetting(setting.Get()); }

void AudioFixture::StartAnew() {
    WebGLWebAudio::OnGameStop();
    WebGLWebAudio::Initialize();
}

bool AudioFixture::Answer(const Exchange& exchange) {
    const std::string name = exchange.target.substr(exchange.target.rfind('/') + 1);
    std::string bytes;
    {
        const std::lock_guard lock(mutex);
        requests.push_back(name);
        bytes = files[name];
    }
    if (onRequest) onRequest();
    exchange.Answer(bytes.empty() ? 404 : 200, bytes);
    return true;
}

std::vector<std::string> AudioFixture::TakeRequests() {
    const std::lock_guard lock(mutex);
    return std::exchange(requests, {});
}

}    // namespace client
