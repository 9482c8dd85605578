#include "engine/ui/UIFixture.h"

namespace engine {
namespace {

using ImageTest = UIFixture;

TEST_F(ImageTest, ATiledPictureRepeatsItsMiddleAndHasItsBorderOnce) {
    Image& image = AddImage(Add("frame", {0, 0, 20, 8}));
    const Ref<Sprite> sprite = Sprite::Create(Texture::Create(8, 8));
    image.SetSprite(sprite);
    image.SetType(ImageType::Tiled);
    // The left edges of all pieces, and the places in the picture that they start from.
    const auto columns = [&] {
        UI::Update();
        const MeshBuilder& mesh = *image.GetRenderer().mesh;
        std::map<float, float> places;
        for (int corner = 0; corner < mesh.GetVertexCount(); corner += 4)
            places[mesh.positions[corner].x + 10] = mesh.uvs[0].empty() ? 0 : mesh.uvs[0][corner].x * 8;
        return places;
    };
    using Places = std::map<float, float>;
    EXPECT_EQ(columns(), (Places{{0, 0}, {8, 0}, {16, 0}}));
    sprite->border = {.left = 2, .right = 1};
    image.MarkVerticesDirty();
    EXPECT_EQ(columns(), (Places{{0, 0}, {2, 2}, {7, 2}, {12, 2}, {17, 2}, {19, 7}}));
}

}    // namespace
}    // namespace engine
