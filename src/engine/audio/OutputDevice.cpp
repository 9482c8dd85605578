#include "engine/audio/OutputDevice.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/audio/QuietLibraries.h"
#include "engine/base/Log.h"

namespace engine {
namespace {

constexpr int fileRate = 48000;
// Voices decode a second ahead, which lasts only a tenth of a second at the highest pitch.
constexpr std::int64_t framesBetweenFeeds = fileRate / 20;

}    // namespace

std::unique_ptr<OutputDevice> OutputDevice::OpenCard() {
    const QuietLibraries quiet;
    std::unique_ptr<OutputDevice> output(new OutputDevice);
    output->device = alcOpenDevice(nullptr);
    return output->Start(nullptr) ? std::move(output) : nullptr;
}

std::unique_ptr<OutputDevice> OutputDevice::OpenFile(const Path& path) {
    const QuietLibraries quiet;
    std::unique_ptr<OutputDevice> output(new OutputDevice);
    SF_INFO info{};
    info.samplerate = fileRate;
    info.channels = 2;
    info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    output->file = sf_open(path.c_str(), SFM_WRITE, &info);
    if (!output->file) return nullptr;
    const auto openLoopback =
        reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    output->device = openLoopback ? openLoopback(nullptr) : nullptr;
    // No limiter: it adds a delay, and would hide a mix that is too loud.
    const int attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                              ALC_STEREO_SOFT,
                              ALC_FORMAT_TYPE_SOFT,
                              ALC_SHORT_SOFT,
                              ALC_FREQUENCY,
                              fileRate,
                              ALC_HRTF_SOFT,
                              ALC_FALSE,
                              ALC_OUTPUT_LIMITER_SOFT,
                              ALC_FALSE,
                              0};
    return output->Start(attributes) ? std::move(output) : nullptr;
}

bool OutputDevice::Start(const int* attributes) {
    if (!device) return false;
    context = alcCreateContext(device, attributes);
    if (!context || !alcMakeContextCurrent(context)) return false;
    alListenerf(AL_GAIN, 1 / frontShare);
    alDistanceModel(AL_NONE);    // the voices' volumes already include the distance
    return true;
}

OutputDevice::~OutputDevice() {
    const QuietLibraries quiet;
    if (context) {
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
    }
    if (device) alcCloseDevice(device);
    if (file) sf_close(file);
}

void OutputDevice::Advance(double seconds, const std::function<void()>& feed) {
    if (!file) return feed();
    static const auto render = reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    time += std::max(0.0, seconds);    // the clock may jump back when `Clock::SetStep` returns to real time
    std::vector<std::int16_t> samples;
    while (const std::int64_t frames =
               std::min<std::int64_t>(std::llround(time * fileRate) - writtenFrames, framesBetweenFeeds)) {
        feed();
        samples.resize(static_cast<std::size_t>(frames) * 2);
        render(device, samples.data(), static_cast<int>(frames));
        writtenFrames += frames;
        if (sf_writef_short(file, samples.data(), frames) == frames || std::exchange(hasFailed, true)) continue;
        Log::Error("Writing the sound file has failed: {0}", sf_strerror(file));
    }
}

bool OutputDevice::IsLost() const {
    int isConnected = ALC_TRUE;
    if (!file && alcIsExtensionPresent(device, "ALC_EXT_disconnect")) alcGetIntegerv(device, ALC_CONNECTED, 1, &isConnected);
    return !isConnected;
}

}    // namespace engine
