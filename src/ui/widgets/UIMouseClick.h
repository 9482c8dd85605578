#pragma once

#include "core/Client.h"
#include "core/util/Signal.h"
#include "engine/ui/canvas/Canvas.h"

namespace client {

/// Shows a small effect where players press on the UI, and takes those in the bundle "misc/clickeffect" in turn. An effect ends
/// when its animator raises the event "exit", or with the next press. Put it on the object of the canvas that shows the
/// effects.
class UIMouseClick final : public Component {
public:
    static void Describe();

    void ShowClickEffect();
    /// Whether the first finger came down in this frame.
    bool IsTouchBegan() const;
    /// Whether the first finger, or the mouse, is over the UI.
    bool IsPointerOverSceneObject() const;

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void ReleaseEffect();
    void ShowAt(Vector2 position, SceneObject& effect);

    std::vector<Ref<SceneObject>> effects;    // unused, but stored in templates
    std::vector<std::string> effectNames;
    int effectId = 0;    // of the effect that is shown or being loaded
    Ref<SceneObject> effectObj;
    SignalHandle exit;
    Ref<Canvas> canvas;
    int index = 0;
    Vector3 normal_scale{1, 1, 1};
};

}    // namespace client
