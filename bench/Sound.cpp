// The cost of sound, compared with the libraries alone.
#include "engine/audio/Sound.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <benchmark/benchmark.h>
#include <unistd.h>

#include "audio/hosts/WebGLWebAudio.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/DescribeAudio.h"
#include "engine/audio/SoundDecoder.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/base/MemoryUse.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "render/kernel/SRPEngine.h"
#include "script/DescribeAll.h"
#include "support/Tones.h"

namespace engine {
namespace {

constexpr int soundCount = 32;
// The mix has 48000 frames per second, and 48000 / 60 = 800. BareLoop must render as much as
// Stage::RunFrame advances.
constexpr int framesPerStep = 800;    // a sixtieth of a second

// Made at the first call and then kept. The benchmarks call it before their loops, so making the
// sound is not timed.
const std::string& Hum() {
    static const std::string hum = MakeSound({{200, 2}});
    return hum;
}

const std::string& ThreeMinutesOfMusic() {
    static const std::string music = [] {
        std::vector<Tone> tones;
        // 720 tones of a quarter second make 180 seconds. As 7 and 24 have no common factor, the
        // pitch runs through 24 different multiples of 110 before it repeats: 110, 880, 1650,
        // 2420, 550 and so on.
        for (int i = 0; i < 720; ++i) tones.push_back({110.0 * (1 + i * 7 % 24), 0.25});
        return MakeSound(tones, SoundFormat::Mp3);
    }();
    return music;
}

/// A scene whose sound is written to a file.
struct Stage {
    // The types are described before the first object is created. The file name is already set
    // here, as member initializers run before this body.
    Stage() {
        DescribeObjects();
        DescribeAudio();
        Clock::Advance(0);
        Sound::OpenFile(file);
        SceneObject::Create("head").AddComponent<AudioListener>();
    }
    // The scene goes first, while the sound output is still open, and the file is removed only
    // after it has been closed.
    ~Stage() {
        Scene::Clear();
        Sound::Close();
        std::filesystem::remove(file);
    }
    void RunFrame() {
        // A fixed step makes each frame ask for the same amount of sound, however fast the
        // benchmark runs.
        Clock::Advance(1.0 / 60);
        Sound::Update();
    }
    // The process number keeps parallel runs apart. Two stages at once in one process would share
    // the file.
    const Path file = std::filesystem::temp_directory_path() / ("bench_" + std::to_string(::getpid()) + ".wav");
};

// The place and volume of a sound that moves on a circle and fades in and out.
struct Move {
    // Neighbouring sounds are 0.07 radians apart, and the volume stays between 0.1 and 0.9. Step 1
    // of sound 2 gives an angle of 0.15 and a volume of about 0.67. The volume is calculated from
    // the angle, so the angle must stay declared before it.
    explicit Move(int step, int sound)
        : angle(static_cast<float>(step + sound * 7) * 0.01f), volume(0.5f + 0.4f * std::sin(angle * 3)) {}
    Vector3 Place() const { return {std::sin(angle) * 3, 0, std::cos(angle) * 3}; }
    float angle, volume;
};

// Moves the sounds exactly as BareLoop does, so the difference between the two is what the engine
// adds. Change both together.
void FrameOfMovingSounds(benchmark::State& bench) {
    Stage stage;
    const Ref<AudioClip> clip = AudioClip::Decode(Hum());
    std::vector<AudioSource*> sources;
    for (int i = 0; i < soundCount; ++i) {
        AudioSource& source = *SceneObject::Create("sound").AddComponent<AudioSource>();
        source.SetClip(clip);
        source.SetLooping(true);
        source.spatialBlend = 1;
        source.Play();
        sources.push_back(&source);
    }
    int step = 0;
    for (auto _ : bench) {
        ++step;
        for (int i = 0; i < soundCount; ++i) {
            const Move move(step, i);
            sources[static_cast<std::size_t>(i)]->SetVolume(move.volume);
            sources[static_cast<std::size_t>(i)]->GetTransform().SetPosition(move.Place());
        }
        stage.RunFrame();
    }
}
BENCHMARK(FrameOfMovingSounds);

void BareLoop(benchmark::State& bench) {
    // Loopback is an extension, so its functions are looked up by name at run time.
    const auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    const auto render = reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    // A loopback device plays nothing by itself. It mixes only when render is called, so the loop
    // sets the pace.
    ALCdevice* const device = open(nullptr);
    const int attributes[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT, ALC_FREQUENCY, 48000, 0};
    ALCcontext* const context = alcCreateContext(device, attributes);
    alcMakeContextCurrent(context);
    const auto sound = SoundDecoder::Examine(Hum());
    // One sample per frame is enough only because the hum has one channel. OpenAL also places only
    // mono buffers in space.
    std::vector<std::int16_t> samples(static_cast<std::size_t>(sound->frames));
    SoundDecoder(*sound).Read(samples);
    unsigned buffer = 0, sources[soundCount];
    alGenBuffers(1, &buffer);
    // The size is in bytes, and a sample has two.
    alBufferData(buffer, AL_FORMAT_MONO16, samples.data(), static_cast<int>(samples.size() * 2), sound->rate);
    alGenSources(soundCount, sources);
    for (const unsigned source : sources) {
        alSourcei(source, AL_BUFFER, static_cast<int>(buffer));
        alSourcei(source, AL_LOOPING, AL_TRUE);
        alSourcePlay(source);
    }
    // Two channels, so 1600 samples for 800 frames.
    std::vector<std::int16_t> mix(framesPerStep * 2);
    int step = 0;
    for (auto _ : bench) {
        ++step;
        for (int i = 0; i < soundCount; ++i) {
            const Move move(step, i);
            const Vector3 place = move.Place();
            alSourcef(sources[i], AL_GAIN, move.volume);
            // OpenAL looks along the negative z axis, so z changes its sign.
            alSource3f(sources[i], AL_POSITION, place.x, place.y, -place.z);
        }
        render(device, mix.data(), framesPerStep);
        benchmark::DoNotOptimize(mix.data());
    }
    // A buffer can't be deleted while a source still uses it, so the sources go first. Likewise
    // the context must not be current when it is destroyed, and the device is closed last.
    alDeleteSources(soundCount, sources);
    alDeleteBuffers(1, &buffer);
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context);
    alcCloseDevice(device);
}
BENCHMARK(BareLoop);

// After a game has played many clips, it keeps them in memory and checks in each frame which ones to unload.
void FrameWithAThousandIdleClips(benchmark::State& bench) {
    using Audio = client::WebGLWebAudio;
    Stage stage;
    client::DescribeAll();
    client::SRPEngine::StartUpEngine();
    client::SRPEngine::CheckRuntimeInstance();
    // Sets the global data path and the local name together, so the client looks for its files in
    // the folder that is filled below.
    const Path folder = DeviceFacts::Get().dataPath = stage.file.native() + ".clips";
    const std::string tick = MakeSound({{200, 0.1}});
    const auto setting = MakeAsset<client::WebGLWXAudioSetting>();
    for (int i = 0; i < 1000; ++i) {
        const std::string name = "clip" + std::to_string(i);
        // The file name has an underscore that the list entry lacks: the entry "clip7" with ".wav"
        // belongs to "clip7_.wav".
        WriteFile(folder / "Assets" / (name + "_.wav"), tick);
        setting->audioList.push_back({.path = name, .ext = ".wav", .size = static_cast<int>(tick.size())});
    }
    Audio::SetAudioSetting(setting.Get());
    Audio::Initialize();
    // Playing a clip requests it, and stopping it at once leaves it idle.
    for (const auto& clip : setting->audioList) Audio::StopAudioClip(Audio::PlayAudioClip(clip.path, false));
    // Loading needs posted calls, routines and updates to go on, so all three are run by hand
    // until every clip is counted. Only then does the timing start.
    while (Audio::totalAudioClipCount < 1000) {
        MainThread::RunPosted();
        FrameCalls::RunRoutines();
        Audio::Update();
    }
    for (auto _ : bench) {
        Audio::Update();
        stage.RunFrame();
    }
    Audio::OnGameStop();
    client::SRPEngine::DisposeEngine();
    Web::Stop();
    // The folder goes last, when nothing that reads from it is running any more.
    std::filesystem::remove_all(folder);
}
BENCHMARK(FrameWithAThousandIdleClips);

void StartThreeMinutesOfMp3(benchmark::State& bench) {
    Stage stage;
    AudioSource& source = *SceneObject::Create("music").AddComponent<AudioSource>();
    // This also creates the music before the memory is read, so the file itself is not counted as
    // held.
    const auto fileSize = static_cast<double>(ThreeMinutesOfMusic().size());
    const std::int64_t before = MemoryUse::Read().inUse;
    for (auto _ : bench) {
        source.SetClip(AudioClip::Decode(ThreeMinutesOfMusic()));
        source.Play();
        Sound::Update();
        // Completes pending destroys in each pass, so that they don't pile up and distort the
        // memory figure.
        FinishDestroys();
    }
    // Compares with the compressed size: 1.00 means that the game holds as much again as the file.
    const double held = static_cast<double>(MemoryUse::Read().inUse - before) / fileSize;
    bench.SetLabel(Format("holds {0:0.00} times the file", held));
}
BENCHMARK(StartThreeMinutesOfMp3)->Unit(benchmark::kMicrosecond);

void DecodeThreeMinutesOfMp3(benchmark::State& bench) {
    // The headers are examined once, outside the timed loop.
    const auto sound = SoundDecoder::Examine(ThreeMinutesOfMusic());
    for (auto _ : bench) {
        std::vector<std::int16_t> samples(static_cast<std::size_t>(sound->frames));
        // A new decoder starts at the beginning of the music in each pass. The buffer is new too,
        // so its allocation is timed.
        SoundDecoder(*sound).Read(samples);
        benchmark::DoNotOptimize(samples.data());
    }
}
BENCHMARK(DecodeThreeMinutesOfMp3)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace engine
