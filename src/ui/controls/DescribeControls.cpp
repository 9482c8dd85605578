#include "ui/controls/DescribeControls.h"

#include "ui/controls/AccordionElement.h"
#include "ui/controls/DescribeTitle.h"
#include "ui/controls/DropdownEx.h"
#include "ui/controls/EventTriggerListener.h"
#include "ui/controls/LoadRawImageURL.h"
#include "ui/controls/PassEvent.h"
#include "ui/controls/TextInputLimitChar.h"

namespace client {

void DescribeControls() {
    Accordion::Describe();
    AccordionElement::Describe();
    DescribeTitle::Describe();
    DropdownEx::Describe();
    EventTriggerListener::Describe();
    LoadRawImageURL::Describe();
    UIPassEvent::Describe();
    PassPointerClickEvent::Describe();
    PassPointerDownEvent::Describe();
    PassPointerUpEvent::Describe();
    PenetratEvent::Describe();
    TextInputLimitChar::Describe();
}

}    // namespace client
