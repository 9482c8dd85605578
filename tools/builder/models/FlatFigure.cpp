/*
 * Splits the description of a flat figure into two texts, the skeleton and the places in its
 * picture, and adds them with a material, an atlas and the figure's data. These refer to each
 * other by name, so they are built from the picture upwards.
 */
#include "FlatFigure.h"

#include "Picture.h"
#include "engine/animation/Skeletal.h"
#include "engine/base/Text.h"

namespace builder {

void AddFlatFigure(Content& content, const std::string& bundle, const Path& file) {
    Json skeleton = ReadJsonSource(file);
    if (!skeleton.is_object() || !skeleton.contains("picture") || !skeleton["picture"].is_string() ||
        !skeleton.contains("pictures"))
        throw SourceError(file, "\"picture\" with the name of a file, and \"pictures\" with the places in it expected");
    const std::string picture = skeleton["picture"];
    // Only the name of the file counts; folders in it are dropped, and the picture is looked for
    // beside the description.
    const Path pictureFile = file.parent_path() / Path(picture).filename();
    const Picture pixels(ReadSource(pictureFile), pictureFile);
    const Json places = {{"size", {pixels.width, pixels.height}}, {"pictures", skeleton["pictures"]}};
    skeleton.erase("picture");
    skeleton.erase("pictures");
    const std::string skeletonText = engine::WriteJson(skeleton), placesText = engine::WriteJson(places);
    // The result is thrown away: reading the two texts here makes a faulty figure fail before its
    // first asset is added.
    InSource(file, [&] { engine::skeletal::Figure::Read(skeletonText, placesText); });

    const std::string name = engine::ToLower(Path(file.stem()).stem().string());    // without ".flat.json"
    // Returns the reference to the new asset, which the next one needs.
    const auto add = [&](const std::string& suffix, const char* type, Json record) {
        content.Add(bundle, {.name = name + suffix, .type = type, .record = std::move(record), .file = file});
        return "@" + name + suffix;
    };
    content.Add(bundle, MakeRawAsset(name + "_skeleton.txt", "TextAsset", skeletonText, file));
    content.Add(bundle, MakeRawAsset(name + "_places.txt", "TextAsset", placesText, file));
    // The material only refers to the picture by its name in lower case. The picture itself is not
    // added here.
    const std::string page = add("_page.mat", "Material",
                                 {{"shader", "@start:uidefault.shader"},
                                  {"textures", {{"_MainTex", "@" + engine::ToLower(pictureFile.filename().string())}}}});
    const std::string atlas =
        add("_pictures", "Skeletal.SkeletonAtlas", {{"places", "@" + name + "_places.txt"}, {"pages", Json::array({page})}});
    add(".flat", "Skeletal.SkeletonData", {{"skeleton", "@" + name + "_skeleton.txt"}, {"atlases", Json::array({atlas})}});
}

}    // namespace builder
