#pragma once

#include "engine/graphics/components/Renderer.h"
#include "engine/ui/graphics/Sprite.h"

namespace engine {

/// Shows a sprite in the world, upright and around its pivot. It is seen from both sides.
///     object->AddComponent<SpriteRenderer>()->sprite = atlas->GetSprite("apple");
class SpriteRenderer final : public Renderer {
public:
    static void Describe();

    Ref<Sprite> sprite;
    Color color = white;
    bool isFlippedX = false, isFlippedY = false;

    void OnEnabled() override;

protected:
    Mesh* GetDrawnMesh() override;
    Mesh* PrepareMesh(const Camera& camera) override;

private:
    /// What the mesh was made from.
    struct Look {
        Ref<Sprite> sprite;
        Color color;
        bool isFlippedX = false, isFlippedY = false;
        bool operator==(const Look&) const = default;
    };
    Look drawn;
    Ref<Mesh> mesh;
};

}    // namespace engine
