/*
 * Holds the starting values of a text's look and describes its enums and fields by name for
 * `engine/object/Describe.h`.
 */
#include "engine/text/FontData.h"

#include "engine/object/Describe.h"

namespace engine {

// Null until something assigns it. `GetFont` returns it for records without a font of their own,
// so its result can be null as well; `TextGenerator` then takes `Font::System()`.
Ref<Font> FontData::defaultFont;

// Line spacing must be 1 here: the 0 of `FontData{}` would put all rows of a text at the same
// height. `bestFit` stays off, so the size range from 10 to 40 has no effect until it is switched
// on.
FontData FontData::Default() {
    FontData data;
    data.fontSize = 14;
    data.minSize = 10;
    data.maxSize = 40;
    data.richText = true;
    data.lineSpacing = 1;
    return data;
}

void FontData::Describe() {
    DescribeEnum<TextAnchor>("TextAnchor", {{"UpperLeft", TextAnchor::UpperLeft},
                                            {"UpperCenter", TextAnchor::UpperCenter},
                                            {"UpperRight", TextAnchor::UpperRight},
                                            {"MiddleLeft", TextAnchor::MiddleLeft},
                                            {"MiddleCenter", TextAnchor::MiddleCenter},
                                            {"MiddleRight", TextAnchor::MiddleRight},
                                            {"LowerLeft", TextAnchor::LowerLeft},
                                            {"LowerCenter", TextAnchor::LowerCenter},
                                            {"LowerRight", TextAnchor::LowerRight}});
    DescribeEnum<HorizontalWrapMode>("HorizontalWrapMode",
                                     {{"Wrap", HorizontalWrapMode::Wrap}, {"Overflow", HorizontalWrapMode::Overflow}});
    DescribeEnum<VerticalWrapMode>("VerticalWrapMode",
                                   {{"Truncate", VerticalWrapMode::Truncate}, {"Overflow", VerticalWrapMode::Overflow}});
    // A new field of the struct needs an entry here as well. `defaultFont` has none, because it is
    // shared and not part of a record.
    Description<FontData>("FontData")
        .Field("font", &FontData::font)
        .Field("fontSize", &FontData::fontSize)
        .Field("fontStyle", &FontData::fontStyle)
        .Field("bestFit", &FontData::bestFit)
        .Field("minSize", &FontData::minSize)
        .Field("maxSize", &FontData::maxSize)
        .Field("alignment", &FontData::alignment)
        .Field("alignByGeometry", &FontData::alignByGeometry)
        .Field("richText", &FontData::richText)
        .Field("horizontalOverflow", &FontData::horizontalOverflow)
        .Field("verticalOverflow", &FontData::verticalOverflow)
        .Field("lineSpacing", &FontData::lineSpacing);
}

}    // namespace engine
