#pragma once

#include "engine/graphics/volumes/Volume.h"

namespace engine {

/// The settings that all volumes together result in at one place.
///     volumes.Update(camera.GetTransform().GetPosition(), {1 << layer});
///     const Bloom* bloom = volumes.Find<Bloom>();
class VolumeStack {
public:
    /// Starts with the defaults and blends the volumes on these layers over them, those of higher priority last. Inactive
    /// components and parameters without an override change nothing.
    void Update(Vector3 place, LayerMask layers);
    /// Restores the defaults, which hold no references.
    void Reset();

    /// Null if no volume has ever had such a component. The pointer stays valid, and its values change with the next update.
    template <class T>
    const T* Find() const {
        for (const Entry& entry : entries)
            if (entry.type == &TypeOf<T>()) return static_cast<const T*>(entry.blended.get());
        return nullptr;
    }

private:
    struct Entry {
        const TypeInfo* type;
        std::unique_ptr<VolumeComponent> blended, defaults;
        std::vector<std::pair<std::size_t, const VolumeParameterType*>> parameters;    // offset and type of each
    };
    Entry& EntryFor(const TypeInfo& type);

    std::vector<Entry> entries;
};

}    // namespace engine
