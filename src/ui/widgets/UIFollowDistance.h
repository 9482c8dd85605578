#pragma once

#include "core/Client.h"
#include "engine/base/Curve.h"
#include "engine/graphics/components/Camera.h"
#include "engine/ui/canvas/Canvas.h"

namespace client {

/// The size of an element by distance, from 0 (`MinDistance`) to 1 (`MaxDistance`). In content:
///     {"type": "UIFollowDistanceAnimationCurve", "curve": [[0, 1, 0, 0], [1, 0.4, 0, 0]]}
class UIFollowDistanceAnimationCurve final : public Object {
public:
    static void Describe();
    static Curve Usual() { return {{{0, 1, 0, 0}, {1, 0, 0, 0}}}; }
    Curve curve = Usual();
};

/// Makes an element of the UI smaller the farther the camera is from an object of the world, and hides it beyond `MaxDistance`
/// and behind the camera. If its object has a `Canvas`, near elements are drawn over far ones.
///     distance.MinDistance, distance.MaxDistance, distance.TargetTransform = 10, 45, head
/// The instances take turns: in each frame, one of them measures its distance.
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
    /// Whether the target is in front of the main camera.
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

    static inline int totalCount = 0;    // enabled instances

    Ref<Transform> targetTransform;
    float minDistance = 0, maxDistance = 0;
    Ref<UIFollowDistanceAnimationCurve> animationCurve;
    float fadeTime = 0.5f;
    float sqrtMinDistance = 0, sqrtMaxDistance = 0;    // squares of the distances
    float offset = 0;                                  // from `minDistance` to `maxDistance`
    Vector3 lastTargetPos{0.0f}, lastCameraPos{0.0f};
    bool wasVisible = false;
    Ref<Canvas> canvas;
    int sortingOrderBegin = 0;    // order at the farthest distance
    Vector3 localScale{0.0f};     // target of the fading
    float timer = -1;             // seconds of fading that are left
    float fadeTimeMultiplier = 0;
    int updateNumber = 0;    // frames until its turn
};

}    // namespace client
