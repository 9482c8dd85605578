#pragma once

#include <unordered_map>
#include <vector>

#include "engine/base/Callback.h"
#include "engine/base/Files.h"
#include "engine/graphics/shading/Material.h"

namespace engine {

class GlyphAtlas;

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

/// A letter in the texture of its font. Sizes are pixels of the size that it was asked for, y upwards from the base line.
struct Glyph {
    Rectangle place;    // seen from the pen
    Rectangle uv;
    float advance = 0;         // how far the pen moves on
    bool isWaiting = false;    // the texture has room for it only in the next frame

    bool IsVisible() const { return place.width > 0; }
};

/// A font. Letters are drawn into its texture when somebody first asks for them, in the size that is asked for, so they
/// are sharp. When the texture is full it grows or starts over: glyphs that were handed out are void then, and
/// `TextureRebuilt` tells those who keep some.
///     Ref<Font> font = Font::Load("title.ttf");
///     const Glyph glyph = font->GetGlyph(U'你', 24);
/// Letters that it lacks come from the fonts of the system, and those that nobody has are a box. Art fonts have a ready
/// picture instead: a list of `characters` and the texture of their `material`.
class Font final : public Object {
public:
    static void Describe();
    Font();
    ~Font() override;

    /// From the bytes of a font file, or from a file; null when it is none.
    static Ref<Font> FromBytes(std::string bytes);
    static Ref<Font> Load(const Path& file);
    /// The fonts of the system, Latin and Chinese in one.
    static Ref<Font> System();
    /// The files that make it up, the first ones first; missing ones are left out. Set them before its first use.
    static void SetSystemFiles(std::vector<Path> files);

    /// Good until the texture is rebuilt. Letters above `largestDrawn` pixels are drawn in that size and scaled.
    Glyph GetGlyph(char32_t character, int size, FontStyle style = FontStyle::Normal, int largestDrawn = largestPicture);
    /// How far the pen moves behind a letter. Draws nothing.
    float GetAdvance(char32_t character, int size, FontStyle style = FontStyle::Normal);
    bool HasCharacter(char32_t character) const;
    // Of a line, in whole pixels for a size.
    float GetAscent(int size) const;
    float GetLineHeight(int size) const;

    /// Has the coverage of the letters in its one channel; that of an art font has colours.
    Ref<Texture> GetTexture() const;
    bool IsDynamic() const { return characters.empty(); }
    /// So many pixels of the texture are for the letters of one text: who wants more gets them coarser. It becomes less
    /// while texts that are shown together don't find room.
    int GetRoomForText() const { return roomForText; }
    /// What a letter takes of it.
    static int GetPictureArea(int size, int largestDrawn);
    static constexpr int largestPicture = 256, smallestPicture = 8;
    /// How many letters its texture holds.
    int CountPictures() const { return static_cast<int>(pictures.size()); }
    /// Another number after each rebuild.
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
    /// What is the same in all sizes.
    struct Letter {
        std::shared_ptr<const Face> face;    // none for a box, and in art fonts
        unsigned index = 0;                  // in the face, or in `characters`
        float advance = 0;                   // in parts of the size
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

    Bytes file;    // between reading and OnLoaded
    std::vector<Character> characters;
    int characterSize = 16;    // the size at which an art font shows its picture as it is
    float characterAscent = 12, characterLineHeight = 16;

    std::vector<std::shared_ptr<const Face>> faces;
    std::unique_ptr<GlyphAtlas> atlas;
    std::unordered_map<char32_t, Letter> letters;
    std::unordered_map<std::uint64_t, Picture> pictures;    // by character, drawn size and style
    unsigned version = 1;
    int roomForText;
    int startFrame = -1;    // when the texture started over
    float startTime = 0;
};

}    // namespace engine
