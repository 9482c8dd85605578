#pragma once

namespace engine {

/// Describes the classes of this folder.
void DescribeParticles();

}    // namespace engine
