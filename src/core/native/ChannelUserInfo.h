#pragma once

#include <cstdint>
#include <string>

#include "core/Client.h"

namespace client {

/// What the channel SDK gets to know about the player's role. Filled in by the scripts.
struct ChannelUserInfo {
    static void Describe();
    /// The format that the SDK reads.
    std::string GetJson() const;

    std::int32_t ZoneID = 0;
    std::string ZoneName;
    std::int32_t RoleID = 0;
    std::string RoleName;
    std::int32_t RoleLevel = 0;
    std::int32_t Currency = 0;
    std::int32_t Diamond = 0;
    std::int32_t VIP = 0;
    std::string GuildName;
    std::string UserID;
    std::int64_t CreateTime = 0;
    std::string ProductName;
    std::string ProductDesc;
    std::string Ratio;
    std::string paramStr;
    std::string RoleCapability;
};

}    // namespace client
