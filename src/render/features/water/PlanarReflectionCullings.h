#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

class PipelineContext;

/// Finds the reflecting planes that the current camera sees. Each plane keeps the bounding box that it had when it was added.
class PlanarReflectionCullings {
public:
    /// The object of the transform needs a mesh renderer.
    void AddPlanar(const Ref<Transform>& transform, Vector3 normalDir, float clipPlaneOffset);
    void RemovePlanar(const Ref<Transform>& transform);
    void RemoveAllPlanars() { planarReflectionInfos.clear(); }

    void TryCulling(PipelineContext& pipelineContext) { FrustumCulling(pipelineContext); }
    void FrustumCulling(PipelineContext& pipelineContext);
    bool IsEnableReflection(const Ref<Transform>& transform) const;

private:
    struct PlanarReflectionInfo {
        int id;
        Ref<Transform> transform;
        Vector3 center, extents;
        bool active = false;    // seen by the camera
    };
    static inline int planarReflectionId = 0;
    std::vector<PlanarReflectionInfo> planarReflectionInfos;
};

}    // namespace client
