#include "engine/audio/Voice.h"

#include <AL/al.h>
#include <AL/alext.h>

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "engine/audio/OutputDevice.h"
#include "engine/audio/SoundBuffer.h"
#include "engine/audio/SoundDecoder.h"

namespace engine {
namespace {

constexpr int piecesPerSecond = 4;

int GetNumber(unsigned source, int what) {
    int value = 0;
    alGetSourcei(source, what, &value);
    return value;
}

}    // namespace

Voice::Voice(std::int32_t clip, const std::shared_ptr<const EncodedSound>& sound, bool isLooping, double fromSecond)
    : clip(clip), isStereo(sound->channels == 2), whole(SoundBuffer::Get(clip, *sound)), isLooping(isLooping) {
    const std::int64_t from = std::clamp<std::int64_t>(std::llround(fromSecond * sound->rate), 0, sound->frames - 1);
    alGenSources(1, &source);
    alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
    if (whole) {
        alSourcei(source, AL_BUFFER, static_cast<int>(whole->GetName()));
        alSourcei(source, AL_LOOPING, isLooping);
        alSourcei(source, AL_SAMPLE_OFFSET, static_cast<int>(from));
        isDecoded = true;
    } else {
        this->sound = sound;
        decoder = std::make_unique<SoundDecoder>(*sound);
        if (from > 0) decoder->Seek(from);
        nextFrame = from;
        alGenBuffers(static_cast<int>(pieces.size()), pieces.data());
        for (const unsigned buffer : pieces) Fill(buffer);
        // OpenAL fades a sound in when it begins inside its buffer, which avoids a click. Here an offset of one sample is enough.
        if (from > 0) alSourcei(source, AL_SAMPLE_OFFSET, 1);
    }
}

Voice::~Voice() {
    alSourceStop(source);
    alSourcei(source, AL_BUFFER, 0);
    alDeleteSources(1, &source);
    if (!whole) alDeleteBuffers(static_cast<int>(pieces.size()), pieces.data());
}

void Voice::Set(const Setting& newSetting) {
    if (setting == newSetting) return;
    const bool isNew = !setting;
    setting = newSetting;
    alSourcef(source, AL_PITCH, setting->pitch);
    // OpenAL looks along -z.
    const Vector3 direction = glm::mix(forward, setting->direction, setting->blend);
    alSource3f(source, AL_POSITION, direction.x, direction.y, -direction.z);
    // A stereo clip ignores its position, because OpenAL's versions differ in how loud they play one that has a position. Instead, its
    // two channels turn with the sound: they stay 30 degrees beside its direction, and are farther apart if it is above or below.
    // In one direction above they must change sides, so a sound there sways with each nod of a head. This direction is 14 degrees ahead
    // of straight above, because cameras look down, which moves the sounds above them backwards. Below, it is the opposite one.
    const float ahead = direction.z - direction.y / 4;
    const float angle = std::atan2(-direction.x, ahead);
    const float spread = glm::mix(pi / 2, pi / 6, std::hypot(direction.x, ahead));
    const float angles[] = {angle + spread, angle - spread};
    if (isStereo) alSourcefv(source, AL_STEREO_ANGLES, angles);
    // The listener's gain gives a mono clip without a position its full level on both sides. Other sounds would be too loud.
    const float part = glm::mix(1.0f, OutputDevice::frontShare, setting->blend) * (isStereo ? OutputDevice::frontShare : 1);
    alSourcef(source, AL_GAIN, setting->volume * part);
    if (isNew) alSourcePlay(source);
}

void Voice::FadeOut() { alSourcef(source, AL_GAIN, 0); }

void Voice::Feed() {
    if (isDecoded) return;
    for (int played = GetNumber(source, AL_BUFFERS_PROCESSED); played > 0 && !isDecoded; --played) {
        unsigned buffer = 0;
        alSourceUnqueueBuffers(source, 1, &buffer);
        Fill(buffer);
    }
    hasStalled = IsStopped();    // the device ran out of buffers before the clip's end
}

void Voice::Fill(unsigned buffer) {
    if (isDecoded) return;
    const auto channels = static_cast<std::size_t>(sound->channels);
    // Samples that a damaged file lacks stay silent, so that the sound keeps its length.
    std::vector<std::int16_t> samples(static_cast<std::size_t>(sound->rate / piecesPerSecond) * channels);
    std::size_t filled = 0;
    while (filled < samples.size() && !isDecoded) {
        const auto left = static_cast<std::size_t>(sound->frames - nextFrame) * channels;
        const std::size_t size = std::min(left, samples.size() - filled);
        decoder->Read(std::span(samples).subspan(filled, size));
        filled += size;
        nextFrame += static_cast<std::int64_t>(size / channels);
        if (nextFrame < sound->frames) continue;
        isDecoded = !isLooping;
        nextFrame = 0;
        decoder->Seek(0);
    }
    alBufferData(buffer, channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                 static_cast<int>(filled * sizeof(std::int16_t)), sound->rate);
    alSourceQueueBuffers(source, 1, &buffer);
}

bool Voice::IsStopped() const { return GetNumber(source, AL_SOURCE_STATE) == AL_STOPPED; }
bool Voice::IsOver() const { return isDecoded && IsStopped(); }

}    // namespace engine
