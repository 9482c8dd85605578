#pragma once

#include "engine/graphics/volumes/Volume.h"

namespace engine {

/// What all volumes together say at one place.
///     volumes.Update(camera.GetTransform().GetPosition(), {1 << layer});
///     const Bloom* bloom = volumes.Find<Bloom>();
class VolumeStack {
public:
    /// Begins with the defaults and blends the volumes on these layers over them, those of higher priority last. Components
    /// that are not active, and parameters that are not overridden, change nothing.
    void Update(Vector3 place, LayerMask layers);
    /// Back to the defaults, which refer to nothing.
    void Reset();

    /// Null when no volume has ever had such a component. It stays where it is and changes with the next update.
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
        std::vector<std::pair<std::size_t, const VolumeParameterType*>> parameters;    // with their places
    };
    Entry& EntryFor(const TypeInfo& type);

    std::vector<Entry> entries;
};

}    // namespace engine
