/*
 * Draws one particle through the whole render pipeline and judges by its colour whether it fades
 * where it comes close to the scene behind it. The fixture builds a floor, a camera that looks
 * down at it and a puff whose `SRPEffect` asks for soft particles or not. A test chooses that with
 * `SetSoft`, sets `_Softness` on the material, takes a picture and reads it with `RednessAt`,
 * where pure red gives 255 and the green floor a negative number.
 */
#include "engine/graphics/device/Device.h"
#include "engine/particles/DescribeParticles.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "render/PictureFixture.h"
#include "render/optimize/SRPEffect.h"

namespace client {
namespace {

/// A large red square above a green floor, with its lower half below the floor.
class SoftParticleTest : public PictureFixture {
protected:
    SoftParticleTest() {
        DescribeParticles();
        SRPEffect::Describe();
        camera.GetTransform().SetPosition({0, 5, -6});
        camera.GetTransform().SetEuler({20, 0, 0});
        floor.GetTransform().SetLocalScale({20, 1, 20});
        asset->builtinResources->builtinShaders.copyDepthCS = SampleShader("CopyDepth");
        asset->gpuDrivenFlag = GPUDrivenFlag::GenDepthMap;
        object.GetTransform().SetPosition(middle);
        renderer = object.AddComponent<ParticleSystemRenderer>();
        renderer->SetMaterial(Material::Create(SampleShader("Particle")));
        ParticleSystem& system = *object.AddComponent<ParticleSystem>();
        // Without a shape and without speed, the single particle of the burst stays exactly at
        // `middle`, where the tests measure.
        system.shape.isOn = false;
        system.speed = {0, 0};
        system.size = {4, 4};
        system.color = system.otherColor = red;
        system.bursts = {{0, 1}};
        object.SetActive(false);    // the effect counts its renderers when it is created
        effect = object.AddComponent<SRPEffect>();
        effect->cullingRendererList = {{renderer, 4}};
        object.SetActive(true);
        // Moves the system past time 0, when the burst is due, so the particle exists before the
        // first picture.
        system.Simulate(0.01f);
    }

    // The mask is changed while the effect is disabled, so that enabling it takes up the new
    // value.
    void SetSoft(bool isSoft) {
        effect->SetEnabled(false);
        effect->assetMask = isSoft ? AssetMaskFlag::SoftParticle : AssetMaskFlag::Default;
        effect->SetEnabled(true);
    }
    /// How much more red than green the picture is at this height above the square's centre.
    int RednessAt(const std::vector<Color32>& picture, float above) const {
        const Vector3 pixel = camera.WorldToScreen(middle + camera.GetTransform().GetUp() * above);
        const Color32 color = picture[static_cast<int>(pixel.y) * width + static_cast<int>(pixel.x)];
        return color.r - color.g;
    }

    const Vector3 middle{0, 0, 4};
    MeshRenderer& floor =
        Add("Floor", Mesh::Plane(), Paint(green, R"("passes": [{"tag": "Forward"}, {"tag": "DepthOnly"}])"), {});
    SceneObject& object = SceneObject::Create("Puff");
    Ref<ParticleSystemRenderer> renderer;
    Ref<SRPEffect> effect;
};

TEST_F(SoftParticleTest, SoftParticlesFadeIntoTheFloor) {
    // At 1.5 the floor lies about 4.4 units of depth behind the square, too far for a fade of
    // softness 1. At 0.15 it is only about 0.3 units, so most of the red is gone. A softness of 0
    // must give the hard picture even with the effect on, and at half resolution the depth must
    // still be found at the right pixel.
    for (const RtDimensionSize size : {RtDimensionSize::Full, RtDimensionSize::Percent50})
        for (const float softness : {0.0f, 1.0f})
            for (const bool isSoft : {false, true}) {
                asset->quality.mainCameraResolution = size;
                SetSoft(isSoft);
                renderer->GetMaterial()->properties.SetFloat("_Softness", softness);
                const std::string name = Format("soft particle {0} {1} {2}", size, softness, isSoft);
                const std::vector<Color32> picture = Picture(name);
                EXPECT_GT(RednessAt(picture, 1.5f), 240) << name;
                if (isSoft && softness > 0)
                    EXPECT_LT(RednessAt(picture, 0.15f), 130) << name;
                else
                    EXPECT_GT(RednessAt(picture, 0.15f), 240) << name;
                EXPECT_LT(RednessAt(picture, -1), 0) << name;    // shows the floor
            }
}

TEST_F(SoftParticleTest, ParticlesFadeInACameraForAPartOfTheScreen) {
    renderer->GetMaterial()->properties.SetFloat("_Softness", 1);
    // The view neither starts at the corner of the screen nor fills it, so a depth read with
    // coordinates of the wrong area would belong to another place and spoil the fade.
    camera.viewport = {0.3f, 0.2f, 0.6f, 0.7f};
    for (const DepthMapOption way : {DepthMapOption::Auto, DepthMapOption::PerDraw}) {
        SetSoft(way == DepthMapOption::Auto);    // the depth that is drawn ahead is there even if no effect asks for it
        asset->depthmap = way;
        const std::vector<Color32> picture = Picture(Format("soft particle in a corner {0}", static_cast<int>(way)));
        EXPECT_GT(RednessAt(picture, 1.5f), 240) << static_cast<int>(way);
        EXPECT_LT(RednessAt(picture, 0.15f), 130) << static_cast<int>(way);
    }
}

TEST_F(SoftParticleTest, PortraitsStayTransparentAroundTheFigure) {
    SetSoft(true);
    camera.clearMode = CameraClear::Color;
    camera.background = {0, 0, 0, 0};
    // Only the layer of the figure is drawn, so neither the floor nor the puff can colour the
    // corner.
    camera.cullingMask = {1 << 5};
    camera.target = RenderTexture::Create({.width = 30, .height = 20, .depthBits = 24});
    Add("Figure", Mesh::Cube(), Paint(red), camera.GetTransform().GetPosition() + camera.GetTransform().GetForward() * 3.0f)
        .owner.SetLayer(5);
    for (const char* shader : {"FinalBlit", "FinalBlitSmooth"})
        for (const ColorRtForamt format : {ColorRtForamt::Default, ColorRtForamt::RGB565}) {
            asset->builtinResources->builtinShaders.finalBlit = SampleShader(shader);
            asset->quality.colorFormat = format;
            Draw();
            const std::vector<Color32> portrait = Device::Get().ReadPixels(camera.target->GetGpu());
            EXPECT_EQ(portrait.front(), Color32(0, 0, 0, 0)) << shader;
            // Row 10 and column 15 are the centre of the 30 by 20 target, where the cube is.
            EXPECT_EQ(portrait[10 * 30 + 15], Color32(255, 0, 0, 255)) << shader;
        }
}

TEST_F(SoftParticleTest, InTheUITheWorldDoesNotFadeThem) {
    constexpr int layer = 5;
    object.SetLayer(layer);
    // The two masks exclude each other, so the puff is drawn by the second camera alone and the
    // floor by the first.
    camera.cullingMask = {~(1 << layer)};
    Camera& screens = AddCamera();
    // Both cameras have the same view, so `RednessAt`, which uses the first one, finds the right
    // pixels for the second too.
    screens.GetTransform().SetPosition(camera.GetTransform().GetPosition());
    screens.GetTransform().SetRotation(camera.GetTransform().GetRotation());
    screens.owner.tag = "UICamera";
    screens.depth = 1;
    screens.clearMode = CameraClear::Depth;
    screens.cullingMask = {1 << layer};
    SetSoft(true);
    renderer->GetMaterial()->properties.SetFloat("_Softness", 1);
    const std::vector<Color32> picture = Picture("soft particle in a screen");
    // Even the point below the floor is fully red: the second camera clears the depth, so the
    // world neither hides nor fades the particle.
    for (const float above : {1.5f, 0.15f, -1.0f}) EXPECT_GT(RednessAt(picture, above), 240) << above;
}

}    // namespace
}    // namespace client
