#pragma once

#include "core/Client.h"
#include "engine/graphics/drawing/RenderPipeline.h"
#include "engine/object/Component.h"

namespace client {

class QevRenderPipelineAsset;

/// The kernel of the render engine. It is there before anything else and outlives a restart of the game:
///     SRPEngine::StartUpEngine();           // before the first scene
///     SRPEngine::CheckRuntimeInstance();
///     SRPEngine::ExecuteUpdate();           // first in the root's frame
/// Its component keeps the frame count and runs the engine's routines.
class SRPEngine final : public Component {
public:
    static void Describe();

    /// Starts the services in their order; nothing when they run already.
    static void StartUpEngine();
    /// Makes sure that the component exists.
    static void CheckRuntimeInstance();
    /// For a restart: clears the screen, stops the services and drops the pipeline.
    static void DisposeEngine();

    /// Moves the frame clock, the scheduler and the temporary textures on. Whoever calls it sets `isAutoUpdate` to false.
    static void ExecuteUpdate();

    /// Makes the screen black.
    static void ClearColor();

    /// The active pipeline asset when it is one of ours.
    static QevRenderPipelineAsset* GetPipelineAsset();

    /// Destroys the asset with a change of the scene, or else with a restart.
    static void AddAsset(const Ref<Object>& asset, bool unloadWhenSceneChange);
    static void RemoveAsset(const Ref<Object>& asset);
    static void UnloadAllAssets();
    static void OnPrepareChangeScene();

    // Routines on the component; nothing, and 0, while it does not exist.
    static int ExecuteStartRoutine(Routine routine);
    static void ExecuteStopRoutine(int routine);
    static void ExecuteStopAllRoutines();

    /// Frames since the component was made, whoever updates the engine.
    static inline int FrameCount = 0;
    static inline bool isEngineRunning = false;
    /// The component updates the engine by itself.
    static inline bool isAutoUpdate = true;

    void OnCreated() override;
    void OnFrame() override;

private:
    static void InternalUpdate();
};

}    // namespace client
