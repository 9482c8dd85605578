#include "ui/controls/DescribeControls.h"

#include "ui/controls/AccordionElement.h"
#include "ui/controls/ButtonActivator.h"
#include "ui/controls/ButtonTransition.h"
#include "ui/controls/ClickSound.h"
#include "ui/controls/EventTriggerListener.h"
#include "ui/controls/LoadRawImageURL.h"
#include "ui/controls/PassEvent.h"
#include "ui/controls/TextInputLimitChar.h"
#include "ui/controls/ToggleActivator.h"
#include "ui/controls/ToggleAnimator.h"
#include "ui/controls/ToggleColor.h"
#include "ui/controls/ToggleInteractable.h"
#include "ui/controls/ToggleSprite.h"
#include "ui/graphics/CircleImage.h"
#include "ui/graphics/UIBlock.h"
#include "ui/layout/FlowLayoutGroup2.h"
#include "ui/layout/RadialLayoutGroup.h"
#include "ui/layout/ResolutionAdapter.h"
#include "ui/layout/SafeAreaAdpater.h"

namespace client {

void DescribeControls() {
    ButtonEx::Describe();
    ButtonTransition::Describe();
    ButtonActivator::Describe();
    ClickSound::Describe();
    EventTriggerListener::Describe();
    LoadRawImageURL::Describe();
    UIPassEvent::Describe();
    PassPointerClickEvent::Describe();
    PassPointerDownEvent::Describe();
    PassPointerUpEvent::Describe();
    PenetratEvent::Describe();
    TextInputLimitChar::Describe();

    ToggleEffect::Describe();
    ToggleActivator::Describe();
    ToggleAnimator::Describe();
    ToggleColor::Describe();
    ToggleInteractable::Describe();
    ToggleSprite::Describe();
    UIToggleSprite::Describe();

    Accordion::Describe();
    AccordionElement::Describe();
    CircleImage::Describe();
    CircleRawImage::Describe();
    UIBlock::Describe();
    UIBlockPolygon::Describe();

    FlowLayoutGroup2::Describe();
    RadialLayoutGroup::Describe();
    ResolutionAdapter::Describe();
    ResolutionAdapterFixHeight::Describe();
    ResolutionImageAdapter::Describe();
    SafeAreaAdpater::Describe();
}

}    // namespace client
