#include "engine/audio/AudioListener.h"

#include "engine/object/Describe.h"

namespace engine {
namespace {

std::vector<const AudioListener*> listeners;    // the enabled ones, the last enabled at the end

}    // namespace

void AudioListener::Describe() { Description<AudioListener>("AudioListener").Base<Component>(); }

const AudioListener* AudioListener::GetCurrent() { return listeners.empty() ? nullptr : listeners.back(); }

void AudioListener::OnEnabled() { listeners.push_back(this); }
void AudioListener::OnDisabled() { std::erase(listeners, this); }

}    // namespace engine
