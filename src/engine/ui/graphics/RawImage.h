#pragma once

#include "engine/ui/graphics/MaskableGraphic.h"

namespace engine {

/// Shows a texture, or the part of it that `uvRect` names.
class RawImage : public MaskableGraphic {
public:
    static void Describe();

    const Ref<Texture>& GetTexture() const { return texture; }
    void SetTexture(const Ref<Texture>& value);
    const Rectangle& GetUvRect() const { return uvRect; }
    void SetUvRect(const Rectangle& value);
    /// One unit for each pixel.
    void SetNativeSize();

    Ref<Texture> GetMainTexture() override { return texture; }
    void FillMesh(MeshBuilder& mesh) override;

private:
    Ref<Texture> texture;
    Rectangle uvRect{0, 0, 1, 1};
};

}    // namespace engine
