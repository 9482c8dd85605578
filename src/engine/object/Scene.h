#pragma once

#include <deque>
#include <functional>
#include <string>

#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"

namespace engine {

enum class SceneLoadMode { Single, Additive };

/// All objects that are not templates. They came with the current scene, or with one that was added to it, which can go again
/// alone.
class Scene {
public:
    /// Root objects in order. They change while callbacks run: copy the list before calling any.
    static std::deque<SceneObject*>& Roots();

    /// "GameRoot/UILayer": the first name is a root object; inactive ones are found too.
    static SceneObject* Find(std::string_view path);
    static SceneObject* FindRoot(std::string_view name);

    /// After this frame, `build` makes the objects of another scene: in place of all root objects that are not kept, or in
    /// addition to them.
    static void LoadAfterFrame(std::string name, std::function<void()> build, SceneLoadMode mode = SceneLoadMode::Single);
    /// After this frame, the root objects go that came with that scene and are not kept. When it is the current one, the first
    /// that was added to it takes its place; the last one stays. False when it stays, or is not there.
    static bool UnloadAfterFrame(std::string_view name);
    /// The scene that the program begins with, and how to come back to it. Whatever else was to be loaded is forgotten.
    static void SetFirst(std::string name, std::function<void()> build);
    static void LoadFirst();
    /// Carries loads out in their order, once the frame's destroys are done.
    static void FinishLoad();
    static const std::string& GetName();    // of the current one
    static bool IsLoaded(std::string_view name);
    /// The root objects that came with a scene, or joined the current one later. Of several with that name the newest counts.
    static std::vector<Ref<SceneObject>> FindRootsOf(std::string_view name);
    /// Seconds of game time since a scene last came in place of all others.
    static float GetAge();

    /// Old scene and new scene, when another one has become the current one.
    static Event<const std::string&, const std::string&>& Changed();

    /// Destroys everything, kept objects too.
    static void Clear();
};

}    // namespace engine
