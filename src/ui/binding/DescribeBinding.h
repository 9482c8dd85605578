#pragma once

namespace client {

/// Describes the classes of this folder. Doing it again changes nothing.
void DescribeBinding();

}    // namespace client
