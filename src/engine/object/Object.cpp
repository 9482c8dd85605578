#include "engine/object/Object.h"

#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/object/Component.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

Object* firstObject = nullptr;
int aliveCount = 0;

std::vector<Ref<Object>> waitingDestroys;
std::vector<std::unique_ptr<Object>> graveyard;    // destroyed, but somebody may be in the middle of a call

void Bury(Object& object) {
    object.GetLife()->End();
    --aliveCount;
    graveyard.emplace_back(&object);
}

bool IsUnused(const Life& life) {
    if (!life.object || life.references == 0) return life.object;
    auto* root = life.ownReferences > 0 ? As<SceneObject>(static_cast<Object*>(life.object)) : nullptr;
    return root && life.references == CountOwnReferences(*root);
}

void DestroyAsset(Object& asset) {
    try {
        asset.OnDestroyed();
    } catch (const std::exception& exception) {
        Log::Exception(asset.GetType().name + " destroyed", exception);
    }
    Bury(asset);
}

}    // namespace

const TypeInfo* ObjectFactory::pendingType = nullptr;

Object::Object() : life(Life::Create(this, ObjectFactory::pendingType)), next(firstObject) {
    if (!life->type) throw std::logic_error("Objects are made by MakeAsset, SceneObject::Create and AddComponent");
    ObjectFactory::pendingType = nullptr;
    if (next) next->previous = this;
    firstObject = this;
    ++aliveCount;
}

Object::~Object() {
    (previous ? previous->next : firstObject) = next;
    if (next) next->previous = previous;
    if (life && life->object == this) {    // a constructor threw
        life->End();
        --aliveCount;
    }
}

int Object::CountAlive() { return aliveCount; }

std::map<std::string, int> Object::CountByType() {
    std::map<std::string, int> counts;
    for (const Object* object = firstObject; object; object = object->next)
        if (object->life->object == object) ++counts[object->GetType().name];
    return counts;
}

void Destroy(Object* object) {
    if (!object) return;
    if (auto* sceneObject = As<SceneObject>(object)) {
        if (!sceneObject->StopForDestroy()) return;
    } else if (auto* component = As<Component>(object)) {
        if (!component->StopForDestroy()) return;
    }
    waitingDestroys.emplace_back(object);
}

void DestroyNow(Object* object) {
    if (!object) return;
    if (auto* sceneObject = As<SceneObject>(object))
        sceneObject->DestroyTree(Bury);
    else if (auto* component = As<Component>(object))
        component->owner.DestroyComponent(*component, Bury);
    else
        DestroyAsset(*object);
}

void FinishDestroys() {
    // Callbacks may destroy more, and what goes may have held the last reference to something else.
    for (int round = 0; round < 1000; ++round) {
        const auto destroys = std::exchange(waitingDestroys, {});
        for (const Ref<Object>& object : destroys) DestroyNow(object.Get());
        const auto dropped = Life::TakeDropList();
        for (Life* life : dropped)
            if (IsUnused(*life)) DestroyNow(static_cast<Object*>(life->object));
        const auto dead = std::exchange(graveyard, {});
        if (destroys.empty() && dropped.empty() && dead.empty()) return;
    }
}

}    // namespace engine
