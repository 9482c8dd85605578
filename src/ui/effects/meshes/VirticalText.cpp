/*
 * Moves letters from their usual places into columns. Modify derives a grid from the font size and
 * the rectangle, then walks the characters and computes a column and a row for each. The column is
 * the sum of those begun by line feeds, those filled before these line feeds, and those filled
 * since.
 */
#include "ui/effects/meshes/VirticalText.h"

#include "engine/object/SceneObject.h"
#include "ui/effects/EffectDescription.h"
#include "ui/effects/meshes/LetterQuads.h"

namespace client {

void VirticalText::Describe() {
    DescribeEnum<PosType>("VirticalText.PosType", {{"leftToRight", PosType::leftToRight}, {"righTotLeft", PosType::righTotLeft}});
    EffectDescription<VirticalText, UIMeshEffect>("VirticalText")
        .Setting("spacing", &VirticalText::spacing)
        .Setting("orientation", &VirticalText::orientation)
        .Stored("lineSpacing", &VirticalText::lineSpacing)
        .Stored("textSpacing", &VirticalText::textSpacing)
        .Stored("xOffset", &VirticalText::xOffset)
        .Stored("yOffset", &VirticalText::yOffset);
}

bool VirticalText::Modify(std::vector<UIVertex>& verts) {
    auto* text = owner.GetComponent<Text>();
    if (!text) return false;
    const FontData& data = text->GetFontData();
    const Vector2 size = GetRectTransform()->GetSize();
    lineSpacing = data.lineSpacing * static_cast<float>(data.fontSize);
    textSpacing = spacing * static_cast<float>(data.fontSize);
    // Letters are placed by their middles, hence the distance of half a font size from the edges.
    xOffset = size.x / 2 - static_cast<float>(data.fontSize / 2);
    yOffset = size.y / 2 - static_cast<float>(data.fontSize / 2);
    // A height of 100 and a textSpacing of 20 give 5. The minimum of 1 keeps the divisions by
    // columnHeight valid.
    const int columnHeight = std::max(TruncateToInt(size.y / textSpacing), 1);    // in characters

    const std::vector<RichText::Character>& characters = text->GetGenerator().GetCharacters();
    LetterQuads quads(verts, text->GetGenerator().GetVisibleCharacterCount());
    int row = 0;                              // characters since the last line feed that began a column
    int begunColumns = 0, fullColumns = 0;    // columns begun by line feeds, and by full columns before them
    char32_t before = 0;
    for (std::size_t i = 0; i < characters.size() && quads.Has(i); ++i) {
        const auto& [code, style, isTag] = characters[i];
        if (isTag) continue;
        const bool isLineFeed = code == '\n';
        // A line feed right after a full column has no effect, unless it follows another line feed.
        const bool isColumnFull = row >= 1 && row % columnHeight == 0;
        // With columns of 5, a line feed after the fifth character is passed over: row stays 5,
        // and the next character opens the next column by itself. A second line feed does count,
        // and leaves one column empty.
        if (isLineFeed && !(isColumnFull && before != '\n')) {
            // After 7 characters in columns of 5, one full column has to be remembered before row
            // restarts.
            fullColumns += row / columnHeight;
            ++begunColumns;
            row = 0;
        }
        const float column = lineSpacing * static_cast<float>(begunColumns + fullColumns + row / columnHeight);
        const Vector2 target(orientation == PosType::righTotLeft ? xOffset - column : column - xOffset,
                             yOffset - textSpacing * static_cast<float>(row % columnHeight));
        // Moves are relative, so the present middle is subtracted to land on the target.
        quads.Move(i, target - quads.GetMiddle(i));
        if (!isLineFeed) ++row;
        before = code;
    }
    return true;
}

}    // namespace client
