#include "ui/toggles/DescribeToggles.h"

#include "ui/toggles/ToggleActivator.h"
#include "ui/toggles/ToggleAnimator.h"
#include "ui/toggles/ToggleClickHandler.h"
#include "ui/toggles/ToggleColor.h"
#include "ui/toggles/ToggleInteractable.h"
#include "ui/toggles/ToggleSprite.h"

namespace client {

void DescribeToggles() {
    ToggleEffect::Describe();
    ToggleActivator::Describe();
    ToggleAnimator::Describe();
    ToggleClickHandler::Describe();
    ToggleColor::Describe();
    ToggleInteractable::Describe();
    ToggleSprite::Describe();
    UIToggleSprite::Describe();
}

}    // namespace client
