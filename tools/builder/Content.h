#pragma once

#include <map>
#include <set>

#include "SharedMaterial.h"
#include "Source.h"

namespace builder {

/// Something that the client loads by name from a bundle. References in the record to files, texts and materials are
/// still as the author wrote them; see `References`.
struct Asset {
    std::string name;
    std::string type;    // the described class
    Json record;
    std::vector<std::string> blocks;    // raw content that the record refers to
    Path file;                          // where it comes from
};

/// An asset that is the content of a file: a picture, a sound, geometry.
Asset MakeRawAsset(const std::string& name, const std::string& type, std::string bytes, const Path& file);

/// A name from outside as that of an asset.
std::string AssetName(std::string text);

/// All assets of the game, by bundle.
class Content {
public:
    /// Throws a `SourceError` when the bundle has an asset of that name.
    void Add(const std::string& bundle, Asset asset);
    /// Takes one out that is there, to go in again changed.
    Asset Take(const std::string& bundle, const std::string& asset);
    const Asset* Find(const std::string& bundle, const std::string& asset) const;
    /// "misc/bundle/emoji.txt": the last part is the asset.
    const Asset* Find(const std::string& path) const;

    /// The names of those in "materials", which all models share, and what models have brought along to be fetched: by
    /// "bundle/name", as models in two bundles may be called the same.
    std::set<std::string> sharedMaterials;
    std::map<std::string, SharedMaterial> modelMaterials;
    std::set<std::string> skinMaterials;    // those of both that bones bend

    /// The picture of a sprite in an atlas, by "bundle/sprite".
    std::map<std::string, Path> sprites;

    using Assets = std::map<std::string, Asset>;
    const std::map<std::string, Assets>& GetBundles() const { return bundles; }

private:
    std::map<std::string, Assets> bundles;
};

/// Adds the assets of a folder and of those below it. A folder that holds files is a bundle, named after its path from
/// `root` in lower case. So are its assets named after their files; the kind of file decides what they are. A folder whose
/// name ends with ".atlas" is one asset: the pictures in it become sprites.
void ReadBundles(Content& content, const Path& root, const Path& folder);

/// Adds the files of a folder, without those below it, to a bundle. Where that has an asset of the same name, its own stays.
void CompleteBundle(Content& content, const std::string& bundle, const Path& folder);

}    // namespace builder
