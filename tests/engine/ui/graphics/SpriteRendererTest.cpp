#include "engine/ui/graphics/SpriteRenderer.h"

#include "engine/graphics/components/Camera.h"
#include "engine/ui/UIFixture.h"

namespace engine {
namespace {

using SpriteRendererTest = UIFixture;

TEST_F(SpriteRendererTest, ASpriteStandsAroundItsPivotAndFollowsItsChanges) {
    Camera& camera = *SceneObject::Create("Camera").AddComponent<Camera>();
    SceneObject& object = SceneObject::Create("Apple");
    object.GetTransform().SetPosition({0, 0, 5});
    auto& apple = *object.AddComponent<SpriteRenderer>();
    const auto collect = [&] {
        DrawList list;
        list.camera = &camera;
        list.planes = PlanesOf(glm::scale(Matrix4(1.0f), Vector3(0.01f)));
        list.layers = camera.cullingMask;
        DrawSource::CollectAll(list);
        return list.items;
    };
    EXPECT_TRUE(collect().empty());

    const Ref<Texture> texture = Texture::Create(200, 100), other = Texture::Create(100, 100);
    apple.sprite = Sprite::Create(texture, {}, {0, 0});
    PropertyBlock values;
    values.SetFloat("_Shine", 1);
    apple.SetPropertyBlock(&values);
    ASSERT_EQ(collect().size(), 1u);
    EXPECT_EQ(collect()[0].block->GetTexture("_MainTex"), texture);
    EXPECT_EQ(collect()[0].block->GetFloat("_Shine"), 1);
    EXPECT_EQ(apple.GetBounds().center, Vector3(1, 0.5f, 5));
    apple.isFlippedX = true;
    EXPECT_EQ(apple.GetBounds().center, Vector3(-1, 0.5f, 5));
    apple.sprite = Sprite::Create(other);
    EXPECT_EQ(collect()[0].block->GetTexture("_MainTex"), other);
    EXPECT_EQ(apple.GetBounds().center, Vector3(0, 0, 5));
    DestroyNow(other);
    EXPECT_TRUE(collect().empty());
}

}    // namespace
}    // namespace engine
