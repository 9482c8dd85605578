#pragma once

#include <array>
#include <string>

#include "Pool.h"
#include "StringTable.h"

namespace builder {

/// The materials of maps, actors and templates, which name them by number. Equal values are stored once.
///     MaterialTable materials(strings);
///     const int grass = materials.Add({.shader = "Map/Lit", .properties = {.floats = {{"_Gloss", 0.1f}}}});
class MaterialTable {
public:
    using Values = std::array<float, 4>;
    struct Texture {
        std::string property;
        int guidId = -1;       // numbers in the string table
        int lowGuidId = -1;    // of the small version, if there is one
    };
    struct Properties {
        std::map<std::string, float> floats;
        std::map<std::string, Values> colors;
        std::map<std::string, Values> vectors;
        std::map<std::string, Values> scalesAndOffsets;    // of textures: x, y, then offset x, y
    };
    struct Material {
        std::string shader;
        int renderQueue = 2000;
        std::vector<std::string> keywords;
        Properties properties;
        std::vector<Texture> textures;
    };

    explicit MaterialTable(StringTable& strings) : strings(strings) {}

    /// The client resets a material of this shader to `defaults` before another one reuses it. Add a shader before its
    /// materials.
    void AddShader(const std::string& name, const Properties& defaults);
    /// Returns the number of the material, starting at 1. 0 stands for no material.
    int Add(const Material& material);
    /// Lets the client find a material by the name of an asset.
    void Name(const std::string& assetName, int material);

    std::string Write() const;

private:
    int PropertyName(const std::string& name);
    int PropertySet(const Properties& properties);

    StringTable& strings;
    Pool<std::string> propertyNames, shaderNames, keywordLists;
    Pool<Values> values;
    Pool<std::string> propertySets, textures;    // in the format of the file
    std::vector<int> shaderDefaults;
    std::vector<std::string> materials;
    std::map<std::string, int> named;
};

}    // namespace builder
