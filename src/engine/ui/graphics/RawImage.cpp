/*
 * Draws one texture, or a cut-out of it, as a single tinted quad. The setters only mark what went
 * stale, and FillMesh builds the quad from the values of that moment.
 */
#include "engine/ui/graphics/RawImage.h"

#include "engine/object/Describe.h"

namespace engine {

void RawImage::Describe() {
    Description<RawImage>("RawImage")
        .Base<MaskableGraphic>()
        .Field("texture", &RawImage::texture, &RawImage::SetTexture)
        .Field("uvRect", &RawImage::uvRect, &RawImage::SetUvRect)
        .Method("SetNativeSize", &RawImage::SetNativeSize);
}

void RawImage::SetTexture(const Ref<Texture>& value) {
    if (texture == value) return;
    texture = value;
    MarkVerticesDirty();
    MarkMaterialDirty();
}

void RawImage::SetUvRect(const Rectangle& value) {
    if (uvRect == value) return;
    uvRect = value;
    // The cut-out lives in the vertices alone, so the material stays as it is.
    MarkVerticesDirty();
}

void RawImage::SetNativeSize() {
    if (!texture) return;
    RectTransform& rect = *GetRectTransform();
    // With both anchors at one point the size delta is the size itself, whatever the parent
    // measures.
    rect.SetAnchors(rect.GetAnchorMin(), rect.GetAnchorMin());
    // A texture 256 pixels wide with a uvRect width of 0.5 becomes 128 units wide.
    rect.SetSizeDelta({std::round(static_cast<float>(texture->GetWidth()) * uvRect.width),
                       std::round(static_cast<float>(texture->GetHeight()) * uvRect.height)});
}

void RawImage::FillMesh(MeshBuilder& mesh) { mesh.AddQuad(GetRect(), GetColor(), uvRect); }

}    // namespace engine
