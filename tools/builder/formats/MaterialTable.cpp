/*
 * Turns shaders and materials into compact binary records that refer to shared values by index,
 * and joins the eight resulting sections. `Add` looks up the shader, so `AddShader` has to come
 * first; both send their properties through `PropertySet`, which fills the pools. A record is
 * finished bytes as soon as it is added, and `Write` supplies the counts and the tables behind the
 * indices. Texts enter the shared string table early, so `Write` finds their numbers without
 * adding new ones.
 */
#include "MaterialTable.h"

#include "ByteWriter.h"

namespace builder {
namespace {

// Stored in the file as one byte, 0 to 3, so another order would change the meaning of every set.
enum class PropertyKind : std::uint8_t { Float, Color, Vector, ScaleAndOffset };

// Puts no length before an element, so a reader must derive it: a property set takes 2 + 7 ×
// entries bytes, a texture 10, a material 9 + 2 × textures.
std::string JoinElements(const std::vector<std::string>& elements) {
    ByteWriter writer;
    writer.WriteCount<std::int32_t>(elements.size());
    for (const std::string& element : elements) writer.WriteBytes(element);
    return writer.Bytes();
}

}    // namespace

int MaterialTable::PropertyName(const std::string& name) {
    strings.IdOf(name);    // now, as the strings may be written before the materials
    return propertyNames.Add(name);
}

// The maps iterate in order of name, so equal properties give equal bytes and share one entry in
// `propertySets`.
int MaterialTable::PropertySet(const Properties& properties) {
    ByteWriter writer;
    writer.WriteCount<std::int16_t>(properties.floats.size() + properties.colors.size() + properties.vectors.size() +
                                    properties.scalesAndOffsets.size());
    for (const auto& [name, value] : properties.floats) {
        writer.WriteCount<std::int16_t>(PropertyName(name));
        writer.Write(static_cast<std::uint8_t>(PropertyKind::Float));
        writer.Write(value);
    }
    // An entry takes 7 bytes, just like one for a float: 2 for the name, 1 for the kind, 4 for the
    // value.
    const auto writeValues = [&](PropertyKind kind, const std::map<std::string, Values>& all) {
        for (const auto& [name, value] : all) {
            writer.WriteCount<std::int16_t>(PropertyName(name));
            writer.Write(static_cast<std::uint8_t>(kind));
            // Four bytes, of which the client reads two.
            writer.WriteCount<std::int16_t>(values.Add(value));
            writer.Write<std::int16_t>(0);
        }
    };
    writeValues(PropertyKind::Color, properties.colors);
    writeValues(PropertyKind::Vector, properties.vectors);
    writeValues(PropertyKind::ScaleAndOffset, properties.scalesAndOffsets);
    return propertySets.Add(writer.Bytes());
}

void MaterialTable::AddShader(const std::string& name, const Properties& defaults) {
    // Both lists grow together, so a new name gets the index that its defaults will have. With two
    // shaders, a new one gets 2, while a repeated one gets 0 or 1.
    if (shaderNames.Add(name) != static_cast<int>(shaderDefaults.size()))
        throw std::invalid_argument("shader \"" + name + "\" exists twice");
    shaderDefaults.push_back(PropertySet(defaults));
}

int MaterialTable::Add(const Material& material) {
    const int shader = shaderNames.Find(material.shader);
    if (shader < 0) throw std::invalid_argument("unknown shader \"" + material.shader + "\"");

    std::string keywords;
    // The order counts: "A B" and "B A" are two entries.
    for (const std::string& keyword : material.keywords) keywords += (keywords.empty() ? "" : " ") + keyword;

    ByteWriter record;
    record.WriteCount<std::int16_t>(shader);
    record.WriteCount<std::int16_t>(PropertySet(material.properties));
    record.WriteCount<std::int16_t>(keywordLists.Add(keywords));
    record.WriteCount<std::int16_t>(material.renderQueue);
    record.WriteCount<std::uint8_t>(material.textures.size());
    for (const Texture& texture : material.textures) {
        ByteWriter slot;
        slot.WriteCount<std::int16_t>(PropertyName(texture.property));
        slot.Write<std::int32_t>(texture.guidId);
        slot.Write<std::int32_t>(texture.lowGuidId);
        record.WriteCount<std::uint16_t>(textures.Add(slot.Bytes()));
    }
    // Record 0 is never used, because 0 means no material. It is a copy of the first material.
    if (materials.empty()) materials.push_back(record.Bytes());
    // Equal materials are not merged, they only share their property set, keywords and textures.
    // The first call leaves two records and returns 1, the second returns 2.
    materials.push_back(record.Bytes());
    return static_cast<int>(materials.size()) - 1;
}

void MaterialTable::Name(const std::string& assetName, int material) {
    strings.IdOf(assetName);
    // A second call with the same asset name replaces the number.
    named[assetName] = material;
}

std::string MaterialTable::Write() const {
    ByteWriter names, valueTable, keywordTable, shaderTable, namedTable;
    names.WriteCount<std::int32_t>(propertyNames.Items().size());
    for (const std::string& name : propertyNames.Items()) {
        names.WriteText<std::int16_t>(name);
        names.Write<std::int32_t>(strings.IdOf(name));
    }
    valueTable.WriteCount<std::int32_t>(values.Items().size());
    for (const Values& value : values.Items())
        for (const float part : value) valueTable.Write(part);
    keywordTable.WriteCount<std::int32_t>(keywordLists.Items().size());
    for (const std::string& keywords : keywordLists.Items()) keywordTable.WriteText<std::int16_t>(keywords);
    shaderTable.WriteCount<std::int32_t>(shaderDefaults.size());
    for (std::size_t i = 0; i < shaderDefaults.size(); ++i) {
        shaderTable.WriteText<std::int16_t>(shaderNames.Items()[i]);
        shaderTable.WriteCount<std::int16_t>(shaderDefaults[i]);
    }
    namedTable.WriteCount<std::int32_t>(named.size());
    for (const auto& [name, material] : named) {
        namedTable.Write<std::int32_t>(strings.IdOf(name));
        namedTable.Write<std::int32_t>(material);
    }
    return JoinSections({names.Bytes(), valueTable.Bytes(), JoinElements(propertySets.Items()), JoinElements(textures.Items()),
                         keywordTable.Bytes(), shaderTable.Bytes(), JoinElements(materials), namedTable.Bytes()});
}

}    // namespace builder
