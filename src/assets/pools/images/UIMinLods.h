#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "assets/pools/images/UILodsSetting.h"

namespace client {

/// The pack with the smallest pictures of all screens. While it is in use, screens don't wait for small pictures of their own. It
/// is fetched, checked and kept until the game stops; nothing takes a bundle out of it yet.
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
    static const std::unordered_map<std::string, int>& abHeaderDic;    // where each bundle stands among them
    /// Reads the whole pack. False when it is broken.
    static bool UnSerialize(std::string_view pack);

private:
    struct Run;
    static Run run;
};

}    // namespace client
