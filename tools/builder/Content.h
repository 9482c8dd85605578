#pragma once

#include <map>
#include <set>

#include "SharedMaterial.h"
#include "Source.h"

namespace builder {

/// An asset that the client loads by name from a bundle. References in the record to files, texts and materials are still as
/// the author wrote them; see `References`.
struct Asset {
    std::string name;
    std::string type;    // the described class
    Json record;
    std::vector<std::string> blocks;    // raw content that the record refers to
    Path file;                          // the source file
};

/// An asset that consists of the content of a file: a picture, a sound, geometry.
Asset MakeRawAsset(const std::string& name, const std::string& type, std::string bytes, const Path& file);

/// Turns a name from a source file into a valid asset name.
std::string AssetName(std::string text);

/// All assets of the game, by bundle.
class Content {
public:
    /// Throws a `SourceError` when the bundle has an asset of that name.
    void Add(const std::string& bundle, Asset asset);
    /// Removes an asset and returns it, so that it can be changed and added again.
    Asset Take(const std::string& bundle, const std::string& asset);
    /// Frees the raw content of a bundle's assets once the bundle is compiled. Their names and types are still needed.
    void FreeBlocks(const std::string& bundle);
    const Asset* Find(const std::string& bundle, const std::string& asset) const;
    /// "misc/bundle/emoji.txt": the last part is the asset.
    const Asset* Find(const std::string& path) const;

    /// `sharedMaterials` has the names of the files in "materials", which all models share. `modelMaterials` has the
    /// materials of models whose copies load them when shown. Its keys are "bundle/name", because models in two
    /// bundles may have the same name.
    std::set<std::string> sharedMaterials;
    std::map<std::string, SharedMaterial> modelMaterials;
    std::set<std::string> skinMaterials;    // names from the two lists above that are used on skinned meshes

    /// The picture of a sprite in an atlas, by "bundle/sprite".
    std::map<std::string, Path> sprites;

    using Assets = std::map<std::string, Asset>;
    const std::map<std::string, Assets>& GetBundles() const { return bundles; }

private:
    std::map<std::string, Assets> bundles;
};

/// Adds the assets of a folder and its subfolders. A folder with files is a bundle, named after its path below `root` in lower
/// case. Its assets are named after their files, and the kind of file decides their type. A folder whose name ends with
/// ".atlas" is one asset: the pictures in it become sprites.
void ReadBundles(Content& content, const Path& root, const Path& folder);

/// Adds the files of a folder to a bundle, without subfolders. Assets that the bundle already has are kept.
void CompleteBundle(Content& content, const std::string& bundle, const Path& folder);

}    // namespace builder
