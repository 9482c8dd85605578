#include "engine/base/TypeInfo.h"

#include <unordered_map>

#include "engine/base/EnumInfo.h"

namespace engine {
namespace {

template <class Info>
struct Registry {
    std::vector<const Info*> all;
    std::unordered_map<std::string_view, const Info*> byName;

    void Add(const Info& info) {
        all.push_back(&info);
        byName.emplace(info.name, &info);
        byName.emplace(info.ShortName(), &info);
    }
    const Info* Find(std::string_view name) const {
        const auto found = byName.find(name);
        return found == byName.end() ? nullptr : found->second;
    }
};

Registry<TypeInfo>& Types() {
    static Registry<TypeInfo> registry;
    return registry;
}

Registry<EnumInfo>& Enums() {
    static Registry<EnumInfo> registry;
    return registry;
}

}    // namespace

const TypeInfo* TypeInfo::Find(std::string_view name) { return Types().Find(name); }
const std::vector<const TypeInfo*>& TypeInfo::All() { return Types().all; }
void TypeInfo::Register(TypeInfo& type) {
    Types().Add(type);
    type.number = static_cast<int>(Types().all.size());
}

const EnumInfo* EnumInfo::Find(std::string_view name) { return Enums().Find(name); }
const std::vector<const EnumInfo*>& EnumInfo::All() { return Enums().all; }
void EnumInfo::Register(const EnumInfo& info) { Enums().Add(info); }

void TypeInfo::AddMember(std::string_view memberName, ScriptMember::Kind kind, int (*call)(lua_State*, const ScriptMember&),
                         bool (*suits)(lua_State*, const ScriptMember&), int fewest, int most, const BoundValue& target) {
    members.push_back({std::string(memberName), kind, call, suits, fewest, most, target, this});
}

}    // namespace engine
