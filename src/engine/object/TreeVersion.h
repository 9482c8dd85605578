#pragma once

namespace engine {

/// Grows whenever an object is created, destroyed or given another parent, anywhere. While it stays the same, a tree need not
/// be searched again.
struct TreeVersion {
    static inline unsigned number = 1;
    /// Grows whenever an object changes its place among its siblings.
    static inline unsigned reorder = 1;
};

}    // namespace engine
