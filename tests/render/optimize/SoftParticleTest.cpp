#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/particles/DescribeParticles.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "render/PictureFixture.h"
#include "render/optimize/SRPEffect.h"

namespace client {
namespace {

using SoftParticleTest = PictureFixture;

TEST_F(SoftParticleTest, SoftParticlesMeltIntoTheFloor) {
    DescribeParticles();
    SRPEffect::Describe();
    camera.GetTransform().SetPosition({0, 5, -6});
    camera.GetTransform().SetEuler({20, 0, 0});
    Add("Floor", Mesh::Plane(), Paint(green), {}).GetTransform().SetLocalScale({20, 1, 20});
    asset->builtinResources->builtinShaders.copyDepthCS = SampleShader("CopyDepth");
    asset->gpuDrivenFlag = GPUDrivenFlag::GenDepthMap;
    // One large square, half of it below the floor.
    const Vector3 middle(0, 0, 4);
    SceneObject& object = SceneObject::Create("Puff");
    object.GetTransform().SetPosition(middle);
    ParticleSystemRenderer& renderer = *object.AddComponent<ParticleSystemRenderer>();
    renderer.SetMaterial(Material::Create(SampleShader("Particle")));
    ParticleSystem& system = *object.AddComponent<ParticleSystem>();
    system.shape.isOn = false;
    system.speed = {0, 0};
    system.size = {4, 4};
    system.color = system.otherColor = red;
    system.bursts = {{0, 1}};
    system.Simulate(0.01f);
    SRPEffect& effect = *object.AddComponent<SRPEffect>();
    effect.cullingRendererList = {{Ref<Renderer>(&renderer), 4}};

    for (const float softness : {0.0f, 1.0f}) {
        for (const bool isSoft : {false, true}) {
            effect.SetEnabled(false);
            effect.assetMask = isSoft ? AssetMaskFlag::SoftParticle : AssetMaskFlag::Default;
            ShaderGlobals::Properties().SetTexture("_CameraDepthTexture", nullptr);
            effect.SetEnabled(true);
            renderer.GetMaterial()->properties.SetFloat("_Softness", softness);
            const std::vector<Color32> picture = Picture(Format("soft particle {0} {1}", softness, isSoft));
            const auto rednessAt = [&](float above) {
                const Vector3 pixel = camera.WorldToScreen(middle + camera.GetTransform().GetUp() * above);
                const Color32 color = picture[static_cast<int>(pixel.y) * width + static_cast<int>(pixel.x)];
                return color.r - color.g;
            };
            EXPECT_GT(rednessAt(1.5f), 240);
            if (isSoft && softness > 0)
                EXPECT_LT(rednessAt(0.15f), 130);
            else
                EXPECT_GT(rednessAt(0.15f), 240);
            EXPECT_LT(rednessAt(-1), 0);    // the floor
        }
    }
}

}    // namespace
}    // namespace client
