#pragma once

#include <deque>
#include <functional>
#include <string>

#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"

namespace engine {

enum class SceneLoadMode { Single, Additive };

/// All objects that are not templates. They belong to the current scene, or to one that was added to it and can be unloaded
/// separately.
class Scene {
public:
    /// The root objects in order. Callbacks may change the list, so copy it before calling any.
    static std::deque<SceneObject*>& Roots();

    /// "GameRoot/UILayer": the first name is a root object; inactive ones are found too.
    static SceneObject* Find(std::string_view path);
    static SceneObject* FindRoot(std::string_view name);

    /// After this frame, `build` creates the objects of another scene. They replace all root objects that are not kept, or are
    /// added to them.
    static void LoadAfterFrame(std::string name, std::function<void()> build, SceneLoadMode mode = SceneLoadMode::Single);
    /// After this frame, destroys the root objects of that scene that are not kept. If it is the current scene, the first scene
    /// that was added to it becomes the current one. Returns false if the scene is not loaded, or is the only one; nothing
    /// happens then.
    static bool UnloadAfterFrame(std::string_view name);
    /// The scene that the program starts with. `LoadFirst` returns to it and cancels all other waiting loads.
    static void SetFirst(std::string name, std::function<void()> build);
    static void LoadFirst();
    /// Carries out the waiting loads in order. Call it when the frame's destroyed objects are gone.
    static void FinishLoad();
    static const std::string& GetName();    // of the current scene
    static bool IsLoaded(std::string_view name);
    /// The root objects of a scene. Those that were created later belong to the current one. Of several scenes with that name,
    /// the newest counts.
    static std::vector<Ref<SceneObject>> FindRootsOf(std::string_view name);
    /// Seconds of game time since a scene last replaced all others.
    static float GetAge();

    /// Called with the old and the new name when another scene has become the current one.
    static Event<const std::string&, const std::string&>& Changed();

    /// Destroys all objects, including those that are kept across scenes.
    static void Clear();
};

}    // namespace engine
