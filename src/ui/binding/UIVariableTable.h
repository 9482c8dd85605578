#pragma once

#include "core/Client.h"
#include "core/util/AssetID.h"
#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"

namespace client {

enum class UIVariableType { Boolean, Integer, Float, String, Asset };

/// A named value of a screen. Only the field that matches `type` is used.
struct UIVariable {
    static void Describe();

    std::string name;
    UIVariableType type = UIVariableType::Boolean;
    bool booleanValue = false;
    std::int64_t integerValue = 0;
    float floatValue = 0;
    std::string stringValue;
    AssetID assetValue;

    // For components that show the value. Code that changes the value has to call them.
    Callback<void()> OnValueChanged, OnValueInitialized;
};

/// The values of a screen, or of a part of it. Components that show them derive from `UIVariableBind`.
class UIVariableTable final : public Component {
public:
    static void Describe();

    /// Null for an unknown name.
    UIVariable* FindVariable(const std::string& name);

    /// Initializes all binds below it, except those below a nested table.
    void OnCreated() override;

private:
    std::vector<UIVariable> variables;
};

/// Base class of components that show variables of the nearest table:
///     void Price::BindVariables() { ShowNumber(FindVariable("price")); }
class UIVariableBind : public Component {
public:
    static void Describe();

    UIVariableTable* GetVariableTable() const { return variableTable.Get(); }
    void SetVariableTable(UIVariableTable* table) { variableTable = table; }
    /// Finds the table and binds the variables, once.
    void Initialize();
    /// Finds the nearest table, unless there is one already.
    void RefreshVariableTable();
    UIVariable* FindVariable(const std::string& name) const;

    void OnCreated() override { Initialize(); }
    void OnDestroyed() override;

protected:
    virtual void BindVariables() = 0;
    virtual void UnbindVariables() = 0;

private:
    Ref<UIVariableTable> variableTable;
    bool binded = false;
};

}    // namespace client
