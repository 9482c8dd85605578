/*
 * Defines how the role record looks from outside: Describe gives scripts its fields by name, and
 * GetJson writes the same fields as JSON for the SDK. A new field has to be added to both lists to
 * be settable by scripts and seen by the SDK.
 */
#include "core/native/ChannelUserInfo.h"

#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace client {

void ChannelUserInfo::Describe() {
    // Scripts create an empty record and fill it field by field; what they leave out keeps the
    // default from the header.
    Description<ChannelUserInfo>("Zolten.ChannelUserInfo")
        .Constructor([] { return ChannelUserInfo(); })
        .Variable("ZoneID", &ChannelUserInfo::ZoneID)
        .Variable("ZoneName", &ChannelUserInfo::ZoneName)
        .Variable("RoleID", &ChannelUserInfo::RoleID)
        .Variable("RoleName", &ChannelUserInfo::RoleName)
        .Variable("RoleLevel", &ChannelUserInfo::RoleLevel)
        .Variable("Currency", &ChannelUserInfo::Currency)
        .Variable("Diamond", &ChannelUserInfo::Diamond)
        .Variable("VIP", &ChannelUserInfo::VIP)
        .Variable("GuildName", &ChannelUserInfo::GuildName)
        .Variable("UserID", &ChannelUserInfo::UserID)
        .Variable("CreateTime", &ChannelUserInfo::CreateTime)
        .Variable("ProductName", &ChannelUserInfo::ProductName)
        .Variable("ProductDesc", &ChannelUserInfo::ProductDesc)
        .Variable("Ratio", &ChannelUserInfo::Ratio)
        .Variable("paramStr", &ChannelUserInfo::paramStr)
        .Variable("RoleCapability", &ChannelUserInfo::RoleCapability);
}

std::string ChannelUserInfo::GetJson() const {
    // All 16 keys are written, even for fields that were never set. CreateTime goes out as text
    // while the other integers stay numbers: a ZoneID of 5 gives 5, a CreateTime of 5 gives "5".
    // Scripts say RoleCapability where the JSON says roleCapability; paramStr is spelled alike in
    // both.
    const Json json = {{"ZoneID", ZoneID},
                       {"ZoneName", ZoneName},
                       {"RoleID", RoleID},
                       {"RoleName", RoleName},
                       {"RoleLevel", RoleLevel},
                       {"Currency", Currency},
                       {"Diamond", Diamond},
                       {"VIP", VIP},
                       {"GuildName", GuildName},
                       {"UserID", UserID},
                       {"CreateTime", std::to_string(CreateTime)},
                       {"ProductName", ProductName},
                       {"ProductDesc", ProductDesc},
                       {"Ratio", Ratio},
                       {"paramStr", paramStr},
                       {"roleCapability", RoleCapability}};    // the only key that begins with a small letter
    return WriteJson(json);
}

}    // namespace client
