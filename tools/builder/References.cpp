/*
 * Walks a JSON tree in place and swaps each marked string or object for a number, a string, a
 * block index or a list of places. Fill recurses and hands strings to Find and scatter objects to
 * FindScattered. Materials and grounds must be added before a source that names them is filled,
 * since lookups see only what is there at that moment.
 */
#include "References.h"
#include "engine/object/Json.h"

namespace builder {

void References::Fill(Json& value, Asset& asset) const {
    if (value.is_string()) {
        const auto& text = value.get_ref<const std::string&>();
        const std::size_t colon = text.find(':');
        // Splits at the first colon: "$file:crown.png" gives the kind "file" and the name
        // "crown.png". A string without a colon stays as it is, even if it begins with "$".
        if (text.starts_with('$') && colon != text.npos) value = Find(text.substr(1, colon - 1), text.substr(colon + 1), asset);
    } else if (value.is_object() && value.contains("$scatter")) {
        // The whole object is replaced, so other keys beside "$scatter" are lost.
        value = FindScattered(value["$scatter"]);
    } else if (value.is_structured()) {
        for (auto& [key, part] : value.items()) {
            try {
                Fill(part, asset);
            } catch (const ContentError& error) {
                // Each level puts its own step in front while the error travels up, which builds a
                // path such as ".items[2]". That is why the messages below begin with a colon or a
                // dot.
                throw error.Inside(value.is_array() ? "[" + key + "]" : "." + key);
            }
        }
    }
}

namespace {

/// Reads a font from the packages that `scripts/setup` installs.
std::optional<std::string> ReadInstalledFont(const std::string& name) {
    // With an error code, a missing font folder gives an empty walk instead of an exception, and
    // Find reports the font.
    std::error_code error;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("/usr/share/fonts", error))
        if (entry.path().filename() == name) return engine::ReadFile(entry.path());
    return std::nullopt;
}

}    // namespace

Json References::Find(const std::string& kind, const std::string& name, Asset& asset) const {
    if (kind != "file" && kind != "font") {
        if (!tables) throw ContentError(": only downloaded content can name $" + kind);
        if (kind == "text") return tables->strings.IdOf(name);
        if (kind == "asset") return NumberOfAsset(name);
        if (kind == "material") return NumberOfMaterial(name);
        if (kind == "surface") return "@shaders:" + FindMaterial(name).base;
        throw ContentError(": $file, $font, $text, $asset, $material or $surface expected, found $" + kind);
    }
    std::optional<std::string> file;
    if (kind == "font")
        file = ReadInstalledFont(name);
    else if (const std::optional<Path> path = engine::PathInside(asset.file.parent_path(), name))
        file = engine::ReadFile(*path);
    else
        throw ContentError(": $file must name a file beside the source or in a subfolder, found " + name);
    if (!file) throw ContentError(": there is no " + kind + " " + name);
    asset.blocks.push_back(std::move(*file));
    // The index of the block just added: 0 for the asset's first. A file named twice gets two
    // blocks.
    return {{"block", asset.blocks.size() - 1}};
}

Json References::FindScattered(const Json& fields) const {
    Scatter scatter;
    engine::ReadFields(&scatter, engine::TypeOf<Scatter>(), fields, engine::NoReferences());
    const auto ground = grounds.find(scatter.map);
    if (ground == grounds.end()) throw ContentError(".map: there is no map " + scatter.map);
    return scatter.FindPlaces(ground->second);
}

int References::NumberOfAsset(const std::string& path) const {
    if (!content.Find(path) && !content.sprites.contains(path)) throw ContentError(": there is no asset " + path);
    // Needs tables, which Find has checked but direct callers must ensure.
    return tables->strings.IdOf(path);
}

int References::NumberOfSmallPicture(const std::string& path) const {
    const std::size_t slash = path.rfind('/');
    // "uis/icons/sword.png" becomes "uis/icons_lod1/sword.png". The path must contain a slash, or
    // substr throws.
    const std::string small = path.substr(0, slash) + "_lod1" + path.substr(slash);
    return content.Find(small) ? NumberOfAsset(small) : -1;
}

const References::Material& References::FindMaterial(const std::string& name) const {
    const auto found = materials.find(name);
    if (found == materials.end()) throw ContentError(": there is no material " + name);
    return found->second;
}

}    // namespace builder
