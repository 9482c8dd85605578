#pragma once

#include "Content.h"
#include "engine/object/Json.h"
#include "formats/ConfigurationPack.h"
#include "maps/Scatter.h"

namespace builder {

/// Replaces the references in a source with values that only the builder knows:
///     "$file:crown.png"                  the content of a file beside the source
///     "$text:uis/view2/login"            the number of a text
///     "$asset:uis/icons/sword.png"       the number under which components and tables know an asset
///     "$material:roof"                   the number of a shared material
///     "$surface:roof"                    the base material of its shader, to be drawn with at once and without pictures
///     {"$scatter": {...}}                places on the ground of a map: see `Scatter`
class References {
public:
    /// Without tables only files and fonts can be named: content installed with the app must not contain numbers that change.
    References(const Content& content, ConfigurationPack* tables) : content(content), tables(tables) {}

    /// Throws a `ContentError` if a reference can't be resolved. Files become blocks of the asset.
    void Fill(Json& value, Asset& asset) const;

    int NumberOfAsset(const std::string& path) const;
    /// The number of the small picture that is shown until the real one has arrived. Both have the same name, but the bundle of
    /// the small one ends with "_lod1". -1 if there is none.
    int NumberOfSmallPicture(const std::string& path) const;
    int NumberOfMaterial(const std::string& name) const { return FindMaterial(name).number; }
    void AddGround(const std::string& map, const Ground& ground) { grounds[map] = ground; }
    void AddMaterial(const std::string& name, int number, const std::string& base) { materials[name] = {number, base}; }

private:
    struct Material {
        int number;
        std::string base;    // in the bundle "shaders"
    };
    const Material& FindMaterial(const std::string& name) const;
    Json FindScattered(const Json& fields) const;
    Json Find(const std::string& kind, const std::string& name, Asset& asset) const;

    const Content& content;
    ConfigurationPack* tables;
    std::map<std::string, Material> materials;
    std::map<std::string, Ground> grounds;    // by map
};

}    // namespace builder
