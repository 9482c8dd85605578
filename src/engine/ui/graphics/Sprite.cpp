/*
 * Cuts pictures out of textures and works out their size, texture coordinates and shape. Vertices,
 * uvs and triangles all start from the same outline, so an index means the same corner in each of
 * them. Nothing is cached: every call computes from the public fields, and changes to them show in
 * the next result. An atlas keeps plain entries and makes a sprite from one on request.
 */
#include "engine/ui/graphics/Sprite.h"

#include "engine/object/Describe.h"

namespace engine {

void Sprite::Describe() {
    Description<Sprite>("Sprite")
        .Base<Object>()
        .Field("texture", &Sprite::texture)
        .Field("rect", &Sprite::rect)
        .Field("border", &Sprite::border)
        .Field("pivot", &Sprite::pivot)
        .Field("pixelsPerUnit", &Sprite::pixelsPerUnit)
        .Field("outline", &Sprite::outline)
        .Field("outlineTriangles", &Sprite::outlineTriangles);
}

Ref<Sprite> Sprite::Create(const Ref<Texture>& texture, const Rectangle& rect, Vector2 pivot) {
    Ref<Sprite> sprite = MakeAsset<Sprite>();
    sprite->texture = texture;
    sprite->rect = rect;
    sprite->pivot = pivot;
    return sprite;
}

// The empty rectangle makes GetSize fall back to the size of the texture.
Ref<Sprite> Sprite::Create(const Ref<Texture>& texture) { return Create(texture, {}); }

Vector2 Sprite::GetSize() const {
    // Both sides have to be positive, otherwise the whole texture counts. Without a texture, too,
    // the size is zero.
    if (rect.width > 0 && rect.height > 0) return rect.Size();
    return texture ? Vector2(texture->GetWidth(), texture->GetHeight()) : Vector2(0.0f);
}

Rectangle Sprite::GetUv() const {
    // Keeps the divisions below from a zero size.
    if (!texture || texture->GetWidth() == 0 || texture->GetHeight() == 0) return {0, 0, 1, 1};
    const Vector2 whole(texture->GetWidth(), texture->GetHeight());
    // A 32 x 32 part at (64, 0) of a 128 x 64 texture gives position (0.5, 0) and size (0.25,
    // 0.5).
    const Vector2 place = rect.Position() / whole, size = GetSize() / whole;
    return {place.x, place.y, size.x, size.y};
}

Rectangle Sprite::GetInnerUv() const {
    const Rectangle uv = GetUv();
    // The share of the texture that one pixel covers; the lower limit of 1 avoids a division by
    // zero. For a part 32 pixels wide with uv x = 0.5 and width 0.25, borders of 8 on the left and
    // right give x = 0.5625 and width 0.125.
    const Vector2 pixel = uv.Size() / glm::max(GetSize(), Vector2(1.0f));
    return {uv.x + static_cast<float>(border.left) * pixel.x, uv.y + static_cast<float>(border.bottom) * pixel.y,
            uv.width - static_cast<float>(border.left + border.right) * pixel.x,
            uv.height - static_cast<float>(border.bottom + border.top) * pixel.y};
}

std::vector<Vector2> Sprite::GetOutline() const {
    const Vector2 size = GetSize();
    // The corners run from bottom left over top left and top right to bottom right. GetTriangles
    // relies on this order.
    return outline.empty() ? std::vector<Vector2>{{0, 0}, {0, size.y}, {size.x, size.y}, {size.x, 0}} : outline;
}

std::vector<Vector2> Sprite::GetVertices() const {
    std::vector<Vector2> vertices = GetOutline();
    // Pixels become units around the pivot, so pixelsPerUnit must not be zero. For a 200 x 100
    // sprite with a central pivot and 100 pixels per unit, corner (200, 100) becomes (1, 0.5).
    for (Vector2& vertex : vertices) vertex = (vertex - pivot * GetSize()) / pixelsPerUnit;
    return vertices;
}

std::vector<Vector2> Sprite::GetUvs() const {
    const Rectangle uv = GetUv();
    std::vector<Vector2> uvs = GetOutline();
    // The outline is in pixels of the part, so it is first scaled to 0..1 and then fitted into the
    // rectangle in the texture.
    for (Vector2& each : uvs) each = uv.Position() + each / glm::max(GetSize(), Vector2(1.0f)) * uv.Size();
    return uvs;
}

// With an outline of its own, outlineTriangles has to be set to match, as its indices point into
// that outline.
std::vector<int> Sprite::GetTriangles() const { return outline.empty() ? std::vector<int>{0, 1, 2, 2, 3, 0} : outlineTriangles; }

void SpriteAtlas::Describe() {
    Entry::Describe();
    Description<SpriteAtlas>("SpriteAtlas")
        .Base<Object>()
        .Field("pages", &SpriteAtlas::pages)
        .Stored("sprites", &SpriteAtlas::entries)
        .Field("pixelsPerUnit", &SpriteAtlas::pixelsPerUnit)
        .Property("spriteCount", &SpriteAtlas::GetSpriteCount)
        .Method("GetSprite", &SpriteAtlas::GetSprite);
}

void SpriteAtlas::Entry::Describe() {
    Description<Entry>("SpriteAtlas.Entry")
        .Field("name", &Entry::name)
        .Field("page", &Entry::page)
        .Field("rect", &Entry::rect)
        .Field("border", &Entry::border)
        .Field("pivot", &Entry::pivot);
}

Ref<Sprite> SpriteAtlas::GetSprite(std::string_view spriteName) const {
    // A linear search in which the first entry of a name wins. Callers that need a sprite often
    // should keep it.
    for (const Entry& entry : entries) {
        if (entry.name != spriteName) continue;
        // A page out of range ends the search with null, even if a later entry has the same name.
        if (entry.page < 0 || entry.page >= static_cast<int>(pages.size())) return nullptr;
        Ref<Sprite> sprite = Sprite::Create(pages[entry.page], entry.rect, entry.pivot);
        sprite->name = entry.name;
        // Create has set only texture, rectangle and pivot. The outline stays empty, so sprites
        // from an atlas are plain rectangles.
        sprite->border = entry.border;
        sprite->pixelsPerUnit = pixelsPerUnit;
        return sprite;
    }
    return nullptr;
}

}    // namespace engine
