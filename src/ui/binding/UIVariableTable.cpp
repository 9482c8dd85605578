#include "ui/binding/UIVariableTable.h"

#include <algorithm>

#include "engine/object/Describe.h"

namespace client {
namespace {

void CollectBinds(const SceneObject& object, std::vector<Ref<UIVariableBind>>& binds) {
    for (Component* component : object.GetComponents())
        if (auto* bind = As<UIVariableBind>(component)) binds.emplace_back(bind);
    for (const SceneObject* child : object.GetChildren())
        if (!child->GetComponent<UIVariableTable>()) CollectBinds(*child, binds);
}

}    // namespace

void UIVariable::Describe() {
    DescribeEnum<UIVariableType>("UIVariableType", {{"Boolean", UIVariableType::Boolean},
                                                    {"Integer", UIVariableType::Integer},
                                                    {"Float", UIVariableType::Float},
                                                    {"String", UIVariableType::String},
                                                    {"Asset", UIVariableType::Asset}});
    Description<UIVariable>("Zolten.UIVariable")
        .Stored("name", &UIVariable::name)
        .Stored("type", &UIVariable::type)
        .Stored("booleanValue", &UIVariable::booleanValue)
        .Stored("integerValue", &UIVariable::integerValue)
        .Stored("floatValue", &UIVariable::floatValue)
        .Stored("stringValue", &UIVariable::stringValue)
        .Stored("assetValue", &UIVariable::assetValue);
}

void UIVariableTable::Describe() {
    UIVariable::Describe();
    Description<UIVariableTable>("Zolten.UIVariableTable").Base<Component>().Stored("variables", &UIVariableTable::variables);
}

UIVariable* UIVariableTable::FindVariable(const std::string& name) {
    const auto found =
        std::find_if(variables.begin(), variables.end(), [&](const UIVariable& variable) { return variable.name == name; });
    return found == variables.end() ? nullptr : &*found;
}

void UIVariableTable::OnCreated() {
    std::vector<Ref<UIVariableBind>> binds;    // binding may change the tree
    CollectBinds(owner, binds);
    for (const Ref<UIVariableBind>& bind : binds)
        if (bind) Guarded("UIVariableBind", [&] { bind->Initialize(); });
}

void UIVariableBind::Describe() {
    Description<UIVariableBind>("Zolten.UIVariableBind")
        .Base<Component>()
        .Stored("variableTable", &UIVariableBind::variableTable);
}

void UIVariableBind::Initialize() {
    if (std::exchange(binded, true)) return;
    RefreshVariableTable();
    BindVariables();
}

void UIVariableBind::RefreshVariableTable() {
    if (!variableTable) variableTable = owner.GetComponentInParents<UIVariableTable>(true);
}

UIVariable* UIVariableBind::FindVariable(const std::string& name) const {
    return !name.empty() && variableTable ? variableTable->FindVariable(name) : nullptr;
}

void UIVariableBind::OnDestroyed() {
    UnbindVariables();
    binded = false;
}

}    // namespace client
