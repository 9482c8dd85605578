#include "ui/buttons/DescribeButtons.h"

#include "ui/buttons/ButtonActivator.h"
#include "ui/buttons/ButtonClickScale.h"
#include "ui/buttons/ButtonClickSound.h"
#include "ui/buttons/ButtonTransition.h"
#include "ui/buttons/ClickSound.h"
#include "ui/buttons/PressActivator.h"
#include "ui/buttons/ShrinkButton.h"

namespace client {

void DescribeButtons() {
    ButtonEx::Describe();
    ButtonTransition::Describe();
    ButtonActivator::Describe();
    ButtonClickScale::Describe();
    ButtonClickSound::Describe();
    ClickSound::Describe();
    PressActivator::Describe();
    ShrinkButton::Describe();
}

}    // namespace client
