#include "ui/controls/DescribeTitle.h"

#include "engine/object/Describe.h"

namespace client {

void DescribeTitle::Describe() { Description<DescribeTitle>("DescribeTitle").Base<Component>().Field("bg", &DescribeTitle::bg); }

}    // namespace client
