#include "root/DescribeRoot.h"

#include "root/GameRoot.h"
#include "root/LuaCall.h"

namespace client {

void DescribeRoot() {
    GameRoot::Describe();
    LuaCall::Describe();
}

}    // namespace client
