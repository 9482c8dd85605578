#include "engine/object/SceneObject.h"
#include "engine/object/ValueType.h"

namespace engine {

/// Copies a tree. References to parts of the old tree then refer to the same parts of the copy.
class Cloner final : public Repointing {
public:
    SceneObject& Copy(const SceneObject& source) {
        SceneObject* copy = ObjectFactory::New<SceneObject>();
        copy->name = source.name;
        copy->tag = source.tag;
        copy->layer = source.layer;
        copy->isActiveSelf = source.isActiveSelf;
        copy->hasMoveListeners = source.hasMoveListeners;
        Remember(source, *copy);
        copy->components.reserve(source.components.size());
        for (const Component* component : source.components) {
            const TypeInfo& type = component->GetType();
            Component* made = copy->NewComponent(type);
            CopyFields(made, component, type);
            Remember(*component, *made);
            hasReferences |= HasReferences(type);
        }
        copy->children.reserve(source.children.size());
        for (const SceneObject* child : source.children) {
            if (child->isDestroying) continue;
            SceneObject& childCopy = Copy(*child);
            childCopy.parent = copy;
            copy->children.push_back(&childCopy);
        }
        return *copy;
    }

    void Finish() {
        if (hasReferences)
            for (const auto& [source, copy] : pairs)
                if (HasReferences(copy->GetType())) RepointFields(copy, copy->GetType(), *this);
        for (const auto& [source, copy] : pairs) {
            source->GetLife()->copy = 0;
            copy->OnLoaded();
        }
    }

    Object* Find(Object& old) const override {
        const std::int32_t place = old.GetLife()->copy;
        return place > 0 ? pairs[place - 1].second : nullptr;
    }

    static SceneObject& Run(const SceneObject& source, SceneObject* parent, const std::function<void(SceneObject&)>& place) {
        SceneObject& copy = CopyWhole(source, parent);
        copy.isInScene = true;
        copy.Attach(parent);
        copy.transform->Settle(false);
        if (place) place(copy);
        copy.transform->MarkDirty();
        copy.UpdateActive();
        return copy;
    }

    static Ref<SceneObject> MakeTemplate(const SceneObject& source, SceneObject* parent) {
        SceneObject& copy = CopyWhole(source, parent);
        if (parent)
            copy.Attach(parent);
        else
            copy.GetLife()->diesUnreferenced = true;
        copy.GetLife()->ownReferences = parent ? 0 : CountOwnReferences(copy);
        return &copy;
    }

private:
    static SceneObject& CopyWhole(const SceneObject& source, const SceneObject* parent) {
        if (parent) parent->CheckRoomBelow(source.CountLevels());
        Cloner cloner;
        SceneObject& copy = cloner.Copy(source);
        cloner.Finish();
        copy.name += cloneSuffix;
        return copy;
    }

    void Remember(const Object& source, Object& copy) {
        pairs.emplace_back(&source, &copy);
        source.GetLife()->copy = static_cast<std::int32_t>(pairs.size());
    }

    std::vector<std::pair<const Object*, Object*>> pairs;
    bool hasReferences = false;
};

int CountOwnReferences(SceneObject& root) {
    struct Counter final : Repointing {
        Object* Find(Object& old) const override {
            count += &old == root;
            return nullptr;
        }
        const Object* root = nullptr;
        mutable int count = 0;
    } counter;
    counter.root = &root;
    root.ForEachObject(true, [&](SceneObject& object) {
        for (Component* component : object.GetComponents())
            if (HasReferences(component->GetType())) RepointFields(component, component->GetType(), counter);
        return true;
    });
    return counter.count;
}

Ref<SceneObject> CloneTemplate(const SceneObject& source, SceneObject* parent) { return Cloner::MakeTemplate(source, parent); }

SceneObject& Clone(const SceneObject& source, SceneObject* parent) { return Cloner::Run(source, parent, nullptr); }

SceneObject& Clone(const SceneObject& source, Vector3 position, Quaternion rotation, SceneObject* parent) {
    return Cloner::Run(source, parent, [&](SceneObject& copy) {
        copy.GetTransform().SetPosition(position);
        copy.GetTransform().SetRotation(rotation);
    });
}

}    // namespace engine
