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
        int lowGuidId = -1;    // of its small twin, if it has one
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

    /// The values to which a material of this shader is set back before another one takes it. Add a shader before its
    /// materials.
    void AddShader(const std::string& name, const Properties& defaults);
    /// Answers the number of the material, from 1 up; 0 stands for none.
    int Add(const Material& material);
    /// Lets a material be found by the name of an asset.
    void Name(const std::string& assetName, int material);

    std::string Write() const;

private:
    int PropertyName(const std::string& name);
    int PropertySet(const Properties& properties);

    StringTable& strings;
    Pool<std::string> propertyNames, shaderNames, keywordLists;
    Pool<Values> values;
    Pool<std::string> propertySets, textures;    // as they are written
    std::vector<int> shaderDefaults;
    std::vector<std::string> materials;
    std::map<std::string, int> named;
};

}    // namespace builder
