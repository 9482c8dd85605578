#include "AtlasBuilder.h"
#include "engine/object/Json.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace builder {
namespace {

constexpr int largestPage = 2048;
// Each sprite is surrounded by a copy of its edge. Otherwise its neighbours would bleed into it when it is scaled.
constexpr int edge = 2;

}    // namespace

void AtlasBuilder::Add(std::string name, Picture picture, Json fields) {
    if (std::max(picture.width, picture.height) > largestPage - 2 * edge)
        throw ContentError("the picture is too large for an atlas");
    sprites.push_back({std::move(name), std::move(picture), std::move(fields)});
}

std::vector<int> AtlasBuilder::Arrange(int width) {
    // Fills rows, with the tall sprites first.
    std::vector<Sprite*> order;
    for (Sprite& sprite : sprites) order.push_back(&sprite);
    std::stable_sort(order.begin(), order.end(),
                     [](const Sprite* a, const Sprite* b) { return a->picture.height > b->picture.height; });
    std::vector<int> heights = {0};
    int x = 0, top = 0;
    for (Sprite* sprite : order) {
        const int wide = sprite->picture.width + 2 * edge, high = sprite->picture.height + 2 * edge;
        if (x + wide > width) {
            x = 0;
            top = heights.back();
        }
        if (top + high > largestPage) {
            heights.push_back(0);
            x = top = 0;
        }
        sprite->page = static_cast<int>(heights.size()) - 1;
        sprite->x = x + edge;
        sprite->y = top + edge;
        x += wide;
        heights.back() = std::max(heights.back(), top + high);
    }
    return heights;
}

void AtlasBuilder::AddTo(Content& content, const std::string& bundle, const std::string& name, const Path& file,
                         const Json& fields) {
    double area = 1;
    int widest = 1;
    for (const Sprite& sprite : sprites) {
        area += (sprite.picture.width + 2.0 * edge) * (sprite.picture.height + 2.0 * edge);
        widest = std::max(widest, sprite.picture.width + 2 * edge);
    }
    const int width = std::min<int>(largestPage, std::bit_ceil(static_cast<unsigned>(std::max<double>(widest, std::sqrt(area)))));
    std::vector<Picture> pages;
    for (const int height : Arrange(width)) pages.emplace_back(width, std::max(height, 1));

    Json list = Json::array();
    for (const Sprite& sprite : sprites) {
        const Picture& picture = sprite.picture;
        Picture& page = pages[sprite.page];
        for (int y = -edge; y < picture.height + edge; ++y)
            for (int x = -edge; x < picture.width + edge; ++x)
                page.At(sprite.x + x, sprite.y + y) =
                    picture.At(std::clamp(x, 0, picture.width - 1), std::clamp(y, 0, picture.height - 1));
        Json entry = {{"name", sprite.name},
                      {"page", sprite.page},
                      {"rect", {sprite.x, page.height - sprite.y - picture.height, picture.width, picture.height}}};
        entry.update(sprite.fields);
        list.push_back(entry);
    }
    Json names = Json::array();
    for (std::size_t i = 0; i < pages.size(); ++i) {
        const std::string pageName = name + ".page" + std::to_string(i);
        content.Add(bundle, MakeRawAsset(pageName, "Texture", pages[i].ToPng(), file));
        names.push_back("@" + pageName);
    }
    Json record = {{"pages", names}, {"sprites", list}};
    record.update(fields);
    content.Add(bundle, {.name = name, .type = "SpriteAtlas", .record = std::move(record), .file = file});
}

}    // namespace builder
