#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Downloads the bundles for the player's next levels in the background, one at a time.
class WebGLStealDownload {
public:
    /// Section 5 (`settingId` 0) or 6 (1) of the configuration pack. Returns false if it is damaged.
    static bool ReadDataInBuffer(std::string_view section, int settingId);
    static void SetUseSttingId(int settingId);

    static void StartStealXinshou();
    static void Update();
    static void OnRoleLevelChange();
    static void Clear();

    /// Whether the bundle is in the list and its download has not started yet.
    static bool IsInWaitStealDownload(std::int32_t abNameStrId);

    // Statistics: the index of the next entry, the last index that the player's level allows, and the downloaded bytes.
    static std::int32_t GetStealDownloadIndex();
    static std::int32_t GetTargetDownloadIndex();
    static const std::int32_t& stealDownloadSize;

private:
    enum class LoadState { None, WaitLoad, Loading, Loaded };
    struct LoadAbItem {
        std::int32_t nameStrId, level;
    };
    static void OnDownloadComplete(const std::string& bundleName, bool isSucc);

    struct Run;
    static Run run;
};

}    // namespace client
