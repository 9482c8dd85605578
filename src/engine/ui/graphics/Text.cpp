/*
 * Turns a string and its font settings into quads of letters, and tells layouts how much room the
 * string needs. Setters compare first and mark what has to be rebuilt; the mesh is filled later,
 * when `FillMesh` has the letters placed and converts them from pixels to units. One generator
 * holds the shown letters and another only measures, so a question about sizes leaves the shown
 * ones alone. Enabled texts are kept in a list shared by all instances, through which changes of a
 * font's texture and letters still waiting for room reach them.
 */
#include "engine/ui/graphics/Text.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "engine/ui/canvas/Canvas.h"

namespace engine {
namespace {

// The enabled texts, in the order in which they were enabled. The pointers own nothing:
// `OnEnabled` adds them and `OnDisabled` takes them out.
std::vector<Text*> runningTexts;

// A text without a font counts as one of the system font. The call must not enable or disable
// texts, because that changes the list during the loop.
template <class Call>
void ForEachTextOf(const Font& font, Call call) {
    for (Text* each : runningTexts) {
        const Ref<Font> own = each->GetFont() ? each->GetFont() : Font::System();
        if (own == &font) call(*each);
    }
}

// `PlaceLetters` sets it and `ShowWaitingLetters` clears it, so that frames in which nothing waits
// need no walk through the texts.
bool isAnyWaiting = false;    // for letters that had no room

/// The letters moved within the texture, or into another one; their sizes are the same.
void OnTextureRebuilt(Font* font) {
    // Texture coordinates are part of the vertices and the texture belongs to the material, so
    // both are marked. The layout isn't, since equal letter sizes leave the preferred sizes valid.
    ForEachTextOf(*font, [](Text& text) {
        text.MarkVerticesDirty();
        text.MarkMaterialDirty();
    });
}
// Adding and removing have to name the same listener, so there is a single one, made at the first
// use.
const Event<Font*>::Listener& FontListener() {
    static const Event<Font*>::Listener listener = OnTextureRebuilt;
    return listener;
}

}    // namespace

void Text::Describe() {
    FontData::Describe();
    // Makes one member of the font settings a property of the text. It is read through
    // `GetFontData`, so stored data is loaded first, and written through the setter, so a change
    // marks the text for rebuilding.
    const auto property = [](Description<Text>& type, const std::string& name, auto FontData::*field, auto setter) {
        type.Property(
            name, [field](Text& self) { return self.GetFontData().*field; }, setter);
    };
    Description<Text> type("Text");
    type.Base<MaskableGraphic>()
        .Stored("text", &Text::text)
        .Property("text", &Text::GetText, &Text::SetText)
        .Stored("fontData", &Text::fontData)
        .Stored("textStrId", &Text::textStrId)
        .Stored("fontDataIndex", &Text::fontDataIndex)
        .Property("font", &Text::GetFont, &Text::SetFont)
        .Property("preferredWidth", &Text::GetPreferredWidth)
        .Property("preferredHeight", &Text::GetPreferredHeight);
    property(type, "fontSize", &FontData::fontSize, &Text::SetFontSize);
    property(type, "fontStyle", &FontData::fontStyle, &Text::SetFontStyle);
    property(type, "alignment", &FontData::alignment, &Text::SetAlignment);
    property(type, "supportRichText", &FontData::richText, &Text::SetRichText);
    property(type, "resizeTextForBestFit", &FontData::bestFit, &Text::SetBestFit);
    property(type, "resizeTextMinSize", &FontData::minSize, &Text::SetBestFitMinSize);
    property(type, "resizeTextMaxSize", &FontData::maxSize, &Text::SetBestFitMaxSize);
    property(type, "alignByGeometry", &FontData::alignByGeometry, &Text::SetAlignByGeometry);
    property(type, "horizontalOverflow", &FontData::horizontalOverflow, &Text::SetHorizontalOverflow);
    property(type, "verticalOverflow", &FontData::verticalOverflow, &Text::SetVerticalOverflow);
    property(type, "lineSpacing", &FontData::lineSpacing, &Text::SetLineSpacing);
}

Text::Text() = default;

const std::string& Text::GetText() {
    TryReadData();
    return text;
}

// `ReadData` sets the text too. It has to run before the new value is compared and stored, or else
// it would overwrite that value later.
void Text::SetText(const std::string& value) {
    TryReadData();
    if (text == value) return;
    text = value;
    MarkVerticesDirty();
    MarkLayoutDirty();
}

const FontData& Text::GetFontData() {
    TryReadData();
    return fontData;
}

// An equal record causes no rebuild. Any difference marks everything, because a setting may affect
// the letters, the material and the size at once.
void Text::SetFontData(const FontData& data) {
    TryReadData();
    if (fontData == data) return;
    fontData = data;
    MarkAllDirty();
}

// Goes through the setters, so a derived class that overrides `SetText` sees the loaded text as
// well, and values equal to the present ones mark nothing.
void Text::ReadData() {
    MaskableGraphic::ReadData();
    SetText(uiData->GetString(textStrId));
    SetFontData(uiData->GetFontData(fontDataIndex));
}

// The scale is taken from the root canvas, also for a text on a nested one. Without a canvas a
// unit counts as one pixel.
float Text::GetPixelsPerUnit() const {
    const Canvas* canvas = GetCanvas();
    return canvas ? canvas->GetRootCanvas().GetScaleFactor() : 1;
}

TextGenerationSettings Text::GetGenerationSettings(Vector2 extents) {
    return {.fontData = GetFontData(),
            .color = GetColor(),
            .extents = extents,
            .pivot = GetRectTransform()->GetPivot(),
            .scaleFactor = GetPixelsPerUnit()};
}

// The width is measured with an extent of 0, the height for the present width of the rectangle. A
// layout therefore has to set widths before it asks for heights. The generator measures in pixels:
// 240 pixels at a scale of 2 are 120 units. The minimum of 0 lets a layout shrink the text as far
// as it likes.
LayoutSizes Text::GetLayoutSizes(RectAxis axis) {
    TryReadData();
    const bool isHorizontal = axis == RectAxis::Horizontal;
    const float extent = isHorizontal ? 0 : GetRect().width, pixelsPerUnit = GetPixelsPerUnit();
    PreferredSize& known = preferredSizes[static_cast<int>(axis)];
    // A forgotten entry has NaN as its extent. NaN differs from every number, so such an entry is
    // measured again.
    if (known.extent != extent || known.pixelsPerUnit != pixelsPerUnit) {
        const TextGenerationSettings settings = GetGenerationSettings({extent, 0});
        const float pixels = isHorizontal ? layoutGenerator.GetPreferredWidth(GetShownText(), settings)
                                          : layoutGenerator.GetPreferredHeight(GetShownText(), settings);
        known = {extent, pixelsPerUnit, pixels / pixelsPerUnit};
    }
    return {.min = 0, .preferred = known.size};
}

void Text::ForgetPreferredSizes() {
    for (PreferredSize& each : preferredSizes) each = {};
}

// A cached size is only checked against the width and the scale. A new text or font size would go
// unnoticed if the cache weren't emptied here.
void Text::MarkLayoutDirty() {
    ForgetPreferredSizes();
    MaskableGraphic::MarkLayoutDirty();
}

Ref<Material> Text::GetDefaultMaterial() {
    const Ref<Font>& font = GetFont();
    return font && font->material ? font->material : DefaultFontMaterial();
}

Ref<Texture> Text::GetMainTexture() {
    const Ref<Font> font = GetFont() ? GetFont() : Font::System();
    return font->GetTexture();
}

// The flag is combined with `|=`, so that a text with all its letters doesn't hide that another
// one is still waiting.
const std::vector<TextGenerator::Quad>& Text::PlaceLetters() {
    generator.Populate(GetShownText(), GetGenerationSettings(GetRect().Size()));
    isAnyWaiting |= generator.IsWaiting();
    // The font may have got its texture, or another one, within this call.
    if (GetRenderer().texture != GetMainTexture()) MarkMaterialDirty();
    return generator.GetQuads();
}

// Quads come in pixels and the mesh is in units. At a scale of 2, `unit` is 0.5, and a quad from
// 10 to 30 pixels reaches from 5 to 15. The corners go clockwise from the upper left, each with
// the texture coordinate of the same corner.
void Text::FillMesh(MeshBuilder& mesh) {
    const float unit = 1 / GetPixelsPerUnit();
    for (const TextGenerator::Quad& quad : PlaceLetters()) {
        const float left = quad.place.x * unit, right = quad.place.Right() * unit;
        const float bottom = quad.place.y * unit, top = quad.place.Top() * unit;
        const SimpleUIVertex corners[4] = {{{left, top, 0}, quad.color, {quad.uv.x, quad.uv.Top(), 0, 0}},
                                           {{right, top, 0}, quad.color, {quad.uv.Right(), quad.uv.Top(), 0, 0}},
                                           {{right, bottom, 0}, quad.color, {quad.uv.Right(), quad.uv.y, 0, 0}},
                                           {{left, bottom, 0}, quad.color, {quad.uv.x, quad.uv.y, 0, 0}}};
        mesh.AddSimpleUIVertexQuadPosColorUV01(corners);
    }
}

void Text::OnEnabled() {
    // Only the first enabled text registers the listener, which then serves all. The check has to
    // come before the text joins the list.
    if (runningTexts.empty()) Font::TextureRebuilt().AddListener(FontListener());
    runningTexts.push_back(this);
    MaskableGraphic::OnEnabled();
}

void Text::OnDisabled() {
    // Search from the end, because the newest texts are disabled most often.
    const auto found = std::find(runningTexts.rbegin(), runningTexts.rend(), this);
    // The base of a reverse iterator points one element behind the one found, hence the `- 1`.
    if (found != runningTexts.rend()) runningTexts.erase(found.base() - 1);
    if (runningTexts.empty()) Font::TextureRebuilt().RemoveListener(FontListener());
    MaskableGraphic::OnDisabled();
}

// The new canvas may have another scale, and letters are rasterized and placed for the scale.
void Text::OnCanvasChanged() {
    MaskableGraphic::OnCanvasChanged();
    generator.Invalidate();
}

void Text::RebuildTextsOf(const Font& font) {
    ForEachTextOf(font, [](Text& text) { text.MarkAllDirty(); });
}

void Text::ShowWaitingLetters() {
    // The flag is cleared before the loop. A text that again finds no room sets it anew when its
    // mesh is filled, and so gets another try at the next call.
    if (!std::exchange(isAnyWaiting, false)) return;
    for (Text* each : runningTexts) {
        if (!each->generator.IsWaiting()) continue;
        each->generator.Invalidate();
        each->MarkVerticesDirty();
    }
}

}    // namespace engine
