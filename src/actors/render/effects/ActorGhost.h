#pragma once

#include "core/Client.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"

namespace client {

/// A still copy of a skinned renderer in its current pose, at the same place:
///     ActorGhost& ghost = ActorGhost::CreateActorGhost(skin);
///     ghost.owner.SetParent(&skin.owner, false);
///     if (ghost.Bake()) skin.SetEnabled(false);
///     ActorGhost::DestoryActorGhost(&ghost);
/// Unused ghosts are kept under the inactive object "GhostPool".
class ActorGhost final : public Component {
public:
    static void Describe();

    static ActorGhost& CreateActorGhost(SkinnedMeshRenderer& skin);
    static void DestoryActorGhost(ActorGhost* ghost);

    /// Copies the current pose.
    bool Bake();
    void OnLateFrame() override;
    void OnDestroyed() override { TryDestoryMesh(); }

private:
    void Init(SkinnedMeshRenderer& skin);
    void Clear();
    void TryDestoryMesh();

    struct Run {
        std::vector<Ref<ActorGhost>> ghostList;    // unused ones
        Ref<SceneObject> ghostRoot;
    };
    static Run run;

    Ref<SkinnedMeshRenderer> sourceSkinRender;
    Ref<MeshRenderer> meshRenderer;
    Ref<MeshFilter> meshFilter;
    int bakeId = 0;    // id in `BakeMeshPools`
    Ref<Mesh> bakeMesh;
};

}    // namespace client
