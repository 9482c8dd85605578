/*
 * Maintains the tree of scene objects: its links, which parts are active, the components on each
 * object, and its destruction. Moves go through Detach and Attach, and UpdateActive then brings
 * the stored active state in line with the new parent. Switching, moving and destroying first
 * collect the affected components in a CallRound and call them afterwards, because a callback may
 * change the tree. Final destruction gets its Bury function from the caller, which ends each
 * object and keeps its memory for a while.
 */
#include "engine/object/SceneObject.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/object/TreeVersion.h"

namespace engine {

// NewComponent sets this just before it calls type.create(), which has no parameter for the owner.
extern SceneObject* pendingOwner;

/// Components that are about to be called, in order. All are collected before the first call, because calls may change the
/// tree, and may start another round. Components that are destroyed meanwhile stay in memory until the end of the frame.
class CallRound {
public:
    // The rounds share one vector like a stack. If an outer round holds 3 components, one started
    // by a callback begins at 3, adds its own behind them, and cuts the vector back to 3 when it
    // ends. So a round must be a local variable that ends before the round around it.
    CallRound() : first(all.size()) {}
    CallRound(const CallRound&) = delete;
    ~CallRound() { all.resize(first); }

    void Add(Component& component) { all.push_back(&component); }
    template <class Call>
    void Run(Call call) const {
        // Uses indices, because a round inside a call may make the vector grow and move its
        // elements.
        for (std::size_t i = first, end = all.size(); i < end; ++i) call(*all[i]);
    }

private:
    static inline std::vector<Component*> all;    // of all rounds, as one may run inside another
    const std::size_t first;
};

void SceneObject::Describe() {
    Description<SceneObject>("SceneObject")
        .Base<Object>()
        .Constructor([](std::string name, SceneObject* parent) { return &Create(std::move(name), parent); }, nullptr)
        .Property("transform", &SceneObject::GetTransform)
        .Property("sceneObject", [](SceneObject& self) { return &self; })
        .Property("activeSelf", &SceneObject::IsActiveSelf)
        .Property("activeInHierarchy", &SceneObject::IsActive)
        .Method("SetActive", &SceneObject::SetActive)
        .Property("layer", &SceneObject::GetLayer, &SceneObject::SetLayer)
        .Field("tag", &SceneObject::tag)
        .Method("GetComponent", [](SceneObject& self, std::string_view type) { return self.GetComponentByType(FindType(type)); })
        .Method("AddComponent", [](SceneObject& self, std::string_view type) { return self.AddComponent(FindType(type)); })
        .Method("Find", &SceneObject::Find)
        .Static("FindByPath", [](std::string_view path) { return Scene::Find(path); })
        .Static(
            "Clone", [](SceneObject& source, SceneObject* parent) { return &Clone(source, parent); }, nullptr);
}

SceneObject::SceneObject() = default;

SceneObject::~SceneObject() {
    // Components are only left here if the constructor has failed or the process ends.
    for (Component* component : components)
        if (component->GetLife()->object == component) delete component;
}

SceneObject& SceneObject::Create(std::string name, SceneObject* parent) {
    // Checked before anything is created, so that a throw leaves no half-made object behind.
    if (parent) parent->CheckRoomBelow(1);
    SceneObject* object = ObjectFactory::New<SceneObject>();
    object->name = std::move(name);
    object->NewComponent(TypeOf<Transform>());
    // The flag counts only while the object has no parent. Below a template it stays inactive all
    // the same, because its parent is.
    object->isInScene = true;
    object->Attach(parent);
    // Must follow Attach, because the state depends on the parent.
    object->UpdateActive();
    return *object;
}

// Without Attach and isInScene the object is in no list of siblings and is never active, so its
// components are not switched on.
Ref<SceneObject> SceneObject::CreateTemplate(std::string name) {
    SceneObject* object = ObjectFactory::New<SceneObject>();
    object->name = std::move(name);
    object->NewComponent(TypeOf<Transform>());
    object->GetLife()->diesUnreferenced = true;
    return object;
}

void SceneObject::EnterScene() {
    if (parent || isInScene) return;
    isInScene = true;
    // From now on the scene keeps it, and it exists until it is destroyed, whether or not
    // something refers to it.
    GetLife()->diesUnreferenced = false;
    Attach(nullptr);
    UpdateActive();
}

// The one place that decides which list an object is in. The root of a template would get the
// scene's roots although it is not among them, so callers that change the list must rule that case
// out or be adding the object.
template <class Call>
auto SceneObject::WithSiblings(Call call) const {
    return parent ? call(parent->children) : call(Scene::Roots());
}

int SceneObject::CountLevels() const {
    int below = 0;
    for (const SceneObject* child : children) below = std::max(below, child->CountLevels());
    return below + 1;
}

// Adds the depth of this object to the levels that are to come below it. An object with two
// parents above it is on level 3, so it has room for 997 more levels; 998 would make 1001 and
// throw.
void SceneObject::CheckRoomBelow(int levels) const {
    for (const SceneObject* object = this; object; object = object->parent) ++levels;
    if (levels > mostLevels)
        throw std::runtime_error(Format("below {0} the tree would have more than {1} levels", name, mostLevels));
}

void SceneObject::Attach(SceneObject* newParent) {
    ++TreeVersion::number;
    parent = newParent;
    WithSiblings([&](auto& siblings) { siblings.push_back(this); });
    if (!parent) return;
    // Keeps the rule that above an object with this flag all parents have it too.
    if (hasMoveListeners) parent->NoteMoveListener();
    parent->TellChildrenChanged();
}

void SceneObject::Detach() {
    ++TreeVersion::number;
    // The root of a template is in no list, so there is nothing to erase.
    if (parent || isInScene) WithSiblings([&](auto& siblings) { siblings.erase(siblings.begin() + GetSiblingIndex()); });
    // The link is cut before the old parent is told, so its callbacks already see the tree without
    // this object.
    if (SceneObject* old = std::exchange(parent, nullptr)) old->TellChildrenChanged();
}

void SceneObject::TellChildrenChanged() {
    if (isDestroying) return;
    // Counts by index, because a callback may add components to this object while the loop runs.
    for (std::size_t i = 0; i < components.size(); ++i)
        if (components[i]->overriddenCalls.childrenChanged)
            Guarded("Children changed", [component = components[i]] { component->OnChildrenChanged(); });
}

// Can stop at the first object that has the flag, because everything above it has it as well.
// RemoveCalled leaves the flag set, which costs TellParentChanged no more than a needless search.
void SceneObject::NoteMoveListener() {
    for (SceneObject* object = this; object && !object->hasMoveListeners; object = object->parent)
        object->hasMoveListeners = true;
}

void SceneObject::TellParentChanged() {
    if (!hasMoveListeners) return;
    CallRound round;
    ForEachCalled([&](Component& component) {
        if (component.overriddenCalls.parentChanged) round.Add(component);
    });
    round.Run([](Component& component) {
        // An earlier call in this round may have destroyed the component.
        if (!component.isDestroying) Guarded("Parent changed", [&] { component.OnParentChanged(); });
    });
}

void SceneObject::SetParent(SceneObject* newParent, bool keepsWorldPlace) {
    // A template without a parent goes on even if the new parent is null: that moves it into the
    // scene as a root.
    if (newParent == parent && (parent || isInScene)) return;
    if (newParent && newParent->IsChildOf(*this)) {
        Log::Error("{0} can't become a child of its own child {1}", name, newParent->name);
        return;
    }
    // Comes before the first change, so that a throw leaves the tree as it was.
    if (newParent) newParent->CheckRoomBelow(CountLevels());
    Matrix4 place;
    Quaternion rotation;
    // Measured before Detach, while the old parents still determine the place.
    if (keepsWorldPlace) {
        place = transform->GetLocalToWorld();
        rotation = transform->GetRotation();
    }
    if (isDestroying) Destroy(this);    // its old tree no longer destroys it
    Detach();
    // A template that is moved stops being an asset of its own; it now lives with its new tree or
    // with the scene.
    isInScene = true;
    GetLife()->diesUnreferenced = false;
    Attach(newParent);
    if (keepsWorldPlace) {
        // The place as seen from the new parent. With a parent at x = 10 and scale 2, an object at
        // x = 16 with scale 3 gets the local x = 3 and the scale 1.5.
        const Matrix4 local = parent ? parent->transform->GetWorldToLocal() * place : place;
        transform->localPosition = Vector3(local[3]);
        transform->localRotation = parent ? glm::conjugate(parent->transform->GetRotation()) * rotation : rotation;
        // Taking the rotation out again leaves the scale on the diagonal. A turned parent with
        // uneven scale also leaves values beside it, which position, rotation and scale can't
        // express, so they are dropped.
        const glm::mat3 axes = glm::mat3_cast(glm::conjugate(transform->localRotation)) * glm::mat3(local);
        const bool isFlat = parent && glm::determinant(parent->transform->GetLocalToWorld()) == 0;
        for (int i = 0; i < 3; ++i)    // below a closed window (scale 0) it keeps its scale, and appears when that opens
            if (axes[i][i] != 0 || !isFlat) transform->localScale[i] = axes[i][i];
    }
    transform->Settle(keepsWorldPlace);
    transform->MarkDirty();
    // Components that the move switches on or off get `OnParentChanged` while they are off. Only those that stay on need to act
    // on it.
    if (parent && !parent->isActive) UpdateActive();
    TellParentChanged();
    // Switches on what has moved from an inactive place to an active one. If the call above has
    // already switched it off, or nothing has changed, this does nothing.
    UpdateActive();
}

int SceneObject::GetSiblingIndex() const {
    // Search from both ends: an object that is removed is usually the newest or the oldest.
    return WithSiblings([&](const auto& siblings) {
        // Of 5 siblings it looks at 0, 4, 1, 3 and 2. The middle one may be looked at twice, which
        // does no harm.
        for (std::size_t front = 0, back = siblings.size(); front < back; ++front) {
            if (siblings[front] == this) return static_cast<int>(front);
            if (siblings[--back] == this) return static_cast<int>(back);
        }
        return 0;    // the root of a template
    });
}

void SceneObject::SetSiblingIndex(int index) {
    // The root of a template is in no list. GetSiblingIndex would return 0 for it, and the first
    // root of the scene would be erased instead.
    if (!parent && !isInScene) return;
    ++TreeVersion::reorder;
    WithSiblings([&](auto& siblings) {
        siblings.erase(siblings.begin() + GetSiblingIndex());
        // The index counts after the object has been taken out: in A B C D, moving A to 2 gives B
        // C A D. Anything above 3 puts it at the end, anything below 0 at the start.
        siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), this);
    });
    if (parent) parent->TellChildrenChanged();
}

bool SceneObject::IsChildOf(const SceneObject& other) const {
    for (const SceneObject* object = this; object; object = object->parent)
        if (object == &other) return true;
    return false;
}

SceneObject& SceneObject::GetRoot() {
    SceneObject* object = this;
    while (object->parent) object = object->parent;
    return *object;
}

// Only the flag of the root counts, as objects further down may have either value. The cast just
// allows the use of GetRoot; nothing is changed.
bool SceneObject::IsTemplate() const { return !const_cast<SceneObject*>(this)->GetRoot().isInScene; }

void SceneObject::SetLayer(int newLayer) {
    if (newLayer < 0 || newLayer > 31) return Log::Error("{0} can't be on layer {1}: layers go from 0 to 31", name, newLayer);
    layer = newLayer;
}

// Below an inactive parent this only records the switch: no callbacks run, and the object follows
// it when the parent becomes active.
void SceneObject::SetActive(bool active) {
    if (isActiveSelf == active) return;
    isActiveSelf = active;
    if (parent && parent->isActive) parent->TellChildrenChanged();    // first, because the callbacks may destroy the object
    UpdateActive();
}

void SceneObject::UpdateActive() {
    // An object that is being destroyed counts as off. A root is on only in the scene, which keeps
    // all of a template off.
    const bool isNowActive = isActiveSelf && !isDestroying && (parent ? parent->isActive : isInScene);
    if (isNowActive == isActive) return;
    // Set all flags before the first call: a callback sees the whole tree in its new state, and may change it again.
    CallRound round;
    Switch(isNowActive, round);
    round.Run([&](Component& component) {
        // An earlier callback may have switched this owner back. That change had a round of its
        // own, so this call is out of date.
        if (component.owner.isActive != isNowActive) return;
        if (isNowActive)
            component.Activate();
        else {
            component.Deactivate();
            component.StopAllRoutines();
        }
    });
}

// Children whose own switch is off are left out with everything below them: they were off before
// and stay off.
void SceneObject::Switch(bool isNowActive, CallRound& round) {
    isActive = isNowActive;
    for (Component* component = firstCalled; component; component = component->nextCalled)
        if (component->isRunning != isNowActive || component->routines) round.Add(*component);
    for (SceneObject* child : children)
        if (child->isActiveSelf && !child->isDestroying) child->Switch(isNowActive, round);
}

// Appends at the end, so components are called in the order in which they were added. The pointer
// to the last link makes an empty list no special case.
void SceneObject::AddCalled(Component& component) {
    Component** end = &firstCalled;
    while (*end) end = &(*end)->nextCalled;
    *end = &component;
    component.isCalled = true;
    if (component.overriddenCalls.parentChanged) NoteMoveListener();
}

// Does nothing for a component that was never in the list because its class needs no calls.
void SceneObject::RemoveCalled(Component& component) {
    for (Component** place = &firstCalled; *place; place = &(*place)->nextCalled)
        if (*place == &component) {
            *place = component.nextCalled;
            return;
        }
}

// Walks the lists directly, so the function must not change the tree. That is why callers gather
// components here and run the callbacks later.
template <class Call>
void SceneObject::ForEachCalled(Call call) {
    for (Component* component = firstCalled; component; component = component->nextCalled) call(*component);
    for (SceneObject* child : children) child->ForEachCalled(call);
}

Component* SceneObject::GetComponentByType(const TypeInfo& type) const {
    for (Component* component : components)
        if (component->GetType().Is(type)) return component;
    return nullptr;
}

Component* SceneObject::NewComponent(const TypeInfo& type) {
    if (!type.create || !type.Is(TypeOf<Component>()))
        throw std::logic_error(type.GetLabel() + " is no component that can be added");
    pendingOwner = this;
    Component* component = static_cast<Component*>(static_cast<Object*>(type.create()));
    // Components whose class handles none of these calls stay out of the list, which makes
    // switching and destroying large trees cheaper.
    if (type.calls.life || type.calls.parentChanged || type.calls.IsTimed()) AddCalled(*component);
    if (type.Is(TypeOf<Transform>())) {
        // A `RectTransform` replaces the plain transform, and keeps its values.
        auto* newTransform = static_cast<Transform*>(component);
        if (transform) {
            newTransform->localPosition = transform->localPosition;
            newTransform->localRotation = transform->localRotation;
            newTransform->localScale = transform->localScale;
            // The new transform takes the position of the old one in the list, so it is not
            // appended below.
            std::replace(components.begin(), components.end(), static_cast<Component*>(transform), component);
            // The object must point to the new transform before the old one is destroyed, because
            // DestroyNow refuses a transform that is still in use.
            Transform* old = std::exchange(transform, newTransform);
            ++TreeVersion::number;
            DestroyNow(old);
            transform->Settle(true);
            return component;
        }
        transform = newTransform;
    }
    components.push_back(component);
    return component;
}

/// Adds the components that a class needs, those of its base classes first.
static void AddNeeded(SceneObject& object, const TypeInfo& type) {
    if (type.base) AddNeeded(object, *type.base);
    // AddComponent adds the needs of the needed class in turn. Components that the object already
    // has are not added again.
    for (const TypeInfo* needed : type.needs)
        if (!object.GetComponentByType(*needed)) object.AddComponent(*needed);
}

Component* SceneObject::AddComponent(const TypeInfo& type) {
    // Looks for the class that sets the limit, which may be a base class, so two different classes
    // derived from it exclude each other.
    if (const TypeInfo* single = type.FindOnePerObject(); single && GetComponentByType(*single)) return nullptr;
    // Comes first, so that the new component finds what it needs already in place, and active if
    // the object is.
    AddNeeded(*this, type);
    Component* component = NewComponent(type);
    // On an inactive object this waits until Switch collects the component.
    if (isActive) component->Activate();
    return component;
}

SceneObject* SceneObject::Find(std::string_view path) const {
    const std::size_t end = path.find('/');
    const std::string_view first = path.substr(0, end);
    for (SceneObject* child : children) {
        if (child->name != first) continue;
        if (end == std::string_view::npos) return child;
        // Siblings may share a name. For "Panel/Button", a Panel without a Button is passed over
        // and the next Panel is tried.
        if (SceneObject* found = child->Find(path.substr(end + 1))) return found;
    }
    return nullptr;
}

bool SceneObject::ForEachObject(bool includesInactive, const std::function<bool(SceneObject&)>& visit) {
    // Returning true skips this part of the tree but lets the walk go on; false would end all of
    // it. Templates are never active, so their parts are visited regardless.
    if (!includesInactive && !isActive && !IsTemplate()) return true;
    if (!visit(*this)) return false;
    const std::vector<SceneObject*> current = children;    // the visitor may change the tree
    for (SceneObject* child : current)
        if (!child->ForEachObject(includesInactive, visit)) return false;
    return true;
}

void SceneObject::StopForDestroy() {
    // The parts below are already marked then. Components added since are not reached from here;
    // DestroyTree stops those itself.
    if (isDestroying) return;
    isDestroying = true;
    for (Component* component : components) component->StopForDestroy();
    for (SceneObject* child : children) child->StopForDestroy();
}

// Runs the last callbacks of the whole tree, repeating while a pass finds created components with
// such calls, since callbacks may have added new ones. Only then is the tree taken out of its
// parent and buried, so callbacks still find it in its place.
void SceneObject::DestroyTree(Bury bury) {
    StopForDestroy();
    // Callbacks may add more objects to the tree.
    for (bool hasCallbacks = true; std::exchange(hasCallbacks, false);) {
        CallRound round;
        ForEachCalled([&](Component& component) {
            component.StopForDestroy();    // also those that were added meanwhile
            hasCallbacks |= component.isCreated && component.overriddenCalls.life;
            round.Add(component);
        });
        // The whole tree is deactivated before the first component is told that it is destroyed.
        round.Run([](Component& component) { component.Deactivate(); });
        round.Run([](Component& component) { component.TellDestroyed(); });
        if (!GetLife()->object) return;    // a callback has destroyed it
    }
    Detach();
    // Buries children first, then components, then the object. The lists are emptied on the way,
    // so no buried object still lists parts that are buried too, and its destructor finds no
    // components to delete.
    const std::function<void(SceneObject&)> end = [&](SceneObject& object) {
        for (SceneObject* child : std::exchange(object.children, {})) end(*child);
        for (Component* component : std::exchange(object.components, {})) bury(*component);
        bury(object);
    };
    end(*this);
}

void SceneObject::DestroyComponent(Component& component, Bury bury) {
    component.StopForDestroy();
    component.Deactivate();
    component.TellDestroyed();
    // A callback may have destroyed the component itself; then it has already been removed and
    // must not be buried twice.
    if (!component.GetLife()->object) return;
    RemoveCalled(component);
    std::erase(components, &component);
    // Comes after the callbacks, so that it also covers routines they may have started.
    component.StopAllRoutines();
    bury(component);
}

}    // namespace engine
