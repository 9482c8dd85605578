#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Downloads in the background what the player will need at his next levels, one bundle at a time.
class WebGLStealDownload {
public:
    /// Section 5 (`settingId` 0) or 6 (1) of the configuration pack. False when it is broken.
    static bool ReadDataInBuffer(std::string_view section, int settingId);
    static void SetUseSttingId(int settingId);

    static void StartStealXinshou();
    static void Update();
    static void OnRoleLevelChange();
    static void Clear();

    /// Whether the bundle has yet to come.
    static bool IsInWaitStealDownload(std::int32_t abNameStrId);

    // Statistics: the next entry of the list, the last that the player's level allows, and bytes.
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
