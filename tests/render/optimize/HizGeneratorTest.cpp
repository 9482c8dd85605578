/*
 * Compares the depth pyramid that the pipeline builds with one calculated on the CPU, and checks
 * how long its texture stays borrowed from the pool. The fixture registers itself as an executer,
 * so during a draw its Execute copies the pyramid and the matrix out of the context for the test
 * to read. Level reads one mip level back and can reduce it to a smaller size, which gives the
 * expected values.
 */
#include "engine/graphics/device/Device.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "render/PictureFixture.h"
#include "render/kernel/Executers.h"
#include "render/optimize/culling/HizGenerator.h"

namespace client {
namespace {

using HizSetting = CullingSetting::HizSetting;

/// A level of the pyramid: one depth value for each texel.
struct Level {
    int width = 0, height = 0;
    std::vector<float> depths;

    static Level Of(RenderTexture& texture, int mip) {
        Level level{std::max(texture.GetWidth() >> mip, 1), std::max(texture.GetHeight() >> mip, 1), {}};
        for (const Vector4& texel : Device::Get().ReadNumbers(texture.GetGpu(), mip)) level.depths.push_back(texel.x);
        return level;
    }
    /// Scales the level down. Each new texel gets the greatest value of all texels that it covers, even partly.
    Level Reduced(int newWidth, int newHeight) const {
        Level reduced{newWidth, newHeight, {}};
        for (int y = 0; y < newHeight; ++y)
            for (int x = 0; x < newWidth; ++x) {
                // Greater depths are farther away. An object behind the greatest depth is hidden
                // by everything that the texel covers, which would not hold for an average.
                float greatest = 0;
                // The division rounds the start down, and the condition lets in a texel that is
                // covered in part. From 5 columns to 2, the first new texel covers columns 0 to 2
                // and the second 2 to 4, so column 2 counts for both.
                for (int row = y * height / newHeight; row * newHeight < (y + 1) * height; ++row)
                    for (int column = x * width / newWidth; column * newWidth < (x + 1) * width; ++column)
                        greatest = std::max(greatest, depths[row * width + column]);
                reduced.depths.push_back(greatest);
            }
        return reduced;
    }
};

class HizGeneratorTest : public PictureFixture, public IExecute {
protected:
    HizGeneratorTest() {
        const Ref<Material> lit = Material::Create(SampleShader("Lit"));
        Add("Floor", Mesh::Plane(), lit, {0, -1, 20}).GetTransform().SetLocalScale({10, 1, 10});
        // The posts stand at z from 3 to 3 + 64 = 67, which gives the depth map many different
        // values.
        for (int i = 0; i < 9; ++i)
            Add("Post", Mesh::Cube(), lit, {i * 1.3f - 5, 0, 3.0f + i * i}).GetTransform().SetEuler({0, i * 11.0f, 0});
        asset->builtinResources->builtinShaders.copyDepthCS = SampleShader("CopyDepth");
        asset->gpuDrivenFlag = GPUDrivenFlag::GenDepthMap;
        hiz.useHiz = true;
        hiz.genHizMipmapCS = SampleShader("GenHizMipmapCS");
        hiz.genHizMipmap = SampleShader("GenHizMipmap");
        Executers::Instance().AddExecuter(*this, true);
    }
    // The list of executers outlasts the test and would otherwise keep a reference to a destroyed
    // object.
    ~HizGeneratorTest() override { Executers::Instance().RemoveExectuter(*this); }

    void Execute(ProcessStep step, PipelineContext& context) override {
        if (step != ProcessStep::MonitorRenderEnd) return;
        // When no pyramid was built, this clears the reference from an earlier draw, which the
        // test of its lifetime relies on.
        pyramid = context.lastHizMipmap;
        matrix = context.lastVpMatrix;
    }

    HizSetting& hiz = asset->cullingSetting->hiz;
    Ref<RenderTexture> pyramid;
    Matrix4 matrix{0.0f};
};

TEST_F(HizGeneratorTest, EachLevelHoldsTheFarthestDepthOfItsPart) {
    using enum HizSetting::HizResolution;
    // Both ways of building the pyramid have to match the same expected values. The number of
    // levels follows from the width, so that the last level is 64 wide: 256 >> 2, 512 >> 3 and
    // 1024 >> 4.
    for (const bool isGPUDriven : {true, false})
        for (const auto& [resolution, size, levels] :
             {std::tuple(SIZE_256_128, 256, 3), std::tuple(SIZE_512_256, 512, 4), std::tuple(SIZE_1024_512, 1024, 5)}) {
            SCOPED_TRACE(Format("{0} {1}", isGPUDriven ? "computed" : "blitted", size));
            hiz.isGPUDriven = isGPUDriven;
            hiz.hizResolution = resolution;
            Draw();
            ASSERT_TRUE(pyramid);
            EXPECT_EQ(pyramid->GetWidth(), size);
            EXPECT_EQ(pyramid->GetMipCount(), levels);
            EXPECT_EQ(matrix, camera.GetProjection() * camera.GetView());

            Level expected =
                Level::Of(*As<RenderTexture>(ShaderGlobals::Properties().GetTexture("_CameraDepthTexture").Get()), 0);
            // With a flat depth map, even a wrong reduction would give the right values.
            EXPECT_GT(std::set(expected.depths.begin(), expected.depths.end()).size(), 100u);
            for (int mip = 0; mip < levels; ++mip) {
                // Each level is made from the expected one before it. For a width of 256 the sizes
                // are 256 by 128, 128 by 64 and 64 by 32.
                expected = expected.Reduced(size >> mip, size / 2 >> mip);
                const Level found = Level::Of(*pyramid, mip);
                ASSERT_EQ(found.depths.size(), expected.depths.size());
                // The blits use half as many bits.
                float worst = 0;
                for (std::size_t i = 0; i < found.depths.size(); ++i)
                    worst = std::max(worst, std::abs(found.depths[i] - expected.depths[i]));
                EXPECT_LE(worst, isGPUDriven ? 0 : 0.0005f) << mip;
            }
        }
}

TEST_F(HizGeneratorTest, ThePyramidExistsOnlyWhileTheMainCameraNeedsIt) {
    // Taken before the first draw, so that textures kept between frames show up as a difference.
    const int before = RenderTexturePool::CountLent();
    Draw();
    EXPECT_TRUE(pyramid);
    const int with = RenderTexturePool::CountLent();
    EXPECT_GT(with, before);
    // The second frame has to get by with the textures already borrowed.
    Draw();
    EXPECT_EQ(RenderTexturePool::CountLent(), with);

    // Other cameras neither build nor release it.
    camera.owner.tag = "Untagged";
    EXPECT_EQ(Trace().find("Hiz"), std::string::npos);
    EXPECT_EQ(RenderTexturePool::CountLent(), with);
    camera.owner.tag = "MainCamera";

    hiz.genHizMipmapCS = nullptr;    // without the shader there is no pyramid, but still a picture
    EXPECT_EQ(Trace().find("Hiz"), std::string::npos);
    EXPECT_LT(RenderTexturePool::CountLent(), with);
    hiz.genHizMipmapCS = SampleShader("GenHizMipmapCS");
    Draw();
    EXPECT_EQ(RenderTexturePool::CountLent(), with);
    hiz.useHiz = false;
    Draw();
    EXPECT_FALSE(pyramid);
    EXPECT_LT(RenderTexturePool::CountLent(), with);
    // Builds the pyramid once more, so that there is something to give back when the pipeline is
    // taken away below.
    hiz.useHiz = true;
    Draw();
    RenderPipelineAsset::SetActive(nullptr);
    Draw();
    EXPECT_EQ(RenderTexturePool::CountLent(), before);
}

}    // namespace
}    // namespace client
