#pragma once

#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/Callback.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// The services of the host application that content delivery needs, mainly a disk cache of its own. The root implements them.
/// For a host without such a cache, the functions return false, 0 or null, and ignore data to store.
class IWebGLLoad {
public:
    virtual ~IWebGLLoad() = default;

    virtual bool IsExistABInWxCache(const std::string& abName, const std::string& md5) = 0;
    /// Whether the host has the decompressed copy of a pack, and its size.
    virtual bool IsExistLzmaDecompressInWxCache(const std::string& path, std::int32_t& fileSize) = 0;
    virtual Ref<AssetBundle> TryLoadABInWxCache(const std::string& abName, const std::string& md5, const std::string& extension,
                                                bool isLua, std::int32_t size) = 0;
    /// These two read into the buffer and return the number of bytes.
    virtual std::int32_t TryLoadBytesInWxCache(const std::string& path, SharedBuffer& buffer) = 0;
    virtual std::int32_t TryLoadLzmaDecompressInWxCache(const std::string& path, SharedBuffer& buffer) = 0;
    virtual void WriteDecompressLzmaBytesInWxCache(const std::string& abName, const std::string& md5,
                                                   const SharedBuffer& buffer) = 0;

    using UploadCallback = Callback<void(bool ok, const std::string& info)>;
    virtual void UploadFile(const std::string& fileName, const std::string& content, const std::string& mimeType,
                            const UploadCallback& callback) = 0;
    /// The beginning of the names of report files.
    virtual std::string GetReportTitle() = 0;
};

}    // namespace client
