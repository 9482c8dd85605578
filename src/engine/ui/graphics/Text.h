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

    /// The number of screen pixels for one unit. Letters are rasterized for this size.
    float GetPixelsPerUnit() const;
    /// The settings that lay the text out in a rectangle of this size.
    TextGenerationSettings GetGenerationSettings(Vector2 extents);
    /// The letters and lines that are shown now.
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

    /// Rebuilds all enabled texts that show letters of the font.
    static void RebuildTextsOf(const Font& font);
    /// Rebuilds the texts whose font had no room for all their letters in the last frame.
    static void ShowWaitingLetters();

protected:
    void ReadData() override;
    MeshPool& GetMeshPool() override { return MeshPool::OfTexts(); }
    /// Lays the text out in its rectangle. Derived classes that fill the mesh themselves call it first.
    const std::vector<TextGenerator::Quad>& PlaceLetters();
    /// The text that is laid out. Derived classes may change it.
    virtual const std::string& GetShownText() { return GetText(); }
    /// Call it when `GetShownText` returns another text.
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
    PreferredSize preferredSizes[2];    // cached, because layout groups ask often
};

}    // namespace engine
