/*
 * Turns a source folder into the files that clients download and the app that is installed.
 * `Build` runs the steps in a fixed order, because each one leaves something in the members for
 * later ones: assets go into `content`, names with their hashes and sizes into `tables`, finished
 * files into `downloads`. Bundles are compiled before the packs that join them, and `tables` are
 * packed after all else, since they describe the rest. Names of bundles and packs end with an MD5
 * or a version, so changed content also changes the name.
 */
#include "GameBuilder.h"

#include <algorithm>

#include "Scripts.h"
#include "Shaders.h"
#include "SharedMaterial.h"
#include "Sounds.h"
#include "engine/base/Text.h"
#include "maps/MapBuilder.h"
#include "maps/MapSource.h"
#include "models/ActorContent.h"
#include "models/ModelContent.h"
#include "screens/AtlasBuilder.h"
#include "screens/UITables.h"

namespace builder {
namespace {

constexpr const char* commonShaders = COMMON_SHADERS;    // the folder with the shaders that every game needs
// `KeepStartBundles` may change an asset in this bundle after all bundles are compiled, so the
// bundle is compiled twice then and must keep its raw content until that is done.
constexpr const char* settingsBundle = "misc/bundle";
// The stages, by the names of their folders in "scripts". `tables.scriptPacks` gets its entries in
// this order, and `WriteScripts` treats "login" differently from the others.
constexpr const char* scriptPacks[] = {"login", "xinshou", "misc", "gamecfg", "game"};

// "lua_game" becomes "lzmas/lua_game_brotli". Callers append "_" and a hash or the version for the
// file's name. `FindGaps` puts the same name together itself, so a change here is needed there,
// too.
std::string PackName(const std::string& name) { return "lzmas/" + name + "_brotli"; }

// The numbers of asset types in the client's background preload.
int PreloadType(const std::string& type) {
    constexpr std::pair<std::string_view, int> types[] = {
        {"Texture", 1}, {"Mesh", 2}, {"SceneObject", 3}, {"AnimationClip", 4}, {"SpriteAtlas", 5}};
    for (const auto& [name, number] : types)
        if (name == type) return number;
    throw ContentError(": a " + type + " can't be loaded in advance");
}

/// Installed bundles are files with the names of their folders, so none can have another one below it.
void CheckInstalledBundles(const Content& installed) {
    // For "a/b/c" this looks for "a/b", then for "a". The parent of a name without a slash is
    // empty, which ends the loop.
    for (const auto& [bundle, assets] : installed.GetBundles())
        for (Path above = Path(bundle).parent_path(); !above.empty(); above = above.parent_path())
            if (installed.GetBundles().contains(above.generic_string()))
                throw SourceError(assets.begin()->second.file.parent_path(), "installed bundles can't contain other bundles");
}

/// Reports a script below a folder that is no stage of the game: clients would never get it.
void CheckHasNoScripts(const Path& path) {
    if (EndingOf(path) == ".lua")
        throw SourceError(path, "move it into the folder of a stage: scripts/" +
                                    engine::Join({std::begin(scriptPacks), std::end(scriptPacks)}, ", "));
    for (const Path& inner : ListFolder(path)) CheckHasNoScripts(inner);
}

}    // namespace

void GameBuilder::Build(const Path& out) {
    // The descriptions tell the readers of records which fields a type has, so they come before
    // the first file is read.
    ActorContent::Source::Describe();
    GamePlan::Describe();
    MapSource::Describe();
    Scatter::Describe();
    ModelContent::Setting::Describe();
    SharedMaterial::Describe();
    const Path planFile = source / "game.json";
    plan = ReadRecord<GamePlan>(planFile);
    // The set must be complete before `ReadMaterials`, which hands it to the warm-up of shaders,
    // and before the first bundle is compiled. It stays empty without an "initres" pack.
    if (const auto start = plan.packs.find("initres"); start != plan.packs.end())
        compiler.alwaysThere.insert(start->second.begin(), start->second.end());
    ReadBundles(installed, source / "app", source / "app");
    CheckInstalledBundles(installed);
    // The loading screen is drawn before anything is downloaded.
    if (installed.GetBundles().contains("start")) CompleteBundle(installed, "start", Path(commonShaders) / "ui");
    compiler.installed = &installed;
    // Takes just the names, without the ending: "stone.json" gives "stone". `ReadMaterials` reads
    // the files themselves later.
    for (const Path& file : ListFolder(source / "materials")) content.sharedMaterials.insert(file.stem().string());
    ReadBundles(content, source / "bundles", source / "bundles");
    // Bundles are named after their path below the root. With `source` as the root this folder
    // becomes the bundle "shaders", while "bundles/misc/bundle" in the line before becomes
    // "misc/bundle".
    ReadBundles(content, source, source / "shaders");
    // Comes after the game's own shaders, because assets that are already there are kept: a game
    // replaces a common shader with a file of the same name.
    CompleteBundle(content, "shaders", commonShaders);
    InSource(planFile, [&] { AddAliasAtlases(); });
    CheckPictures(content);
    downloads.merge(AddSounds(content, source / "sounds"));
    // Fills `references` with the materials. Maps and bundles are both built with `references`, so
    // they come later.
    ReadMaterials();
    WriteMaps();
    // Fills `bundleFiles`, which the packs, the lists of what is loaded ahead and the smallest
    // pictures look up.
    WriteBundles();
    InSource(planFile, [&] {
        WritePacks("packs", plan.packs, tables.bundlePacks);
        WritePacks("smallPicturePacks", plan.smallPicturePacks, tables.smallPicturePacks);
        ListAhead("ahead", plan.ahead, 0);
        ListAhead("ahead2", plan.ahead2, 1);
    });
    WriteSmallestPictures();
    WriteScripts();
    // Must stay the last step before writing: it packs `tables`, and whatever is added to them
    // afterwards would not reach the clients.
    WriteStart();

    OutputFolder server(out / "server");
    InSource(planFile, [&] {
        for (const auto& [name, file] : downloads) server.Write(name, file);
    });
    server.Finish();
    // Copies files out of `downloads`, which therefore has to be complete, including the files
    // that are named after the version.
    WriteApp(out);
}

// Makes an atlas bundle for each entry of the plan, plus a table that leads from a sprite's usual
// path to its name in that atlas. Runs before `WriteBundles`, so that the atlases are compiled
// like other content.
void GameBuilder::AddAliasAtlases() {
    for (const auto& [name, sprites] : plan.aliasAtlases) {
        // "Login" is put into "uis/icons/aliasatlas/login_atlas": bundles have lower case names,
        // but the table keeps the spelling that the client knows.
        ConfigurationPack::AliasAtlas table{.name = name, .bundle = "uis/icons/aliasatlas/" + engine::ToLower(name) + "_atlas"};
        AtlasBuilder atlas;
        for (const std::string& sprite : sprites) {
            const auto file = content.sprites.find(sprite);
            if (file == content.sprites.end()) throw ContentError("aliasAtlases." + name + ": there is no sprite " + sprite);
            // "uis/common/gold" is called "uis_common_gold" in the atlas. The table keeps both
            // names.
            const std::string alias = table.sprites[sprite] = engine::Replace(sprite, "/", "_");
            // `content.sprites` has just the path of a picture, so the picture and the fields
            // beside it are read from the source again.
            atlas.Add(alias, Picture(ReadSource(file->second), file->second), ReadFieldsBeside(file->second));
        }
        // Needs `table.bundle`, so it has to come before the table is moved away.
        atlas.AddTo(content, table.bundle, "images_atlas.atlas", source / "game.json");
        tables.aliasAtlases.push_back(std::move(table));
    }
}

// Brings the shared materials and those of models into one list, since the warm-up at the end
// needs them together. Each one also gets an entry in `tables.materials`, and `references` learns
// what that entry is called.
void GameBuilder::ReadMaterials() {
    Shaders shaders(content);
    shaders.AddTo(tables.materials);
    std::vector<SharedMaterial> materials;
    const auto add = [&](const Path& file, const std::string& name, const SharedMaterial& read) {
        // Works on a copy, so the materials in `content` stay as they were read. The reference is
        // good until the next `emplace_back`, which may move the list.
        SharedMaterial& material = materials.emplace_back(read);
        InSource(file, [&] {
            // The material has to be complete, and `isOnSkins` set, before `ToTable` turns it into
            // the entry that clients get.
            shaders.Complete(material);
            material.isOnSkins = content.skinMaterials.contains(name);
            references.AddMaterial(name, tables.materials.Add(material.ToTable(references)),
                                   Shaders::BaseMaterialOf(material.shader));
        });
    };
    for (const Path& file : ListFolder(source / "materials")) add(file, file.stem().string(), ReadRecord<SharedMaterial>(file));
    // A model's material has no file of its own, so its key, "bundle/name", also serves as the
    // place that errors name.
    for (const auto& [name, material] : content.modelMaterials) add(name, name, material);
    shaders.AddWarmUp(materials, compiler.alwaysThere);
}

// Builds each map into a pack of its own and collects a Lua table with one entry per map. The
// table waits in `mapList` until `WriteScripts` puts it into the login scripts.
void GameBuilder::WriteMaps() {
    std::string list = "-- Made from the maps: what scripts need to know of them, by scene.\nreturn {\n";
    for (const Path& file : ListFolder(source / "maps")) {
        MapBuilder map(source, file, content, tables, references);
        const std::string pack = WritePack(map.Build(), false);
        tables.bundlePacks.push_back({.name = "lzmas/" + map.GetName(), .md5 = Md5(pack), .size = pack.size()});
        // The table entry and the download must have the same name and hash, so the key is made
        // from the entry: "lzmas/", the map's name, "_" and the MD5.
        downloads[tables.bundlePacks.back().name + "_" + tables.bundlePacks.back().md5] = pack;
        // Lua allows the comma after the last entry. Without maps the script returns an empty
        // table.
        list += "    " + map.DescribeForScripts() + ",\n";
        references.AddGround(map.GetName(), map.GetGround());
    }
    mapList = {"map_list", list + "}\n"};
}

// Compiles all bundles before it names any of them. Only then is `compiler.usedByOthers` complete,
// and `KeepStartBundles` may still replace the file of the settings bundle, which would make an
// earlier MD5 wrong.
void GameBuilder::WriteBundles() {
    // All pictures and sounds of a large game fit into memory once, but not several times.
    std::map<std::string, std::string> files;
    for (const auto& [bundle, assets] : content.GetBundles()) {
        files[bundle] = compiler.Compile(bundle);
        engine::FinishDestroys();    // frees what the compiler has made for its checks
        if (bundle != settingsBundle) content.FreeBlocks(bundle);
    }
    KeepStartBundles(files);
    for (const auto& [bundle, assets] : content.GetBundles()) {
        std::string& file = files[bundle];
        const std::string md5 = Md5(file);
        tables.bundles.push_back({.name = bundle, .md5 = md5, .size = file.size(), .assetCount = assets.size()});
        for (const auto& [name, asset] : assets) tables.assets.push_back({bundle + "/" + name, bundle, name});
        // Hash and size are taken above, because the move empties `file`. The pointer stays valid
        // while `downloads` grows: a `std::map` doesn't move its entries.
        bundleFiles[bundle] = &(downloads[bundle + "_" + md5] = std::move(file));
    }
    for (const auto& [path, file] : content.sprites) {
        // Bundle names contain slashes themselves, so the last one counts: "uis/common/gold" is
        // listed as sprite "gold" in "uis/common".
        const std::size_t slash = path.rfind('/');
        tables.assets.push_back({path, path.substr(0, slash), path.substr(slash + 1)});
    }
    for (ConfigurationPack::Bundle& bundle : tables.bundles) {
        // Asked after `KeepStartBundles`, because compiling the settings bundle again may change
        // what it needs. The set gives the names in the same order in every build.
        const std::set<std::string> needs = compiler.NeedsOf(bundle.name);
        bundle.needs.assign(needs.begin(), needs.end());
    }
}

/// The client unloads the bundles of a pack after five minutes, except for those that it uses itself, those that are listed as
/// dependencies, and those that "baseressetting.asset" names. Bundles of "initres" are never listed as dependencies, so the
/// setting must name them. It names only the necessary ones, because screens in them don't wait for their small pictures.
void GameBuilder::KeepStartBundles(std::map<std::string, std::string>& files) {
    const std::string bundle = settingsBundle, name = "baseressetting.asset";
    if (compiler.usedByOthers.empty()) return;
    // The asset is taken out, because `Add` throws when the name is still in the bundle. A game
    // without this setting gets a new one with an empty record.
    Asset setting = content.Find(bundle, name) ? content.Take(bundle, name)
                                               : Asset{.name = name, .type = "WebGLBaseResSetting", .record = Json::object()};
    // The field is null when the record doesn't have it. The search then finds nothing, and the
    // first `push_back` makes it an array.
    Json& kept = setting.record["cacheAbNames"];
    for (const std::string& used : compiler.usedByOthers)
        if (std::find(kept.begin(), kept.end(), used) == kept.end()) kept.push_back(used);
    content.Add(bundle, std::move(setting));
    // Replaces the file that was compiled without the added names. If the game had no such bundle,
    // this is its first file, and the caller's next loop lists it like the others.
    files[bundle] = compiler.Compile(bundle);
}

// Joins compiled bundles into one file per pack. The bundles also stay in `downloads` under their
// own names, so clients can still get them one by one.
void GameBuilder::WritePacks(const std::string& field, const Packs& packs, PackTable& table) {
    for (const auto& [name, bundles] : packs) {
        std::vector<PackedFile> files;
        for (const std::string& bundle : bundles) {
            if (!bundleFiles.contains(bundle)) throw ContentError(field + "." + name + ": there is no bundle " + bundle);
            files.push_back({bundle, *bundleFiles[bundle]});
        }
        std::string pack = WritePack(JoinBundles(files));
        // Gets no table entry, because its file is named after the version. `WriteStart` computes
        // that from this very pack and others.
        if (name == "initres") {
            startPack = std::move(pack);
            continue;
        }
        table.push_back({.name = PackName(name), .md5 = Md5(pack), .size = pack.size(), .bundles = bundles});
        downloads[table.back().name + "_" + table.back().md5] = std::move(pack);
    }
}

// Puts the bundles below "uis/minlods/" into one pack, "lzmas/minlods", without an entry in
// "game.json".
void GameBuilder::WriteSmallestPictures() {
    std::vector<SmallPictures> bundles;
    ConfigurationPack::BundlePack entry{.name = "lzmas/minlods"};
    for (const auto& [bundle, file] : bundleFiles)
        if (bundle.starts_with("uis/minlods/")) {
            // Uses an id from the string table instead of the name. That works because
            // `WriteStart` packs `tables` later, with this string in them.
            bundles.push_back({tables.strings.IdOf(bundle), *file});
            entry.bundles.push_back(bundle);
        }
    if (bundles.empty()) return;
    std::string pack = WriteSmallPicturesPack(bundles);
    entry.md5 = Md5(pack);
    entry.size = pack.size();
    downloads[entry.name + "_" + entry.md5] = std::move(pack);
    tables.smallPicturePacks.push_back(std::move(entry));
}

void GameBuilder::WriteScripts() {
    for (const auto& [name, replacement] : plan.renamings) tables.renamings.push_back({name, replacement});
    for (const auto& [name, replacement] : plan.profileRenamings) tables.profileRenamings.push_back({name, replacement});
    // Whatever stands beside the folders of the stages is searched for scripts. Other files may be
    // there.
    for (const Path& path : ListFolder(source / "scripts"))
        if (std::find(std::begin(scriptPacks), std::end(scriptPacks), path.filename()) == std::end(scriptPacks))
            CheckHasNoScripts(path);
    // Goes from one `ReadScripts` to the next, so that each stage is read with the names of the
    // earlier ones known.
    std::set<std::string> scriptNames;    // of all stages
    for (const std::string name : scriptPacks) {
        std::vector<PackedFile> scripts = ReadScripts(source / "scripts" / name, scriptNames);
        // Added before the scripts are joined and counted, so that `scriptCount` and `bodySize`
        // include it.
        if (name == "login") scripts.push_back(mapList);
        const std::string body = JoinScripts(scripts);
        std::string pack = WritePack(body);
        const std::string packName = "lua_" + name;
        tables.scriptPacks.push_back({.name = PackName(packName),
                                      .md5 = Md5(pack),
                                      .size = pack.size(),
                                      .scriptCount = scripts.size(),
                                      .bodySize = body.size()});
        // The table has an entry for these scripts as for the others, but their file name needs
        // the version, so `WriteStart` adds the file.
        if (name == "login") {
            loginScripts = std::move(pack);
            continue;
        }
        // A client in profile mode requests the same scripts from a folder of their own.
        for (const char* folder : {"", "profile/"})
            downloads[PackName(folder + packName) + "_" + tables.scriptPacks.back().md5] = pack;
    }
}

// Sorts the entries into downloads of whole bundles and preloads of single assets. `list` is 0 for
// "ahead" and 1 for "ahead2".
void GameBuilder::ListAhead(const std::string& field, const std::vector<GamePlan::Ahead>& entries, int list) {
    const auto add = [](auto& planned, const auto& entry, bool isForLowMemory) {
        // The list for low memory is a part of the normal one: an entry is never only in the
        // former.
        planned.normal.push_back(entry);
        if (isForLowMemory) planned.lowMemory.push_back(entry);
    };
    for (const GamePlan::Ahead& entry : entries) {
        if (!bundleFiles.contains(entry.bundle)) throw ContentError(field + ": there is no bundle " + entry.bundle);
        if (entry.asset.empty()) {
            add(tables.downloads[list], ConfigurationPack::Download{entry.bundle, entry.level}, entry.isForLowMemory);
            continue;
        }
        // The asset's raw content may be freed by now, but its type is enough here. `PreloadType`
        // throws for types that the client can't preload.
        const Asset* asset = content.Find(entry.bundle, entry.asset);
        if (!asset) throw ContentError(field + ": there is no asset " + entry.asset + " in " + entry.bundle);
        add(tables.preloads[list],
            ConfigurationPack::Preload{entry.bundle, entry.asset, entry.level, PreloadType(asset->type), entry.profession,
                                       entry.sex},
            entry.isForLowMemory);
    }
}

// Names the configuration, the start pack and the login scripts after one version, so a change in
// any of them renames all three.
void GameBuilder::WriteStart() {
    const std::string configuration = WritePack(tables.Write());
    // Clients keep these files by name, so the name has to change with their content.
    const std::string version = Md5(configuration + startPack + loginScripts).substr(0, 12);
    downloads[PackName("initcfg") + "_" + version] = configuration;
    // Without "initres" in the plan this is still the pack of no bundles that the member starts
    // with, so the file exists in any case.
    downloads[PackName("initres") + "_" + version] = startPack;
    for (const char* folder : {"", "profile/"})
        downloads[PackName(folder + std::string("lua_login")) + "_" + version] = loginScripts;
    // Has the first 12 digits of the MD5 over the three files, "_", and the full MD5 of the
    // configuration. The file's own name stays fixed, since clients can't know the version before
    // they read it.
    downloads["version.txt"] = version + "_" + Md5(configuration);    // with it, clients notice a wrong bit
    // A client that has switched to the second address requests this file from the first one until that works again.
    downloads["SdkUse-NoDelete-DeleteWill-Crash-Crash-Crash.txt"] = "ok";
}

void GameBuilder::WriteApp(const Path& out) {
    OutputFolder app(out / "app");
    // The installed bundles get references and a compiler of their own, which know `installed` but
    // not the downloadable `content`.
    const References files(installed, nullptr);
    BundleCompiler appCompiler(installed, files);
    std::string list;
    // Files that are written through this are listed in "file_list.txt". That list and "title.txt"
    // go to `app.Write` directly and are not in it.
    const auto write = [&](const std::string& name, std::string_view file) {
        app.Write(name, file);
        list += name + "\n";
    };
    for (const auto& [bundle, assets] : installed.GetBundles()) write(bundle, appCompiler.Compile(bundle));
    for (const std::string& name : plan.installed) {
        // "font_ttfs" is a bundle, "login_baseres" a pack.
        const std::size_t count = list.size();
        // Names with the same beginning are neighbours in the sorted map. What follows the
        // beginning must have no further "_": "font_" also fits "font_ttfs_" with its MD5, but
        // that is another bundle and is left out.
        for (const std::string& beginning : {name + "_", PackName(name) + "_"})
            for (auto file = downloads.lower_bound(beginning); file != downloads.end() && file->first.starts_with(beginning);
                 ++file)
                if (file->first.find('_', beginning.size()) == std::string::npos)
                    write("AssetBundle/" + file->first, file->second);
        // Every written file makes the list longer, so an unchanged length means that nothing
        // fitted the name.
        if (list.size() == count) throw SourceError(source / "game.json", "installed: there is no bundle or pack " + name);
    }
    app.Write("file_list.txt", list);
    if (!plan.title.empty()) app.Write("title.txt", plan.title);
    app.Finish();
}

}    // namespace builder
