#pragma once

#include "core/Client.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/ui/graphics/Sprite.h"

namespace client {

/// Draws a sprite in the world as a mesh of its outline, so that fewer transparent pixels are drawn.
class MeshSprite final : public Component {
public:
    static void Describe();

    Sprite* GetSprite() const { return m_sprite.Get(); }
    void SetSprite(Sprite* value);
    /// Shared by all instances.
    static Ref<Material> GetMaterial();

    void SetMainTexture();
    void GenerateFilter();

    void OnCreated() override;

private:
    static inline Ref<Material> m_material;
    Ref<Sprite> m_sprite;
    Ref<MeshFilter> meshFilter;
    Ref<MeshRenderer> meshRenderer;
};

}    // namespace client
