#pragma once

#include "core/Client.h"
#include "core/util/Signal.h"
#include "engine/ui/canvas/Canvas.h"

namespace client {

/// Shows a small effect where players press on the UI: one after the other of those in the bundle "misc/clickeffect". An effect ends
/// when its animator tells the event "exit", or with the next press. It stands beside the canvas that shows them.
class UIMouseClick final : public Component {
public:
    static void Describe();

    void ShowClickEffect();
    /// Whether the first finger came down in this frame.
    bool IsTouchBegan() const;
    /// Whether it, or the mouse, is over the UI.
    bool IsPointerOverSceneObject() const;

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void ReleaseEffect();
    void ShowAt(Vector2 position, SceneObject& effect);

    std::vector<Ref<SceneObject>> effects;    // nobody reads them; templates have them
    std::vector<std::string> effectNames;
    int effectId = 0;    // of what shows or is on its way
    Ref<SceneObject> effectObj;
    SignalHandle exit;
    Ref<Canvas> canvas;
    int index = 0;
    Vector3 normal_scale{1, 1, 1};
};

}    // namespace client
