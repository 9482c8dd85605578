#pragma once

namespace client {

/// Describes the classes of this folder.
void DescribeControls();

}    // namespace client
