/*
 * Freezes the pose of a skinned renderer into a pooled mesh that an ordinary mesh renderer draws.
 * A ghost is taken from the list of unused ones or created, stays hidden until a bake succeeds,
 * and then follows the material of its source every late frame. Giving it back releases the mesh
 * and parks the object for the next figure.
 */
#include "actors/render/effects/ActorGhost.h"

#include "assets/pools/meshes/BakeMeshPools.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {
namespace {

constexpr std::size_t mostFreeGhosts = 21;

}    // namespace

ActorGhost::Run ActorGhost::run;

void ActorGhost::Describe() { Description<ActorGhost>("ActorGhost").Base<Component>().Needs<MeshFilter>().Needs<MeshRenderer>(); }

ActorGhost& ActorGhost::CreateActorGhost(SkinnedMeshRenderer& skin) {
    Ref<ActorGhost> ghost;
    // Entries turn null when their objects are destroyed, so the loop discards these until it
    // finds a living ghost.
    while (!ghost && !run.ghostList.empty()) {
        ghost = run.ghostList.back();
        run.ghostList.pop_back();
    }
    if (!ghost) ghost = SceneObject::Create("ghost").AddComponent<ActorGhost>();
    // A reused ghost is still under the inactive pool object here; the caller has to give it
    // another parent before it can be seen.
    ghost->Init(skin);
    return *ghost;
}

void ActorGhost::Init(SkinnedMeshRenderer& skin) {
    owner.name = "ghost_" + skin.owner.name;
    sourceSkinRender = &skin;
    meshRenderer = owner.GetComponent<MeshRenderer>();
    meshRenderer->SetEnabled(false);
    meshFilter = owner.GetComponent<MeshFilter>();
}

bool ActorGhost::Bake() {
    if (!sourceSkinRender) {
        Log::Error("ActorGhost BakeFaild! sourceSkinRender is null {0}", owner.name);
        return false;
    }
    TryDestoryMesh();
    bakeId = BakeMeshPools::Instance().GetBakeMesh(sourceSkinRender.Get(), bakeMesh);
    if (bakeId <= 0) {
        Log::Error("GetBakeMesh 失败! {0}", owner.name);
        return false;
    }
    // A mesh with another vertex count is never shown; it goes back to the pool at once.
    if (const int count = bakeMesh->GetVertexCount(), wanted = sourceSkinRender->mesh->GetVertexCount(); count != wanted) {
        Log::Error("生成的Mesh顶点数量不一致 {0} bakeMesh:{1} sourceMesh:{2}", owner.name, count, wanted);
        TryDestoryMesh();
        return false;
    }
    // The copy must be visible to the same cameras and lights.
    owner.SetLayer(sourceSkinRender->owner.GetLayer());
    meshRenderer->renderingLayers = sourceSkinRender->renderingLayers;
    meshRenderer->castsShadows = sourceSkinRender->castsShadows;
    meshRenderer->SetMaterial(sourceSkinRender->GetMaterial());
    meshFilter->mesh = bakeMesh;
    meshRenderer->SetEnabled(true);
    return true;
}

/// The figure's material may be a clone. When the figure gives it back, another one may get it and change its colours.
void ActorGhost::OnLateFrame() {
    if (sourceSkinRender) meshRenderer->SetMaterial(sourceSkinRender->GetMaterial());
}

void ActorGhost::TryDestoryMesh() {
    // The id is zeroed as it is handed back, so that the call from OnDestroyed after Clear can't
    // release the same mesh twice.
    if (bakeId > 0) BakeMeshPools::Instance().ReleaseBakeMesh(std::exchange(bakeId, 0));
    bakeMesh = nullptr;
}

void ActorGhost::Clear() {
    TryDestoryMesh();
    meshRenderer->SetEnabled(false);
    meshRenderer->materials.clear();
    meshFilter->mesh = nullptr;
    sourceSkinRender = nullptr;
}

void ActorGhost::DestoryActorGhost(ActorGhost* ghost) {
    if (!ghost) return;
    ghost->Clear();
    // A ghost that is destroyed with its figure exists until the end of the frame, but must not be reused.
    if (ghost->owner.IsDestroying()) return;
    // With 21 ghosts parked, the next one is destroyed instead.
    if (run.ghostList.size() >= mostFreeGhosts) return Destroy(&ghost->owner);
    if (!run.ghostRoot) {
        run.ghostRoot = &SceneObject::Create("GhostPool");
        run.ghostRoot->isKeptAcrossScenes = true;
        run.ghostRoot->SetActive(false);
    }
    run.ghostList.push_back(ghost);
    // Moves the ghost out of the figure, whose destruction would otherwise take it along.
    ghost->owner.SetParent(run.ghostRoot.Get(), false);
}

}    // namespace client
