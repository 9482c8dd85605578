#pragma once

/// How often this program has asked for memory so far. The definitions of `new` stand in a file of their own, so that the
/// compiler doesn't see through half of them.
int CountAllocations();
