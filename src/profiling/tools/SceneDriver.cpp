#include "profiling/tools/SceneDriver.h"

#include "actors/render/ActorRender.h"
#include "core/util/GameLayers.h"
#include "engine/base/Log.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/Camera.h"
#include "engine/input/Input.h"
#include "engine/object/Describe.h"
#include "engine/physics/Physics.h"
#include "engine/tween/TweenManager.h"
#include "engine/ui/ImmediateUI.h"
#include "profiling/tools/EditorAids.h"
#include "root/GameRoot.h"
#include "scene/optimize/SceneOptimizeMgr.h"

namespace client {
namespace {

constexpr const char* controllerPath = "Game/Actors/Role/1201/1201Shared/1201_Controller2";
constexpr float stepLength = 8;    // metres that a held key looks ahead
constexpr float turnSpeed = 10;
constexpr float panelSize = 100;    // pixels
constexpr float flyStep = 2, flySeconds = 0.2f;
constexpr int idle = 0, walking = 1;

void SetStatus(const Ref<Animator>& animator, int status) {
    if (animator) animator->SetInteger("status", status);
}

}    // namespace

void SceneDriver::Describe() {
    Description<SceneDriver>("SceneDriver")
        .Base<Component>()
        .Field("actorAsset", &SceneDriver::actorAsset)
        .Field("cameraFollow", &SceneDriver::cameraFollow)
        .Field("minFlyOffset", &SceneDriver::minFlyOffset)
        .Field("maxFlyHeight", &SceneDriver::maxFlyHeight)
        .Property("Player", &SceneDriver::GetPlayer, &SceneDriver::SetPlayer)
        .Field("animator", &SceneDriver::animator)
        .Field("moveable", &SceneDriver::moveable)
        .Field("moveSpeed", &SceneDriver::moveSpeed)
        .Field("curFlyHeight", &SceneDriver::curFlyHeight)
        .Field("isFly", &SceneDriver::isFly)
        .Field("isFlyUp", &SceneDriver::isFlyUp)
        .Field("isFlyDown", &SceneDriver::isFlyDown)
        .Field("wing", &SceneDriver::wing);
}

void SceneDriver::OnCreated() {
    if (GameRoot::Instance()) {
        Destroy(&owner);
        return;
    }
    InitActor();
}

void SceneDriver::InitActor() {
    actorAsset = {"cg/1201_prefab", "1201"};
    if (const Ref<SceneObject> original = EditorResourceMgr::LoadSceneObject(actorAsset.bundleName, actorAsset.assetName))
        SetPlayer(&Clone(*original));
}

void SceneDriver::SetPlayer(const Ref<SceneObject>& newPlayer) {
    player = newPlayer;
    animator = nullptr;
    moveable = nullptr;
    if (!player) return;

    if (auto* const render = player->GetComponent<ActorRender>()) render->SetIsCastShadow(true);
    animator = player->GetComponent<Animator>();
    moveable = player->GetOrAddComponent<MoveableObject>();
    moveable->SetPosition(GetTransform().GetPosition());
    curFlyHeight = GroundBelow(player->GetTransform().GetPosition());
    moveable->SetMoveCallback([driver = Ref<SceneDriver>(this)](int) {
        if (driver) SetStatus(driver->animator, idle);
    });

    Camera* const camera = Camera::Main();
    cameraFollow = camera ? camera->owner.GetComponentInParents<CameraFollow>(true) : nullptr;
    if (cameraFollow) {
        cameraFollow->SetTarget(&player->GetTransform());
        cameraFollow->SyncImmediate();
    }
    ListenToFingers();
    SceneOptimizeMgr::SetCenterPoint(&player->GetTransform());
}

void SceneDriver::ListenToFingers() {
    if (gestures) return;
    gestures = &SceneObject::Create("TouchGestures");
    gestures->AddComponent<TouchGestures>();
    onSwipe = [this](const TouchGesture& gesture) {
        if (cameraFollow) cameraFollow->Swipe(gesture.swipeVector.x, gesture.swipeVector.y);
    };
    onPinch = [this](const TouchGesture& gesture) {
        if (cameraFollow) cameraFollow->Pinch(gesture.deltaPinch);
    };
    onTap = [this](const TouchGesture& gesture) {
        const Camera* const camera = Camera::Main();
        if (isFly || !moveable || !camera) return;
        if (const auto hit = Physics::Raycast(camera->ScreenToRay(gesture.position), Physics::unlimited,
                                              GameLayers::MaskOf({GameLayers::Walkable})))
            WalkTo(hit->point);
    };
    TouchGestures::on.swipe += onSwipe;
    TouchGestures::on.pinch += onPinch;
    TouchGestures::on.simpleTap += onTap;
}

void SceneDriver::OnDestroyed() {
    TouchGestures::on.swipe -= onSwipe;
    TouchGestures::on.pinch -= onPinch;
    TouchGestures::on.simpleTap -= onTap;
    Destroy(gestures);
}

void SceneDriver::OnFrame() {
    if (!moveable) return;
    if (Input::IsKeyDown(KeyCode::W)) OnJoystickUpdate(0, 1);
    if (Input::IsKeyDown(KeyCode::S)) OnJoystickUpdate(0, -1);
    if (Input::IsKeyDown(KeyCode::A)) OnJoystickUpdate(-1, 0);
    if (Input::IsKeyDown(KeyCode::D)) OnJoystickUpdate(1, 0);
}

std::string SceneDriver::GetAnimatorOCPath(const AssetID& /*asset*/, bool /*single*/) const { return controllerPath; }

float SceneDriver::GroundBelow(Vector3 place) const { return moveable->Height(GameLayers::Walkable, place); }

void SceneDriver::WalkTo(Vector3 place) {
    moveable->RotateTo(place, turnSpeed);
    moveable->MoveTo(place, moveSpeed);
    SetStatus(animator, walking);
}

void SceneDriver::OnJoystickUpdate(float fx, float fy) {
    if (isFlyUp || isFlyDown || !moveable) return;
    const Vector2 direction = Normalized(ActuallyMoveDir(fx, fy));
    const Vector3 target = moveable->GetTransform().GetPosition() + Vector3(direction.x, 0, direction.y) * stepLength;
    if (GroundBelow(target) == -std::numeric_limits<float>::infinity())
        moveable->RotateTo(target, turnSpeed);
    else
        WalkTo(target);
}

Vector2 SceneDriver::ActuallyMoveDir(float fx, float fy) const {
    const Camera* const camera = Camera::Main();
    Vector3 ahead = camera ? camera->GetTransform().GetForward() : forward;
    ahead.y = 0;
    Vector3 angles = ToEuler(LookRotation({fx, 0, fy}));
    angles.z = 0;
    const Vector3 direction = FromEuler(angles) * ahead;
    return {direction.x, direction.z};
}

void SceneDriver::TweenFlyHeight(float end) {
    TweenManager::FromTo(curFlyHeight, end, flySeconds, [driver = Ref<SceneDriver>(this)](float height) {
        if (!driver || !driver->moveable) return;
        driver->curFlyHeight = height;
        Log::Error("====={0}", height);
        driver->moveable->SetFlyHeight(height);
    });
}

void SceneDriver::DrawFly() {
    const float top = static_cast<float>(Screen::GetHeight()) - panelSize;
    const Rectangle left{0, top, panelSize, panelSize};
    ImmediateUI::Box(left);
    ImmediateUI::Area modes(left);
    modes.Label("飞行切换：");
    if (modes.Button("关闭此面板")) owner.SetActive(false);
    modes.Button("飞行");
    modes.Button("降落");
    if (!isFly || isFlyUp || !moveable) return;

    ImmediateUI::Area heights({static_cast<float>(Screen::GetWidth()) - panelSize, top, panelSize, panelSize});
    heights.Label("飞行高度：");
    if (heights.Button("上升") && curFlyHeight + 1 < maxFlyHeight) TweenFlyHeight(curFlyHeight + flyStep);
    if (heights.Button("下降") && curFlyHeight - 1 > GroundBelow(moveable->GetTransform().GetPosition()) + minFlyOffset)
        TweenFlyHeight(curFlyHeight - flyStep);
}

void SceneDriver::UpdateFlyHeight(float /*height*/) {
    if (moveable) moveable->SetFlyHeight(curFlyHeight);
}

void SceneDriver::RemoveWing() {
    Destroy(wing);
    wing = nullptr;
    if (animator) animator->SetLayerWeight(1, 0);
}

}    // namespace client
