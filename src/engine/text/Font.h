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
    float advance = 0;    // how far the pen moves on

    bool IsVisible() const { return place.width > 0; }
};

/// A font. Letters are drawn into its texture when somebody first asks for them, in the size that is asked for, so they
/// are sharp. When the texture is full it grows or starts over: glyphs that were handed out are void then, and
/// `TextureRebuilt` tells those who keep some.
///     Ref<Font> font = Font::Load("title.ttf");
///     if (const Glyph* glyph = font->GetGlyph(U'你', 24)) ...
/// Letters that it lacks come from the fonts of the system. Art fonts have a ready picture instead: a list of
/// `characters` and the texture of their `material`.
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

    /// Null for a letter that neither this font nor the system has. Good until the texture is rebuilt.
    const Glyph* GetGlyph(char32_t character, int size, FontStyle style = FontStyle::Normal);
    bool HasCharacter(char32_t character) const;
    // Of a line, in whole pixels for a size.
    float GetAscent(int size) const;
    float GetLineHeight(int size) const;

    /// Has the coverage of the letters in its one channel; that of an art font has colours.
    Ref<Texture> GetTexture() const;
    bool IsDynamic() const { return characters.empty(); }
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
    bool AddFace(std::string bytes);
    const Glyph* Draw(char32_t character, int size, FontStyle style, std::uint64_t key);
    const Face* FindFace(char32_t character) const;

    Bytes file;    // between reading and OnLoaded
    std::vector<Character> characters;
    int characterSize = 16;    // the size at which an art font shows its picture as it is
    float characterAscent = 12, characterLineHeight = 16;

    std::vector<std::unique_ptr<Face>> faces;
    std::unique_ptr<GlyphAtlas> atlas;
    std::unordered_map<std::uint64_t, Glyph> glyphs;    // by character, size and style
    unsigned version = 1;
};

}    // namespace engine
