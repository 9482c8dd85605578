#pragma once

#include <limits>

#include "engine/text/TextGenerator.h"
#include "engine/ui/graphics/MaskableGraphic.h"
#include "engine/ui/layout/Layout.h"

namespace engine {

/// Shows a text.
///     text->SetText("等级 <color=orange>12</color>");
///     text->SetFontSize(24);
class Text : public MaskableGraphic, public LayoutSource {
public:
    static void Describe();
    Text();

    virtual const std::string& GetText();
    virtual void SetText(const std::string& value);

    /// All settings in one record.
    const FontData& GetFontData();
    void SetFontData(const FontData& data);
    const Ref<Font>& GetFont() { return GetFontData().GetFont(); }
    void SetFont(const Ref<Font>& font) { Change(&FontData::font, font); }
    int GetFontSize() { return GetFontData().fontSize; }
    void SetFontSize(int size) { Change(&FontData::fontSize, size); }
    void SetFontStyle(FontStyle style) { Change(&FontData::fontStyle, style); }
    void SetAlignment(TextAnchor anchor) { Change(&FontData::alignment, anchor); }
    void SetRichText(bool isOn) { Change(&FontData::richText, isOn); }
    void SetBestFit(bool isOn) { Change(&FontData::bestFit, isOn); }
    void SetBestFitMinSize(int size) { Change(&FontData::minSize, size); }
    void SetBestFitMaxSize(int size) { Change(&FontData::maxSize, size); }
    void SetAlignByGeometry(bool isOn) { Change(&FontData::alignByGeometry, isOn); }
    void SetHorizontalOverflow(HorizontalWrapMode mode) { Change(&FontData::horizontalOverflow, mode); }
    void SetVerticalOverflow(VerticalWrapMode mode) { Change(&FontData::verticalOverflow, mode); }
    void SetLineSpacing(float spacing) { Change(&FontData::lineSpacing, spacing); }

    /// How many pixels of the screen one unit has; letters are drawn for them.
    float GetPixelsPerUnit() const;
    /// What the text is laid out with in a rectangle of this size.
    TextGenerationSettings GetGenerationSettings(Vector2 extents);
    /// As it is shown now: its letters and lines.
    TextGenerator& GetGenerator() { return generator; }
    TextGenerator& GetLayoutGenerator() { return layoutGenerator; }

    float GetPreferredWidth() { return GetLayoutSizes(RectAxis::Horizontal).preferred; }
    float GetPreferredHeight() { return GetLayoutSizes(RectAxis::Vertical).preferred; }
    LayoutSizes GetLayoutSizes(RectAxis axis) override;

    Ref<Material> GetDefaultMaterial() override;
    Ref<Texture> GetMainTexture() override;
    void FillMesh(MeshBuilder& mesh) override;
    bool IsPixelAligned() const override { return true; }
    void OnEnabled() override;
    void OnDisabled() override;
    void OnCanvasChanged() override;
    void MarkLayoutDirty() override;

    /// All running texts that show letters of the font are built anew.
    static void RebuildTextsOf(const Font& font);
    /// Builds those anew whose font had no room for all their letters in the last frame.
    static void ShowWaitingLetters();

protected:
    void ReadData() override;
    MeshPool& GetMeshPool() override { return MeshPool::OfTexts(); }
    /// Lays the text out in its rectangle. An heir that fills the mesh itself begins with it.
    const std::vector<TextGenerator::Quad>& PlaceLetters();
    /// What is laid out. An heir may make something else of the text.
    virtual const std::string& GetShownText() { return GetText(); }
    /// For an heir that shows something else now.
    void ForgetPreferredSizes();

    std::string text;

private:
    template <class T>
    void Change(T FontData::*field, const T& value) {
        TryReadData();
        if (fontData.*field == value) return;
        fontData.*field = value;
        MarkAllDirty();
    }

    FontData fontData = FontData::Default();
    std::int16_t textStrId = 0, fontDataIndex = 0;    // in `uiData`
    TextGenerator generator, layoutGenerator;

    struct PreferredSize {
        float extent = std::numeric_limits<float>::quiet_NaN();    // the width for which it was found
        float pixelsPerUnit = 0;
        float size = 0;
    };
    PreferredSize preferredSizes[2];    // groups ask often
};

}    // namespace engine
