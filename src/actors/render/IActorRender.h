#pragma once

#include <vector>

#include "assets/pools/attach/MeshAttach.h"
#include "assets/pools/materials/MaterialAttach.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"

namespace client {

/// The interface of a figure for code that treats all figures alike: levels of detail and profiles.
class IActorRender {
public:
    virtual ~IActorRender() = default;

    virtual void SetUseMeshLODLevel(int level) = 0;
    virtual void SetUseMaterialLODLevel(int level) = 0;
    struct Attaches {
        Ref<MeshAttach> mesh;
        Ref<MaterialAttach> material;
    };
    virtual Attaches GetAttach() const = 0;
    virtual SceneObject& GetSceneObject() const = 0;
    virtual std::vector<Ref<SkinnedMeshRenderer>> GetSkinnedMeshRenderers() const = 0;
    /// Half the size of the largest bounding box among the renderers, in world space.
    virtual Vector3 GetBoundExtents() const = 0;
};

}    // namespace client
