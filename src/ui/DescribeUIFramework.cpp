#include "ui/DescribeUIFramework.h"

#include "ui/controls/ClickSound.h"
#include "ui/binding/UINameTable.h"

namespace client {

void DescribeUIFramework() {
    ClickSound::Describe();
    UINameTable::Describe();
}

}    // namespace client
