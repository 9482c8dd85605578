#pragma once

#include "engine/base/Ref.h"

namespace engine {

class Graphic;

/// Start here. The canvas toolkit: a scene object with a `Canvas`, and below it objects with `Image`, `Text`, `Button` ...
///     SceneObject& screen = SceneObject::Create("Screen");
///     screen.AddComponent<Canvas>();
///     screen.AddComponent<GraphicRaycaster>();                    // without it pointers pass through
///     SceneObject& label = SceneObject::Create("Label", &screen);
///     label.AddComponent<Text>()->SetText("开始");
/// Pointers need one `EventSystem` in the scene. It reads mouse and touches from `Input`.
class UI {
public:
    /// Runs once a frame, after the late frame calls and before anything is drawn: layout, clipping, meshes, batches. Costs
    /// next to nothing if nothing has changed.
    static void Update();

    /// The next update rebuilds it.
    static void Queue(Graphic& graphic);
};

/// Describes the classes of this folder.
void DescribeUI();

}    // namespace engine
