#pragma once

#include <string>

#include "actors/camera/CameraFollow.h"
#include "actors/movement/MoveableObject.h"
#include "core/Client.h"
#include "core/util/AssetID.h"
#include "engine/animation/Animator.h"
#include "engine/input/TouchGestures.h"

namespace client {

/// Walks a figure through a scene that is opened without the game: with W, S, A and D, or to a tapped place. Swipes and pinches
/// move the camera. In the running game it destroys its object.
class SceneDriver final : public Component {
public:
    static void Describe();

    AssetID actorAsset;
    Ref<CameraFollow> cameraFollow;
    float minFlyOffset = 2;    // above the ground
    float maxFlyHeight = 120;
    Ref<Animator> animator;
    Ref<MoveableObject> moveable;
    float moveSpeed = 5;
    float curFlyHeight = 0;
    bool isFly = false, isFlyUp = false, isFlyDown = false;
    Ref<SceneObject> wing;

    const Ref<SceneObject>& GetPlayer() const { return player; }
    /// Moves the figure to the driver's position, and connects the camera and the gestures with it.
    void SetPlayer(const Ref<SceneObject>& newPlayer);

    std::string GetAnimatorOCPath(const AssetID& asset, bool single) const;
    /// Sends the figure some metres in that direction, as seen from the camera.
    void OnJoystickUpdate(float fx, float fy);
    Vector2 ActuallyMoveDir(float fx, float fy) const;
    /// Draws a panel for flying. Call it during the pass of `ImmediateUI`.
    void DrawFly();
    void UpdateFlyHeight(float height);
    void RemoveWing();
    void InitShadowProjector() {}    // the figure has its own shadow

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void InitActor();
    void ListenToFingers();
    void WalkTo(Vector3 place);
    float GroundBelow(Vector3 place) const;
    void TweenFlyHeight(float end);

    Ref<SceneObject> player;
    Ref<SceneObject> gestures;
    TouchGestures::Handler<TouchGestures::EventType::Swipe> onSwipe;
    TouchGestures::Handler<TouchGestures::EventType::Pinch> onPinch;
    TouchGestures::Handler<TouchGestures::EventType::SimpleTap> onTap;
};

}    // namespace client
