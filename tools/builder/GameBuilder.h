#pragma once

#include "BundleCompiler.h"
#include "GamePlan.h"
#include "OutputFolder.h"
#include "formats/Packs.h"

namespace builder {

/// Start here. Builds everything that the client downloads (`server`) or finds installed (`app`):
///     GameBuilder("sample").Build("build/sample");
/// docs/content.md describes the source folder. Throws a `SourceError` for the first wrong source.
class GameBuilder {
public:
    explicit GameBuilder(Path source) : source(std::move(source)), references(content, &tables), compiler(content, references) {}

    GameBuilder(const GameBuilder&) = delete;

    void Build(const Path& out);

private:
    using Packs = std::map<std::string, std::vector<std::string>>;
    using PackTable = std::vector<ConfigurationPack::BundlePack>;

    void AddAliasAtlases();
    void ReadMaterials();
    void WriteMaps();
    void WriteBundles();
    void KeepStartBundles(std::map<std::string, std::string>& files);
    /// `field` is the list's name in "game.json", for error messages. The same applies below.
    void WritePacks(const std::string& field, const Packs& packs, PackTable& table);
    void WriteSmallestPictures();
    void WriteScripts();
    void ListAhead(const std::string& field, const std::vector<GamePlan::Ahead>& entries, int list);
    void WriteStart();
    void WriteApp(const Path& out);

    Path source;
    GamePlan plan;
    Content installed;    // with the app
    Content content;
    ConfigurationPack tables;
    References references;
    BundleCompiler compiler;
    PackedFile mapList;                                       // a script for the clients
    std::map<std::string, std::string> downloads;             // all files of the server, by name
    std::map<std::string, const std::string*> bundleFiles;    // the file of each bundle, in `downloads`
    // The names of these files contain the version, which is known last.
    std::string startPack = WritePack(JoinBundles({}));
    std::string loginScripts;
};

}    // namespace builder
