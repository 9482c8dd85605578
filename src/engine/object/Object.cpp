/*
 * Links all objects in memory into a list, counts those not yet destroyed, and destroys them in
 * two steps. Destroy only stops an object and queues it; DestroyNow runs the last callbacks and
 * passes the object to Bury, which ends its Life but leaves its memory in the graveyard.
 * FinishDestroys does this for the queue and for unreferenced assets, and frees the graveyard
 * after each round.
 */
#include "engine/object/Object.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/object/Component.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

Object* firstObject = nullptr;
int aliveCount = 0;

std::vector<Ref<Object>> waitingDestroys;
std::vector<std::unique_ptr<Object>> graveyard;    // destroyed, but one of their functions may still be running

void Bury(Object& object) {
    // Keep the `Life` until the object's memory is freed. Otherwise a function that is still running could find it in use for
    // another object.
    object.GetLife()->AddReference();
    object.GetLife()->End();
    --aliveCount;
    graveyard.emplace_back(&object);
}

// False for a Life that has already ended. Parts of a template may refer to its own root: if it
// has 3 references and all 3 come from its tree, nothing else needs it, but a fourth keeps it.
bool IsUnused(const Life& life) {
    if (!life.object || life.references == 0) return life.object;
    auto* root = life.ownReferences > 0 ? As<SceneObject>(static_cast<Object*>(life.object)) : nullptr;
    return root && life.references == CountOwnReferences(*root);
}

// A transform is refused only while its object uses it. One that NewComponent has just replaced
// passes, because the object already points to the new one.
bool MayDestroy(Object* object) {
    if (!object || !object->GetLife()->object) return false;
    const auto* transform = As<Transform>(object);
    if (!transform || transform != &transform->owner.GetTransform()) return true;
    Log::Error("The transform of {0} can't be destroyed without its object", transform->owner.name);
    return false;
}

void DestroyAsset(Object& asset) {
    static std::vector<const Object*> dying;    // `OnDestroyed` may destroy the same asset again
    if (std::ranges::count(dying, &asset) > 0) return;
    dying.push_back(&asset);
    try {
        asset.OnDestroyed();
    } catch (const std::exception& exception) {
        Log::Exception(asset.GetType().name + " destroyed", exception);
    }
    dying.pop_back();
    Bury(asset);
}

}    // namespace

const TypeInfo* ObjectFactory::pendingType = nullptr;

Object::Object() : life(Life::Create(this, ObjectFactory::pendingType)), next(firstObject) {
    if (!life->type) throw std::logic_error("Objects are created by MakeAsset, SceneObject::Create and AddComponent");
    // Cleared at once, so that the next object constructed without ObjectFactory finds null and
    // throws.
    ObjectFactory::pendingType = nullptr;
    if (next) next->previous = this;
    firstObject = this;
    ++aliveCount;
}

Object::~Object() {
    (previous ? previous->next : firstObject) = next;
    if (next) next->previous = previous;
    if (life->object == this) {    // a constructor threw
        life->End();
        --aliveCount;
    } else {
        life->DropReference();
    }
}

int Object::CountAlive() { return aliveCount; }

// Buried objects stay in the list until their memory is freed. Their Life has ended, so they are
// not counted.
std::map<std::string, int> Object::CountByType() {
    std::map<std::string, int> counts;
    for (const Object* object = firstObject; object; object = object->next)
        if (object->life->object == object) ++counts[object->GetType().name];
    return counts;
}

void Destroy(Object* object) {
    if (!MayDestroy(object)) return;
    if (auto* sceneObject = As<SceneObject>(object))
        sceneObject->StopForDestroy();
    else if (auto* component = As<Component>(object))
        component->StopForDestroy();
    waitingDestroys.emplace_back(object);
}

void DestroyNow(Object* object) {
    if (!MayDestroy(object)) return;
    if (auto* sceneObject = As<SceneObject>(object))
        sceneObject->DestroyTree(Bury);
    else if (auto* component = As<Component>(object))
        component->owner.DestroyComponent(*component, Bury);
    else
        DestroyAsset(*object);
}

void FinishDestroys() {
    // Callbacks may destroy more objects, and a destroyed object may have held the last reference to another one.
    for (int round = 0; round < 1000; ++round) {
        // What callbacks destroy from here on goes into the emptied list and waits for the next
        // round.
        const auto destroys = std::exchange(waitingDestroys, {});
        for (const Ref<Object>& object : destroys) DestroyNow(object.Get());
        const auto dropped = Life::TakeDropList();
        for (Life* life : dropped)
            if (IsUnused(*life)) DestroyNow(static_cast<Object*>(life->object));
        // Freed when the round ends. That may release more references, so the loop only stops
        // after a round that found all three lists empty.
        const auto dead = std::exchange(graveyard, {});
        if (destroys.empty() && dropped.empty() && dead.empty()) return;
    }
}

}    // namespace engine
