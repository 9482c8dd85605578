#pragma once

#include "core/util/WebGLSharedBuffers.h"

namespace client {

/// Reads the start-up configuration pack: all tables that the client needs before it requests its first bundle.
///
/// Format of the body: the number of sections (int32), for each section its offset from the end of this table and its size (both
/// int32), then the sections.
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

    /// Reads the downloaded pack and releases its buffer. Returns false if the pack or one of its sections is damaged; the client
    /// can't start then. `md5` is the asset version, `filePath` the file's path below the update URL.
    static bool ReadLzma(const std::string& lzmaName, const std::string& md5, const SharedBufferRef& sharedBuffer,
                         const std::string& filePath);

private:
    static bool ReadCfg(std::string_view body);
};

}    // namespace client
