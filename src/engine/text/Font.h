#pragma once

#include <unordered_map>
#include <vector>

#include "engine/base/Callback.h"
#include "engine/base/Files.h"
#include "engine/graphics/shading/Material.h"

namespace engine {

class GlyphAtlas;

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

/// A letter in its font's texture. Lengths are in pixels at the requested size, with y upwards from the baseline.
struct Glyph {
    Rectangle place;    // relative to the pen
    Rectangle uv;
    float advance = 0;         // how far the pen moves on
    bool isWaiting = false;    // not drawn yet: the texture has no room before the next frame

    bool IsVisible() const { return place.width > 0; }
};

/// A font. Letters are drawn into its texture on their first use, in the requested size, so they are sharp. When the texture is
/// full, it is enlarged or cleared. Glyphs returned before are then invalid, and `TextureRebuilt` is raised for callers that keep
/// glyphs.
///     Ref<Font> font = Font::Load("title.ttf");
///     const Glyph glyph = font->GetGlyph(U'你', 24);
/// Letters that the font lacks come from the system fonts; letters that no font has are shown as a box. Art fonts have a
/// ready-made texture instead: that of their `material`, with a list of `characters`.
class Font final : public Object {
public:
    static void Describe();
    Font();
    ~Font() override;

    /// From the bytes of a font file, or from a path. Null when it is not a font.
    static Ref<Font> FromBytes(std::string bytes);
    static Ref<Font> Load(const Path& file);
    /// The system fonts, Latin and Chinese, as one font.
    static Ref<Font> System();

    /// Valid until the texture is rebuilt. Letters larger than `largestDrawn` pixels are drawn at that size and scaled up.
    Glyph GetGlyph(char32_t character, int size, FontStyle style = FontStyle::Normal, int largestDrawn = largestPicture);
    /// How far the pen moves for a letter. Does not draw the letter.
    float GetAdvance(char32_t character, int size, FontStyle style = FontStyle::Normal);
    bool HasCharacter(char32_t character) const;
    // Measures of a line of text, in pixels. They are whole numbers, except in art fonts.
    float GetAscent(int size) const;
    float GetLineHeight(int size) const;

    /// Its single channel is the coverage of the letters. An art font has a texture with colours.
    Ref<Texture> GetTexture() const;
    bool IsDynamic() const { return characters.empty(); }
    /// How many pixels of the texture the letters of one text may take. A text that needs more is drawn more coarsely. The limit
    /// shrinks while the visible texts don't fit together.
    int GetRoomForText() const { return roomForText; }
    /// How many of these pixels a letter takes.
    static int GetPictureArea(int size, int largestDrawn);
    static constexpr int largestPicture = 256, smallestPicture = 8;
    /// How many letters the texture holds now.
    int CountPictures() const { return static_cast<int>(pictures.size()); }
    /// Changes with each rebuild of the texture.
    unsigned GetVersion() const { return version; }
    static Event<Font*>& TextureRebuilt();

    Ref<Material> material;    // of an art font

    /// A letter of an art font.
    struct Character {
        int code = 0;
        Rectangle uv, place;
        float advance = 0;
        static void Describe();
    };

    void OnLoaded() override;
    void OnDestroyed() override;

private:
    struct Face;
    /// The data of a letter that all sizes share.
    struct Letter {
        std::shared_ptr<const Face> face;    // null in art fonts, and for the box of a missing letter
        unsigned index = 0;                  // in the face, or in `characters`
        float advance = 0;                   // as a fraction of the font size
        bool isInk = true;
    };
    /// A letter in the texture, in the size in which it was drawn.
    struct Picture {
        Rectangle place, uv;
    };
    bool AddFace(std::string bytes);
    std::shared_ptr<const Face> FindFace(char32_t character) const;
    const Letter& FindLetter(char32_t character);
    Letter MakeLetter(char32_t character);
    float ScaleAdvance(const Letter& letter, int size, FontStyle style) const;
    Glyph ScaleCharacter(const Letter& letter, int size) const;
    bool Draw(char32_t character, const Letter& letter, int size, FontStyle style, Picture& picture);
    bool AddPicture(int width, int height, const std::uint8_t* rows, int pitch, Rectangle& uv);
    bool MakeRoom();

    Bytes file;    // the font file's content, only until `OnLoaded`
    std::vector<Character> characters;
    int characterSize = 16;    // the size at which an art font is not scaled
    float characterAscent = 12, characterLineHeight = 16;

    std::vector<std::shared_ptr<const Face>> faces;
    std::unique_ptr<GlyphAtlas> atlas;
    std::unordered_map<char32_t, Letter> letters;
    std::unordered_map<std::uint64_t, Picture> pictures;    // by character, drawn size and style
    unsigned version = 1;
    int roomForText;
    int startFrame = -1;    // when the texture was last cleared
    float startTime = 0;
};

}    // namespace engine
