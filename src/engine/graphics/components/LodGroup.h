#pragma once

#include "engine/object/Component.h"

namespace engine {

/// Marks a figure whose renderers are several levels of detail. The engine only stores it; scripts disable it while they want
/// the full detail.
class LodGroup final : public Component {
public:
    static void Describe();
};

}    // namespace engine
