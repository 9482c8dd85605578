#pragma once

#include "core/Client.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"

namespace client {

/// A still picture of a skinned renderer, exactly where that is:
///     ActorGhost& ghost = ActorGhost::CreateActorGhost(skin);
///     ghost.owner.SetParent(&skin.owner, false);
///     if (ghost.Bake()) skin.SetEnabled(false);
///     ActorGhost::DestoryActorGhost(&ghost);
/// Free ones wait under the switched-off object "GhostPool".
class ActorGhost final : public Component {
public:
    static void Describe();

    static ActorGhost& CreateActorGhost(SkinnedMeshRenderer& skin);
    static void DestoryActorGhost(ActorGhost* ghost);

    /// Shows the pose of this moment.
    bool Bake();
    void OnDestroyed() override { TryDestoryMesh(); }

private:
    void Init(SkinnedMeshRenderer& skin);
    void Clear();
    void TryDestoryMesh();

    struct Run {
        std::vector<Ref<ActorGhost>> ghostList;    // free ones
        Ref<SceneObject> ghostRoot;
    };
    static Run run;

    Ref<SkinnedMeshRenderer> sourceSkinRender;
    Ref<MeshRenderer> meshRenderer;
    Ref<MeshFilter> meshFilter;
    int bakeId = 0;    // in `BakeMeshPools`
    Ref<Mesh> bakeMesh;
};

}    // namespace client
