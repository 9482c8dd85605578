// Small components that scene authors use.

#include "engine/graphics/GraphicsFixture.h"
#include "scene/DescribeScene.h"
#include "scene/switches/MipmapControl.h"
#include "scene/switches/SceneLightSwitch.h"

namespace client {
namespace {

TEST(MipmapControl, ItsTexturesAreSharperWhileItIsOn) {
    DescribeObjects();
    DescribeGraphics();
    DescribeScene();
    MipmapControl& control = *SceneObject::Create("Control").AddComponent<MipmapControl>();
    const Ref<Texture> texture = Texture::Create(1, 1);
    control.SetEnabled(false);
    control.textures = {texture, nullptr};
    control.SetEnabled(true);
    EXPECT_EQ(texture->GetMipBias(), -1);
    control.SetEnabled(false);
    EXPECT_EQ(texture->GetMipBias(), 0);
    Scene::Clear();
}

class SceneLightSwitchTest : public GraphicsFixture {
protected:
    SceneLightSwitchTest() : GraphicsFixture(false) { DescribeScene(); }
    ~SceneLightSwitchTest() override { RenderSettings::Current() = {}; }
};

TEST_F(SceneLightSwitchTest, ACopySwitchesItsSceneFromWarmToCoolLight) {
    Camera& camera = AddCamera();
    camera.GetTransform().SetPosition({0, 0, -5});
    const Ref<Shader> lit = SampleShader("Lit");
    Add("Wall", Mesh::Quad(), Material::Create(lit), {}).GetTransform().SetLocalScale({20, 20, 1});
    SceneObject& room = SceneObject::Create("Room");
    SceneLightSwitch& original = *room.AddComponent<SceneLightSwitch>();
    original.warm.ambientLight = {0.8f, 0.2f, 0, 1};
    original.warm.ambientSkyColor = green;    // used only for a gradient
    original.warm.lightGroup = &SceneObject::Create("Candles", &room);
    original.cool.ambientLight = {0, 0.2f, 0.8f, 1};
    original.cool.fog = true;

    SceneObject& copy = Clone(room);
    DestroyNow(&room);
    SceneLightSwitch& lights = *copy.GetComponent<SceneLightSwitch>();
    lights.ActiveWarm();
    Draw();
    const Color32 warm = MiddlePixel();
    EXPECT_TRUE(copy.Find("Candles")->IsActive());
    lights.ActiveCool();
    EXPECT_FALSE(copy.Find("Candles")->IsActive());
    EXPECT_TRUE(RenderSettings::Current().hasFog);
    RenderSettings::Current().hasFog = false;
    Draw();
    const Color32 cool = MiddlePixel();
    EXPECT_GT(warm.r, warm.b + 50);
    EXPECT_GT(cool.b, cool.r + 50);
}

}    // namespace
}    // namespace client
