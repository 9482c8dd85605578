/*
 * Makes `TextMesh` known by name: the alignment values are described first, then the class as a
 * `Component` with its public members as fields, so a renamed member keeps its described name.
 */
#include "engine/text/TextMesh.h"

#include "engine/object/Describe.h"

namespace engine {

void TextMesh::Describe() {
    DescribeEnum<TextAlignment>(
        "TextAlignment", {{"Left", TextAlignment::Left}, {"Center", TextAlignment::Center}, {"Right", TextAlignment::Right}});
    Description<TextMesh>("TextMesh")
        .Base<Component>()
        .Field("text", &TextMesh::text)
        .Field("font", &TextMesh::font)
        .Field("fontSize", &TextMesh::fontSize)
        .Field("characterSize", &TextMesh::characterSize)
        .Field("color", &TextMesh::color)
        .Field("alignment", &TextMesh::alignment);
}

}    // namespace engine
