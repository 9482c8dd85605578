#pragma once

/// The number of heap allocations by this program so far. The replaced `new` operators are in a file of their own, so that the
/// compiler cannot inline some of them and miscount.
int CountAllocations();
