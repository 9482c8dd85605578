#pragma once

#include "engine/graphics/volumes/VolumeParameter.h"

namespace engine {

/// The settings of one effect. Derived classes describe their parameters as fields:
///     class Rain final : public VolumeComponent {
///         const TypeInfo& GetRecordType() const override { return TypeOf<Rain>(); }
///         FloatParameter strength{0.5f, 0, 1};
class VolumeComponent {
public:
    static void Describe();
    virtual ~VolumeComponent() = default;
    virtual const TypeInfo& GetRecordType() const = 0;

    bool active = true;    // false: the volume does not change this effect
};

/// What a volume changes. Volumes that load the same profile share it:
///     {"type": "VolumeProfile", "components": [{"type": "Bloom", "intensity": 1.5}]}
class VolumeProfile final : public Object {
public:
    static void Describe();

    std::vector<std::shared_ptr<VolumeComponent>> components;

    /// The first component of that type, or null.
    template <class T>
    std::shared_ptr<T> Find() const {
        for (const std::shared_ptr<VolumeComponent>& component : components)
            if (component && component->GetRecordType().Is(TypeOf<T>())) return std::static_pointer_cast<T>(component);
        return nullptr;
    }
};

}    // namespace engine
