#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/Component.h"

namespace client {

/// Makes some textures sharper or softer while it is enabled.
class MipmapControl final : public Component {
public:
    static void Describe();

    float mipMapBias = -1;    // below 0 is sharper
    std::vector<Ref<Texture>> textures;

    void OnEnabled() override { Apply(mipMapBias); }
    void OnDisabled() override { Apply(0); }

private:
    void Apply(float bias) const;
};

}    // namespace client
