#pragma once

namespace client {

/// Describes controls, what they are drawn with, and layouts. Doing it again changes nothing.
void DescribeControls();

}    // namespace client
