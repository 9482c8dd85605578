/*
 * Holds the list of root objects and replaces, adds or removes whole scenes. Loads and unloads are
 * queued as functions, and FinishLoad runs them in order between frames. Only added scenes record
 * their roots; the current scene is whatever root belongs to none of them, so changing addedScenes
 * also changes what counts as current.
 */
#include "engine/object/Scene.h"

#include <algorithm>
#include <set>

#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"

namespace engine {
namespace {

struct FirstScene {
    std::string name;
    std::function<void()> build;
};

struct AddedScene {
    std::string name;
    std::vector<Ref<SceneObject>> roots;
};

// A `deque`, because clearing a scene removes objects from either end.
std::deque<SceneObject*> roots;
std::string sceneName;
float loadedAt = 0;
std::vector<AddedScene> addedScenes;
std::vector<std::function<void()>> waiting;    // what to load and unload after this frame
FirstScene first;

/// The newest added scene with that name.
auto FindAdded(std::string_view name) {
    return std::find_if(addedScenes.rbegin(), addedScenes.rend(), [&](const AddedScene& scene) { return scene.name == name; });
}

// Takes references instead of the root list itself, because destroying changes that list. An
// object that has got a parent since it was recorded is left alone. The objects are gone when this
// returns, before anything new is built.
void DestroyAll(const std::vector<Ref<SceneObject>>& objects) {
    for (const Ref<SceneObject>& object : objects)
        if (object && !object->GetParent() && !object->isKeptAcrossScenes) Destroy(object);
    FinishDestroys();
}

/// Root objects that belong to none of the added scenes.
std::vector<Ref<SceneObject>> FindRootsOfCurrent() {
    std::set<ObjectId> others;
    for (const AddedScene& scene : addedScenes)
        for (const Ref<SceneObject>& root : scene.roots)
            if (root) others.insert(root->GetId());
    std::vector<Ref<SceneObject>> found;
    for (SceneObject* root : roots)
        if (!others.contains(root->GetId())) found.push_back(root);
    return found;
}

// The name and the start time are set before the build, so that the build already sees them.
// Changed comes last, when the new objects exist. Roots that are kept belong to the new scene,
// even if they came from an added one.
void Load(const std::string& name, const std::function<void()>& build) {
    addedScenes.clear();
    DestroyAll({roots.begin(), roots.end()});
    const std::string oldName = std::exchange(sceneName, name);
    loadedAt = Clock::GameTime();
    Guarded("Scene load", build);
    Scene::Changed().Invoke(oldName, name);
}

// Whatever root exists after the build but not before it makes up the added scene. The current
// name stays, and Changed is not invoked.
void Add(const std::string& name, const std::function<void()>& build) {
    std::set<ObjectId> known;
    for (const SceneObject* root : roots) known.insert(root->GetId());
    Guarded("Scene load", build);
    AddedScene scene{name, {}};
    for (SceneObject* root : roots)
        if (!known.contains(root->GetId())) scene.roots.push_back(root);
    addedScenes.push_back(std::move(scene));
}

void Unload(const std::string& name) {
    if (const auto found = FindAdded(name); found != addedScenes.rend()) {
        const AddedScene scene = std::move(*found);
        // The base of a reverse iterator lies one element further on. For the scene at index 1,
        // found.base() is index 2, and the base of the next one is index 1, the element to erase.
        addedScenes.erase(std::next(found).base());
        return DestroyAll(scene.roots);
    }
    // Checked again here, because work queued earlier may have changed the scenes since
    // UnloadAfterFrame.
    if (name != sceneName || addedScenes.empty()) return;
    // Collected before the first added scene leaves the list. Afterwards its roots would count as
    // current and be destroyed with the old ones.
    const std::vector<Ref<SceneObject>> old = FindRootsOfCurrent();
    sceneName = std::move(addedScenes.front().name);
    addedScenes.erase(addedScenes.begin());
    DestroyAll(old);
    Scene::Changed().Invoke(name, sceneName);
}

}    // namespace

std::deque<SceneObject*>& Scene::Roots() { return roots; }
const std::string& Scene::GetName() { return sceneName; }

Event<const std::string&, const std::string&>& Scene::Changed() {
    static Event<const std::string&, const std::string&> changed;
    return changed;
}

SceneObject* Scene::FindRoot(std::string_view name) {
    for (SceneObject* root : roots)
        if (root->name == name) return root;
    return nullptr;
}

SceneObject* Scene::Find(std::string_view path) {
    while (!path.empty() && path.front() == '/') path.remove_prefix(1);
    const std::size_t end = path.find('/');
    for (SceneObject* root : roots) {
        // Several roots may share a name. For "A/B", each root called A is searched for B until
        // one has it.
        if (root->name != path.substr(0, end)) continue;
        if (end == std::string_view::npos) return root;
        if (SceneObject* found = root->Find(path.substr(end + 1))) return found;
    }
    return nullptr;
}

void Scene::LoadAfterFrame(std::string name, std::function<void()> build, SceneLoadMode mode) {
    waiting.push_back([name = std::move(name), build = std::move(build), mode] {
        mode == SceneLoadMode::Single ? Load(name, build) : Add(name, build);
    });
}

bool Scene::IsLoaded(std::string_view name) { return name == sceneName || FindAdded(name) != addedScenes.rend(); }

// An added scene takes precedence over the current one if both have the name.
std::vector<Ref<SceneObject>> Scene::FindRootsOf(std::string_view name) {
    const auto found = FindAdded(name);
    if (found != addedScenes.rend()) return found->roots;
    return name == sceneName ? FindRootsOfCurrent() : std::vector<Ref<SceneObject>>();
}

bool Scene::UnloadAfterFrame(std::string_view name) {
    if (!IsLoaded(name) || addedScenes.empty()) return false;
    waiting.push_back([name = std::string(name)] { Unload(name); });
    return true;
}

float Scene::GetAge() { return Clock::GameTime() - loadedAt; }

void Scene::SetFirst(std::string name, std::function<void()> build) { first = {std::move(name), std::move(build)}; }
void Scene::LoadFirst() {
    waiting.clear();
    LoadAfterFrame(first.name, first.build);
}

void Scene::FinishLoad() {
    // A load that is requested while these run goes into the emptied list and waits for the next
    // call.
    for (const auto& finish : std::exchange(waiting, {})) finish();
}

void Scene::Clear() {
    waiting.clear();
    addedScenes.clear();
    while (!roots.empty()) DestroyNow(roots.back());
    FinishDestroys();
}

}    // namespace engine
