#pragma once

#include "core/Client.h"
#include "engine/base/Curve.h"
#include "engine/graphics/components/Camera.h"
#include "engine/ui/canvas/Canvas.h"

namespace client {

/// How large something is between its nearest distance, 0, and its farthest, 1. From content:
///     {"type": "UIFollowDistanceAnimationCurve", "curve": [[0, 1, 0, 0], [1, 0.4, 0, 0]]}
class UIFollowDistanceAnimationCurve final : public Object {
public:
    static void Describe();
    static Curve Usual() { return {{{0, 1, 0, 0}, {1, 0, 0, 0}}}; }
    Curve curve = Usual();
};

/// Makes an element of the UI smaller the farther the camera is from a thing of the world, and hides it beyond `MaxDistance` and
/// behind the camera. With a `Canvas` on its own object, near ones lie over far ones.
///     distance.MinDistance, distance.MaxDistance, distance.TargetTransform = 10, 45, head
/// All of them take turns, one a frame, in finding out how far away their things are.
class UIFollowDistance final : public Component {
public:
    static void Describe();

    Transform* GetTargetTransform() const { return targetTransform.Get(); }
    void SetTargetTransform(Transform* target);
    float GetMinDistance() const { return minDistance; }
    void SetMinDistance(float distance);
    float GetMaxDistance() const { return maxDistance; }
    void SetMaxDistance(float distance);

    void UpdateDistance();
    /// `imminently`: without fading.
    void UpdateScale(bool imminently);
    /// Whether the target lies before the main camera.
    bool IsVisible() const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnStart() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    void Measure();
    void FindCanvas();
    void SetScale(Vector3 scale);
    void Fade();

    static inline int totalCount = 0;    // that are on

    Ref<Transform> targetTransform;
    float minDistance = 0, maxDistance = 0;
    Ref<UIFollowDistanceAnimationCurve> animationCurve;
    float fadeTime = 0.5f;
    float sqrtMinDistance = 0, sqrtMaxDistance = 0;    // their squares
    float offset = 0;                                  // between them
    Vector3 lastTargetPos{0.0f}, lastCameraPos{0.0f};
    bool wasVisible = false;
    Ref<Canvas> canvas;
    int sortingOrderBegin = 0;    // of the far end
    Vector3 localScale{0.0f};     // that it fades to
    float timer = -1;             // seconds of fading that are left
    float fadeTimeMultiplier = 0;
    int updateNumber = 0;    // frames until its turn
};

}    // namespace client
