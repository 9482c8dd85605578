/*
 * Shows a text with emojis, underlines and clickable parts. Parse turns the raw text into
 * emojiText, where letters hold the places of emojis, and CalculateRect fits the rectangle to
 * that. FillMesh draws the result and records where the buttons are, and clicks are looked up in
 * those places. A new text or scale therefore needs Parse before the size and the mesh, an order
 * that ForceSetAllDirty keeps, while a new offset dirties the mesh alone.
 */
#include "ui/emoji/EmojiText.h"

#include <cmath>

#include "engine/object/Describe.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/Canvas.h"
#include "ui/emoji/EmojiTextUnderLineBuilder.h"
#include "ui/emoji/EmojiTexts.h"

namespace client {
namespace {

// The second texture coordinates tell the shader what a quad is: a plain letter, a flashing one, or, above 0, an emoji.
constexpr Rectangle plainUV{0, 0, 0, 0}, flashUV{-1, -1, 0, 0};

Rectangle operator*(const Rectangle& rect, float factor) {
    return {rect.x * factor, rect.y * factor, rect.width * factor, rect.height * factor};
}

// The corners run clockwise from the top left. Each takes the same fraction of place and of both
// texture rectangles, so one without extent, such as plainUV, gives the whole quad a single value.
void AddQuad(MeshBuilder& mesh, const Rectangle& place, Color32 color, const Rectangle& uv0, const Rectangle& uv1) {
    const auto corner = [&](float x, float y) {
        const auto at = [&](const Rectangle& rect) { return Vector2(rect.x + rect.width * x, rect.y + rect.height * y); };
        return SimpleUIVertex{Vector3(at(place), 0), color, Vector4(at(uv0), 0, 0), Vector4(at(uv1), 0, 0)};
    };
    mesh.AddSimpleUIVertexQuadPosColorUV01(std::array{corner(0, 1), corner(1, 1), corner(1, 0), corner(0, 0)});
}

/// The text without the tags that change its size.
const std::string& WithoutSizes(const std::string& text) {
    constexpr std::string_view opening = "<size=", closing = "</size>";
    // Reused from call to call, so the returned reference keeps its content only until the next
    // call.
    static std::string rest;
    rest.clear();
    for (std::size_t i = 0; i < text.size(); ++i) {
        const std::string_view ahead = std::string_view(text).substr(i);
        if (ahead.starts_with(closing)) {
            i += closing.size() - 1;
            continue;
        }
        const std::size_t end = ahead.starts_with(opening) ? ahead.find_first_not_of("0123456789", opening.size()) : ahead.npos;
        // Only digits may stand between the equals sign and the bracket. For size 24, end is 8 and
        // all nine characters are dropped; a tag without digits stays in the text.
        if (end != ahead.npos && end > opening.size() && ahead[end] == '>')
            i += end;
        else
            rest += text[i];
    }
    return rest;
}

}    // namespace

void EmojiText::Describe() {
    DescribeEnum<LineMode>("EmojiText.LineMode",
                           {{"Top", LineMode::Top}, {"Middle", LineMode::Middle}, {"Under", LineMode::Under}});
    Description<EmojiText>("EmojiText")
        .Base<Text>()
        .Stored("_workingRowWidth", &EmojiText::workingRowWidth)
        .Stored("_minRowWidth", &EmojiText::minRowWidth)
        .Stored("_maxHeight", &EmojiText::maxHeight)
        .Stored("_padding", &EmojiText::padding)
        .Stored("_notChangeHeight", &EmojiText::isNotChangingHeight)
        .Stored("_buttonScale", &EmojiText::buttonScale)
        .Stored("_lineMode", &EmojiText::lineMode)
        .Stored("_lineScale", &EmojiText::lineScale)
        .Stored("_lineOffset", &EmojiText::lineOffset)
        .Stored("_iconScale", &EmojiText::iconScale)
        .Stored("_bigIconScale", &EmojiText::bigIconScale)
        .Stored("_longIconScale", &EmojiText::longIconScale)
        .Stored("_textOffect", &EmojiText::textOffect)
        .Stored("_textOffect_line", &EmojiText::textOffectLine)
        .Method("Clear", &EmojiText::Clear)
        .Method("GetRectSize", &EmojiText::GetRectSize)
        .Method("AddClickListener", &EmojiText::AddClickListener)
        .Method("HasEmoji", &EmojiText::HasEmoji)
        .Property("IconScale", &EmojiText::GetIconScale, &EmojiText::SetIconScale)
        .Property("TextOffect", &EmojiText::GetTextOffect, &EmojiText::SetTextOffect)
        .Property("TextOffect_line", &EmojiText::GetTextOffectLine, &EmojiText::SetTextOffectLine)
        .Property("NotChangeHeight", &EmojiText::IsNotChangingHeight, &EmojiText::SetNotChangeHeight)
        .Variable("Is_textOffect", &EmojiText::hasTextOffect);
}

EmojiText::~EmojiText() {
    if (emojiHandleID >= 0) EmojiTextUtil::ReleaseEmojiTextHandle(emojiHandleID);
}

void EmojiText::OnCreated() {
    Text::OnCreated();
    EmojiTexts::AddEmojiText(*this);
    // Has to come before CalculateRect, which measures the parsed text.
    Parse();
    CalculateRect();
}

void EmojiText::OnEnabled() {
    Text::OnEnabled();
    if (HasEmoji()) EmojiTexts::TryLoadEmojiTexture();
}

void EmojiText::OnDestroyed() {
    EmojiTexts::RemoveEmojiText(*this);
    callBackDir.clear();
    Text::OnDestroyed();
}

void EmojiText::SetText(const std::string& value) {
    TryReadData();
    // An empty value goes through even if nothing changes, so Clear parses again in any case.
    if (text == value && !value.empty()) return;
    text = value;
    ForceSetAllDirty();
}

void EmojiText::Clear() {
    SetText("");
    buttonBuilder.Clear();
    callBackDir.clear();
}

const std::string& EmojiText::GetShownText() {
    if (emojiHandleID < 0) Parse();    // a script measures a text that was never active
    return emojiText;
}

void EmojiText::Parse() {
    // Remembered so that OnLayoutDirty can tell whether the parsed text still fits its settings.
    parsedFor = GetRowSettings();
    if (emojiHandleID < 0) emojiHandleID = EmojiTextUtil::AllocEmojiTextHandle();
    // Taken before parsing, which may add or remove emojis.
    const bool hadEmoji = HasEmoji();
    const bool hasSizes = parsedFor.fontData.richText;    // otherwise the tags for sizes would show as text
    emojiText = EmojiTextUtil::ParseText(text,
                                         {.fontSize = parsedFor.fontData.fontSize,
                                          .emojiScale = hasSizes ? iconScale : 1,
                                          .bigEmojiScale = hasSizes ? bigIconScale : 1,
                                          .longEmojiScale = hasSizes ? longIconScale : 1,
                                          .workingRowWidth = workingRowWidth,
                                          .text = this},
                                         emojiHandleID);
    // They were measured with the previous emojiText.
    ForgetPreferredSizes();
    // AdjustMaterial chooses by HasEmoji, so its choice may be another one now.
    if (HasEmoji() != hadEmoji) MarkMaterialDirty();
    if (IsActiveAndEnabled() && HasEmoji()) EmojiTexts::TryLoadEmojiTexture();
}

void EmojiText::ForceSetAllDirty() {
    Parse();
    MarkVerticesDirty();
    MarkLayoutDirty();
    if (!IsActiveAndEnabled()) CalculateRect();    // `MarkLayoutDirty` does so for active texts only
}

void EmojiText::OnLayoutDirty() {
    // The parsed text contains the sizes of emojis and the line feeds before long ones. Both depend on these settings.
    if (GetRowSettings() != parsedFor) Parse();
    CalculateRect();
}

// Uses a fixed extent instead of that of the rectangle. CalculateRect changes the rectangle, and
// with its size in these settings, each such change would look like a reason to parse again.
TextGenerationSettings EmojiText::GetRowSettings() {
    TextGenerationSettings settings = GetGenerationSettings({workingRowWidth, 99999});
    settings.fontData.font = GetFont();    // the default font may be loaded later
    return settings;
}

void EmojiText::MarkLayoutDirty() {
    Text::MarkLayoutDirty();
    if (IsActiveAndEnabled()) OnLayoutDirty();
}

void EmojiText::SetScale(float& field, float scale) {
    // The comparison turns NaN into 0 as well as negative scales.
    scale = scale > 0 ? scale : 0;
    // The exchange returns the old value, so setting the same scale again costs no new parse.
    if (std::exchange(field, scale) != scale) ForceSetAllDirty();
}

void EmojiText::SetTextOffect(float offset) {
    offset = offset > 0 ? offset : 0;
    if (std::exchange(textOffect, offset) != offset) MarkVerticesDirty();
}

void EmojiText::SetTextOffectLine(float offset) {
    offset = offset > 0 ? offset : 0;
    if (std::exchange(textOffectLine, offset) != offset) MarkVerticesDirty();
}

void EmojiText::SetNotChangeHeight(bool value) {
    if (std::exchange(isNotChangingHeight, value) != value) CalculateRect();
}

// Measures the width first and then the height for that width, because the width decides where
// lines break.
void EmojiText::CalculateRect() {
    if (isSizing) return;    // setting the new size calls this again
    RectTransform& rect = *GetRectTransform();
    TextGenerator& generator = GetLayoutGenerator();
    const float unit = 1 / GetPixelsPerUnit();
    const float wanted = generator.GetPreferredWidth(emojiText, GetGenerationSettings(rect.GetSize())) * unit;
    // With a minimum of 80, a working width of 300 and no padding, a wanted 40 gives 81, 120 gives
    // 121, and 500 gives 301.
    const float width = (wanted < minRowWidth ? minRowWidth : std::min(wanted, workingRowWidth)) + 1 + padding.x;
    const TextGenerationSettings settings = GetGenerationSettings({width, rect.GetSize().y});
    // Without the size tags, enlarged emojis don't add to the height.
    const float textHeight = isNotChangingHeight ? generator.GetPreferredHeight(WithoutSizes(emojiText), settings) * unit
                                                 : generator.GetPreferredHeight(emojiText, settings) * unit + 1;
    const float height = textHeight + padding.y;
    const Vector2 change = Vector2(width, maxHeight > 0 ? std::min(height, maxHeight) : height) - rect.GetSize();
    isSizing = true;
    // Adding the difference also works where size delta and size aren't equal, as with stretched
    // anchors.
    rect.SetSizeDelta(rect.GetSizeDelta() + change);
    isSizing = false;
}

LayoutSizes EmojiText::GetLayoutSizes(RectAxis axis) {
    LayoutSizes sizes = Text::GetLayoutSizes(axis);
    // The same limit as in CalculateRect, so that both agree on the height.
    if (axis == RectAxis::Vertical && maxHeight > 0) sizes.preferred = std::min(sizes.preferred, maxHeight);
    return sizes;
}

Ref<Material> EmojiText::GetDefaultMaterial() {
    return EmojiTexts::GetMaterial() ? EmojiTexts::GetMaterial() : Text::GetDefaultMaterial();
}

// Replaces a material without the atlas property by a similar one from EmojiTexts, but only if
// there are emojis to draw. If none is returned, the given material stays.
Ref<Material> EmojiText::AdjustMaterial(const Ref<Material>& baseMaterial) {
    const bool canDrawIt = !HasEmoji() || !baseMaterial || baseMaterial->HasProperty(EmojiTexts::atlasProperty);
    const Ref<Material> other = canDrawIt ? nullptr : EmojiTexts::GetMaterialLike(*baseMaterial);
    return Text::AdjustMaterial(other ? other : baseMaterial);
}

void EmojiText::FillMesh(MeshBuilder& mesh) {
    // Places of the previous mesh would otherwise stay clickable.
    buttonBuilder.Clear();
    const std::vector<TextGenerator::Quad>& quads = PlaceLetters();
    const EmojiTextUtil::EmojiTextHandle& handle = EmojiTextUtil::GetHandle(emojiHandleID);
    const std::vector<TextGenerator::Line>& lines = GetGenerator().GetLines();
    const float unit = 1 / GetPixelsPerUnit();
    // Set before any underline is added, since AddUnderLine reads it.
    hasTextOffect = HasEmoji();
    const float raise = hasTextOffect ? textOffect : 0;

    EmojiTextUnderLineBuilder underLine;
    std::size_t line = 0, lastLine = 0;
    int lastButton = -1;
    bool wasButton = false;
    for (std::size_t i = 0; i < quads.size(); ++i) {
        const TextGenerator::Quad& quad = quads[i];
        if (quad.place.width <= 0) continue;    // tags, line feeds and spaces
        while (line + 1 < lines.size() && quad.character >= lines[line + 1].firstCharacter) ++line;
        // True at the first visible quad of another line. It separates underlines and buttons,
        // which would otherwise span both lines.
        const bool isNewLine = std::exchange(lastLine, line) != line;
        const int position = handle.FindPosition(quad.character);
        const EmojiTextUtil::CharInfo& info = handle.GetCharInfo(position);
        Rectangle place = quad.place * unit;

        // Gets the place before the raise below, because underlines have an offset of their own. A
        // result is an underline that has come to its end and can be drawn.
        if (const auto ended = underLine.Add(info.lineIndex, place, quad.color, isNewLine))
            AddUnderLine(mesh, ended->place, ended->color);
        if (info.customLayer & EmojiTextUtil::emojiLayer) {
            const EmojiInfo& emoji = handle.GetEmojiInfo(position);
            // An emoji stays square, whatever the shape of the letter that it replaces.
            place = {place.x, place.Center().y - place.width / 2, place.width, place.width};
            if (!emoji.IsLongEmoji()) place.y += raise;
            // While the atlas has no texture, emojis are drawn in a clear colour but still take up
            // their place.
            AddEmoji(mesh, emoji, place, EmojiTexts::HasTexture() ? quad.color : Color32(clear), quad.uv);
            // AddEmoji draws all cells of a long emoji at once, so the other letters that it
            // replaces are skipped. From i = 4, three cells give 6, and the loop goes on with 7.
            // The minimum covers letters that were cut off.
            i = std::min(i + static_cast<std::size_t>(emoji.CountCells()), quads.size()) - 1;
            // Extends the place to the last replaced letter, for the button below. The maximum
            // keeps the width of the first cell if that letter ends further left, as it may on
            // another line.
            place.width = std::max(quads[i].place.Right() * unit - place.x, place.width);
        } else {
            place.y += raise;
            AddQuad(mesh, place, quad.color, quad.uv, info.customLayer & EmojiTextUtil::flashLayer ? flashUV : plainUV);
        }
        const bool isButton = (info.customLayer & EmojiTextUtil::buttonLayer) != 0;
        // The last argument tells whether this place continues that of the previous visible quad:
        // the same button, on the same line, with nothing visible between them.
        if (isButton) buttonBuilder.Add(info.buttonIndex, place, wasButton && lastButton == info.buttonIndex && !isNewLine);
        wasButton = isButton;
        lastButton = info.buttonIndex;
    }
    // The last underline has no later quad to end it.
    if (const auto ended = underLine.Finish()) AddUnderLine(mesh, ended->place, ended->color);
}

void EmojiText::AddEmoji(MeshBuilder& mesh, const EmojiInfo& emoji, Rectangle place, Color32 color, const Rectangle& uv) const {
    // Half a pixel of a cell of 32 pixels, so that the neighbouring cells don't bleed in.
    const float border = emoji.size_x * 0.03125f * 0.5f;
    // Insets a whole part once instead of each cell, so that the cells of a long emoji join
    // without gaps.
    const auto within = [&](float x, float y, float width, float height) {
        return Rectangle{x + border, y + border, width - 2 * border, height - 2 * border};
    };
    if (!emoji.IsLongEmoji()) return AddQuad(mesh, place, color, uv, within(emoji.x, emoji.y, emoji.size_x, emoji.size_y));

    // A long emoji may continue at the beginning of the next row of the atlas. Its cells are square. Sizes are stored as
    // rounded decimals, such as 0.071429 for 1/14, so we count cells with some tolerance.
    if (!(emoji.size_x > 0)) return;
    // For 0.071429 the quotient is about 13.9999, which would be cut to 13; with the tolerance it
    // becomes 14. The upper limit keeps the conversion to int in range.
    const int cellsInRow = static_cast<int>(std::min(1 / emoji.size_x + 0.01f, 1000.0f));
    int column = static_cast<int>(std::clamp(emoji.x / emoji.size_x + 0.01f, 0.0f, 1000.0f));
    float x = emoji.x, y = emoji.y;
    // With 14 cells in a row, an emoji of 5 cells that starts in column 12 is drawn as a part of 2
    // cells and, from the row above, one of 3.
    for (int remaining = emoji.CountCells(); remaining > 0;) {
        const int count = std::min(cellsInRow - column, remaining);
        // A size_x of 1.5 gives 0 cells in a row, and the loop would go on forever. A column past
        // the end of its row stops here, too.
        if (count < 1) return;
        // The given place is a single cell wide. Each part is as wide as its cells together, and
        // the next one continues at its right edge.
        const Rectangle part{place.x, place.y, place.width * static_cast<float>(count), place.height};
        AddQuad(mesh, part, color, uv, within(x, y, emoji.size_x * static_cast<float>(count), emoji.size_x));
        place.x = part.Right();
        remaining -= count;
        column = 0;
        x = 0;
        y += emoji.size_x;
    }
}

void EmojiText::AddUnderLine(MeshBuilder& mesh, const Rectangle& place, Color32 color) {
    const Ref<Font> font = GetFont() ? GetFont() : Font::System();
    const int size = RoundToInt(static_cast<float>(GetGenerator().GetFittedSize()) * GetPixelsPerUnit());
    // The thickness of the line comes from the underscore of the font, so it follows the size and
    // style of the text.
    const Glyph glyph = font->GetGlyph(U'_', size, GetFontData().fontStyle);
    if (!glyph.IsVisible()) return;
    const float height = glyph.place.height / GetPixelsPerUnit() * lineScale;
    // For a place that is 30 high, the line starts 0, 15 or 30 below the top.
    const float down = lineMode == LineMode::Top ? 0 : lineMode == LineMode::Middle ? place.height / 2 : place.height;
    const float top = place.Top() - down + lineOffset + (hasTextOffect ? textOffectLine : 0);
    AddQuad(mesh, {place.x, top - height, place.width, height}, color, {}, plainUV);
}

std::optional<int> EmojiText::FindButton(Vector2 screenPoint) const {
    const Camera* camera = GetCanvas() ? GetCanvas()->GetEventCamera() : nullptr;
    Vector2 point;
    if (!camera || !ScreenPointToLocalPointInRectangle(*GetRectTransform(), screenPoint, camera, point)) return std::nullopt;
    // The point is in the coordinates of the rectangle, as are the places that FillMesh has
    // recorded.
    return buttonBuilder.Find(point, buttonScale);
}

// Refuses rays that hit no button. The optional is tested for presence, so button 0 counts as
// well.
bool EmojiText::AcceptsRay(Vector2 screenPoint, Camera* camera) {
    return Text::AcceptsRay(screenPoint, camera) && FindButton(screenPoint);
}

void EmojiText::OnPointerClick(PointerEventData& data) {
    // Takes the point where the press began, so moving the pointer before the release doesn't
    // change the button.
    const std::optional<int> button = data.button == InputButton::Left ? FindButton(data.pressPosition) : std::nullopt;
    // A click without a button and a button without a listener both lead to end().
    const auto found = button ? callBackDir.find(*button) : callBackDir.end();
    if (found == callBackDir.end()) return;
    const ClickCallback call = found->second;    // a copy: the callback may remove itself, or destroy the text
    call(data.pressPosition.x, data.pressPosition.y);
}

}    // namespace client
