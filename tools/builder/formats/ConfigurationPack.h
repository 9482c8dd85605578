#pragma once

#include <array>

#include "MaterialTable.h"

namespace builder {

/// All tables that the client needs before its first download: what can be downloaded, and the names, assets and materials
/// behind numbers. Fill the lists, then call `Write` once. An empty list makes an empty section.
class ConfigurationPack {
public:
    struct Bundle {
        std::string name, md5;
        std::size_t size = 0;
        std::size_t assetCount = 0;
        std::vector<std::string> needs;    // the client loads them first, and logs an error for any
    };
    struct ScriptPack {
        std::string name, md5;
        std::size_t size = 0;
        std::size_t scriptCount = 0;
        std::size_t bodySize = 0;    // decompressed
    };
    struct BundlePack {
        std::string name, md5;
        std::size_t size = 0;
        std::vector<std::string> bundles;
    };
    struct Asset {
        std::string guid, bundle, name;
    };
    /// Bundles to download while the role has about this level.
    struct Download {
        std::string bundle;
        int level = 1;
    };
    /// Assets to load in advance. -1 stands for every profession or sex.
    struct Preload {
        std::string bundle, asset;
        int level = 1;
        int type = 0;
        int profession = -1, sex = -1;
    };
    /// A plan for most devices, and one for those with little memory. Their lists are sorted by level when written.
    template <class Entry>
    struct Plan {
        std::vector<Entry> normal, lowMemory;
    };
    /// Another name under which scripts use a member of a client class.
    struct Renaming {
        std::string name, replacement;
    };
    /// An atlas with copies of pictures from other atlases. `sprites` maps "bundle/sprite" to the name in this one.
    struct AliasAtlas {
        std::string name, bundle;
        std::map<std::string, std::string> sprites;
    };
    /// Which cells of a map can be walked on: runs of equal cells along x, row after row.
    struct WalkGrid {
        int sceneId = 0;
        int width = 0, height = 0;
        std::string cells;    // one byte for each cell
    };

    StringTable strings;
    MaterialTable materials{strings};
    std::vector<Bundle> bundles;
    std::vector<ScriptPack> scriptPacks;
    std::vector<BundlePack> bundlePacks;
    std::vector<BundlePack> smallPicturePacks;    // fetched only for a screen that lists them
    std::vector<Asset> assets;
    std::array<Plan<Download>, 2> downloads;    // the scripts choose one of the two plans
    std::array<Plan<Preload>, 2> preloads;
    std::vector<Renaming> renamings, profileRenamings;
    std::vector<AliasAtlas> aliasAtlases;
    std::vector<WalkGrid> walkGrids;

    /// The body of the pack.
    std::string Write();
};

}    // namespace builder
