#pragma once

#include "Content.h"
#include "Picture.h"
#include "engine/object/Json.h"

namespace builder {

/// Packs small pictures into a few large ones, so that the client can draw them together.
///     AtlasBuilder atlas;
///     atlas.Add("sword", picture, {{"border", {4, 4, 4, 4}}});
///     atlas.AddTo(content, "uis/icons", "images_atlas.atlas", folder);
class AtlasBuilder {
public:
    /// `fields` are further fields of the sprite, such as its border and pivot.
    void Add(std::string name, Picture picture, Json fields = Json::object());

    /// Adds the atlas and its pages to a bundle. `fields` are further fields of the atlas.
    void AddTo(Content& content, const std::string& bundle, const std::string& name, const Path& file,
               const Json& fields = Json::object());

private:
    struct Sprite {
        std::string name;
        Picture picture;
        Json fields;
        int page = 0, x = 0, y = 0;    // from the top
    };
    /// Places all sprites, and returns the heights of the pages.
    std::vector<int> Arrange(int width);

    std::vector<Sprite> sprites;
};

}    // namespace builder
