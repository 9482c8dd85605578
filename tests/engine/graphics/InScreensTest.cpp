#include "engine/graphics/GraphicsFixture.h"
#include "engine/graphics/shading/ShaderGlobals.h"

namespace engine {
namespace {

/// A red area that fills the picture, drawn like a part of a UI screen.
class InScreensTest : public GraphicsFixture, public testing::WithParamInterface<const char*> {
protected:
    InScreensTest() : GraphicsFixture(false) {
        camera.isOrthographic = true;
        camera.orthographicSize = 1;
        camera.GetTransform().SetPosition({0, 0, -5});
        RenderSettings::Current().ambient = white;
        material->properties.SetColor("_Color", red);
        material->properties.SetInt("_SrcBlend", static_cast<int>(BlendFactor::SourceAlpha));
        material->properties.SetInt("_DstBlend", static_cast<int>(BlendFactor::OneMinusSourceAlpha));
        Add("Area", Mesh::Quad(), material, {}).GetTransform().SetLocalScale({4, 4, 1});
    }
    /// How many pixels have each value of red.
    static std::map<int, int> CountReds() {
        Draw();
        std::map<int, int> counts;
        for (const Color32& pixel : Screen::ReadPixels()) ++counts[pixel.r];
        return counts;
    }

    Camera& camera = AddCamera(black);
    Ref<Material> material = Material::Create(SampleShader(GetParam()));
};

TEST_P(InScreensTest, AUIShaderAppliesClippingGreyAlphaMasksAndDepth) {
    constexpr int all = size * size;
    using Reds = std::map<int, int>;
    EXPECT_EQ(CountReds(), (Reds{{255, all}}));

    material->properties.SetInt("_PostEffectType", 2);
    material->properties.SetVector("_ClipRect", {8, 4, 24, 12});
    EXPECT_EQ(CountReds(), (Reds{{0, all - 16 * 8}, {255, 16 * 8}}));
    EXPECT_EQ(Screen::ReadPixels()[4 * size + 8].r, 255) << "the first row is the lowest";
    EXPECT_EQ(Screen::ReadPixels()[3 * size + 8].r, 0);
    ShaderGlobals::Properties().SetVector("_CoarserPixels", {1, 1, 0, 0});
    EXPECT_EQ(CountReds(), (Reds{{0, all - 8 * 4}, {255, 8 * 4}})) << "the picture has half the size of the screen";
    ShaderGlobals::Properties().Remove("_CoarserPixels");
    material->properties.SetInt("_PostEffectType", 1);
    EXPECT_EQ(CountReds(), (Reds{{76, all}})) << "grey";
    material->properties.SetInt("_PostEffectType", 0);

    material->properties.SetFloat("_AlphaMultiplier", 0.2f);
    EXPECT_EQ(CountReds(), (Reds{{51, all}}));
    material->properties.SetFloat("_AlphaMultiplier", 1);

    material->properties.SetInt("_Stencil", 1);
    material->properties.SetInt("_StencilComp", static_cast<int>(CompareFunction::Equal));
    EXPECT_EQ(CountReds(), (Reds{{0, all}})) << "no mask has marked anything";
    material->properties.SetInt("_StencilComp", static_cast<int>(CompareFunction::Always));

    Add("Before it", Mesh::Cube(), Paint(black), {0, 0, -2}).GetTransform().SetLocalScale({4, 4, 1});
    material->SetRenderQueue(3000);
    EXPECT_EQ(CountReds(), (Reds{{0, all}}));
    material->properties.SetFloat("_ZTest", 8);
    EXPECT_EQ(CountReds(), (Reds{{255, all}}));
}

INSTANTIATE_TEST_SUITE_P(Shaders, InScreensTest, testing::Values("Unlit", "Particle", "MeshParticle", "Figure"),
                         [](const auto& info) { return std::string(info.param); });

}    // namespace
}    // namespace engine
