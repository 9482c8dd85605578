/*
 * Reads a tree of source folders into bundles of assets, each bundle named by its folder's
 * lower-case path below the root. ReadBundles walks a folder and passes each entry to the reader
 * for its kind; ReadAsset turns JSON into a record, and another file into a block of bytes with a
 * record that points to it. Raw files wait until the other assets of their folder exist, because
 * only then is it known which of them are parts of something else. Content::Add refuses a second
 * asset of the same name, while CompleteBundle only fills gaps.
 */
#include "Content.h"

#include <algorithm>
#include <set>

#include "engine/base/Text.h"
#include "engine/content/TreeReader.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "models/ActorContent.h"
#include "models/FlatFigure.h"
#include "models/ModelContent.h"
#include "screens/AtlasBuilder.h"
#include "screens/NameTables.h"
#include "screens/UITables.h"

namespace builder {
namespace {

// The asset types of files that are not JSON.
constexpr std::pair<std::string_view, std::string_view> fileKinds[] = {
    {".png", "Texture"},   {".jpg", "Texture"},   {".jpeg", "Texture"},  {".shader", "Shader"}, {".ttf", "Font"},
    {".wav", "AudioClip"}, {".ogg", "AudioClip"}, {".mp3", "AudioClip"}, {".txt", "TextAsset"},
};

// The field that stores the content of such a file.
const std::string& RawField(const engine::TypeInfo& type) {
    // Goes from the type up through its bases, so a field of its own is found before an inherited
    // one. Value types are compared by address, which relies on a single description for each.
    for (const engine::TypeInfo* owner = &type; owner; owner = owner->base)
        for (const engine::FieldInfo& field : owner->fields)
            if (field.value == &engine::ValueTypeOf<engine::Bytes>()) return field.name;
    throw std::logic_error(type.name + " has no field for the content of a file");
}

/// Finds the files to which a record refers.
void FindReferencedFiles(const Json& value, std::set<std::string>& files) {
    // "$file:hum.wav" adds "hum.wav". Lists and objects are searched to any depth, but the keys of
    // objects are not looked at.
    constexpr std::string_view start = "$file:";
    if (value.is_string() && value.get_ref<const std::string&>().starts_with(start))
        files.insert(value.get_ref<const std::string&>().substr(start.size()));
    if (value.is_structured())
        for (const Json& part : value) FindReferencedFiles(part, files);
}

Asset ReadAsset(const Path& file) {
    Asset asset{.name = engine::ToLower(file.filename().string()), .file = file};
    if (asset.name.ends_with(".json")) {
        asset.record = ReadJsonSource(file);
        // Cuts off the five characters of ".json". "menu.scene.json" becomes "menu.scene", and the
        // ending that remains decides the type below. Raw files keep their whole name.
        asset.name.resize(asset.name.size() - 5);
        if (asset.name.ends_with(engine::templateSuffix)) {
            asset.type = "SceneObject";
            InSource(file, [&] {
                WriteNameTables(asset);
                WriteUITables(asset);
            });
        } else if (asset.name.ends_with(".scene"))
            asset.type = "Scene";
        else if (!asset.record.is_object() || !asset.record.contains("type") || !asset.record["type"].is_string())
            throw SourceError(file, "record with a \"type\" expected");
        else {
            // The type moves out of the record, which from then on holds only fields of that type.
            asset.type = asset.record["type"];
            asset.record.erase("type");
        }
        return asset;
    }
    const auto kind = std::find_if(std::begin(fileKinds), std::end(fileKinds),
                                   [&](const auto& known) { return asset.name.ends_with(known.first); });
    if (kind == std::end(fileKinds)) throw SourceError(file, "bundles hold no files of this kind");
    std::string bytes = ReadSource(file);
    // A text may be empty; a picture, sound, font or shader without any bytes can't be valid.
    if (bytes.empty() && kind->second != "TextAsset") throw SourceError(file, "is empty");
    asset = MakeRawAsset(asset.name, std::string(kind->second), std::move(bytes), file);
    // Adds the fields given beside the file to the one that points to its bytes; a field of the
    // same name would be replaced.
    asset.record.update(ReadFieldsBeside(file));
    return asset;
}

}    // namespace

Asset MakeRawAsset(const std::string& name, const std::string& type, std::string bytes, const Path& file) {
    const engine::TypeInfo* info = engine::TypeInfo::Find(type);
    if (!info) throw SourceError(file, "there is no kind of asset \"" + type + "\"");
    Asset asset{.name = name, .type = type, .file = file};
    // The record names its bytes by their place in `blocks`: 0 is the entry pushed next.
    asset.record[RawField(*info)] = {{"block", 0}};
    asset.blocks.push_back(std::move(bytes));
    return asset;
}

void Content::Add(const std::string& bundle, Asset asset) {
    // The root relative to itself is ".", so this catches files that lie directly in the root.
    if (bundle == ".") throw SourceError(asset.file, "move it into a folder, which becomes a bundle");
    const auto [place, isNew] = bundles[bundle].try_emplace(asset.name, asset);
    if (!isNew)
        throw SourceError(asset.file,
                          "its bundle gets an asset \"" + asset.name + "\" from " + place->second.file.generic_string() + " too");
}

// Makes a text usable as a name by removing signs that separate or mark parts of references:
// "UI/Icons:Main" becomes "ui_icons_main". Different texts can end up equal, such as "a/b" and
// "a:b".
std::string AssetName(std::string text) {
    for (const char* sign : {"/", ":", "$", "@"}) text = engine::Replace(text, sign, "_");
    return engine::ToLower(text);
}

// Removes the entry and hands its content over, so pointers that Find gave for it are no longer
// valid. The asset has to exist.
Asset Content::Take(const std::string& bundle, const std::string& asset) {
    return std::move(bundles.at(bundle).extract(asset).mapped());
}

// Drops only the bytes. Names, types and records stay, so Find still answers for references from
// other bundles.
void Content::FreeBlocks(const std::string& bundle) {
    for (auto& [name, asset] : bundles.at(bundle)) asset.blocks = {};
}

const Asset* Content::Find(const std::string& bundle, const std::string& asset) const {
    const auto assets = bundles.find(bundle);
    if (assets == bundles.end()) return nullptr;
    const auto found = assets->second.find(asset);
    return found == assets->second.end() ? nullptr : &found->second;
}

// Splits at the last slash, as bundle names may contain slashes themselves: "ui/shop/icon.png" is
// "icon.png" in "ui/shop". A path without a slash finds nothing.
const Asset* Content::Find(const std::string& path) const {
    const std::size_t slash = path.rfind('/');
    return slash == path.npos ? nullptr : Find(path.substr(0, slash), path.substr(slash + 1));
}

void ReadAtlas(Content& content, const std::string& bundle, const Path& folder) {
    AtlasBuilder atlas;
    std::set<std::string> names;
    for (const Path& file : ListFolder(folder)) {
        if (file.extension() == ".json") continue;
        const std::string name = engine::ToLower(file.stem().string());
        // Sprite names have no ending, so "sword.png" and "sword.jpg" in one atlas collide.
        if (!names.insert(name).second) throw SourceError(file, "there is another picture of that name in the atlas");
        InSource(file, [&] { atlas.Add(name, Picture(ReadSource(file), file), ReadFieldsBeside(file)); });
        content.sprites[bundle + "/" + name] = file;
    }
    atlas.AddTo(content, bundle, engine::ToLower(folder.filename().string()), folder, ReadFieldsBeside(folder));
}

void ReadBundles(Content& content, const Path& root, const Path& folder) {
    const std::string bundle = engine::ToLower(folder.lexically_relative(root).generic_string());
    std::vector<Path> rawFiles;
    std::set<std::string> partFiles;    // files that are part of another asset; they may be of any kind
    std::vector<ActorContent> actors;
    std::set<std::string> actorModels;
    // Actors are read first, because the loop below must know their models when it meets them:
    // those are not added as assets of their own.
    for (const Path& path : ListFolder(folder))
        if (path.string().ends_with(".actor.json"))
            for (const std::string& model : actors.emplace_back(path).ListModels()) actorModels.insert(model);
    for (const Path& path : ListFolder(folder)) {
        if (EndingOf(path) == ".atlas") {
            ReadAtlas(content, bundle, path);
        } else if (std::filesystem::is_directory(path)) {
            // A subfolder becomes a bundle of its own and not a part of this one.
            ReadBundles(content, root, path);
        } else if (EndingOf(path) == ".gltf" || EndingOf(path) == ".glb") {
            const ModelFile model(path);
            if (!actorModels.contains(path.filename().string())) ModelContent::Add(content, bundle, model);
            for (const std::string& buffer : model.ListBuffers()) partFiles.insert(buffer);
        } else if (path.extension() != ".json") {
            rawFiles.push_back(path);
        } else if (path.string().ends_with(".flat.json")) {
            AddFlatFigure(content, bundle, path);
        } else if (!path.string().ends_with(".actor.json") && !std::filesystem::exists(Path(path).replace_extension())) {
            // With "hum.wav" in the folder, "hum.wav.json" doesn't get here, since it belongs to
            // that file and is no asset.
            content.Add(bundle, ReadAsset(path));
        }
    }
    for (const ActorContent& actor : actors) actor.AddTo(content, bundle);
    // Comes after the actors and figures were added, so that files named in their records count
    // too. A folder that gave no assets so far may have no bundle yet, hence the lookup.
    if (const auto assets = content.GetBundles().find(bundle); assets != content.GetBundles().end())
        for (const auto& [name, asset] : assets->second) FindReferencedFiles(asset.record, partFiles);
    // Names must match exactly, including case. A model's buffer in a ".bin" file is left out
    // here; ReadAsset would refuse its kind.
    for (const Path& file : rawFiles)
        if (!partFiles.contains(file.filename().string())) content.Add(bundle, ReadAsset(file));
}

// Assets that the bundle already has win over those in the folder. Subfolders are skipped, and
// each file must be of a kind that ReadAsset knows.
void CompleteBundle(Content& content, const std::string& bundle, const Path& folder) {
    if (!std::filesystem::is_directory(folder)) throw SourceError(folder, "can't be read");
    for (const Path& path : ListFolder(folder)) {
        if (std::filesystem::is_directory(path)) continue;
        Asset asset = ReadAsset(path);
        if (!content.Find(bundle, asset.name)) content.Add(bundle, std::move(asset));
    }
}

}    // namespace builder
