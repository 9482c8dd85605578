#include "ui/DescribeUIFramework.h"

#include "ui/binding/UINameTable.h"
#include "ui/controls/ClickSound.h"

namespace client {

void DescribeUIFramework() {
    ClickSound::Describe();
    UINameTable::Describe();
}

}    // namespace client
