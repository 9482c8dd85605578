#include "ui/binding/DescribeBinding.h"

#include "ui/binding/UIDataAttach.h"
#include "ui/binding/UIEventBindControls.h"
#include "ui/binding/UINameTable.h"
#include "ui/binding/UIVariableTable.h"

namespace client {

void DescribeBinding() {
    UIDataAttach::Describe();
    UINameTable::Describe();

    UIEventTable::Describe();
    UIEventBind::Describe();
    UIEventBindSelectable::Describe();
    UIEventBindClick::Describe();
    UIEventBindPressDown::Describe();
    UIEventBindPressUp::Describe();
    UIEventBindTouch::Describe();
    UIEventBindDropdown::Describe();
    UIEventBindInputField::Describe();
    UIEventBindInputFieldKey::Describe();
    UIEventBindSlider::Describe();
    UIEventBindToggle::Describe();

    UIVariableTable::Describe();
    UIVariableBind::Describe();
}

}    // namespace client
