#pragma once

#include "assets/delivery/download/UpdateFetcher.h"
#include "assets/delivery/startup/WebGLLoader.h"

namespace client {

/// Loads the scripts of the game, pack by pack: `Load` downloads the packs, `Decompress` passes them to the script loader. Each
/// handles either the first pack, which is for new players, or all, and skips packs that are already done.
class LuaPacks {
public:
    using LuaItemRef = WebGLLoader::LuaItemRef;
    using ProgressCallback = WebGLLoader::ProgressCallback;
    using CompleteCallback = WebGLLoader::CompleteCallback;

    LuaPacks(WebGLLoader& loader, UpdateFetcher& fetcher) : loader(loader), fetcher(fetcher) {}

    /// Creates the list of packs from the manifest. Returns false if one is missing there.
    bool CreateLuaAssetBundleItems(bool isOpenProfile);
    void Load(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou);
    bool IsLoading() const { return load.IsOn(); }
    void Decompress(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou);
    void Update();
    /// Cancels `Load` and `Decompress` without calling back.
    void Clear() { load = decompress = {}; }

private:
    struct Run {
        int index = 0;      // the next pack
        int target = -1;    // the last one
        ProgressCallback progress;
        CompleteCallback complete;

        bool IsOn() const { return index <= target; }
        void Advance();
        void Tell(float part) const;
        void End(bool ok);
    };

    bool Begin(Run& run, const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou) const;
    void LoadNext();
    void Fetch(const LuaItemRef& item);
    void DecompressNext();
    bool Open(const LuaItemRef& item);
    bool RequireAllLuaFiles(const WebGLLoader::LuaAssetBundleItem& item);

    WebGLLoader& loader;
    UpdateFetcher& fetcher;
    std::vector<LuaItemRef> luaBundleItemList;
    bool isOpenProfile = false;
    Run load, decompress;
    std::size_t requiredFiles = 0;    // files already run, of the pack whose scripts all run at once
};

}    // namespace client
