/*
 * Picks a mesh level of detail for registered figures from their size in the main camera's view.
 * `AddActor` creates an entry keyed by the id of the scene object, `OnEnable` queues it, and
 * `Update` walks the queue within a budget, measuring enabled figures and dropping disabled ones.
 * A figure must be added before it is enabled, because calls for an unknown id leave the queue
 * unchanged. All state is in the static `run`.
 */
#include "actors/render/WebGLActors.h"

#include <algorithm>
#include <array>

#include "engine/object/SceneObject.h"
#include "profiling/WebGLProfiles.h"
#include "render/optimize/culling/CPUCullingUtility.h"
#include "render/pipeline/Cameras.h"

namespace client {

WebGLActors::Run WebGLActors::run;

WebGLActors::Actor::Actor(IActorRender& actorRender)
    : actorRender(actorRender), attaches(actorRender.GetAttach()), boundExtents(actorRender.GetBoundExtents()) {
    // Tested at registration, so the attachments and the renderers' bounds must be in place before
    // `AddActor`.
    isVaildCulling = attaches.mesh && attaches.material && boundExtents != Vector3();
}

WebGLActors::Actor* WebGLActors::Find(const IActorRender& actorRender) {
    const auto actor = run.actorDic.find(actorRender.GetSceneObject().GetId());
    return actor == run.actorDic.end() ? nullptr : &actor->second;
}

void WebGLActors::AddActor(IActorRender& actorRender) {
    // Adding a figure twice keeps the first entry with its settings.
    run.actorDic.try_emplace(actorRender.GetSceneObject().GetId(), actorRender);
}

void WebGLActors::OnEnable(IActorRender& actorRender) {
    WebGLProfiles::OnActorEnable(actorRender);
    Actor* actor = Find(actorRender);
    if (!actor) return;
    actor->isEnabled = true;
    // A figure disabled and enabled again between two updates is still queued, so it must not be
    // added twice.
    if (!actor->IsQueued()) run.cullingActorList.Add(*actor);
}

/// `Update` removes the actor from the queue.
void WebGLActors::OnDisable(IActorRender& actorRender) {
    WebGLProfiles::OnActorDisable(actorRender);
    if (Actor* actor = Find(actorRender)) actor->isEnabled = false;
}

void WebGLActors::OnDestroy(IActorRender& actorRender) {
    WebGLProfiles::OnActorDestroy(actorRender);
    run.actorDic.erase(actorRender.GetSceneObject().GetId());
}

void WebGLActors::OnUnseen(const IActorRender& actorRender) {
    // Warns once until `OnGameStop`, and only while there is no main camera.
    if (run.isMissingCameraLogged || Cameras::mainCamera()) return;
    const SceneObject& figure = actorRender.GetSceneObject();
    for (const Camera* camera : Camera::All()) {
        const bool isOnScreen = !camera->target && camera->cullingMask.Has(figure.GetLayer());
        if (!isOnScreen || Cameras::GetCameraTag(camera) != CameraTag::Untagged) continue;
        run.isMissingCameraLogged = true;
        return Log::Warning("[WebGLActors] {0} stays hidden: no camera has the tag \"MainCamera\", and {1} has none", figure.name,
                            camera->owner.name);
    }
}

void WebGLActors::OnGameStop() {
    run.isInitialized = run.isMissingCameraLogged = false;
    run.actorDic.clear();
}

void WebGLActors::SetIsUseLODCulling(IActorRender& actorRender, bool useCulling, int lodLevelBias) {
    Actor* actor = Find(actorRender);
    if (!actor || (actor->isUseCulling == useCulling && actor->lodLevelBias == lodLevelBias)) return;
    actor->isUseCulling = useCulling;
    actor->lodLevelBias = lodLevelBias;
    // Applies the new bias at once instead of waiting for the figure's turn in the queue.
    CalcCulling(*actor);
    // With culling off `CalcCulling` returns early, so the last level would otherwise stay.
    if (!useCulling) actorRender.SetUseMeshLODLevel(0);
}

void WebGLActors::Update() {
    constexpr int budget = 100;
    if (!run.isInitialized) return;
    // An evaluation costs 2, so one call measures at most 50 figures. Those that `CalcCulling`
    // skips cost nothing.
    for (int cost = 0; cost < budget;) {
        Actor* actor = run.cullingActorIter.Next();
        if (!actor) return;
        if (actor->isEnabled)
            cost += CalcCulling(*actor);
        else
            actor->LeaveQueue();
    }
}

/// Returns the cost, which counts towards the budget of `Update`.
int WebGLActors::CalcCulling(Actor& actor) {
    constexpr std::array lodScreenSizes = {0.3f, 0.15f, 0.0f};    // the smallest screen size of each level
    constexpr int mostLevel = static_cast<int>(lodScreenSizes.size()) - 1, evaluation = 2;
    if (!actor.isUseCulling || !actor.isVaildCulling || !actor.isEnabled) return 0;
    const Transform& transform = actor.actorRender.GetSceneObject().GetTransform();
    // The extents are in world space, so a new scale makes the stored ones stale.
    if (const Vector3 scale = transform.GetWorldScale(); !IsSame(scale, actor.oldWScale)) {
        actor.oldWScale = scale;
        actor.boundExtents = actor.actorRender.GetBoundExtents();
    }
    const float size = CPUCullingUtility::CalcEvaluteSize(Cameras::s_mainCameraPosition, Cameras::s_mainCameraFOV,
                                                          transform.GetPosition(), actor.boundExtents);
    // The sizes must descend, as the first match wins: 0.2 fails 0.3 but reaches 0.15, giving
    // level 1. A bias of 5 then makes 6, clamped to 2.
    const auto level = std::find_if(lodScreenSizes.begin(), lodScreenSizes.end(), [=](float least) { return size >= least; });
    const std::int64_t found = level == lodScreenSizes.end() ? 0 : level - lodScreenSizes.begin();
    const int wanted = static_cast<int>(std::clamp<std::int64_t>(found + actor.lodLevelBias, 0, mostLevel));
    // Switches the mesh only when the level differs.
    if (actor.attaches.mesh && actor.attaches.mesh->GetUseLodLevel() != wanted) actor.actorRender.SetUseMeshLODLevel(wanted);
    return evaluation;
}

}    // namespace client
