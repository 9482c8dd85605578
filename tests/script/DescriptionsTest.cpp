#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "engine/base/Format.h"
#include "engine/object/Describe.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

using Kind = ScriptMember::Kind;

/// Whether two members can exist side by side. A property has a getter and a setter, and functions may have different parameters.
bool GoTogether(const ScriptMember& a, const ScriptMember& b) {
    if (a.name != b.name || ScriptMember::HasSelf(a.kind) != ScriptMember::HasSelf(b.kind)) return true;
    const std::set<Kind> kinds = {a.kind, b.kind};
    if (kinds == std::set{Kind::Getter, Kind::Setter} || kinds == std::set{Kind::StaticGetter, Kind::StaticSetter}) return true;
    const bool isFunction =
        a.kind == Kind::Method || a.kind == Kind::Static || a.kind == Kind::Constructor || a.kind == Kind::Operator;
    return a.kind == b.kind && isFunction && a.suits != b.suits;
}

/// Every class, record, enumeration, event and callback used by a field, a member or other code of this program has a type
/// record, described or not. So this finds undescribed types without calling anything.
std::string FindMistakes() {
    std::string found;
    for (const EnumInfo* info : EnumInfo::AllInUse())
        if (!info->IsDescribed()) found += info->GetLabel() + "\n";
    for (const TypeInfo* type : TypeInfo::AllInUse()) {
        if (!type->IsDescribed()) found += type->GetLabel() + "\n";
        std::set<std::string_view> fields;
        for (const TypeInfo* owner = type; owner; owner = owner->base)
            for (const FieldInfo& field : owner->fields)
                if (!fields.insert(field.name).second) found += Format("doubled field {0}.{1}\n", type->name, field.name);
        for (auto member = type->members.begin(); member != type->members.end(); ++member)
            for (auto earlier = type->members.begin(); earlier != member; ++earlier)
                if (!GoTogether(*earlier, *member)) found += Format("doubled member {0}.{1}\n", type->name, member->name);
    }
    return found;
}

TEST(Descriptions, NoTypeInUseIsUndescribedAndNoMemberDoubled) {
    DescribeAll();
    EXPECT_EQ(FindMistakes(), "");
}

}    // namespace
}    // namespace client
