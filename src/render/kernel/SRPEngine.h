#pragma once

#include "core/Client.h"
#include "engine/graphics/drawing/RenderPipeline.h"
#include "engine/object/Component.h"

namespace client {

class QevRenderPipelineAsset;

/// The core of the render engine. It starts before everything else and outlives a restart of the game:
///     SRPEngine::StartUpEngine();           // before the first scene
///     SRPEngine::CheckRuntimeInstance();
///     SRPEngine::ExecuteUpdate();           // first in the root's frame
/// Its component keeps the frame count and runs the engine's routines.
class SRPEngine final : public Component {
public:
    static void Describe();

    /// Starts the services in order. Does nothing if they are already running.
    static void StartUpEngine();
    /// Makes sure that the component exists.
    static void CheckRuntimeInstance();
    /// For a restart: clears the screen, stops the services and drops the pipeline.
    static void DisposeEngine();

    /// Advances the frame clock, the scheduler and the temporary textures. Set `isAutoUpdate` to false before you call it.
    static void ExecuteUpdate();

    /// Makes the screen black.
    static void ClearColor();

    /// The active pipeline asset, or null if it is of another class.
    static QevRenderPipelineAsset* GetPipelineAsset();

    /// Registers an asset to be destroyed at the next change of scene, or otherwise at the next restart.
    static void AddAsset(const Ref<Object>& asset, bool unloadWhenSceneChange);
    static void RemoveAsset(const Ref<Object>& asset);
    static void UnloadAllAssets();
    static void OnPrepareChangeScene();

    // Run routines on the component. While it does not exist, they do nothing and return 0.
    static int ExecuteStartRoutine(Routine routine);
    static void ExecuteStopRoutine(int routine);
    static void ExecuteStopAllRoutines();

    /// Frames since the component was created, no matter what updates the engine.
    static inline int FrameCount = 0;
    static inline bool isEngineRunning = false;
    /// Whether the component updates the engine by itself.
    static inline bool isAutoUpdate = true;

    void OnCreated() override;
    void OnFrame() override;

private:
    static void InternalUpdate();
};

}    // namespace client
