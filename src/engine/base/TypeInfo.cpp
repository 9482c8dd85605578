#include "engine/base/TypeInfo.h"

#include <stdexcept>

namespace engine {

TypeInfo::TypeInfo(const std::type_info& pointerType) : Named(pointerType) {}
TypeInfo::~TypeInfo() = default;

int TypeInfo::GetFrameOrder() const {
    for (const TypeInfo* type = this; type; type = type->base)
        if (type->frameOrder) return *type->frameOrder;
    return 0;
}

const TypeInfo* TypeInfo::FindOnePerObject() const {
    const TypeInfo* type = this;
    while (type && !type->isOnePerObject) type = type->base;
    return type;
}

void TypeInfo::SetBase(const TypeInfo& type) {
    base = &type;
    ++edition;
}

void TypeInfo::AddField(std::string_view fieldName, const ValueType& value, std::size_t offset) {
    for (const FieldInfo& field : fields)
        if (field.name == fieldName) throw std::logic_error(GetLabel() + " has two fields named " + field.name);
    fields.push_back({std::string(fieldName), &value, offset});
    ++edition;
}

void TypeInfo::AddMember(std::string_view memberName, ScriptMember::Kind kind, int (*call)(lua_State*, const ScriptMember&),
                         bool (*suits)(lua_State*, const ScriptMember&), int fewest, int most, const BoundValue& target,
                         const NumberAccess* numbers) {
    members.push_back({std::string(memberName), kind, call, suits, fewest, most, target, this, numbers});
}

}    // namespace engine
