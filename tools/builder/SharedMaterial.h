#pragma once

#include "engine/base/Color.h"
#include "engine/base/Maths.h"
#include "formats/MaterialTable.h"

namespace builder {

class References;

/// A material that maps, actors and templates share and name by number: a file below "materials".
struct SharedMaterial {
    static void Describe();

    std::string shader;
    int renderQueue = -1;    // -1: the queue of the shader
    std::vector<std::string> keywords;
    std::map<std::string, float> floats;
    std::map<std::string, engine::Color> colors;
    std::map<std::string, engine::Vector4> vectors;
    std::map<std::string, engine::Vector4> texturePlaces;    // scale x, y and offset x, y
    std::map<std::string, std::string> textures;             // "bundle/picture.png"

    bool isOnSkins = false;    // whether a skinned mesh uses it

    MaterialTable::Material ToTable(const References& references) const;
};

}    // namespace builder
