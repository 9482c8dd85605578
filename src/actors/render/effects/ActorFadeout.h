#pragma once

#include "actors/render/effects/Fade.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// Fades the listed renderers with a colour in their property blocks. For a fade-out they get transparent materials:
///     fadeout->Fadeout(0.5f, [&] { Destroy(&figure); });
class ActorFadeout final : public Component {
public:
    static void Describe();

    struct RenderItem {
        Ref<Renderer> renderer;
        Ref<Material> materal;    // used during a fade-out
        Ref<Material> orignalMaterial;
    };
    std::vector<RenderItem> renderList;

    /// `complete` is called once: at the end, or when a fade in the other direction replaces this one.
    void Fadeout(float seconds, const Callback<void()>& complete);
    void Fadein(float seconds, const Callback<void()>& complete);
    int GetListSize() const { return static_cast<int>(renderList.size()); }
    /// Restores the original materials and full opacity.
    void ClearCache();

    void OnCreated() override;
    void OnFrame() override;

private:
    void CutShort(Fade& other);
    void SetColor(float alpha);

    Fade fadeout, fadein;
    PropertyBlock propertyBlock;
};

}    // namespace client
