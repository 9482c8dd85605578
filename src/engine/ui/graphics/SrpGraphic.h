#pragma once

#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Graphic.h"

namespace engine {

/// A proxy that draws another graphic on the shared canvas of its sorting order, at the same place and with the same look.
/// `Graphic::SetUseOverrideCanvas` requests one; it is created and destroyed automatically.
class SrpGraphic final : public Graphic {
public:
    static void Describe();
    SrpGraphic() { isRaycastTarget = false; }    // pointers hit the source

    /// Registers graphics that need a proxy, or no longer do.
    static void Add(Graphic& graphic);
    static void Remove(Graphic& graphic);
    /// Creates missing proxies and moves all to their places; false if there are none.
    static bool FollowAll();

    /// False while its canvas is disabled or faded out, for example while no camera draws the world.
    bool IsShown() const { return IsActiveAndEnabled() && CanvasGroup::FindAlpha(owner) > 0; }

    Ref<Material> GetDefaultMaterial() override;
    Ref<Texture> GetMainTexture() override;
    void FillMesh(MeshBuilder& mesh) override;
    void OnDestroyed() override;
    bool IsPixelAligned() const override { return isUpright && source && source->IsPixelAligned(); }

private:
    /// The proxy of a graphic; null if it can't be drawn on the canvas of its order.
    static SrpGraphic* FindOrMake(Graphic& graphic);
    void Follow();

    Ref<Graphic> source;
    glm::mat3 turn{1.0f};     // from the source to this object: rotation, scale and mirroring
    bool isUpright = true;    // the source has none of these on its own screen
};

}    // namespace engine
