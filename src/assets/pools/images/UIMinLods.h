#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "assets/pools/images/UILodsSetting.h"

namespace client {

/// The pack with the smallest images of all screens. While it is in use, screens don't wait for their small images. The pack is
/// downloaded, checked and kept until the game stops, but its bundles are not used yet.
class UIMinLods {
public:
    static void Initialize(const Ref<UIMinLodsSetting>& setting);
    static bool IsUse() { return isUse; }
    static void StartLoadLzmas();
    static void OnGameStop();

    enum class LoadState { None, Loading, LoadFail, LoadError, LoadSucc };
    struct HeaderItem {
        std::int32_t offset, size;
    };
    static const bool& isUse;
    static const LoadState& loadState;
    static const std::vector<HeaderItem>& headers;
    static const std::unordered_map<std::string, int>& abHeaderDic;    // indices into `headers`, by bundle
    /// Reads the whole pack. Returns false if it is damaged.
    static bool UnSerialize(std::string_view pack);

private:
    struct Run;
    static Run run;
};

}    // namespace client
