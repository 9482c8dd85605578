/*
 * Builds a mesh in metres for each enabled text in the world. `UpdateAll` goes through the list
 * that `OnEnabled` and `OnDisabled` maintain, and `UpdateMesh` compares the public fields and the
 * version of the font with the values of the last build. Fields can therefore be set directly,
 * without a setter, and take effect at the next `UpdateAll`. Letters are rasterized at an enlarged
 * scale, which is divided out again when the corners are placed.
 */
#include "engine/ui/graphics/TextMesh.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "engine/ui/graphics/Graphic.h"

namespace engine {
namespace {

std::vector<TextMesh*> shownMeshes;

// Letters are rasterized at least this large, because a camera may come close. In pixels.
constexpr float smallestDrawn = 48;
// With a `characterSize` of 1, a font size of 20 gives 2 metres.
constexpr float sizesPerMetre = 10;

}    // namespace

void TextMesh::Describe() {
    DescribeEnum<TextAlignment>(
        "TextAlignment", {{"Left", TextAlignment::Left}, {"Center", TextAlignment::Center}, {"Right", TextAlignment::Right}});
    Description<TextMesh>("TextMesh")
        .Base<Renderer>()
        .Field("text", &TextMesh::text)
        .Field("font", &TextMesh::font)
        .Field("fontSize", &TextMesh::fontSize)
        .Field("characterSize", &TextMesh::characterSize)
        .Field("color", &TextMesh::color)
        .Field("alignment", &TextMesh::alignment);
}

void TextMesh::OnEnabled() {
    shownMeshes.push_back(this);
    Renderer::OnEnabled();
}

void TextMesh::OnDisabled() {
    std::erase(shownMeshes, this);
    Renderer::OnDisabled();
}

void TextMesh::UpdateAll() {
    for (TextMesh* each : shownMeshes) each->UpdateMesh();
}

void TextMesh::UpdateMesh() {
    FontData data = FontData::Default();
    data.font = font;
    const Ref<Font> shown = data.font = data.GetFont() ? data.GetFont() : Font::System();
    if (fontSize > 0) data.fontSize = fontSize;
    // Adds 0, 1 or 2 to the upper left anchor. This needs the three upper anchors to follow each
    // other in the order of `TextAlignment`.
    data.alignment = static_cast<TextAnchor>(static_cast<int>(TextAnchor::UpperLeft) + static_cast<int>(alignment));
    data.horizontalOverflow = HorizontalWrapMode::Overflow;
    data.verticalOverflow = VerticalWrapMode::Overflow;
    // A font size of 16 gets a scale of 48 / 16 = 3. For 96 the quotient is 0.5, so the scale
    // stays at 1 and large letters aren't reduced.
    const TextGenerationSettings settings{
        .fontData = data, .color = color, .scaleFactor = std::max(smallestDrawn / static_cast<float>(data.fontSize), 1.0f)};
    // A text with waiting letters is built again at each call until the font has room for them,
    // even if nothing else has changed.
    if (mesh && text == drawnText && settings == drawnSettings && characterSize == drawnSize &&
        shown->GetVersion() == drawnVersion && !generator.IsWaiting())
        return;

    // Text and settings may be the same as in the last attempt, so the old result has to be
    // dropped for the missing letters to be tried again.
    if (generator.IsWaiting()) generator.Invalidate();
    generator.Populate(text, settings);
    drawnText = text;
    drawnSettings = settings;
    drawnSize = characterSize;
    drawnVersion = shown->GetVersion();    // drawing letters may have changed it
    UseFont(*shown);

    if (!mesh) mesh = MakeAsset<Mesh>();
    mesh->Clear();
    // Dividing by the scale makes the size independent of the rasterization. At font size 16 and
    // scale 3, `unit` is 1 / 30, so 48 pixels become 1.6 metres, just as 16 / 10 says.
    const float unit = characterSize / (sizesPerMetre * settings.scaleFactor);
    std::vector<std::uint32_t> triangles;
    for (const TextGenerator::Quad& quad : generator.GetQuads()) {
        // Quads without a width would add triangles that cover nothing.
        if (quad.place.width <= 0) continue;
        const auto first = static_cast<std::uint32_t>(mesh->positions.size());
        for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
            mesh->positions.emplace_back((quad.place.Position() + corner * quad.place.Size()) * unit, 0);
            mesh->uvs[0].push_back(quad.uv.Position() + corner * quad.uv.Size());
            mesh->colors.push_back(quad.color);
        }
        // Two triangles share the diagonal from the lower left to the upper right corner. For the
        // second quad `first` is 4, which gives 4, 5, 6 and 4, 6, 7.
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(first + corner);
    }
    mesh->SetIndices(triangles);
    mesh->MarkChanged();
}

/// Art fonts have a material of their own. A material that other code has set stays.
void TextMesh::UseFont(const Font& shown) {
    if (materials.empty() || GetMaterial() == fontMaterial) {
        fontMaterial = shown.material ? shown.material : Graphic::DefaultFontMaterial();
        SetMaterial(fontMaterial);
    }
    // Starts from a copy of the present block, so values that other code has set for this renderer
    // are kept.
    PropertyBlock values = GetPropertyBlock() ? *GetPropertyBlock() : PropertyBlock();
    values.SetTexture("_MainTex", shown.GetTexture());
    values.SetInt("_HasCoverageOnly", shown.IsDynamic());
    SetPropertyBlock(&values);
}

}    // namespace engine
