/*
 * Turns characters into textured rectangles, either drawn on demand with FreeType or taken from a
 * stored table of characters. `GetGlyph` is the main path: `FindLetter` finds the font file and
 * the advance, which don't depend on the size, then `Draw` renders the letter at one size and
 * `AddPicture` puts it into the atlas. Letters and pictures are cached separately, so clearing the
 * texture keeps the letters. When the atlas is full, `MakeRoom` grows or clears it; earlier uv
 * rectangles are wrong from then on, which `version` and `TextureRebuilt` announce.
 */
#include "engine/text/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

#include <cmath>

#include "engine/base/Clock.h"
#include "engine/graphics/resources/BuiltIn.h"
#include "engine/object/Describe.h"
#include "engine/text/GlyphAtlas.h"

namespace engine {
namespace {

FT_Library FreeType() {
    // Made at the first use and kept until the program ends. If the start throws, the next call
    // tries again.
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) throw std::runtime_error("FreeType failed to start");
        return made;
    }();
    return library;
}

// In order of preference; missing files are skipped.
constexpr const char* systemFiles[] = {"/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
                                       "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf"};

constexpr int largestSharpSize = 128;    // pixels; above that size, slight scaling can't be seen
// Budgets in square pixels: at most half of the largest texture, at least a 64th of that, which is
// six halvings.
constexpr int mostRoom = GlyphAtlas::largestSize * GlyphAtlas::largestSize / 2, leastRoom = mostRoom / 64;
constexpr std::size_t mostLetters = 100'000;
constexpr float calmSeconds = 10;    // if the texture fills up again sooner, it is too small for the visible texts

std::uint64_t KeyOf(char32_t character, int size, FontStyle style) {
    // The character fills the upper 32 bits and the style the lowest two, with the size between
    // them: size 32 adds 32 * 4 = 128.
    return static_cast<std::uint64_t>(character) << 32 | static_cast<std::uint64_t>(size) << 2 |
           static_cast<std::uint64_t>(style);
}

bool IsBold(FontStyle style) { return style == FontStyle::Bold || style == FontStyle::BoldAndItalic; }
bool IsItalic(FontStyle style) { return style == FontStyle::Italic || style == FontStyle::BoldAndItalic; }

/// Large letters are drawn in a few sizes only, and scaled.
int FindDrawnSize(int size, int largest) {
    // With `largest` 64, a letter of size 96 is drawn at 64, and `GetGlyph` enlarges it by 96 / 64
    // = 1.5.
    size = std::min(size, largest);
    if (size <= largestSharpSize) return size;
    return size <= Font::largestPicture * 3 / 4 ? Font::largestPicture * 3 / 4 : Font::largestPicture;
}

/// Invisible characters that control how others are written: joiners, directions, variants.
bool IsFormat(char32_t character) {
    return character < ' ' || (character >= 0x7f && character < 0xa0) || character == 0xad ||
           (character >= 0x200b && character < 0x2010) || (character >= 0x2028 && character < 0x202f) ||
           (character >= 0x2060 && character < 0x2070) || (character >= 0xfe00 && character < 0xfe10) || character == 0xfeff ||
           (character >= 0xe0000 && character < 0xe1000);
}
bool IsSpace(char32_t character) {
    // The ordinary space must stay out of this list: `MakeLetter` measures these by `FindLetter('
    // ')`, which would otherwise call itself without end.
    return character == 0xa0 || (character >= 0x2000 && character < 0x200b) || character == 0x202f || character == 0x205f ||
           character == 0x3000;
}

Rectangle Scale(const Rectangle& place, float scale) {
    return {place.x * scale, place.y * scale, place.width * scale, place.height * scale};
}

}    // namespace

/// One font file.
struct Font::Face {
    // FreeType reads from the given memory as long as the face exists, so the bytes are kept here
    // beside the handle. A null handle means that the content can't be used.
    explicit Face(std::string content) : bytes(std::move(content)) {
        const auto* data = reinterpret_cast<const FT_Byte*>(bytes.data());
        if (FT_New_Memory_Face(FreeType(), data, static_cast<FT_Long>(bytes.size()), 0, &handle)) handle = nullptr;
        // Fonts made of bitmaps have no outlines to draw, and `InSizes` divides by the units.
        if (handle && (!FT_IS_SCALABLE(handle) || handle->units_per_EM == 0)) FT_Done_Face(std::exchange(handle, nullptr));
    }
    // A copy would free the same handle twice.
    Face(const Face&) = delete;
    ~Face() {
        // Runs before the members are destroyed, so the bytes still exist while FreeType closes
        // the face.
        if (handle) FT_Done_Face(handle);
    }

    bool Has(char32_t character) const { return FT_Get_Char_Index(handle, character) != 0; }
    // Fractions of the font size, without rounding. They are clamped, because a damaged file may contain any number.
    float GetAscent() const { return std::clamp(InSizes(handle->ascender), 0.0f, 4.0f); }
    // FreeType counts the descender upwards from the baseline, so it is usually negative.
    float GetDescent() const { return std::clamp(InSizes(-handle->descender), 0.0f, 4.0f); }
    float GetAdvance(unsigned index) const {
        FT_Fixed advance = 0;
        // Without scaling, the advance comes in font units: 1024 of 2048 units per em become 0.5.
        // A letter that can't be measured gets no width.
        if (FT_Get_Advance(handle, index, FT_LOAD_NO_SCALE, &advance)) return 0;
        return std::clamp(InSizes(advance), 0.0f, 4.0f);
    }
    float InSizes(FT_Long units) const { return static_cast<float>(units) / static_cast<float>(handle->units_per_EM); }

    std::string bytes;
    FT_Face handle = nullptr;
};

void Font::Describe() {
    DescribeEnum<FontStyle>("FontStyle", {{"Normal", FontStyle::Normal},
                                          {"Bold", FontStyle::Bold},
                                          {"Italic", FontStyle::Italic},
                                          {"BoldAndItalic", FontStyle::BoldAndItalic}});
    Character::Describe();
    Description<Font>("Font")
        .Base<Object>()
        .Stored("file", &Font::file)
        .Stored("characters", &Font::characters)
        .Stored("characterSize", &Font::characterSize)
        .Stored("ascent", &Font::characterAscent)
        .Stored("lineHeight", &Font::characterLineHeight)
        .Field("material", &Font::material)
        .Property("dynamic", &Font::IsDynamic)
        .Method("HasCharacter", [](Font& self, int code) { return self.HasCharacter(static_cast<char32_t>(code)); });
}

void Font::Character::Describe() {
    Description<Character>("Font.Character")
        .Field("code", &Character::code)
        .Field("uv", &Character::uv)
        .Field("place", &Character::place)
        .Field("advance", &Character::advance);
}

Font::Font() : roomForText(mostRoom) {}
Font::~Font() = default;

// Null when FreeType can't use the bytes.
Ref<Font> Font::FromBytes(std::string bytes) {
    Ref<Font> font = MakeAsset<Font>();
    return font->AddFace(std::move(bytes)) ? font : nullptr;
}

Ref<Font> Font::Load(const Path& file) {
    std::optional<std::string> bytes = ReadFile(file);
    Ref<Font> font = bytes ? FromBytes(std::move(*bytes)) : nullptr;
    if (font) font->name = file.stem().string();
    return font;
}

// The files are added to one font, so later ones fill the gaps of earlier ones. Without a usable
// file the font has no faces but still exists, and callers use it without a check.
Ref<Font> Font::System() {
    return BuiltIn<Font>("System font", [] {
        Ref<Font> font = MakeAsset<Font>();
        for (const char* path : systemFiles)
            if (std::optional<std::string> bytes = ReadFile(path)) font->AddFace(std::move(*bytes));
        if (font->faces.empty()) Log::Error("No system font was found: texts stay empty");
        return font;
    });
}

Event<Font*>& Font::TextureRebuilt() {
    static Event<Font*> rebuilt;
    return rebuilt;
}

bool Font::AddFace(std::string bytes) {
    auto face = std::make_shared<const Face>(std::move(bytes));
    if (!face->handle) return false;
    // The order matters, because `FindFace` takes the first face that has the character.
    faces.push_back(std::move(face));
    return true;
}

void Font::OnLoaded() {
    // The exchange empties the stored content, so the bytes aren't kept twice.
    if (!file.content.empty() && !AddFace(std::exchange(file.content, {}))) Log::Error("{0} is not a font file", name);
    // Stored measures are divided by this size, so it must not be 0.
    characterSize = std::max(characterSize, 1);
}

void Font::OnDestroyed() {
    // Letters share ownership of their faces. Another font that fell back to a face of this one
    // can therefore go on using it.
    letters.clear();
    pictures.clear();
    faces.clear();
    atlas.reset();
}

std::shared_ptr<const Font::Face> Font::FindFace(char32_t character) const {
    for (const auto& face : faces)
        if (face->Has(character)) return face;
    const Ref<Font> system = System();
    // The system font is the last resort. It must not ask itself again, or the search would never
    // end.
    return system == this ? nullptr : system->FindFace(character);
}

bool Font::HasCharacter(char32_t character) const {
    if (IsDynamic()) return FindFace(character) != nullptr;
    for (const Character& each : characters)
        if (static_cast<char32_t>(each.code) == character) return true;
    return false;
}

float Font::GetAscent(int size) const {
    if (!IsDynamic()) return characterAscent * static_cast<float>(size) / static_cast<float>(characterSize);
    const auto& measured = faces.empty() ? System()->faces : faces;
    float ascent = 0;
    // The tallest face decides, so the line fits whichever of them a letter comes from. An ascent
    // of 0.93 at size 16 gives 14.88, rounded to 15.
    for (const auto& face : measured) ascent = std::max(ascent, face->GetAscent());
    return std::round(ascent * static_cast<float>(size));
}

float Font::GetLineHeight(int size) const {
    if (!IsDynamic()) return characterLineHeight * static_cast<float>(size) / static_cast<float>(characterSize);
    const auto& measured = faces.empty() ? System()->faces : faces;
    float descent = 0;
    for (const auto& face : measured) descent = std::max(descent, face->GetDescent());
    // Both parts are rounded separately, which keeps the baseline on a whole pixel: an ascent of
    // 15 and a descent of 0.24 * 16 = 3.84, rounded to 4, give 19.
    return GetAscent(size) + std::round(descent * static_cast<float>(size));
}

Ref<Texture> Font::GetTexture() const {
    if (!IsDynamic()) return material ? material->GetTexture("_MainTex") : nullptr;
    // Null until the first picture is added, because `AddPicture` creates the atlas.
    return atlas ? atlas->GetTexture() : nullptr;
}

const Font::Letter& Font::FindLetter(char32_t character) {
    const auto known = letters.find(character);
    if (known != letters.end()) return known->second;
    if (letters.size() > mostLetters) letters.clear();    // players can send any character code
    // Finished before it is stored, because `MakeLetter` may itself call `FindLetter` for the
    // space and change the map.
    const Letter letter = MakeLetter(character);
    return letters[character] = letter;
}

// Chooses what stands for a character, with the advance as a fraction of the font size. For stored
// characters, `index` is the position in `characters`; otherwise it is the glyph's number in its
// face.
Font::Letter Font::MakeLetter(char32_t character) {
    if (!IsDynamic()) {
        for (unsigned i = 0; i < characters.size(); ++i)
            if (static_cast<char32_t>(characters[i].code) == character)
                return {.index = i, .advance = characters[i].advance / static_cast<float>(characterSize)};
        return {.isInk = false};
    }
    if (const std::shared_ptr<const Face> face = FindFace(character)) {
        const unsigned index = FT_Get_Char_Index(face->handle, character);
        return {.face = face, .index = index, .advance = face->GetAdvance(index)};
    }
    // Checked after the faces, so a font that has its own glyph for such a character still uses
    // it.
    if (IsFormat(character)) return {.isInk = false};
    // The ideographic space is as wide as a full square; the others borrow the width of the
    // ordinary space.
    if (IsSpace(character)) return {.advance = character == 0x3000 ? 1.0f : FindLetter(' ').advance, .isInk = false};
    // Has ink but no face, which makes `Draw` show a box.
    return {.advance = 0.75f};
}

float Font::GetAdvance(char32_t character, int size, FontStyle style) { return ScaleAdvance(FindLetter(character), size, style); }

float Font::ScaleAdvance(const Letter& letter, int size, FontStyle style) const {
    const float pixels = letter.advance * static_cast<float>(size);
    if (!IsDynamic()) return pixels;
    // Makes up for the thicker strokes: bold adds 1 pixel at size 24 and none at size 11. Marks
    // without an advance stay at 0, so they don't push the next letter away.
    const float boldness = IsBold(style) && pixels > 0 ? std::round(static_cast<float>(size) / 24) : 0;
    return std::round(pixels) + boldness;
}

Glyph Font::GetGlyph(char32_t character, int size, FontStyle style, int largestDrawn) {
    if (size <= 0) return {};
    const Letter& letter = FindLetter(character);
    // Set before drawing, so that the layout is right even when the picture has to wait.
    Glyph glyph{.advance = ScaleAdvance(letter, size, style)};
    if (!letter.isInk) return glyph;
    if (!IsDynamic()) return ScaleCharacter(letter, size);

    const int drawnSize = FindDrawnSize(size, largestDrawn);
    const std::uint64_t key = KeyOf(letter.face ? character : 0, drawnSize, style);    // all missing letters share one box
    auto known = pictures.find(key);
    if (known == pictures.end()) {
        Picture picture;
        // A failure isn't cached, so the next call tries again.
        if (!Draw(character, letter, drawnSize, style, picture)) {
            // While the budget is above its minimum, `MakeRoom` can clear the texture in a later
            // frame, so waiting is worthwhile.
            glyph.isWaiting = roomForText > leastRoom;
            return glyph;
        }
        // Stored after drawing, because `Draw` may clear `pictures` or halve the uv rectangles in
        // it. The new one already fits the enlarged texture and must not be halved as well.
        known = pictures.emplace(key, picture).first;
    }
    // Only the place is scaled; the uv rectangle still covers the picture as it was drawn.
    glyph.place = Scale(known->second.place, static_cast<float>(size) / static_cast<float>(drawnSize));
    glyph.uv = known->second.uv;
    return glyph;
}

Glyph Font::ScaleCharacter(const Letter& letter, int size) const {
    const Character& character = characters[letter.index];
    const float scale = static_cast<float>(size) / static_cast<float>(characterSize);
    return {.place = Scale(character.place, scale), .uv = character.uv, .advance = character.advance * scale};
}

int Font::GetPictureArea(int size, int largestDrawn) {
    const int drawnSize = FindDrawnSize(size, largestDrawn);
    // Counts the drawn size: 96 limited to 64 takes 64 * 64 = 4096 square pixels.
    return drawnSize * drawnSize;
}

/// Draws a letter into the texture. False when there is no room.
bool Font::Draw(char32_t character, const Letter& letter, int size, FontStyle style, Picture& picture) {
    // A hollow box also replaces letters that FreeType can't load or render, so a broken glyph
    // stays visible.
    const auto drawBox = [&] {
        // Size 16 gives a box of 10 by 12 pixels with lines of 1 pixel. It starts at x = 1 and
        // ends at 11, within the advance of 0.75 * 16 = 12. At least 3 pixels are needed to leave
        // a hole.
        const int width = std::max(size * 5 / 8, 3), height = std::max(size * 3 / 4, 3), line = std::max(size / 16, 1);
        std::vector<std::uint8_t> rows(static_cast<std::size_t>(width) * height, 0);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                if (std::min({x, y, width - 1 - x, height - 1 - y}) < line) rows[static_cast<std::size_t>(y) * width + x] = 255;
        picture.place = {std::floor(static_cast<float>(size) / 16), 0, static_cast<float>(width), static_cast<float>(height)};
        return AddPicture(width, height, rows.data(), width, picture.uv);
    };
    if (!letter.face) return drawBox();

    const FT_Face handle = letter.face->handle;
    // The size and the glyph slot belong to the face, which fonts may share, so both are set anew
    // for each drawing.
    FT_Set_Pixel_Sizes(handle, 0, static_cast<FT_UInt>(size));
    // Light hinting aligns the strokes with whole pixel rows and keeps the letters' shapes.
    if (FT_Load_Glyph(handle, letter.index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP)) return drawBox();
    const FT_GlyphSlot slot = handle->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return drawBox();
    if (IsBold(style)) {
        // Outlines are measured in 64ths of a pixel: size 24 gives 64, one pixel more in width, as
        // `ScaleAdvance` expects.
        const FT_Pos strength = size * 64 / 24;
        FT_Outline_EmboldenXY(&slot->outline, strength, strength / 2);    // less in height, or dense letters would fill up
    }
    if (IsItalic(style)) {
        // Fixed-point numbers with 0x10000 as 1: a point moves right by 0x3600 / 0x10000, about
        // 0.21 of its height.
        const FT_Matrix slant{0x10000, 0x3600, 0, 0x10000};    // about 12 degrees
        FT_Outline_Transform(&slot->outline, &slant);
    }
    // A damaged file may contain letters so large that they would fill the memory.
    FT_BBox bounds;
    FT_Outline_Get_CBox(&slot->outline, &bounds);
    // Four font sizes in each direction: size 16 allows 16 * 64 * 4 = 4096 units, or 64 pixels.
    // Checked before rendering, which allocates the bitmap.
    const FT_Pos most = std::max(size, 16) * FT_Pos{64} * 4;
    if (std::max({-bounds.xMin, -bounds.yMin, bounds.xMax, bounds.yMax}) > most) return drawBox();
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return drawBox();

    const FT_Bitmap& bitmap = slot->bitmap;
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    // A glyph without pixels, such as a space, counts as drawn and is cached with its empty
    // picture.
    if (width == 0 || height == 0) return true;
    // `bitmap_top` is the height of the upper edge above the baseline: 12 with 15 rows puts the
    // lower edge at -3.
    picture.place = {static_cast<float>(slot->bitmap_left), static_cast<float>(slot->bitmap_top - height),
                     static_cast<float>(width), static_cast<float>(height)};
    // Some fonts center these marks in their square, as is usual in Taiwan. Here they belong close to the character before them.
    if (std::u32string_view(U"，。、；：？！").find(character) != std::u32string_view::npos)
        picture.place.x = std::min(picture.place.x, std::round(letter.advance * static_cast<float>(size) * 0.1f));
    return AddPicture(width, height, bitmap.buffer, bitmap.pitch, picture.uv);
}

bool Font::AddPicture(int width, int height, const std::uint8_t* rows, int pitch, Rectangle& uv) {
    if (!atlas) atlas = std::make_unique<GlyphAtlas>();
    std::optional<GlyphAtlas::Place> place = atlas->Add(width, height, rows, pitch);
    // Ends because growing has a limit and a second clearing in the same frame is refused.
    while (!place) {
        if (!MakeRoom()) return false;
        place = atlas->Add(width, height, rows, pitch);
        // Earlier uv rectangles are no longer valid, even if this picture still finds no place.
        ++version;
        TextureRebuilt().Invoke(this);
    }
    // Read after the loop, as the atlas may have grown.
    const float pixel = 1.0f / static_cast<float>(atlas->GetSize());
    uv =
        Scale({static_cast<float>(place->x), static_cast<float>(place->y), static_cast<float>(width), static_cast<float>(height)},
              pixel);
    return true;
}

/// Enlarges the texture or, at its largest size, clears it. False when there is still no room: clearing happens at most once a
/// frame, because it makes all texts lay out their letters again.
bool Font::MakeRoom() {
    if (atlas->Grow()) {
        // The pictures keep their pixels while the sides double: x = 256 is 0.25 of 1024 but 0.125
        // of 2048.
        for (auto& [key, picture] : pictures) picture.uv = Scale(picture.uv, 0.5f);
        return true;
    }
    const int frame = Clock::FrameCount();
    const float now = Clock::RealTime();
    // A negative frame means that the texture has not been cleared yet.
    const bool isCalm = startFrame < 0 || now - startTime > calmSeconds;
    if (frame == startFrame || (!isCalm && roomForText == leastRoom)) return false;
    // Refilling soon after a clearing halves the budget, down to the minimum, where clearing stops
    // until the calm time has passed. A calm period doubles it again, up to the maximum.
    roomForText = isCalm ? std::min(roomForText * 2, mostRoom) : std::max(roomForText / 2, leastRoom);
    startFrame = frame;
    startTime = now;
    // Must go together with the atlas, or cached rectangles would show whatever is drawn there
    // next.
    pictures.clear();
    atlas->Clear();
    return true;
}

}    // namespace engine
