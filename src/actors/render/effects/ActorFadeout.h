#pragma once

#include "actors/render/effects/Fade.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// Fades the renderers that it lists, by a colour of their own. To fade out they change to materials that can be seen through.
///     fadeout->Fadeout(0.5f, [&] { Destroy(&figure); });
class ActorFadeout final : public Component {
public:
    static void Describe();

    struct RenderItem {
        Ref<Renderer> renderer;
        Ref<Material> materal;    // while it fades out
        Ref<Material> orignalMaterial;
    };
    std::vector<RenderItem> renderList;

    /// `complete` is called once: at the end, or when a fade the other way cuts this one short.
    void Fadeout(float seconds, const Callback<void()>& complete);
    void Fadein(float seconds, const Callback<void()>& complete);
    int GetListSize() const { return static_cast<int>(renderList.size()); }
    /// Shows all as it was.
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
