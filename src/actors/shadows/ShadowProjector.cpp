/*
 * Keeps a projector placed relative to its target and owns the render feature that draws the
 * shadow. Creation may replace the materials by shared ones; enabling creates the feature if
 * needed and adds it to one camera for two passes, and disabling removes it. The light's direction
 * is read only when enabled in the world or on request, and the late frame works with the stored
 * value.
 */
#include "actors/shadows/ShadowProjector.h"

#include "actors/shadows/JxShadowProject.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "core/FrameOrder.h"
#include "core/host/SystemInfos.h"
#include "engine/graphics/components/Light.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "render/features/Features.h"
#include "scene/RSceneEngine.h"
#include "scene/optimize/SceneOptimize.h"

namespace client {

void ShadowProjector::Describe() {
    Description<ShadowProjector>("ShadowProjector")
        .Base<Component>()
        .Needs<Projector>()
        .FrameOrder(frameOrder::observer)
        .Stored("target", &ShadowProjector::target)
        .Stored("offset", &ShadowProjector::offset)
        .Stored("shadowCaster", &ShadowProjector::shadowCaster)
        .Stored("shadowReceive", &ShadowProjector::shadowReceive)
        .Field("shadowCasterMaterialId", &ShadowProjector::shadowCasterMaterialId)
        .Field("shadowReceiveMatrialId", &ShadowProjector::shadowReceiveMatrialId)
        .Stored("isUIProjector", &ShadowProjector::isUIProjector)
        .Stored("rtDimensionSize", &ShadowProjector::rtDimensionSize)
        .Method("SetProjectorSize", &ShadowProjector::SetProjectorSize)
        .Method("SetTarget", &ShadowProjector::SetTarget)
        .Method("UpdateForward", &ShadowProjector::UpdateForward);
}

// Defined here because the header only declares `JxShadowProject`, and `unique_ptr` needs the
// complete type to delete it.
ShadowProjector::ShadowProjector() = default;
ShadowProjector::~ShadowProjector() = default;

void ShadowProjector::OnCreated() {
    if (!SystemInfos::s_isAssetBundle) return;
    const auto take = [&](int id, Ref<Material>& material) {
        const Ref<Material> shared = MaterialDatas::GetSharedMaterial(id);
        // An unknown id leaves the stored material in place and records nothing, so `OnDestroyed`
        // releases just what was taken.
        if (!shared) return;
        material = shared;
        sharedMaterials.push_back(id);
    };
    take(shadowCasterMaterialId, shadowCaster);
    take(shadowReceiveMatrialId, shadowReceive);
}

void ShadowProjector::OnDestroyed() {
    // The feature uses these materials, so it goes before they are released. If both ids were the
    // same, the list holds it twice and it is released twice.
    projection = nullptr;
    for (const int id : std::exchange(sharedMaterials, {})) MaterialDatas::ReleaseSharedMaterial(id);
}

void ShadowProjector::OnEnabled() {
    // Kept while disabled, so enabling again reuses it, but the flags are applied anew.
    if (!projection) projection = std::make_unique<JxShadowProject>();
    projection->SetIsDraw(!isUIProjector);
    projection->SetIsInTransparent(isUIProjector);
    projection->SetIsInUI(isUIProjector);
    UpdateCullingMask();
    const CameraTagFlag cameras = isUIProjector ? CameraTagFlag::UICamera : CameraTagFlag::MainCamera;
    // Has to be the event that `JxShadowProject::Execute` tests for the same `isUIProjector`; with
    // another one the receivers would not be drawn.
    const PassEvent later = isUIProjector ? PassEvent::BeforeRenderingTransparents : PassEvent::AfterRenderingOpaques;
    for (const PassEvent passEvent : {PassEvent::BeforeEarlyDrawPass, later})
        Features::Instance().AddFeature(projection.get(), cameras, passEvent, true, nullptr, true);
    if (!isUIProjector) UpdateForward();
}

void ShadowProjector::OnDisabled() { Features::Instance().RemoveFeature(projection.get()); }

void ShadowProjector::UpdateCullingMask() {
    const Ref<Projector> projector = owner.GetComponent<Projector>();
    // Before the first enabling there is no feature yet, so a call then changes nothing;
    // `OnEnabled` makes up for it.
    if (!projection || !projector) return;
    projector->material = shadowReceive;
    projection->SetProjector(projector, isReplaceShadow ? shadowCaster : nullptr, rtDimensionSize);
}

void ShadowProjector::SetProjectorSize(float size) {
    if (const Ref<Projector> projector = owner.GetComponent<Projector>()) projector->orthographicSize = size;
}

void ShadowProjector::SetLightForward(Vector3 newOverrideLightForward) {
    overrideLightForward = newOverrideLightForward;
    UpdateForward();
}

void ShadowProjector::UpdateForward() {
    const Transform* light = nullptr;
    Vector3 turn;    // in the light's own axes
    if (SystemInfos::s_isAssetBundle) {
        if (const Light* hero = RSceneEngine::GetHeroLight()) light = &hero->GetTransform();
        turn = RSceneEngine::GetShadowLightRotation();
    } else if (const SceneObject* hero = Scene::Find("Main/Hero light")) {
        if (const SceneOptimize* scene = hero->GetParent()->GetComponent<SceneOptimize>()) {
            light = &hero->GetTransform();
            turn = scene->shadowLightRotation;
        }
    }
    // The product applies `turn` first and then the light's own rotation. Without a light the
    // direction is zero.
    lightForward = light ? light->GetRotation() * FromEuler(turn) * forward : Vector3();
}

void ShadowProjector::OnLateFrame() {
    if (!target) return;
    const Vector3 direction = IsSame(overrideLightForward, Vector3()) ? lightForward : overrideLightForward;
    // With a direction of (0, -1, 0) and an offset of -5, the projector is 5 above the target.
    GetTransform().SetPosition(target->GetPosition() + direction * offset);
    // After the move, as the direction to the target depends on the new position.
    GetTransform().LookAt(target->GetPosition(), target->GetUp());
}

}    // namespace client
