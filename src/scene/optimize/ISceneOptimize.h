#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/base/Maths.h"
#include "engine/object/Transform.h"

namespace client {

/// The interface for loading a complete scene, implemented by a component at the scene's root:
///     SceneObject* models = Scene::Find("Main/Models");
///     auto* scene = models->GetComponentInParents<ISceneOptimize>(true);
///     scene->SetCenterPoint(&hero.GetTransform());
///     scene->StartLoadEngineAssets("scenes/village_main", [](bool ok) { ... });
class ISceneOptimize {
public:
    virtual ~ISceneOptimize() = default;

    /// A place from which the scene can be viewed.
    virtual Vector3 GetSceneDriverPos() const = 0;
    /// The bundle given to the last `StartLoadEngineAssets`.
    virtual const std::string& GetEngineSceneBundleName() const = 0;

    /// Only objects near this point are loaded and drawn. Without one, the main camera is used.
    virtual void SetCenterPoint(Transform* centerPoint) = 0;

    /// Loads meshes, materials, lightmaps and sky, small versions first. The callback gets whether all of those were loaded; the
    /// full versions follow. It is called after `WebGLPlatSetting::sceneAssetsTimeout` seconds at the latest, maybe before this
    /// returns, but never if the scene is destroyed first.
    virtual void StartLoadEngineAssets(const std::string& engineSceneBundleName,
                                       const Callback<void(bool)>& loadAllAssetsComplete) = 0;
};

}    // namespace client
