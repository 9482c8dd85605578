/*
 * Connects the JSON form of a shared material with the form in the material table. Describe names
 * the fields that are read from a file, and ToTable turns the filled record into a table entry,
 * with colours and vectors as four numbers and texture paths as numbers from References.
 */
#include "SharedMaterial.h"

#include "References.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

MaterialTable::Values ToValues(engine::Vector4 vector) { return {vector.x, vector.y, vector.z, vector.w}; }

}    // namespace

// These names are the keys in the material files. isOnSkins is not among them, so code has to set
// it.
void SharedMaterial::Describe() {
    engine::Description<SharedMaterial>("SharedMaterial")
        .Stored("shader", &SharedMaterial::shader)
        .Stored("renderQueue", &SharedMaterial::renderQueue)
        .Stored("keywords", &SharedMaterial::keywords)
        .Stored("floats", &SharedMaterial::floats)
        .Stored("colors", &SharedMaterial::colors)
        .Stored("vectors", &SharedMaterial::vectors)
        .Stored("texturePlaces", &SharedMaterial::texturePlaces)
        .Stored("textures", &SharedMaterial::textures);
}

// Copies the queue as it is, so Shaders::Complete has to replace a -1 before.
MaterialTable::Material SharedMaterial::ToTable(const References& references) const {
    MaterialTable::Material material{.shader = shader, .renderQueue = renderQueue, .keywords = keywords};
    material.properties.floats = floats;
    for (const auto& [name, color] : colors) material.properties.colors[name] = ToValues(color.ToVector());
    for (const auto& [name, vector] : vectors) material.properties.vectors[name] = ToValues(vector);
    for (const auto& [name, place] : texturePlaces) material.properties.scalesAndOffsets[name] = ToValues(place);
    // Each texture gets two numbers, for the picture itself and for its small version.
    for (const auto& [name, path] : textures)
        material.textures.push_back({name, references.NumberOfAsset(path), references.NumberOfSmallPicture(path)});
    return material;
}

}    // namespace builder
