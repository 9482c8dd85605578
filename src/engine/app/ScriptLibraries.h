#pragma once

namespace engine {

/// Describes the libraries through which scripts know the program itself: its clock, log, screen and stored settings.
void DescribeScriptLibraries();

}    // namespace engine
