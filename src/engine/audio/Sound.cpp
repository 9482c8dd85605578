#include "engine/audio/Sound.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <vector>

#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/OutputDevice.h"
#include "engine/audio/SoundBuffer.h"
#include "engine/audio/Voice.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/object/Transform.h"

namespace engine {
namespace {

// How often to look for another sound card after the old one was unplugged.
constexpr double secondsBetweenSearches = 5;

struct Player {
    Ref<AudioSource> source;
    std::unique_ptr<Voice> voice;    // null while it is not heard
    unsigned start = 0;              // the source's `start` when the voice was created
    unsigned lastStart = 0;          // the source's `start` that was last handled
    bool isNew = false;              // the source was started or moved since the last update
    double end = 0;                  // clock time at which the sound ends by itself
    Voice::Setting setting;
};

/// A voice that its player has given up, but that the device still plays to its end or fades out.
struct EndingVoice {
    std::unique_ptr<Voice> voice;
    double latest;    // clock time at which the voice is destroyed at the latest
};

struct SoundState {
    std::vector<Player> players;
    std::vector<EndingVoice> endingVoices;
    std::unique_ptr<OutputDevice> device;
    bool isCard = false;    // a sound card, which may be unplugged for a while
    double lastUpdate = 0, nextSearch = 0;
    bool hasWarnedOfLimit = false;
};

SoundState& TheSound() {
    static auto* const state = new SoundState;
    return *state;
}

struct Ears {
    Vector3 position;
    Quaternion fromWorld = noRotation;
};

std::optional<Ears> FindEars() {
    const AudioListener* const listener = AudioListener::GetCurrent();
    if (!listener) return std::nullopt;
    return Ears{listener->GetTransform().GetPosition(), glm::conjugate(listener->GetTransform().GetRotation())};
}

Voice::Setting FindSetting(const AudioSource& source, const std::optional<Ears>& ears) {
    Voice::Setting setting{.volume = source.GetVolume(), .pitch = source.GetPitch()};
    if (!(source.spatialBlend > 0) || !ears) return setting;
    setting.blend = std::min(source.spatialBlend, 1.0f);
    const Vector3 way = ears->fromWorld * (source.GetTransform().GetPosition() - ears->position);
    const float distance = glm::length(way);
    if (!std::isfinite(distance)) return {.volume = 0, .pitch = setting.pitch};
    // Full up to one unit, half at two, a quarter at four.
    setting.volume *= glm::mix(1.0f, 1 / std::max(1.0f, distance), setting.blend);
    if (distance > 0) setting.direction = way / distance;
    return setting;
}

// A sound that has reached its end plays to the last sample. Any other sound fades out quickly, because cutting off a wave makes
// a click.
void Silence(Player& player, double now) {
    constexpr double longestFade = 0.05;    // seconds; a sound card mixes less than that at a time
    std::vector<EndingVoice>& endingVoices = TheSound().endingVoices;
    if (player.voice && endingVoices.size() < Sound::mostVoices) {
        const bool hasEnded = now >= player.end;
        if (!hasEnded) player.voice->FadeOut();
        endingVoices.push_back({std::move(player.voice), hasEnded ? std::numeric_limits<double>::infinity() : now + longestFade});
    }
    player.voice = nullptr;
}

// Sorts the players so that those to be heard come first, and returns their number.
std::size_t PickHeard(std::vector<Player>& players) {
    if (players.size() <= Sound::mostVoices) return players.size();
    if (!std::exchange(TheSound().hasWarnedOfLimit, true))
        Log::Warning("More than {0} sounds play at once: the quietest are not heard", Sound::mostVoices);
    const auto rank = [](const Player& player) {
        // Sounds that are already heard get a bonus, or two sounds of the same volume would take turns.
        const float volume = player.setting.volume * (player.voice ? 1.2f : 1.0f);
        return std::pair(volume > 0 && player.source->IsLooping(), volume);
    };
    std::ranges::stable_sort(players, std::greater(), rank);
    return Sound::mostVoices;
}

void CloseDevice() {
    SoundState& state = TheSound();
    for (Player& player : state.players) player.voice = nullptr;
    state.endingVoices.clear();
    SoundBuffer::DropAll();
    state.device = nullptr;
}

// Closes a sound card that was unplugged, and looks for another. The players then continue at the position given by the clock.
void ReopenLostCard(double now) {
    SoundState& state = TheSound();
    if (state.device && state.device->IsLost()) {
        Log::Warning("The sound card was unplugged: nothing will be heard until one is available again");
        CloseDevice();
        state.nextSearch = now;
    }
    if (state.device || now < state.nextSearch) return;
    state.nextSearch = now + secondsBetweenSearches;
    state.device = OutputDevice::OpenCard();
}

}    // namespace

void Sound::OpenCard() {
    Close();
    SoundState& state = TheSound();
    state.device = OutputDevice::OpenCard();
    state.isCard = state.device != nullptr;
    if (!state.device) Log::Warning("There is no sound card that works: nothing will be heard");
}

bool Sound::OpenFile(const Path& path) {
    Close();
    SoundState& state = TheSound();
    state.device = OutputDevice::OpenFile(path);
    state.lastUpdate = Clock::Seconds();
    return state.device != nullptr;
}

void Sound::Close() {
    CloseDevice();
    TheSound().isCard = false;
}

void Sound::Update() {
    SoundState& state = TheSound();
    const double now = Clock::Seconds();
    if (state.isCard) ReopenLostCard(now);
    if (state.device) {
        state.device->Advance(now - std::exchange(state.lastUpdate, now), [&] {
            for (const Player& player : state.players)
                if (player.voice) player.voice->Feed();
            for (const EndingVoice& ending : state.endingVoices) ending.voice->Feed();
        });
        std::erase_if(state.endingVoices, [&](const EndingVoice& ending) {
            return now >= ending.latest || ending.voice->IsOver() || ending.voice->HasStalled();
        });
    }
    std::erase_if(state.players, [&](Player& player) {
        player.isNew = player.source && player.source->start != player.lastStart && player.source->HasSoundLeft();
        if (player.isNew && !player.source->IsDelayed()) player.lastStart = player.source->start;
        const bool isPlaying = player.isNew || (player.source && player.source->IsPlaying());
        if (!isPlaying || player.source->start != player.start) Silence(player, now);
        if (!isPlaying && player.source) player.source->isRegistered = false;
        return !isPlaying;
    });
    if (!state.device) return;

    const std::optional<Ears> ears = FindEars();
    for (Player& player : state.players)
        player.setting = player.source->IsDelayed() ? Voice::Setting{.volume = 0} : FindSetting(*player.source, ears);
    const std::size_t heard = PickHeard(state.players);
    for (std::size_t i = heard; i < state.players.size(); ++i) Silence(state.players[i], now);
    for (std::size_t i = 0; i < heard; ++i) {
        Player& player = state.players[i];
        const AudioSource& source = *player.source;
        const auto& sound = source.GetClip()->GetSound();
        if (player.voice && player.voice->HasStalled()) player.voice = nullptr;
        if (!player.voice && sound && !source.IsDelayed()) {
            player.voice =
                std::make_unique<Voice>(source.GetClip().GetId(), sound, source.IsLooping(), source.FindVoiceStart(player.isNew));
            player.start = source.start;
        }
        if (player.voice) player.voice->Set(player.setting);
        player.end = source.FindEnd();
    }
}

std::size_t Sound::CountVoices() {
    const SoundState& state = TheSound();
    return state.endingVoices.size() + static_cast<std::size_t>(std::ranges::count_if(
                                           state.players, [](const Player& player) { return player.voice != nullptr; }));
}

void Sound::Add(AudioSource& source) {
    if (!std::exchange(source.isRegistered, true)) TheSound().players.push_back({.source = &source});
}

void Sound::Drop(AudioClip& clip) {
    for (Player& player : TheSound().players)
        if (player.voice && player.voice->GetClip() == clip.GetId()) Silence(player, Clock::Seconds());
    SoundBuffer::Drop(clip.GetId());
}

}    // namespace engine
