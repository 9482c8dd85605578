#pragma once

#include <deque>
#include <functional>
#include <string>

#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"

namespace engine {

/// The one scene: all objects that are not templates.
class Scene {
public:
    /// Root objects in order. They change while callbacks run: copy the list before calling any.
    static std::deque<SceneObject*>& Roots();

    /// "GameRoot/UILayer": the first name is a root object; inactive ones are found too.
    static SceneObject* Find(std::string_view path);
    static SceneObject* FindRoot(std::string_view name);

    /// Empties the scene after this frame, but for root objects that are kept, and then builds the next one.
    static void LoadAfterFrame(std::string name, std::function<void()> build);
    /// The scene that the program begins with, and how to come back to it.
    static void SetFirst(std::string name, std::function<void()> build);
    static void LoadFirst();
    /// Carries a load out, once the frame's destroys are done.
    static void FinishLoad();
    static const std::string& GetName();

    /// Old scene and new scene, after a load.
    static Event<const std::string&, const std::string&>& Changed();

    /// Destroys everything, kept objects too.
    static void Clear();
};

}    // namespace engine
