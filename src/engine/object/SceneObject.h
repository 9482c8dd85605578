#pragma once

#include <functional>
#include <vector>

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

namespace engine {

class CallRound;

/// A thing in the scene: a name, a place, components, and children that move with it.
///     SceneObject& lamp = SceneObject::Create("Lamp", &room);
///     lamp.AddComponent<Light>()->range = 5;
/// A tree outside the scene is a template: its components get no calls, and `Clone` makes copies that do.
class SceneObject final : public Object {
public:
    static void Describe();

    /// Without a parent it stands at the root of the scene.
    static SceneObject& Create(std::string name, SceneObject* parent = nullptr);
    /// An empty template: an asset, which lives as long as somebody refers to it.
    static Ref<SceneObject> CreateTemplate(std::string name);
    /// Makes a template itself part of the scene.
    void EnterScene();

    Transform& GetTransform() const { return *transform; }

    // The tree. Moving an object keeps its place in the world, unless told to keep its place below the parent.
    SceneObject* GetParent() const { return parent; }
    void SetParent(SceneObject* newParent, bool keepsWorldPlace = true);
    const std::vector<SceneObject*>& GetChildren() const { return children; }
    int GetSiblingIndex() const;
    void SetSiblingIndex(int index);
    bool IsChildOf(const SceneObject& other) const;    // at any depth, or the same
    SceneObject& GetRoot();
    int CountLevels() const;    // of its tree from here down: 1 without children
    /// Trees are walked by recursion, so what would make one deeper throws: creating, moving or cloning.
    static constexpr int mostLevels = 1000;

    // Its own switch, and whether all above it are on too.
    bool IsActiveSelf() const { return isActiveSelf; }
    bool IsActive() const { return isActive; }
    void SetActive(bool active);
    bool IsTemplate() const;
    /// It, or one above it, has been destroyed: it goes at the end of the frame.
    bool IsDestroying() const { return isDestroying; }

    int GetLayer() const { return layer; }
    void SetLayer(int newLayer);    // 0 to 31; anything else is logged and changes nothing
    std::string tag;
    /// Survives when another scene is loaded; only for objects at the root.
    bool isKeptAcrossScenes = false;

    /// Null when the class allows one per object and there is one. Components that it needs are added first.
    template <class T>
    T* AddComponent() {
        return static_cast<T*>(AddComponent(TypeOf<T>()));
    }
    Component* AddComponent(const TypeInfo& type);

    // Look-ups find described classes and interfaces. Each looks at the object itself first.
    template <class T>
    T* GetComponent() const {
        for (Component* component : components)
            if (T* found = As<T>(component)) return found;
        return nullptr;
    }
    template <class T>
    T* GetOrAddComponent() {
        T* known = GetComponent<T>();
        return known ? known : AddComponent<T>();
    }
    template <class T>
    T* GetComponentInChildren(bool includesInactive = false) {
        T* found = nullptr;
        ForEachObject(includesInactive, [&](SceneObject& object) { return (found = object.GetComponent<T>()) == nullptr; });
        return found;
    }
    /// Depth first, in the order of components and children.
    template <class T>
    std::vector<T*> GetComponentsInChildren(bool includesInactive = false) {
        std::vector<T*> all;
        ForEachObject(includesInactive, [&](SceneObject& object) {
            for (Component* component : object.components)
                if (T* found = As<T>(component)) all.push_back(found);
            return true;
        });
        return all;
    }
    template <class T>
    T* GetComponentInParents(bool includesInactive = false) {
        for (SceneObject* object = this; object; object = object->parent)
            if (includesInactive || object->isActive)
                if (T* found = object->GetComponent<T>()) return found;
        return nullptr;
    }
    const std::vector<Component*>& GetComponents() const { return components; }
    Component* GetComponentByType(const TypeInfo& type) const;

    /// "Panel/Button": a path of names below this object, inactive ones included. Null when there is none.
    SceneObject* Find(std::string_view path) const;
    /// Depth first until the function answers false.
    bool ForEachObject(bool includesInactive, const std::function<bool(SceneObject&)>& visit);

    ~SceneObject() override;

private:
    friend class Component;
    friend class Scene;
    friend class Cloner;
    friend class ObjectFactory;
    friend void Destroy(Object*);
    friend void DestroyNow(Object*);
    using Bury = void (*)(Object&);

    SceneObject();
    void CheckRoomBelow(int levels) const;
    void Attach(SceneObject* newParent);
    void Detach();
    void UpdateActive();
    void TellParentChanged();
    void TellChildrenChanged();
    void AddCalled(Component& component);
    void RemoveCalled(Component& component);
    void NoteMoveListener();
    template <class Call>
    void ForEachCalled(Call call);    // in the whole tree
    void Switch(bool isNowActive, CallRound& round);
    void StopForDestroy();
    void DestroyTree(Bury bury);
    void DestroyComponent(Component& component, Bury bury);
    Component* NewComponent(const TypeInfo& type);
    template <class Call>
    auto WithSiblings(Call call) const;

    // What is needed to switch a tree lies together.
    SceneObject* parent = nullptr;
    std::vector<SceneObject*> children;
    Component* firstCalled = nullptr;    // of its components, those that hear of being switched
    bool isActiveSelf = true;
    bool isActive = false;
    bool isInScene = false;    // of a root: at the root of the scene, not a template
    bool isDestroying = false;
    bool hasMoveListeners = false;    // here or below: some may hear of another parent
    int layer = 0;
    Transform* transform = nullptr;
    std::vector<Component*> components;
};

/// A copy with all children and components. References inside the tree point inside the copy, others stay. The copy is
/// named after its source with "(Clone)" behind, and its created and enabled calls have run when this returns.
SceneObject& Clone(const SceneObject& source, SceneObject* parent = nullptr);
/// The same at a place in the world.
SceneObject& Clone(const SceneObject& source, Vector3 position, Quaternion rotation, SceneObject* parent = nullptr);

/// A copy that is a template again, below a part of another template if there is one.
Ref<SceneObject> CloneTemplate(const SceneObject& source, SceneObject* parent = nullptr);

/// How often parts of the tree refer to its root. A template that only itself refers to is not in use.
int CountOwnReferences(SceneObject& root);

inline constexpr std::string_view cloneSuffix = "(Clone)";

}    // namespace engine
