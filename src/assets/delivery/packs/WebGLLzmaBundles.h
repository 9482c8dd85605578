#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "assets/delivery/packs/WebGLSharedBuffers.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "engine/base/Callback.h"

namespace client {

/// Packs of bundles that are needed together: one download, from which every bundle goes into the bundle cache and waits
/// there for who asked for it. A pack is read once; afterwards its bundles are fetched one by one.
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
    /// Goes on with the packs that are being read asynchronously.
    static void Update();
    static void OnGameStop();

    /// The tables of the start-up configuration pack: bundle packs, and the packs of UI pictures. False when broken.
    static bool ReadLzmaInfoInBuffer(std::string_view section);
    static bool ReadUILodLzmaInfoInBuffer(std::string_view section);

    /// Reads a downloaded pack and loads all its bundles. Gives the buffer back in any case. False when the pack or one of its
    /// bundles is broken: it then leaves the disk and counts as not read.
    static bool ReadLzmaAndLoadAB(const std::string& lzmaName, const std::string& md5, const SharedBufferRef& sharedBuffer,
                                  const std::string& filePath);
    /// The same over the next frames, three bundles in each. The callback comes at the end, but not after a restart; for a
    /// pack that can't be opened it never comes and the answer is false.
    static bool AsyncReadLzmaAndLoadAB(const std::string& lzmaName, const std::string& md5, const SharedBufferRef& sharedBuffer,
                                       const std::string& filePath, const Callback<void()>& readCompleteCallback);

    /// The end of the pack's file name; empty for an unknown pack. So below.
    static std::string GetLzmaMd5(const std::string& lzmaName);
    static std::string GetFirstABName(const std::string& lzmaName);
    /// Null for an unknown pack.
    static const std::vector<std::string>* GetAllABName(const std::string& lzmaName);
    /// Known, and not read yet.
    static bool IsValid(const std::string& lzmaName);
    static void InvalidLzmaItem(const std::string& lzmaName);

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
