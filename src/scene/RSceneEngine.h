#pragma once

#include <array>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"
#include "scene/data/RSceneData.h"

namespace engine {
class Light;
class ReflectionProbe;
}    // namespace engine

namespace client {

class MinimapCamera;
class RScene;
class RSceneDownloader;

/// Shows the maps of the game. There are two slots: while the next map is built in one of them, the other still shows the old
/// map. Scripts request a map from `RSceneLoads`, and query the current one here:
///     RSceneEngine.SetFocusTransform(hero)    -- distances for drawing and loading are measured from here
///     RSceneEngine.GetLinkTransform("mill")
/// The objects of all maps are below "Main", in an engine scene of their own. `docs/maps.md` describes a map change.
class RSceneEngine {
public:
    /// Returns the name of a scene; only scripts know it.
    using GetSceneNameDelegate = Callback<std::string(int sceneId), struct GetSceneNameTag>;
    using CompleteCallback = Callback<void(bool)>;

    static void Describe();

    static void Initialize();
    static void Update();
    static void OnGameStop();

    // These refer to the current map. They return null or zeros if it has no such object, or if there is no map yet.
    static SceneObject* GetLinkTransform(const std::string& name);
    /// Also switches the objects linked below it.
    static void SetLinkTransformActive(const std::string& name, bool isActive);
    static ReflectionProbe* GetReflectionProbe();
    static MinimapCamera* GetMinimapCamera();
    static Light* GetHeroLight();
    /// Degrees about each axis, to be added to the rotation of the hero's light.
    static Vector3 GetShadowLightRotation();
    static Vector2 TransformWorldToMinimapUV(Vector3 position);
    static Vector3 TransformMinimapUVToWorld(Vector2 uv);
    /// Larger values show objects from farther away; 0 shows all.
    static void SetCullingDistanceFactor(float factor);

    /// Distances for culling are measured from here. It is kept across map changes.
    static void SetFocusTransform(const Ref<SceneObject>& focus);
    static void SetGetSceneNameAction(const GetSceneNameDelegate& action) { run.getSceneNameAction = action; }
    /// The shortest time between two runs that unload unused assets.
    static void SetUnloadUnusedAssetsTime(int seconds) { run.unloadUnusedAssetsTime = seconds; }

    /// Restores the lightmaps and the sky of the current map after other code has replaced them.
    static void ReapplyLightmapsAndSky();

    /// False before the first map, and after another engine scene has replaced the maps.
    static bool HasMaps() { return static_cast<bool>(run.root); }

    // The steps of a map change, called by `RSceneLoads` in this order.
    static Ref<RSceneDownloader> GetOrCreateSceneDownloader(const std::string& sceneName);
    /// Loads the engine scene "empty" for the maps, once; it replaces the current engine scene. The callback is called when it is
    /// loaded.
    static void TryCreateEmptyCrateEngineScene(const Callback<void()>& complete);
    /// Builds a map, and replaces the current one by it as soon as its base assets are loaded. The callback gets false if it
    /// can't be built, or if another engine scene replaces the maps first.
    static void InitializeScene(const std::string& sceneName, const Ref<RSceneData>& sceneData, const CompleteCallback& complete);

    /// Whether the server's message to change to a scene has to wait for the scene's files. If so, `setStopActoin(true)` has been
    /// called, and `setStopActoin(false)` follows when the download has succeeded or failed, maybe before this returns.
    static bool TryStopMsgForLoadScene(int msgId, int sceneId, const Callback<void(bool)>& setStopActoin);

private:
    struct Run {
        bool isInitialized = false;
        bool isEmptySceneCreated = false;
        std::vector<Callback<void()>> waitEmptyScene;    // called once the root exists
        Ref<SceneObject> root;                           // "Main": the parent of all nodes of both slots
        std::array<std::shared_ptr<RScene>, 2> scenes;
        int curActiveSceneIndex = 0;
        CompleteCallback mapComplete;    // for the map that is being built
        Ref<SceneObject> focusTransform;
        std::unordered_map<std::string, Ref<RSceneDownloader>> sceneDownloaderDic;    // keyed by map
        GetSceneNameDelegate getSceneNameAction;
        int unloadUnusedAssetsTime = 0;           // seconds
        double nextUnloadUnusedAssetsTime = 0;    // frame time; may be far in the future, as scripts set the interval
    };
    static Run run;

    static RScene* GetActive() { return run.scenes[static_cast<std::size_t>(run.curActiveSceneIndex)].get(); }
    static void ReleaseScenes();
    static void LeaveMaps();
    static void OnEmptySceneCreated();
    static void ShowNext(const std::string& sceneName, bool ok);
    static void TryUnloadUnusedAssets();
};

}    // namespace client
