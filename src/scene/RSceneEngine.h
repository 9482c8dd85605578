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

/// Shows the maps of the game. There are two slots: while the next map is built in one and its first assets arrive, the map of the
/// other still shows. Scripts ask `RSceneLoads` for a map, and this class about the one that shows:
///     RSceneEngine.SetFocusTransform(hero)    -- what is drawn and fetched depends on how far away it is
///     RSceneEngine.GetLinkTransform("mill")
/// The objects of all maps lie below "Main", in an engine scene of its own. `docs/maps.md` tells how a change runs.
class RSceneEngine {
public:
    /// The scripts know the names of scenes.
    using GetSceneNameDelegate = Callback<std::string(int sceneId), struct GetSceneNameTag>;
    using CompleteCallback = Callback<void(bool)>;

    static void Describe();

    static void Initialize();
    static void Update();
    static void OnGameStop();

    // Of the map that shows. Nothing, or zeros, when it has no such thing, and before the first map.
    static SceneObject* GetLinkTransform(const std::string& name);
    /// Also switches what is linked below it.
    static void SetLinkTransformActive(const std::string& name, bool isActive);
    static ReflectionProbe* GetReflectionProbe();
    static MinimapCamera* GetMinimapCamera();
    static Light* GetHeroLight();
    /// Degrees about each axis, to be added to how the hero's light is turned.
    static Vector3 GetShadowLightRotation();
    static Vector2 TransformWorldToMinimapUV(Vector3 position);
    static Vector3 TransformMinimapUVToWorld(Vector2 uv);
    /// Larger values show things from farther away; 0 shows all.
    static void SetCullingDistanceFactor(float factor);

    /// What the player sees the world from. It stays from map to map.
    static void SetFocusTransform(const Ref<SceneObject>& focus);
    static void SetGetSceneNameAction(const GetSceneNameDelegate& action) { run.getSceneNameAction = action; }
    /// How often unused assets are unloaded, at most.
    static void SetUnloadUnusedAssetsTime(int seconds) { run.unloadUnusedAssetsTime = seconds; }

    /// For who has changed the lightmaps or the sky: those of the map that shows are back.
    static void ReapplySurroundings();

    // The steps of a change; `RSceneLoads` takes them one after the other.
    static Ref<RSceneDownloader> GetOrCreateSceneDownloader(const std::string& sceneName);
    /// Makes room for maps: the engine scene "empty" replaces what was there before, once. The callback comes when it stands.
    static void TryCreateEmptyCrateEngineScene(const Callback<void()>& complete);
    /// Builds a map, and shows it in place of the other one as soon as that can be done. False when it can't be built.
    static void InitializeScene(const std::string& sceneName, const Ref<RSceneData>& sceneData, const CompleteCallback& complete);

    /// Whether the server's order to change to a scene has to wait for the scene's files. Then `setStopActoin(true)` was
    /// called, and `setStopActoin(false)` follows when they are there, or can't be had; perhaps inside the call.
    static bool TryStopMsgForLoadScene(int msgId, int sceneId, const Callback<void(bool)>& setStopActoin);

private:
    struct Run {
        bool isInitialized = false;
        bool isEmptySceneCreated = false;
        std::vector<Callback<void()>> waitEmptyScene;    // until the root is there
        Ref<SceneObject> root;                           // "Main": all nodes of both slots lie below it
        std::array<std::shared_ptr<RScene>, 2> scenes;
        int curActiveSceneIndex = 0;
        Ref<SceneObject> focusTransform;
        std::unordered_map<std::string, Ref<RSceneDownloader>> sceneDownloaderDic;    // by map
        GetSceneNameDelegate getSceneNameAction;
        int unloadUnusedAssetsTime = 0;           // seconds
        double nextUnloadUnusedAssetsTime = 0;    // frame time; scripts may wish for one that never comes
    };
    static Run run;

    static RScene* GetActive() { return run.scenes[static_cast<std::size_t>(run.curActiveSceneIndex)].get(); }
    static void ReleaseScenes();
    static void OnEmptySceneCreated();
    static void ShowNext(const std::string& sceneName, bool ok);
    static void TryUnloadUnusedAssets();
};

}    // namespace client
