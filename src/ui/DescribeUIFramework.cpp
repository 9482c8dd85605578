#include "ui/DescribeUIFramework.h"

#include "ui/binding/UIDataAttach.h"
#include "ui/binding/UINameTable.h"
#include "ui/controls/ClickSound.h"
#include "ui/effects/DescribeEffects.h"
#include "ui/emoji/EmojiText.h"
#include "ui/emoji/EmojiTextShadow.h"
#include "ui/extensions/ControlExtensions.h"

namespace client {

void DescribeUIFramework() {
    ClickSound::Describe();
    EmojiText::Describe();
    EmojiTextShadow::Describe();
    UIDataAttach::Describe();
    UINameTable::Describe();
    DescribeEffects();
    DescribeControlExtensions();
}

}    // namespace client
