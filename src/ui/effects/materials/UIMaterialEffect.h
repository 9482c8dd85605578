#pragma once

#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/Graphic.h"
#include "ui/effects/materials/UIEffectMaterials.h"

namespace client {

/// Draws the graphic on its object with "UI/Effect". `UIBlur`, `UIGrayscale`, `UIOverlayTexture` and `UIInnerBevel` each set
/// their part of the key.
class UIMaterialEffect final : public UIBehaviour, public MaterialModifier, public MeshModifier {
public:
    static void Describe();

    const UIEffectMaterialKey& GetMaterialKey() const { return materialKey; }
    void SetMaterialKey(const UIEffectMaterialKey& key);
    void MarkDirty();

    Ref<Material> AdjustMaterial(const Ref<Material>& baseMaterial) override;
    /// Tells the shader which part of the texture the picture uses, and makes room for the blur around letters.
    void ModifyMesh(MeshBuilder& mesh) override;

    void OnEnabled() override { MarkDirty(); }
    void OnDisabled() override { MarkDirty(); }
    void OnDestroyed() override { FreeMaterial(); }
    void OnLoaded() override { MarkDirty(); }

    /// Changes a part of the key of the effect on the component's object, and adds the effect if it is missing.
    template <class Change>
    static void ChangeKey(Component& component, Ref<UIMaterialEffect>& effect, Change change) {
        if (!effect) effect = component.owner.GetOrAddComponent<UIMaterialEffect>();
        UIEffectMaterialKey key = effect->GetMaterialKey();
        change(key);
        effect->SetMaterialKey(key);
    }

private:
    Graphic* GetGraphic();
    const Ref<Material>& TakeMaterial();
    void FreeMaterial();

    Ref<Graphic> graphic;
    UIEffectMaterialKey materialKey;
    Ref<Material> material;
};

}    // namespace client
