#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/Callback.h"

namespace client {

/// Packs of bundles that are needed together. After one download, all bundles of a pack are put into the bundle cache for their
/// requesters. A pack is read only once; afterwards its bundles are downloaded one by one.
class WebGLLzmaBundles {
public:
    inline static const std::string initResLzma = "lzmas/initres_brotli";
    inline static const std::string loginBaseresLzma = "lzmas/login_baseres_brotli";
    inline static const std::string loginAttachresLzma = "lzmas/login_attachres_brotli";
    inline static const std::string gameBaseres_lzma = "lzmas/game_baseres_brotli";
    inline static const std::string gameBaseResXinshou_lzma = "lzmas/game_baseres_xinshou_brotli";
    inline static const std::string gameAttachres_lzma = "lzmas/game_attachres_brotli";
    inline static const std::string gameAttachresXinshou_lzma = "lzmas/game_attachres_xinshou_brotli";
    inline static const std::string xinshouscene_lzma = "lzmas/xinshouscene_brotli";
    inline static const std::string xinshou0_lzma = "lzmas/xinshou0_brotli";
    inline static const std::string xinshou1_lzma = "lzmas/xinshou1_brotli";

    static void Initialize();
    /// Continues reading packs asynchronously.
    static void Update();
    static void OnGameStop();

    /// Read two tables of the start-up configuration pack: bundle packs, and packs of UI images. Return false if damaged.
    static bool ReadLzmaInfoInBuffer(std::string_view section);
    static bool ReadUILodLzmaInfoInBuffer(std::string_view section);

    /// Reads a downloaded pack and loads all its bundles. Always releases the buffer. Returns false if the pack or one of its
    /// bundles is damaged; the file is then deleted, and the pack counts as not read.
    static bool ReadLzmaAndLoadAB(const std::string& lzmaName, const std::string& md5, const SharedBufferRef& sharedBuffer,
                                  const std::string& filePath);
    /// Like `ReadLzmaAndLoadAB`, but spread over the next frames, three bundles in each. Calls back at the end, but not after a
    /// restart. Returns false, and never calls back, if the pack can't be opened.
    static bool AsyncReadLzmaAndLoadAB(const std::string& lzmaName, const std::string& md5, const SharedBufferRef& sharedBuffer,
                                       const std::string& filePath, const Callback<void()>& readCompleteCallback);

    /// The last part of the pack's file name: an MD5, or the asset version. Empty for an unknown pack.
    static std::string GetLzmaMd5(const std::string& lzmaName);
    static std::string GetFirstABName(const std::string& lzmaName);
    /// Null for an unknown pack.
    static const std::vector<std::string>* GetAllABName(const std::string& lzmaName);
    /// Whether the pack is known and has not been read yet.
    static bool IsValid(const std::string& lzmaName);
    static void InvalidLzmaItem(const std::string& lzmaName);
    /// Whether a pack has put the bundle into the bundle cache. False if the bundle was already there when the pack was read.
    static bool IsLoadedFromLzma(const std::string& bundleName);

private:
    struct LoadABItem;

    static std::shared_ptr<LoadABItem> Open(const std::string& lzmaName, const std::string& md5,
                                            const SharedBufferRef& sharedBuffer, const std::string& filePath);
    static void LoadBundles(LoadABItem& item, int maxLoadCount);
    static void Complete(LoadABItem& item);

    struct Run;
    static Run run;
};

}    // namespace client
