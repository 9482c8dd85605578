#include "ui/buttons/DescribeButtons.h"

#include "ui/buttons/ButtonClickScale.h"
#include "ui/buttons/ButtonClickSound.h"
#include "ui/buttons/DescribeTitle.h"
#include "ui/buttons/DropdownEx.h"
#include "ui/buttons/PressActivator.h"
#include "ui/buttons/ShrinkButton.h"
#include "ui/buttons/ToggleClickHandler.h"

namespace client {

void DescribeButtons() {
    ButtonClickScale::Describe();
    ButtonClickSound::Describe();
    DescribeTitle::Describe();
    DropdownEx::Describe();
    PressActivator::Describe();
    ShrinkButton::Describe();
    ToggleClickHandler::Describe();
}

}    // namespace client
