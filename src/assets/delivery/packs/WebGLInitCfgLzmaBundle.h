#pragma once

#include "assets/delivery/packs/WebGLSharedBuffers.h"

namespace client {

/// The start-up configuration pack: all tables that the client needs before it asks for its first bundle.
///
/// Its body holds int32 count, then for each section int32 offset (from the end of this table) and int32 size, then the sections.
class WebGLInitCfgLzmaBundle {
public:
    enum class SerializeID {
        StringPool,
        AssetBundleManifest,
        LuaAssetBundleManifest,
        LzmaInfo,
        Database,
        StealDownload,
        StealDownload1,
        LuaConfuse,
        AliasAtlas,
        StealLoad,
        StealLoad1,
        UILod,
        MaterialDatas,
        RSceneLogicDatas,
        Max
    };

    /// Reads the downloaded pack and releases its buffer. False when the pack or one of its sections is broken: the client
    /// can't start with it. `md5` is the asset version, `filePath` the file's path below the update URL.
    static bool ReadLzma(const std::string& lzmaName, const std::string& md5, const SharedBufferRef& sharedBuffer,
                         const std::string& filePath);

private:
    static bool ReadCfg(std::string_view body);
};

}    // namespace client
