#pragma once

#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Graphic.h"

namespace engine {

/// Draws another graphic on the canvas of an order, where the other stands and as it looks. `Graphic::SetUseOverrideCanvas`
/// asks for one; it comes and goes by itself.
class SrpGraphic final : public Graphic {
public:
    static void Describe();
    SrpGraphic() { isRaycastTarget = false; }    // pointers hit the one that it draws

    /// Graphics that want a proxy, or no longer do.
    static void Add(Graphic& graphic);
    static void Remove(Graphic& graphic);
    /// Makes what is missing and brings all to their places; false when there are none.
    static bool FollowAll();

    /// Its canvas may be off or faded out, as while no camera draws the world.
    bool IsShown() const { return IsActiveAndEnabled() && CanvasGroup::FindAlpha(owner) > 0; }

    Ref<Material> GetDefaultMaterial() override;
    Ref<Texture> GetMainTexture() override;
    void FillMesh(MeshBuilder& mesh) override;
    void OnDestroyed() override;
    bool IsPixelAligned() const override { return isUpright && source && source->IsPixelAligned(); }

private:
    /// Of a graphic that is drawn on a canvas; none when it has no place on that of its order.
    static SrpGraphic* FindOrMake(Graphic& graphic);
    void Follow();

    Ref<Graphic> source;
    glm::mat3 turn{1.0f};     // from the source to here: turned, scaled and mirrored
    bool isUpright = true;    // the source is none of that on its own screen
};

}    // namespace engine
