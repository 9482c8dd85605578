#include "engine/text/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cmath>

#include "engine/graphics/resources/BuiltIn.h"
#include "engine/object/Describe.h"
#include "engine/text/GlyphAtlas.h"

namespace engine {
namespace {

FT_Library FreeType() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) throw std::runtime_error("FreeType does not start");
        return made;
    }();
    return library;
}

std::vector<Path>& SystemFiles() {
    static std::vector<Path> files{"/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
                                   "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf"};
    return files;
}

constexpr int largestLetter = 512;    // pixels; larger ones are drawn scaled up

std::uint64_t KeyOf(char32_t character, int size, FontStyle style) {
    return static_cast<std::uint64_t>(character) << 32 | static_cast<std::uint64_t>(size) << 2 |
           static_cast<std::uint64_t>(style);
}

}    // namespace

/// One font file.
struct Font::Face {
    explicit Face(std::string content) : bytes(std::move(content)) {
        const auto* data = reinterpret_cast<const FT_Byte*>(bytes.data());
        if (FT_New_Memory_Face(FreeType(), data, static_cast<FT_Long>(bytes.size()), 0, &handle)) handle = nullptr;
    }
    Face(const Face&) = delete;
    ~Face() {
        if (handle) FT_Done_Face(handle);
    }

    bool Has(char32_t character) const { return FT_Get_Char_Index(handle, character) != 0; }
    // Parts of the size, without rounding.
    float GetAscent() const { return static_cast<float>(handle->ascender) / static_cast<float>(handle->units_per_EM); }
    float GetDescent() const { return -static_cast<float>(handle->descender) / static_cast<float>(handle->units_per_EM); }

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

Font::Font() = default;
Font::~Font() = default;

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

Ref<Font> Font::System() {
    return BuiltIn<Font>("System font", [] {
        Ref<Font> font = MakeAsset<Font>();
        for (const Path& path : SystemFiles())
            if (std::optional<std::string> bytes = ReadFile(path)) font->AddFace(std::move(*bytes));
        if (font->faces.empty()) Log::Error("No font of the system was found: texts stay empty");
        return font;
    });
}

void Font::SetSystemFiles(std::vector<Path> files) { SystemFiles() = std::move(files); }

Event<Font*>& Font::TextureRebuilt() {
    static Event<Font*> rebuilt;
    return rebuilt;
}

bool Font::AddFace(std::string bytes) {
    auto face = std::make_unique<Face>(std::move(bytes));
    if (!face->handle || face->handle->units_per_EM == 0) return false;
    faces.push_back(std::move(face));
    return true;
}

void Font::OnLoaded() {
    if (!file.content.empty() && !AddFace(std::exchange(file.content, {}))) Log::Error("{0} is no font", name);
}

void Font::OnDestroyed() {
    glyphs.clear();
    faces.clear();
    atlas.reset();
}

const Font::Face* Font::FindFace(char32_t character) const {
    for (const auto& face : faces)
        if (face->Has(character)) return face.get();
    const Ref<Font> system = System();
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
    const std::vector<std::unique_ptr<Face>>& measured = faces.empty() ? System()->faces : faces;
    float ascent = 0;
    for (const auto& face : measured) ascent = std::max(ascent, face->GetAscent());
    return std::round(ascent * static_cast<float>(size));
}

float Font::GetLineHeight(int size) const {
    if (!IsDynamic()) return characterLineHeight * static_cast<float>(size) / static_cast<float>(characterSize);
    const std::vector<std::unique_ptr<Face>>& measured = faces.empty() ? System()->faces : faces;
    float descent = 0;
    for (const auto& face : measured) descent = std::max(descent, face->GetDescent());
    return GetAscent(size) + std::round(descent * static_cast<float>(size));
}

Ref<Texture> Font::GetTexture() const {
    if (!IsDynamic()) return material ? material->GetTexture("_MainTex") : nullptr;
    return atlas ? atlas->GetTexture() : nullptr;
}

const Glyph* Font::GetGlyph(char32_t character, int size, FontStyle style) {
    if (size <= 0) return nullptr;
    const std::uint64_t key = KeyOf(character, size, style);
    const auto known = glyphs.find(key);
    return known != glyphs.end() ? &known->second : Draw(character, size, style, key);
}

const Glyph* Font::Draw(char32_t character, int size, FontStyle style, std::uint64_t key) {
    if (!IsDynamic()) {
        const float scale = static_cast<float>(size) / static_cast<float>(characterSize);
        for (const Character& each : characters) {
            if (static_cast<char32_t>(each.code) != character) continue;
            const Rectangle& place = each.place;
            return &(glyphs[key] = {{place.x * scale, place.y * scale, place.width * scale, place.height * scale},
                                    each.uv,
                                    each.advance * scale});
        }
        return nullptr;
    }

    const Face* face = FindFace(character);
    if (!face) return nullptr;
    const FT_Face handle = face->handle;
    const int drawnSize = std::min(size, largestLetter);
    const float scale = static_cast<float>(size) / static_cast<float>(drawnSize);
    FT_Set_Pixel_Sizes(handle, 0, static_cast<FT_UInt>(drawnSize));
    // Light hinting lays the strokes on whole rows and leaves the shapes alone.
    if (FT_Load_Char(handle, character, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP)) return nullptr;
    const FT_GlyphSlot slot = handle->glyph;
    Glyph glyph;
    glyph.advance = std::round(static_cast<float>(slot->linearHoriAdvance) / 65536.0f) * scale;
    if (style == FontStyle::Bold || style == FontStyle::BoldAndItalic) {
        const FT_Pos strength = drawnSize * 64 / 24;
        FT_Outline_EmboldenXY(&slot->outline, strength, strength / 2);    // dense letters stay open
        glyph.advance += std::round(static_cast<float>(strength) / 64.0f) * scale;
    }
    if (style == FontStyle::Italic || style == FontStyle::BoldAndItalic) {
        const FT_Matrix slant{0x10000, 0x3600, 0, 0x10000};    // about 12 degrees
        FT_Outline_Transform(&slot->outline, &slant);
    }
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return nullptr;

    const FT_Bitmap& bitmap = slot->bitmap;
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    if (width > 0 && height > 0) {
        if (!atlas) atlas = std::make_unique<GlyphAtlas>();
        std::optional<GlyphAtlas::Place> place = atlas->Add(width, height, bitmap.buffer, bitmap.pitch);
        while (!place) {
            ++version;
            if (atlas->Grow()) {
                for (auto& [number, old] : glyphs) old.uv = {old.uv.x / 2, old.uv.y / 2, old.uv.width / 2, old.uv.height / 2};
            } else {
                glyphs.clear();
                atlas->Clear();
            }
            place = atlas->Add(width, height, bitmap.buffer, bitmap.pitch);
            TextureRebuilt().Invoke(this);
        }
        const float pixel = 1.0f / static_cast<float>(atlas->GetSize());
        glyph.place = {static_cast<float>(slot->bitmap_left) * scale, static_cast<float>(slot->bitmap_top - height) * scale,
                       static_cast<float>(width) * scale, static_cast<float>(height) * scale};
        // Some fonts set these in the middle of their square, as Taiwan does. Here they belong to the word before them.
        if (std::u32string_view(U"，。、；：？！").find(character) != std::u32string_view::npos)
            glyph.place.x = std::min(glyph.place.x, std::round(glyph.advance * 0.1f));
        glyph.uv = {static_cast<float>(place->x) * pixel, static_cast<float>(place->y) * pixel, static_cast<float>(width) * pixel,
                    static_cast<float>(height) * pixel};
    }
    return &(glyphs[key] = glyph);
}

}    // namespace engine
