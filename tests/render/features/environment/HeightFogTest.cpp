/*
 * Compares the height fog with a formula calculated on the processor, and checks when the fog
 * appears at all. The wall's shader mixes the fog into pure blue, so a fog colour without blue
 * lets one channel of a pixel tell the density. The main camera fills the left half and must show
 * fog; the camera tagged "Other" fills the right half and must not. Changed fields take effect
 * after SetDirt(), so the tests call it before they draw again.
 */
#include "render/PictureFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/environment/SrpMatHeightFog.h"

namespace client {
namespace {

/// A blue wall from low to high, drawn by two cameras: the main one on the left, another one on the right.
class HeightFogTest : public PictureFixture {
protected:
    static constexpr float wallDistance = 20;

    HeightFogTest() {
        DescribeFeatures();
        const auto listed = std::make_shared<SrpFeaturesComponent>();
        listed->typeFeatureFullName = "SrpEngine.Feature.SrpMatHeightFog";
        profile->components = {listed};
        asset->srpFeaturesSetting = profile;
        const Ref<Material> paint = Material::Create(Shader::Create(R"({"name": "Foggy"}
---
interpolated vec3 place;
#ifdef VERTEX
void main() { place = LocalToWorld(vertexPosition); gl_Position = WorldToClip(place); }
#else
void main() { fragmentColor = vec4(SeenThroughFog(vec3(0.0, 0.0, 1.0), place), 1.0); }
#endif
)"));
        Add("Wall", Mesh::Quad(), paint, {0, 0, wallDistance}).GetTransform().SetLocalScale({200, 200, 1});
        camera.viewport = {0, 0, 0.5f, 1};
        other.owner.tag = "Other";
        other.viewport = {0.5f, 0, 0.5f, 1};
        other.depth = 1;
    }

    static SrpMatHeightFog& AddFog(Color color) {
        SceneObject& object = SceneObject::Create("Fog");
        // The fields are filled in while the object is inactive, so the fog starts with its final
        // values and needs no SetDirt().
        object.SetActive(false);
        SrpMatHeightFog& fog = *object.AddComponent<SrpMatHeightFog>();
        fog.heightColor = color;
        fog.fogDensity = 0.9f;
        fog.fogRate = 0.7f;
        fog.heightStart = -9;
        fog.heightEnd = 6;
        fog.heightRate = 1.5f;
        fog.depthStart = 15;
        fog.depthEnd = 26;
        fog.depthRate = 0.8f;
        object.SetActive(true);
        return fog;
    }
    /// The expected density of the fog in front of a point of the wall.
    static double ThicknessAt(const SrpMatHeightFog& fog, Vector3 place) {
        // Heights and distances outside of their ranges are clamped to 0 or 1. For the point (0,
        // 0, 20), low is 6 / 15 = 0.4 and far is 5 / 11 = 0.45, which gives a density of about
        // 0.22, or a red value of 56 in white fog. The distance is measured from the origin, so
        // the main camera has to stand there.
        const auto part = [](double value) { return std::clamp(value, 0.0, 1.0); };
        const double low = part((fog.heightEnd - place.y) / (fog.heightEnd - fog.heightStart));
        const double way = std::sqrt(double(place.x) * place.x + double(place.y) * place.y + double(place.z) * place.z);
        const double far = part((way - fog.depthStart) / (fog.depthEnd - fog.depthStart));
        return part(fog.fogDensity * std::pow(std::pow(low, fog.heightRate) * std::pow(far, fog.depthRate), fog.fogRate));
    }
    // A quarter of the width is the middle of the left half, which belongs to the main camera.
    Color32 Low() const { return PixelAt(width / 4, 5); }

    // Both members are initialised before the body of the constructor runs, which already uses
    // them.
    Ref<SrpFeaturesProfile> profile = MakeAsset<SrpFeaturesProfile>();
    Camera& other = AddCamera();
};

TEST_F(HeightFogTest, FollowsItsFormulaForTheMainCameraAlone) {
    SrpMatHeightFog& fog = AddFog(white);
    const std::vector<Color32> picture = Picture("height fog");
    for (int y = 0; y < height; y += 4) {
        for (int x = 0; x < width; x += 5) {
            const int found = picture[y * width + x].r;
            if (x >= width / 2) {
                EXPECT_EQ(found, 0);
                continue;
            }
            // Half a pixel is added to aim at the pixel's centre. The direction is then stretched
            // until its z reaches the wall: with a z of 0.8, the factor is 20 / 0.8 = 25.
            const Vector3 way = camera.ScreenToRay({x + 0.5f, y + 0.5f}).direction;
            EXPECT_NEAR(found, 255 * ThicknessAt(fog, way * (wallDistance / way.z)), 1.5) << x << " " << y;
        }
    }
    // Writing the field alone must leave the fog as it was. The next draw still shows it, and only
    // the one after SetDirt() shows the bare wall.
    fog.fogDensity = 0;
    Draw();
    EXPECT_GT(Low().r, 50);
    fog.SetDirt();
    Draw();
    EXPECT_EQ(Low(), Color32(0, 0, 255));
}

TEST_F(HeightFogTest, NeedsTheProfileAndFiniteNumbers) {
    SrpMatHeightFog& first = AddFog(red);
    Draw();
    EXPECT_GT(Low().r, 50);
    // The fog enabled last wins, and the earlier one takes over again when it is disabled.
    SrpMatHeightFog& second = AddFog(green);
    Draw();
    EXPECT_GT(Low().g, 50);
    second.SetEnabled(false);
    Draw();
    EXPECT_GT(Low().r, 50);

    // The fog is red and the wall blue, so any density from 0 to 1 keeps the sum of both channels
    // at 255: a density of 0.25 gives 64 and 191. A density that is not a number or out of range
    // would break the sum.
    for (const float wrong :
         {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), -1e30f, 1e30f, 0.0f}) {
        for (float SrpMatHeightFog::*const field :
             {&SrpMatHeightFog::heightRate, &SrpMatHeightFog::depthEnd, &SrpMatHeightFog::fogDensity}) {
            const float right = std::exchange(first.*field, wrong);
            first.SetDirt();
            Draw();
            // Only the density may differ.
            for (const int y : {0, height / 2, height - 1}) {
                const Color32 color = PixelAt(width / 4, y);
                EXPECT_NEAR(color.r + color.b, 255, 1) << wrong;
            }
            first.*field = right;
        }
    }
    // The loop restores the last field after its draw, so the fog has not yet taken up the right
    // value.
    first.SetDirt();
    Draw();
    EXPECT_GT(Low().r, 50);
    // The fog component is still enabled here. Without its name in the profile, it must not be
    // drawn.
    profile->components.clear();
    profile->OnValidate();
    Draw();
    EXPECT_EQ(Low(), Color32(0, 0, 255));
}

}    // namespace
}    // namespace client
