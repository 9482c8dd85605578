#pragma once

#include "engine/graphics/resources/Texture.h"

namespace engine {

/// A part of a texture, for pictures in the UI.
class Sprite final : public Object {
public:
    static void Describe();
    static Ref<Sprite> Create(const Ref<Texture>& texture, const Rectangle& rect, Vector2 pivot = {0.5f, 0.5f});
    /// Shows the whole texture.
    static Ref<Sprite> Create(const Ref<Texture>& texture);

    Ref<Texture> texture;
    Rectangle rect;            // in pixels from the bottom left; without a size it is the whole texture
    RectangleOffset border;    // pixels that keep their size when a `Sliced` image stretches
    Vector2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;

    /// The rectangle of the sprite in texture coordinates, with and without the border.
    Rectangle GetUv() const;
    Rectangle GetInnerUv() const;
    Vector2 GetSize() const;

    // Its shape in units around the pivot: a rectangle unless others were set.
    std::vector<Vector2> GetVertices() const;
    std::vector<Vector2> GetUvs() const;
    std::vector<int> GetTriangles() const;
    std::vector<Vector2> outline;    // corners in pixels of the part
    std::vector<int> outlineTriangles;

private:
    std::vector<Vector2> GetOutline() const;
};

/// Many small pictures on a few textures, so that they are drawn together.
class SpriteAtlas final : public Object {
public:
    static void Describe();

    struct Entry {
        std::string name;
        int page = 0;
        Rectangle rect;
        RectangleOffset border;
        Vector2 pivot{0.5f, 0.5f};
        static void Describe();
    };

    /// Creates a new sprite each time; null if there is none with that name.
    Ref<Sprite> GetSprite(std::string_view spriteName) const;
    int GetSpriteCount() const { return static_cast<int>(entries.size()); }

    std::vector<Ref<Texture>> pages;
    std::vector<Entry> entries;
    float pixelsPerUnit = 100;
};

}    // namespace engine
