#pragma once

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/startup/WebGLLoader.h"

namespace client {

/// Preloads content of the game while the player is at the login screen. Runs one step at a time, the lowest number first. A
/// failed step counts as done.
class PreloadSteps {
public:
    using Step = WebGLLoader::PreLoadStepType;
    using State = WebGLLoader::State;

    explicit PreloadSteps(WebGLLoader& loader) : loader(loader) {}

    void Add(Step step);
    void Stop(Step step);
    void RegisterGameBaseCallback(const Callback<void()>& callback);
    void Update();
    /// Resets all steps, so that they can be added again.
    void Clear();

private:
    void Run(Step step);
    void LoadLzmaAndLoadAB(Step step, const std::string& lzmaName);
    void LoadLoginCGAB();
    void LoadSpriteAtlas(const std::string& bundleName);
    void StealBundle(Step step, const std::string& bundleName);
    void Complete(Step step);
    void TryCallGameBaseCallback();

    State& StateOf(Step step) { return states[static_cast<std::size_t>(step)]; }

    WebGLLoader& loader;
    std::array<State, static_cast<std::size_t>(Step::Max)> states{};
    float nextPreloadTime = 0;
    Callback<void()> gameBaseLzmaLoadSuccCallback;
    Lifeline lifeline;
};

}    // namespace client
