/*
 * Runs the game with two figures made from one template and checks effects by the colours on the
 * screen. A Lua script creates the camera and the figures, frames are run until both are visible,
 * and the tests then drive the upper figure's render component directly. The lower one shares its
 * material and serves as the control: an effect that changed the material itself would show there
 * too. Effects become visible only in later frames, so frames are run between a change and reading
 * the pixels.
 */
#include "actors/render/ActorRender.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "run/GameFixture.h"

namespace client {
namespace {

/// Draws two figures, one above the other, that share a material.
class ActorRunTest : public GameFixture {
protected:
    // The argument is the renderer's component type, inserted into the template, so that the same
    // scene serves static and skinned figures.
    void Show(const std::string& renderer) {
        const std::string components = R"({"type": ")" + renderer + R"("}, {"type": "MaterialAttach", "materials":
            [{"materialId": "$material:figure", "isAutoEnable": false}]}, {"type": "ActorRender", "materialAttach": ".",
             "renderList": [{"renderer": ".", "highMaterialId": "$material:figure"}]})";
        Start(R"(
            Engine.SceneObject.FindByPath("GameRoot/UILayer/Loading"):SetActive(false)
            Engine.RenderSettings.ambient = Color(1, 1, 1)
            local camera = Engine.SceneObject("Camera"):AddComponent("Camera")
            camera.sceneObject.tag = "MainCamera"
            camera.clearMode, camera.background = Engine.CameraClearFlags.Color, Color(0, 0, 1)
            for i, y in ipairs { 1.5, -1.5 } do
                SceneObjects.Create("actors/toys", "toy.template", true, function(_, toy)
                    toy.name = "Toy" .. i
                    toy.transform.position = Vector3(0, y, 8)
                end, LoadPriority.High)
            end)",
              Json::object(),
              {{"bundles/actors/toys/toy.template.json", R"({"components": [{"type": "MeshFilter"}, )" + components + "]}"}});
        // The figures are created through a callback that also names them, so finding both names
        // means that both are ready.
        ASSERT_TRUE(RunUntil([] { return Scene::Find("Toy1") && Scene::Find("Toy2"); }));
        for (const char* name : {"Toy1", "Toy2"}) {
            SceneObject& toy = *Scene::Find(name);
            // The template holds no mesh. The figures stay invisible until they get one here.
            toy.GetComponent<MeshFilter>()->mesh = Mesh::Cube();
            if (auto* skin = toy.GetComponent<SkinnedMeshRenderer>()) Clothe(*skin);
        }
        // A pixel that is no longer sky shows that the figure is really being drawn.
        ASSERT_TRUE(RunUntil([] { return ColorOf(1) != sky && ColorOf(2) != sky; }));
        RunFrames(5);    // until the light no longer changes
    }
    /// Gives the renderer a cube that follows a single bone.
    static void Clothe(SkinnedMeshRenderer& skin) {
        // A mesh of its own, because adding bones to the shared cube would change it for other
        // users.
        const Ref<Mesh> mesh = MakeAsset<Mesh>();
        const Mesh& cube = *Mesh::Cube();
        mesh->positions = cube.positions;
        mesh->normals = cube.normals;
        mesh->indices = cube.indices;
        mesh->parts = cube.parts;
        // With an identity bind pose and one bone of full weight, the skinned cube looks like the
        // plain one until the bone is moved.
        mesh->bindPoses = {Matrix4(1.0f)};
        mesh->boneWeights.assign(cube.positions.size(), {.bones = {0}, .weights = {1}});
        // Comes after all the data has been filled in.
        mesh->MarkChanged();
        skin.mesh = mesh;
        skin.bones = {&SceneObject::Create("Bone", &skin.owner).GetTransform()};
    }

    // Valid once Show has found both figures.
    static ActorRender& Toy(int number) { return *Scene::Find("Toy" + std::to_string(number))->GetComponent<ActorRender>(); }
    // Samples the middle column at 64 or 36 percent of the height. Rows count from the bottom, so
    // the larger value belongs to the first figure, which stands higher. The whole screen is read
    // for each call.
    static Color32 ColorOf(int toy) {
        const int x = Screen::GetWidth() / 2, y = Screen::GetHeight() * (toy == 1 ? 64 : 36) / 100;
        return Screen::ReadPixels()[y * Screen::GetWidth() + x];
    }
    // Matches the camera's background in the script.
    static inline const Color32 sky{0, 0, 255, 255};
};

TEST_F(ActorRunTest, EffectsChangeTheirFigureAlone) {
    Show("MeshRenderer");
    ActorRender& toy = Toy(1);
    const Color32 plain = ColorOf(1), other = ColorOf(2);
    // Runs some frames, checks that the other figure has not changed, and returns the colour of
    // the first.
    const auto look = [&](int frames = 2) {
        RunFrames(frames);
        EXPECT_EQ(ColorOf(2), other);
        return ColorOf(1);
    };
    toy.SetIsGray(true);
    const Color32 gray = look();
    EXPECT_TRUE(gray.r == gray.g && gray.g == gray.b);
    toy.SetIsGray(false);
    EXPECT_EQ(look(), plain);
    toy.SetIsMultiColor(true, {1, 0, 0, 1});
    // The colour is multiplied: red keeps its value, green and blue become 0.
    EXPECT_EQ(look(), Color32(plain.r, 0, 0));
    toy.SetIsMultiColor(false, {1, 1, 1, 1});

    toy.PlayFadeEffect(false, 0.4f, nullptr);
    // About the middle of the fade. The blue sky shows through, so red falls towards half while
    // blue rises. After 30 more frames the fade is over and the figure is back.
    const Color32 faded = look(11);
    EXPECT_NEAR(faded.r, plain.r / 2, 20) << "half of it is sky";
    EXPECT_GT(faded.b, plain.b);
    EXPECT_EQ(look(30), plain);

    toy.PlayBlinkEffect();
    look(3);
    // A blink may brighten the figure but not darken it.
    EXPECT_GE(ColorOf(1).r, plain.r);
    EXPECT_EQ(look(40), plain);

    toy.PlayDissolveEffect(toy.renderList[0].highMaterial->GetTexture("_MainTex"));
    // The dissolved figure stays invisible until the effects are stopped.
    EXPECT_EQ(look(80), sky);
    toy.StopAllRenderEffects();
    EXPECT_EQ(look(), plain);
    toy.Clear();
    EXPECT_EQ(look(), plain);
}

TEST_F(ActorRunTest, AnAfterImageLiesExactlyOnItsFigure) {
    Show("SkinnedMeshRenderer");
    ActorRender& toy = Toy(1);
    SkinnedMeshRenderer& skin = *toy.owner.GetComponent<SkinnedMeshRenderer>();
    // Rotation, uneven scale and a turned bone together, so that a transform that was left out or
    // applied in the wrong order would move the ghost visibly.
    toy.GetTransform().SetLocalEuler({20, 30, 40});
    toy.GetTransform().SetLocalScale({1.5f, 0.7f, 1});
    skin.bones[0]->SetLocalEuler({0, 0, 25});
    RunFrames(2);
    const std::vector<Color32> before = Screen::ReadPixels();
    ASSERT_TRUE(toy.TryCreateGhost());
    // The ghost takes the place of the figure, whose own renderer is off meanwhile. Otherwise the
    // moving figure would show in the comparison below.
    EXPECT_FALSE(skin.IsEnabled());
    skin.bones[0]->SetLocalEuler({0, 0, 70});    // the figure still moves, but its ghost shows the old pose
    RunFrames(2);
    EXPECT_EQ(Screen::ReadPixels(), before);
    toy.ClearGhost();
    RunFrames(2);
    // The renderer is on again and shows the bone at 70 degrees instead of 25, which also proves
    // that the bone's movement would have been visible.
    EXPECT_NE(Screen::ReadPixels(), before);
    EXPECT_TRUE(skin.IsEnabled());
}

}    // namespace
}    // namespace client
