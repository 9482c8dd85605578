#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

class PipelineContext;

/// Which reflecting planes the current camera sees. Each counts with the box that it had when it was added.
class PlanarReflectionCullings {
public:
    /// Its object needs a mesh renderer.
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
        bool active = false;    // seen
    };
    static inline int planarReflectionId = 0;
    std::vector<PlanarReflectionInfo> planarReflectionInfos;
};

}    // namespace client
