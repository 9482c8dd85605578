/*
 * Checks shadows that a projector draws from a figure onto a floor or, in the UI, onto a receiver
 * in front of the camera. Most tests take a picture without the shadow, add one, run a frame so
 * that the projector follows its target, and compare the pixels. The expected place of a shadow is
 * calculated independently, by following a line from the floor towards the light and testing it
 * against the cube. Colours are plain, so each pixel of the floor is either green or black.
 * Disabling or destroying a shadow must bring back the earlier picture exactly.
 */
#include "actors/shadows/ShadowProjector.h"
#include "core/host/SystemInfos.h"
#include "core/util/GameLayers.h"
#include "render/PictureFixture.h"
#include "render/targets/RenderTextures.h"
#include "scene/optimize/SceneOptimize.h"
#include "support/AllocationCounter.h"
#include "support/Frames.h"

namespace client {
namespace {

/// Cubes above a green floor, with slanting light. The shadows are black.
class ProjectedShadowTest : public PictureFixture {
protected:
    ProjectedShadowTest() {
        GameLayers::Describe();
        ShadowProjector::Describe();
        Clock::SetStep(0.1);
        // From a height of 8 with a pitch of 50 degrees the camera looks at the floor near z =
        // -0.3, so the figures around the origin are in view.
        camera.GetTransform().SetPosition({0, 8, -7});
        camera.GetTransform().SetEuler({50, 0, 0});
        floor.renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::ShadowReceive);
        floor.renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::ShadowCaster);    // like the ground of maps
    }
    // The step of the clock is static and would otherwise carry over to other tests.
    ~ProjectedShadowTest() override { Clock::SetStep(0); }

    MeshRenderer& AddFigure(Vector3 place) {
        MeshRenderer& figure = Add("Figure", Mesh::Cube(), Paint(red), place);
        figure.renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::ShadowCaster);
        return figure;
    }
    ShadowProjector& AddShadow(MeshRenderer& figure, bool isUI = false) {
        SceneObject& object = SceneObject::Create("Shadow");
        // The object stays inactive until both components have their values, so that the shadow
        // does not start half set up.
        object.SetActive(false);
        auto& projector = *object.AddComponent<Projector>();
        projector.isOrthographic = true;
        projector.nearPlane = 0;
        // The offset of -6 puts the projector 6 m before the figure against the light, in the
        // middle of this range. For a figure at a height of 1.2 the light reaches the floor 1.39 m
        // further on, at a depth of about 7.4.
        projector.farPlane = 12;
        auto& shadow = *object.AddComponent<ShadowProjector>();
        // Each shadow gets materials of its own, so two of them do not overwrite each other's
        // values.
        shadow.shadowCaster = Material::Create(SampleShader("ProjectedShadowCaster"));
        shadow.shadowReceive = Material::Create(SampleShader("ProjectedShadow"));
        shadow.shadowReceive->properties.SetColor("_Color", black);
        shadow.offset = -6;
        shadow.isUIProjector = isUI;
        shadow.SetProjectorSize(2);
        shadow.SetTarget(&figure.GetTransform());
        object.SetActive(true);
        shadow.SetLightForward(light);
        return shadow;
    }

    /// Whether a figure shades a place, calculated geometrically. Returns nothing near the edge of the shadow.
    std::optional<bool> IsShaded(Vector3 place, Vector3 figure) const {
        // The line starts at the place on the floor and ends at the lamp, or 100 m away against
        // the light if there is none.
        const Vector3 way = lamp ? *lamp - place : -light * 100.0f;
        // Cuts the line with the pair of faces on each axis and keeps the part that lies between
        // all of them. The cube is hit if something is left. For a figure at (-1, 1.2, 0) the
        // middle of the shadow is at (-0.4, 0, 0.36), from where the line passes through the
        // centre of the cube.
        const auto isHit = [&](float margin) {
            float first = 0, last = 1;
            for (int axis = 0; axis < 3; ++axis) {
                const float half = 0.5f + margin;
                const float a = (figure[axis] - half - place[axis]) / way[axis],
                            b = (figure[axis] + half - place[axis]) / way[axis];
                // The two faces are met in an order that depends on the direction of the line,
                // hence the minimum and the maximum.
                first = std::max(first, std::min(a, b));
                last = std::min(last, std::max(a, b));
            }
            return first <= last;
        };
        // A cube 0.1 larger and one 0.1 smaller must agree. Otherwise the place is too close to
        // the edge, where the resolution of the shadow texture decides.
        if (isHit(0.1f) != isHit(-0.1f)) return {};
        return isHit(0);
    }
    /// Checks that the shadows are in the right places, and that all other pixels are unchanged.
    void ExpectShadows(const std::vector<Color32>& picture, const std::vector<Color32>& before,
                       std::initializer_list<Vector3> figures, const char* when) {
        int shaded = 0, wrong = 0;
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                const Color32 pixel = picture[y * width + x], bare = before[y * width + x];
                // What is not bare floor, such as the figure or the background, must keep its
                // colour.
                if (bare != Color32(green)) {
                    EXPECT_EQ(pixel, bare) << when << ": only the floor has a shadow";
                    continue;
                }
                // Half a pixel is added to aim at the centre of the pixel.
                const Ray ray = camera.ScreenToRay({x + 0.5f, y + 0.5f});
                // Follows the ray to y = 0, the plane of the floor. From a height of 8 with a
                // direction of y = -0.5 that takes 16 steps of the direction.
                const Vector3 place = ray.origin - ray.direction * (ray.origin.y / ray.direction.y);
                bool isShaded = false, isClear = true;
                for (const Vector3& figure : figures) {
                    const std::optional<bool> answer = IsShaded(place, figure);
                    // One undecided figure is enough to leave the pixel out, even if another one
                    // certainly shades it.
                    isClear = isClear && answer;
                    isShaded = isShaded || answer.value_or(false);
                }
                if (!isClear) continue;
                shaded += isShaded;
                wrong += pixel != Color32(isShaded ? black : green);
            }
        }
        EXPECT_EQ(wrong, 0) << when;
        // Ensures that shadows were in view at all, since a picture without shaded pixels could
        // pass the check above.
        EXPECT_GT(shaded, 12 * static_cast<int>(figures.size())) << when;
    }

    // Normalised, so that a factor of 100 is a length in metres.
    const Vector3 light = Normalized(Vector3(0.5f, -1, 0.3f));
    std::optional<Vector3> lamp;    // if set, the position of the light
    MeshRenderer& floor = Add("Floor", Mesh::Plane(), Paint(green), {});
};

TEST_F(ProjectedShadowTest, ItIsBelowAMovingFigureAndVanishesWhenDisabled) {
    MeshRenderer& figure = AddFigure({-1, 1.2f, 0});
    const std::vector<Color32> before = Picture("no shadow");
    ShadowProjector& shadow = AddShadow(figure);
    RunFrames();
    ExpectShadows(Picture("projected shadow"), before, {{-1, 1.2f, 0}}, "at first");
    // The first frames with a shadow may allocate its textures and buffers; an ordinary frame
    // after them must not.
    const int allocations = CountAllocations();
    RunFrames();
    Draw();
    EXPECT_EQ(CountAllocations(), allocations);

    shadow.SetEnabled(false);
    EXPECT_TRUE(Picture("switched off") == before);
    figure.GetTransform().SetPosition({1, 0.8f, 1});
    // Taken while the shadow is off, as the new picture to compare with after the figure has
    // moved.
    const std::vector<Color32> later = Picture("no shadow later");
    shadow.SetEnabled(true);
    RunFrames();
    ExpectShadows(Picture("projected shadow later"), later, {{1, 0.8f, 1}}, "after a step");

    // Removes the receiving layer from the floor. The shadow is still enabled but has nothing to
    // fall on.
    floor.renderingLayers = 1;
    EXPECT_TRUE(Picture("nothing takes it") == later);
    shadow.shadowReceive = nullptr;
    shadow.UpdateCullingMask();
    EXPECT_TRUE(Picture("no material") == later);
}

TEST_F(ProjectedShadowTest, AFigureHiddenByTheQualityLevelHasNoShadow) {
    using enum RenderingLayerMask;
    MeshRenderer& figure = AddFigure({-1, 1.2f, 0});
    // Replaces the layers from AddFigure, so the figure is visible only through the layer that
    // depends on the quality.
    figure.renderingLayers = static_cast<std::uint32_t>(ShadowCaster | DefaultLimitInPQ);
    asset->quality.qualityLevel = SRPQualityLevel::Good;
    const std::vector<Color32> before = Picture("hidden figure");
    AddShadow(figure);
    // At this level neither the figure nor a shadow may appear. The higher level shows them
    // without any change to the shadow.
    RunFrames();
    EXPECT_TRUE(Picture("hidden figure without a shadow") == before);
    asset->quality.qualityLevel = SRPQualityLevel::Perfect;
    EXPECT_GT(CountDifferent(Picture("figure with a shadow"), before), 12);
}

TEST_F(ProjectedShadowTest, ItGrowsWithTheDistanceFromALamp) {
    MeshRenderer& figure = AddFigure({-1, 1.2f, 0});
    const std::vector<Color32> before = Picture("no shadow");
    ShadowProjector& shadow = AddShadow(figure);
    Projector& projector = *shadow.owner.GetComponent<Projector>();
    projector.isOrthographic = false;
    projector.fieldOfView = 40;
    // A perspective view needs a near plane above 0. The figure is 6 m away and its corners at
    // least 5.1 m, so 3 cuts nothing off.
    projector.nearPlane = 3;
    RunFrames();
    // Has to be read after the frame, which moves the projector to its place. From here on
    // IsShaded lets the light start at this point.
    lamp = shadow.GetTransform().GetPosition();
    ExpectShadows(Picture("shadow of a lamp"), before, {{-1, 1.2f, 0}}, "before a lamp");
}

TEST_F(ProjectedShadowTest, CastersMayKeepTheirOwnMaterials) {
    floor.renderingLayers &= ~static_cast<std::uint32_t>(RenderingLayerMask::ShadowCaster);
    MeshRenderer& figure = AddFigure({-1, 1.2f, 0});
    figure.SetMaterial(Paint(blue));    // has no red, the only channel stored in the shadow texture
    const std::vector<Color32> before = Picture("blue figure");
    ShadowProjector& shadow = AddShadow(figure);
    RunFrames();
    // The caster material replaces the blue one in the shadow texture, so even this figure throws
    // a shadow.
    const std::vector<Color32> shaded = Picture("shadow of a blue figure");
    EXPECT_GT(CountDifferent(shaded, before), 12);
    // Takes effect only when the shadow is enabled again. The blue material is then drawn itself,
    // and without red it leaves no shadow.
    shadow.SetIsReplaceShadow(false);
    EXPECT_TRUE(Picture("shadow of a blue figure still") == shaded);
    shadow.SetEnabled(false);
    shadow.SetEnabled(true);
    EXPECT_TRUE(Picture("blue figure as it is") == before);
}

TEST_F(ProjectedShadowTest, ItFollowsTheLightOfTheScene) {
    MeshRenderer& figure = AddFigure({-1, 1.2f, 0});
    ShadowProjector& shadow = AddShadow(figure);
    // The projector stands at -6 times the direction of the light, seen from the figure, so its
    // place tells which direction was chosen.
    const auto expectPlace = [&](Vector3 fromFigure, const char* when) {
        shadow.UpdateForward();
        RunFrames();
        const Vector3 place = shadow.GetTransform().GetPosition() - figure.GetTransform().GetPosition();
        EXPECT_LT(glm::distance(place, fromFigure), 1e-3f) << when << ": " << place.x << " " << place.y << " " << place.z;
    };
    // A static setting, put back at the end of the test.
    const bool wasAssetBundle = std::exchange(SystemInfos::s_isAssetBundle, false);
    // A zero vector withdraws the fixed direction, and the light of the scene is used instead. As
    // long as there is none, the projector stays at the figure itself.
    shadow.SetLightForward({});
    expectPlace({}, "there is none");
    SceneOptimize::Describe();
    SceneObject& scene = SceneObject::Create("Main");
    scene.SetActive(false);
    auto& optimize = *scene.AddComponent<SceneOptimize>();
    SceneObject::Create("Hero light", &scene).GetTransform().SetEuler({30, 90, 0});
    // A pitch of 30 and a yaw of 90 degrees give the direction (cos 30, -0.5, 0). Times -6 that is
    // (-5.2, 3, 0).
    expectPlace({-6 * std::cos(pi / 6), 3, 0}, "as it stands");
    // Turns the light by another 60 degrees of pitch. Together with its own 30 it points straight
    // down, which puts the projector 6 m above the figure.
    optimize.shadowLightRotation = {60, 0, 0};
    expectPlace({0, 6, 0}, "turned for shadows");
    // A direction that was set explicitly takes precedence over the light of the scene.
    shadow.SetLightForward({0, 0, 1});
    expectPlace({0, 0, -6}, "as a script wants it");
    SystemInfos::s_isAssetBundle = wasAssetBundle;
}

TEST_F(ProjectedShadowTest, TwoShadowsHaveTheirOwnShapes) {
    MeshRenderer &left = AddFigure({-1.5f, 0.8f, 0}), &right = AddFigure({2, 1.6f, 1});
    const std::vector<Color32> before = Picture("two figures");
    ShadowProjector &first = AddShadow(left), &second = AddShadow(right);
    // Different resolutions show that each shadow is drawn with the size set for it.
    second.rtDimensionSize = RtDimensionSize::Percent50;
    RunFrames();
    ExpectShadows(Picture("two shadows"), before, {{-1.5f, 0.8f, 0}, {2, 1.6f, 1}}, "both");
    const int textures = RenderTextures::GetTotalRtCount();
    DestroyNow(&first.owner);
    EXPECT_NE(CountDifferent(Picture("one shadow"), before), 0);
    // The number of textures does not drop with the first shadow, while the second one is still
    // drawn.
    EXPECT_EQ(RenderTextures::GetTotalRtCount(), textures);
    DestroyNow(&second.owner);
    EXPECT_TRUE(Picture("both gone") == before);
}

TEST_F(ProjectedShadowTest, InTheUIItFallsOnTheReceiverOfTheScreen) {
    floor.isForcedOff = true;
    camera.owner.tag = "UICamera";
    camera.GetTransform().SetPosition({0, 0, -6});
    camera.GetTransform().SetEuler({});
    MeshRenderer& figure = AddFigure({-0.6f, 0.6f, 0});
    figure.owner.SetLayer(GameLayers::UI3D);
    // The figure is drawn after the receiver with its queue of 3000, so the shadow cannot cover
    // it.
    figure.GetMaterial()->SetRenderQueue(3100);
    const std::vector<Color32> before = Picture("figure on a screen");
    ShadowProjector& shadow = AddShadow(figure, true);
    shadow.SetLightForward({0.5f, -0.5f, 1});
    shadow.shadowReceive->SetRenderQueue(3000);
    // The wall is drawn with the receiving material itself. Where no shadow falls it lets the
    // background through.
    MeshRenderer& wall = Add("Wall", Mesh::Quad(), shadow.shadowReceive, {0, 0, 1.5f});
    wall.GetTransform().SetLocalScale({6, 6, 1});
    RunFrames();
    const std::vector<Color32> picture = Picture("shadow on a screen");
    // Looks up the pixel at which a point of the world appears. The picture is stored row by row.
    const auto at = [&](Vector3 place) {
        const Vector3 pixel = camera.WorldToScreen(place);
        return picture[static_cast<int>(pixel.y) * width + static_cast<int>(pixel.x)];
    };
    // The centre of the figure is 1.5 m in front of the wall.
    EXPECT_EQ(at({0.15f, -0.15f, 1.5f}), Color32(black));
    EXPECT_EQ(at({-0.6f, 0.6f, -0.5f}), Color32(red));
    EXPECT_EQ(at({-1.5f, -0.9f, 1.5f}), Color32(blue));
    EXPECT_EQ(at({1.5f, 0.9f, 1.5f}), Color32(blue));
    shadow.SetEnabled(false);
    // The wall was not there when the first picture was taken, so it has to be hidden for the
    // comparison.
    wall.isForcedOff = true;
    EXPECT_TRUE(Picture("switched off on a screen") == before);
}

}    // namespace
}    // namespace client
