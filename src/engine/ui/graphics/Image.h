#pragma once

#include "engine/ui/graphics/MaskableGraphic.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/layout/Layout.h"

namespace engine {

enum class ImageType {
    Simple,    // stretched over the rectangle
    Sliced,    // stretched, but its border keeps its size
    Tiled,     // like `Sliced`, but the middle is repeated
    Filled,    // only a part of it, as much as `fillAmount` says
};
enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

/// Shows a sprite, or a plain rectangle of its colour without one.
class Image : public MaskableGraphic, public LayoutSource {
public:
    static void Describe();

    const Ref<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(const Ref<Sprite>& value);
    ImageType GetType() const { return type; }
    void SetType(ImageType value) { Change(type, value); }
    float GetFillAmount() const { return fillAmount; }
    void SetFillAmount(float value) { Change(fillAmount, Clamp01(value)); }
    void SetFillMethod(FillMethod value) { Change(fillMethod, value); }
    /// Where filling begins. `Horizontal` and `Vertical`: 0 is left or bottom, 1 the other end. `Radial90`: the corners from
    /// the bottom left on, clockwise. `Radial180`: bottom, left, top, right. `Radial360`: bottom, right, top, left.
    void SetFillOrigin(int value) { Change(fillOrigin, value); }
    void SetFillClockwise(bool value) { Change(isFillClockwise, value); }
    void SetFillCenter(bool value) { Change(isFillingCenter, value); }
    void SetPreserveAspect(bool value) { Change(isPreservingAspect, value); }

    /// One unit for each pixel, unless the `pixelsPerUnit` of the canvas and of the sprite differ.
    void SetNativeSize();
    LayoutSizes GetLayoutSizes(RectAxis axis) override;

    Ref<Material> GetDefaultMaterial() override { return sprite ? DefaultMaterial() : DefaultWhiteMaterial(); }
    Ref<Texture> GetMainTexture() override { return sprite ? sprite->texture : nullptr; }
    void FillMesh(MeshBuilder& mesh) override;

private:
    template <class T>
    void Change(T& field, T value) {
        if (field == value) return;
        field = value;
        MarkVerticesDirty();
    }
    float GetUnitsPerPixel() const;
    Rectangle GetDrawnRect() const;
    void FillWithBorder(MeshBuilder& mesh, const Rectangle& rect);
    void FillPart(MeshBuilder& mesh, const Rectangle& rect);

    Ref<Sprite> sprite;
    ImageType type = ImageType::Simple;
    FillMethod fillMethod = FillMethod::Radial360;
    float fillAmount = 1;
    int fillOrigin = 0;
    bool isFillClockwise = true;
    bool isFillingCenter = true;
    bool isPreservingAspect = false;
};

}    // namespace engine
