#pragma once

#include <functional>
#include <vector>

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

namespace engine {

class CallRound;

/// An object in the scene: a name, a place, components, and children that move with it.
///     SceneObject& lamp = SceneObject::Create("Lamp", &room);
///     lamp.AddComponent<Light>()->range = 5;
/// A tree outside the scene is a template: its components get no calls, and `Clone` makes copies that do.
class SceneObject final : public Object {
public:
    static void Describe();

    /// Without a parent it becomes a root object of the scene.
    static SceneObject& Create(std::string name, SceneObject* parent = nullptr);
    /// Creates an empty template. It is an asset, so it exists as long as something refers to it.
    static Ref<SceneObject> CreateTemplate(std::string name);
    /// Makes the template itself a part of the scene.
    void EnterScene();

    Transform& GetTransform() const { return *transform; }

    // The tree. A moved object keeps its place in the world, unless it is told to keep its place relative to the parent.
    SceneObject* GetParent() const { return parent; }
    void SetParent(SceneObject* newParent, bool keepsWorldPlace = true);
    const std::vector<SceneObject*>& GetChildren() const { return children; }
    int GetSiblingIndex() const;
    void SetSiblingIndex(int index);
    bool IsChildOf(const SceneObject& other) const;    // at any depth; true for the object itself
    SceneObject& GetRoot();
    int CountLevels() const;    // levels of its tree from here down: 1 without children
    /// Trees are processed by recursion, so creating, moving and cloning throw if a tree would become deeper than this.
    static constexpr int mostLevels = 1000;

    // Its own switch, and whether this object and all its parents are on.
    bool IsActiveSelf() const { return isActiveSelf; }
    bool IsActive() const { return isActive; }
    void SetActive(bool active);
    bool IsTemplate() const;
    /// Whether it, or one of its parents, has been destroyed. It is removed at the end of the frame.
    bool IsDestroying() const { return isDestroying; }

    int GetLayer() const { return layer; }
    void SetLayer(int newLayer);    // 0 to 31; anything else is logged and changes nothing
    std::string tag;
    /// Survives when another scene is loaded. Only for root objects.
    bool isKeptAcrossScenes = false;

    /// Null if the class allows only one per object, and the object has it already. Components that the class needs are added
    /// first.
    template <class T>
    T* AddComponent() {
        return static_cast<T*>(AddComponent(TypeOf<T>()));
    }
    Component* AddComponent(const TypeInfo& type);

    // These find described classes and interfaces. Each looks at the object itself first.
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

    /// "Panel/Button": a path of names below this object, inactive ones included. Null if there is no such object.
    SceneObject* Find(std::string_view path) const;
    /// Depth first, until the function returns false.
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

    // The members that are needed to switch a tree are stored together.
    SceneObject* parent = nullptr;
    std::vector<SceneObject*> children;
    Component* firstCalled = nullptr;    // start of the list of components that are told when they are switched on or off
    bool isActiveSelf = true;
    bool isActive = false;
    bool isInScene = false;    // only for roots: in the scene, not a template
    bool isDestroying = false;
    bool hasMoveListeners = false;    // a component here or below overrides `OnParentChanged`
    int layer = 0;
    Transform* transform = nullptr;
    std::vector<Component*> components;
};

/// Copies an object with all children and components. References to parts of the tree refer to the same parts of the copy,
/// others stay. The copy has the name of its source with "(Clone)" at the end. Its `OnCreated` and `OnEnabled` have been called
/// when this returns.
SceneObject& Clone(const SceneObject& source, SceneObject* parent = nullptr);
/// The same, at a place in the world.
SceneObject& Clone(const SceneObject& source, Vector3 position, Quaternion rotation, SceneObject* parent = nullptr);

/// Copies an object as a template, or as a child in another template if a parent is given.
Ref<SceneObject> CloneTemplate(const SceneObject& source, SceneObject* parent = nullptr);

/// How often parts of the tree refer to its root. A template to which only its own parts refer is not in use.
int CountOwnReferences(SceneObject& root);

inline constexpr std::string_view cloneSuffix = "(Clone)";

}    // namespace engine
