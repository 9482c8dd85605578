#include "engine/object/Scene.h"

#include "engine/base/MainThread.h"

namespace engine {
namespace {

struct PendingScene {
    std::string name;
    std::function<void()> build;
};

// Scenes are cleared from either end, where a `deque` lets them go at once.
std::deque<SceneObject*> roots;
std::string sceneName;
std::optional<PendingScene> pending;
PendingScene first;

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
        if (root->name != path.substr(0, end)) continue;
        if (end == std::string_view::npos) return root;
        if (SceneObject* found = root->Find(path.substr(end + 1))) return found;
    }
    return nullptr;
}

void Scene::LoadAfterFrame(std::string name, std::function<void()> build) { pending = {std::move(name), std::move(build)}; }

void Scene::SetFirst(std::string name, std::function<void()> build) { first = {std::move(name), std::move(build)}; }
void Scene::LoadFirst() { LoadAfterFrame(first.name, first.build); }

void Scene::FinishLoad() {
    if (!pending) return;
    const PendingScene next = *std::exchange(pending, std::nullopt);
    const auto old = roots;
    for (SceneObject* root : old)
        if (!root->isKeptAcrossScenes) Destroy(root);
    FinishDestroys();
    const std::string oldName = std::exchange(sceneName, next.name);
    Guarded("Scene load", next.build);
    Changed().Invoke(oldName, sceneName);
}

void Scene::Clear() {
    pending.reset();
    while (!roots.empty()) DestroyNow(roots.back());
    FinishDestroys();
}

}    // namespace engine
