#pragma once

namespace client {

/// Describes the classes of this folder.
void DescribeToggles();

}    // namespace client
