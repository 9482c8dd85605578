#pragma once

namespace engine {

/// Grows whenever an object comes, goes or gets another parent, anywhere. Who has looked at a tree and finds it unchanged
/// need not look again.
struct TreeEdition {
    static inline unsigned number = 1;
    /// Grows whenever one changes places with its neighbours.
    static inline unsigned reorder = 1;
};

}    // namespace engine
