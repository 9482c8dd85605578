#pragma once

#include <string>

#include "engine/base/Callback.h"
#include "scene/RSceneNodeTree.h"
#include "scene/light/RSceneEnvironment.h"
#include "scene/light/RSceneHeightFog.h"
#include "scene/light/RSceneLightmap.h"
#include "scene/light/RSceneReflectionProbes.h"
#include "scene/light/RSceneSkybox.h"
#include "scene/parts/RSceneCulling.h"
#include "scene/parts/RSceneEffects.h"
#include "scene/parts/RSceneMaterials.h"
#include "scene/parts/RSceneMeshs.h"

namespace client {

/// A place for one map. It is built while the map of the other slot still shows:
///     slot.Initialize(root, data, name);
///     slot.StartLoadBaseAssets([](bool ok) { ... });    // it can be shown; perhaps inside the call
///     ...
///     slot.Update();    // in each frame
///     slot.Release();
/// Its parts are made once and serve each map that it gets.
class RScene {
public:
    void Initialize(const Ref<SceneObject>& root, const Ref<RSceneData>& newSceneData, const std::string& newSceneName);
    /// Nothing to do for a free slot; so below.
    void Release();
    void Update();

    /// Loads what the map can't be shown without, small versions first. The callback gets whether all of it came; it comes after
    /// `WebGLPlatSetting::sceneAssetsTimeout` seconds at the latest, and not at all when the slot gets another map before.
    void StartLoadBaseAssets(const Callback<void(bool)>& complete);
    /// The full-size versions.
    void LoadHdAssets();
    /// The light and the sky of the world are those of this map again.
    void ApplySurroundings();

    const std::string& GetSceneName() const { return sceneName; }
    const RSceneNodeTree& GetNodeTree() const { return nodeTree; }
    /// Null for an unknown name; so below.
    TreeNode* GetLinkNode(const std::string& name) const;
    SceneObject* GetLinkTransform(const std::string& name) const;
    void SetLinkTransformActive(const std::string& name, bool isActive);
    ReflectionProbe* GetReflectionProbe() const;
    MinimapCamera* GetMinimapCamera() const { return nodeTree.GetMinimapCamera(); }
    Light* GetHeroLight() const { return nodeTree.GetHeroLight(); }
    /// Degrees about each axis.
    Vector3 GetShadowLightRotation() const { return shadowLightRotation; }
    Vector2 TransformWorldToMinimapUV(Vector3 position) const { return nodeTree.TransformWorldToMinimapUV(position); }
    Vector3 TransformMinimapUVToWorld(Vector2 uv) const { return nodeTree.TransformMinimapUVToWorld(uv); }

    /// What the player sees the map from.
    void SetFocusTransform(const Ref<SceneObject>& focus) { focusTransform = focus; }
    void SetCullingDistanceFactor(float factor);

private:
    /// Runs steps in order, as long as none of them leads to another map in this slot, or to none.
    void RunSteps(std::initializer_list<void (*)(RScene&)> steps);
    /// What tells that one of the base assets is there, or will not come. Later maps of this slot don't hear of it.
    Callback<void(bool)> CountBaseAsset();
    void OnBaseAssetLoaded(bool ok);

    bool isInitialized = false;    // it holds a map
    std::string sceneName;
    Ref<RSceneData> sceneData;
    RSceneEnvironment environment;
    RSceneNodeTree nodeTree;
    RSceneLightmap sceneLightmap;
    RSceneSkybox skybox;
    RSceneMeshs sceneMeshs;
    RSceneMaterials sceneMaterials;
    RSceneEffects sceneEffects;
    RSceneReflectionProbes reflectionProbes;
    RSceneCulling sceneCulling;
    RSceneHeightFog heightFog;
    Ref<SceneObject> focusTransform;

    unsigned build = 0;    // grows with each map, and with its end
    int waitLoadAssetsCount = 0;
    bool isLoadBaseAssetsFailed = false;
    float baseAssetsDeadline = 0;    // frame time
    Callback<void(bool)> baseAssetsComplete;
    Vector3 shadowLightRotation;
};

}    // namespace client
