/*
 * Blends the profiles of the volumes that act at a place into one set of components. Each
 * component type gets an entry on first use, with a blended copy, untouched defaults and a list of
 * its parameters.
 */
#include "engine/graphics/volumes/VolumeStack.h"

#include "engine/object/SceneObject.h"

namespace engine {
namespace {

char* PlaceOf(VolumeComponent& component, std::size_t offset) { return reinterpret_cast<char*>(&component) + offset; }

}    // namespace

void VolumeStack::Reset() {
    for (const Entry& entry : entries) CopyFields(entry.blended.get(), entry.defaults.get(), *entry.type);
}

void VolumeStack::Update(Vector3 place, LayerMask layers) {
    // Blending starts from the current value, so the last result must go first. From a default of
    // 0, a float 10 at weight 1 and then 20 at weight 0.5 give 15.
    Reset();
    for (const Volume* volume : Volume::AllByPriority()) {
        const float weight = volume->GetWeightAt(place);
        if (weight == 0 || !volume->profile || !layers.Has(volume->owner.GetLayer())) continue;
        for (const std::shared_ptr<VolumeComponent>& component : volume->profile->components) {
            if (!component || !component->active) continue;
            const Entry& entry = EntryFor(component->GetRecordType());
            for (const auto& [offset, type] : entry.parameters)
                type->Blend(PlaceOf(*entry.blended, offset), PlaceOf(*component, offset), weight);
        }
    }
}

VolumeStack::Entry& VolumeStack::EntryFor(const TypeInfo& type) {
    for (Entry& entry : entries)
        if (entry.type == &type) return entry;
    // Both copies start out equal, so an entry made after `Reset` is ready to blend.
    const auto make = [&] { return std::unique_ptr<VolumeComponent>(static_cast<VolumeComponent*>(type.create())); };
    Entry& entry = entries.emplace_back(Entry{&type, make(), make(), {}});
    // Includes inherited parameters. Fields of other types, such as `active`, fail the cast and
    // are not blended.
    for (const TypeInfo* owner = &type; owner; owner = owner->base)
        for (const FieldInfo& field : owner->fields)
            if (const auto* parameter = dynamic_cast<const VolumeParameterType*>(field.value))
                entry.parameters.emplace_back(field.offset, parameter);
    return entry;
}

}    // namespace engine
