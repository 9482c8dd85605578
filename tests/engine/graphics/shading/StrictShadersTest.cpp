// The drivers of this machine accept code that those of phones refuse. So a strict compiler checks all shaders.

#include <GLES3/gl31.h>
#include <glslang/Public/ResourceLimits.h>
#include <glslang/Public/ShaderLang.h>

#include "engine/graphics/GraphicsFixture.h"
#include "engine/graphics/device/silent/SilentDevice.h"

namespace engine {
namespace {

/// The limits that OpenGL ES 3.1 guarantees on every device.
TBuiltInResource SmallestLimits() {
    TBuiltInResource limits = *GetDefaultResources();
    limits.maxVertexAttribs = 16;
    limits.maxDrawBuffers = 4;
    limits.maxComputeWorkGroupSizeX = limits.maxComputeWorkGroupSizeY = 128;
    limits.maxComputeWorkGroupSizeZ = 64;
    return limits;
}

/// Draws nothing, but refuses programs that are not strict OpenGL ES 3.1.
class StrictDevice final : public SilentDevice {
public:
    StrictDevice() { glslang::InitializeProcess(); }
    ~StrictDevice() override { glslang::FinalizeProcess(); }

    std::unique_ptr<GpuProgram> CreateProgram(const ProgramSource& source, std::string& failure) override {
        glslang::TShader vertex(EShLangVertex), fragment(EShLangFragment), compute(EShLangCompute);
        glslang::TProgram program;    // must be destroyed before its stages
        const std::pair<glslang::TShader&, const std::string&> stages[] = {
            {vertex, source.vertex}, {fragment, source.fragment}, {compute, source.compute}};
        for (const auto& [stage, code] : stages) {
            if (code.empty()) continue;
            const char* text = code.c_str();
            stage.setStrings(&text, 1);
            const bool isGood = stage.parse(&limits, 310, false, EShMsgDefault);
            failure = stage.getInfoLog();
            if (!isGood) return nullptr;
            program.addShader(&stage);
        }
        const bool isGood = program.link(EShMsgDefault);
        failure = program.getInfoLog();
        if (!isGood || !program.buildReflection()) return nullptr;
        for (const EShLanguageMask stage : {EShLangVertexMask, EShLangFragmentMask}) {
            constexpr int mostVectors = 224;
            const int vectors = CountUniformVectors(program, stage);
            if (vectors <= mostVectors) continue;
            failure = Format("{0} vectors of uniforms; only {1} are promised", vectors, mostVectors);
            return nullptr;
        }
        return SilentDevice::CreateProgram(source, failure);
    }

private:
    static int CountUniformVectors(const glslang::TProgram& program, EShLanguageMask stage) {
        int count = 0;    // includes samplers, which phones don't count
        for (int i = 0; i < program.getNumUniformVariables(); ++i) {
            const glslang::TObjectReflection& uniform = program.getUniform(i);
            const bool isInBlock = uniform.index >= 0;
            if (isInBlock || !(uniform.stages & stage)) continue;
            const int type = uniform.glDefineType;
            const bool isMatrix = type >= GL_FLOAT_MAT2 && type <= GL_FLOAT_MAT4;
            count += uniform.size * (isMatrix ? type - GL_FLOAT_MAT2 + 2 : 1);    // one for each column
        }
        return count;
    }

    const TBuiltInResource limits = SmallestLimits();
};

class StrictShadersTest : public GraphicsFixture {
protected:
    StrictShadersTest() : GraphicsFixture(true) { Device::Set(std::make_unique<StrictDevice>()); }

    /// Leaves out variants that no pipeline uses: those with two kinds of shadows at once, or soft shadows without any.
    static std::vector<std::uint32_t> VariantsOf(const Shader& shader, int pass) {
        const auto bit = [&](const char* keyword) { return shader.FindVariant(pass, std::array{Keyword(keyword)}); };
        const std::uint32_t map = bit("_MAIN_LIGHT_SHADOWS"), screen = bit("_MAIN_LIGHT_SHADOWS_SCREEN");
        const std::uint32_t furtherOnes = bit("_MAIN_LIGHT_SHADOWS_CASCADE") | bit("_SHADOWS_SOFT");
        std::vector<std::uint32_t> variants;
        for (std::uint32_t bits = 0; bits < 1u << shader.GetPasses()[pass].keywords.size(); ++bits) {
            const std::uint32_t shadows = bits & (map | screen);
            if (shadows ? shadows == (map | screen) : bits & furtherOnes) continue;
            variants.push_back(bits);
            if (shader.GetPasses()[pass].isCompute) continue;
            variants.push_back(bits | Shader::instancedBit);
            variants.push_back(bits | Shader::skinnedBit);
        }
        return variants;
    }
};

TEST_F(StrictShadersTest, EachVariantOfOurShadersCompilesOnPhones) {
    for (const char* folder : {"shaders", "sample", "tests/gallery"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(Path(SOURCE_DIR) / folder)) {
            if (file.path().extension() != ".shader") continue;
            const Ref<Shader> shader = Shader::Create(ReadFile(file.path()).value());
            for (int pass = 0; pass < static_cast<int>(shader->GetPasses().size()); ++pass)
                for (const std::uint32_t bits : VariantsOf(*shader, pass)) shader->GetProgram(pass, bits);
        }
    EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
}

TEST_F(StrictShadersTest, TheCopyShaderCompilesOnPhones) {
    const auto buffer = CommandBuffer::Take("Copy");
    buffer->Blit(Texture::White(), RenderTexture::Create({8, 8}));
    RenderContext().Execute(*buffer);
    EXPECT_EQ(Device::GetCounts().programs, 1);
    EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
}

TEST_F(StrictShadersTest, AShaderWithAnImplicitConversionIsReported) {
    PlainShader("", "vec4(1)")->GetProgram(0, 0);
    EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
    PlainShader("", "vec4(_Color.rgb * 2, 1)")->GetProgram(0, 0);
    EXPECT_THAT(log.WarningsAndErrors(), testing::ElementsAre(testing::HasSubstr("wrong operand types")));
}

}    // namespace
}    // namespace engine
