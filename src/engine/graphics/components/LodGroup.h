#pragma once

#include "engine/object/Component.h"

namespace engine {

/// Marks a figure whose renderers stand for several degrees of detail. The engine keeps it alone; scripts switch it off while all
/// of the figure's detail is wanted.
class LodGroup final : public Component {
public:
    static void Describe();
};

}    // namespace engine
