#pragma once

#include "Content.h"
#include "engine/object/Json.h"
#include "formats/ConfigurationPack.h"
#include "maps/Scatter.h"

namespace builder {

/// Puts what only the builder knows where a source names it:
///     "$file:crown.png"                  the content of a file beside the source
///     "$text:uis/view2/login"            the number of a text
///     "$asset:uis/icons/sword.png"       the number under which components and tables know an asset
///     "$material:roof"                   the number of a shared material
///     "$surface:roof"                    the base material of its shader, to be drawn with at once and without pictures
///     {"$scatter": {...}}                places on the ground of a map: see `Scatter`
class References {
public:
    /// Without tables only files can be named: what is installed with the app must not know numbers that change.
    References(const Content& content, ConfigurationPack* tables) : content(content), tables(tables) {}

    /// Throws a `ContentError` when there is no such thing. Files become blocks of the asset.
    void Fill(Json& value, Asset& asset) const;

    int NumberOfAsset(const std::string& path) const;
    /// Of the picture that shows until the real one has arrived: it has the same name, and its bundle "_lod1" behind its
    /// own. -1 when there is none.
    int NumberOfSmallTwin(const std::string& path) const;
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
