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

/// A slot for one map. The map is built while the map of the other slot is still shown:
///     slot.Initialize(root, data, name);
///     slot.StartLoadBaseAssets([](bool ok) { ... });    // now it can be shown; may be called before this returns
///     ...
///     slot.Update();    // in each frame
///     slot.Release();
/// The parts of a slot are created once and reused for each map.
class RScene {
public:
    void Initialize(const Ref<SceneObject>& root, const Ref<RSceneData>& newSceneData, const std::string& newSceneName);
    /// Does nothing if the slot is free, like `Update`.
    void Release();
    void Update();

    /// Loads the assets without which the map can't be shown, small versions first. The callback gets whether all were loaded. It
    /// is called after `WebGLPlatSetting::sceneAssetsTimeout` seconds at the latest, but never if the slot gets another map
    /// first.
    void StartLoadBaseAssets(const Callback<void(bool)>& complete);
    /// Loads the full-size versions.
    void LoadHdAssets();
    /// Applies the lightmaps and the sky of this map again.
    void ApplySurroundings();

    const std::string& GetSceneName() const { return sceneName; }
    const RSceneNodeTree& GetNodeTree() const { return nodeTree; }
    /// These return null for an unknown name.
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

    /// Distances for culling are measured from here.
    void SetFocusTransform(const Ref<SceneObject>& focus) { focusTransform = focus; }
    void SetCullingDistanceFactor(float factor);

private:
    /// Runs steps in order, and stops when one of them releases the map or starts another one in this slot.
    void RunSteps(std::initializer_list<void (*)(RScene&)> steps);
    /// Returns a callback for the end of loading one of the base assets. It does nothing if the slot has another map by then.
    Callback<void(bool)> CountBaseAsset();
    void OnBaseAssetLoaded(bool ok);

    bool isInitialized = false;    // has a map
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

    unsigned build = 0;    // counts `Initialize` and `Release`, to detect that the map has changed
    int waitLoadAssetsCount = 0;
    bool isLoadBaseAssetsFailed = false;
    float baseAssetsDeadline = 0;    // frame time
    Callback<void(bool)> baseAssetsComplete;
    Vector3 shadowLightRotation;
};

}    // namespace client
