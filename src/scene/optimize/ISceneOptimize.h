#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/base/Maths.h"
#include "engine/object/Transform.h"

namespace client {

/// What a whole scene offers to those who load it, on a component at its root:
///     SceneObject* models = Scene::Find("Main/Models");
///     auto* scene = models->GetComponentInParents<ISceneOptimize>(true);
///     scene->SetCenterPoint(&hero.GetTransform());
///     scene->StartLoadEngineAssets("scenes/village_main", [](bool ok) { ... });
class ISceneOptimize {
public:
    virtual ~ISceneOptimize() = default;

    /// Where somebody may stand who looks at the scene.
    virtual Vector3 GetSceneDriverPos() const = 0;
    /// Of the load that began last.
    virtual const std::string& GetEngineSceneBundleName() const = 0;

    /// What the scene is seen from: only what is near it is fetched and drawn. Without one that is the main camera.
    virtual void SetCenterPoint(Transform* centerPoint) = 0;

    /// Fetches meshes, materials, lightmaps and sky, small ones first. The callback gets whether all of that came, and the full
    /// ones follow. It comes after `WebGLPlatSetting::sceneAssetsTimeout` seconds at the latest, perhaps inside the call, and
    /// not at all when the scene goes before.
    virtual void StartLoadEngineAssets(const std::string& engineSceneBundleName,
                                       const Callback<void(bool)>& loadAllAssetsComplete) = 0;
};

}    // namespace client
