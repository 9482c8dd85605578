#include <sys/stat.h>

#include "engine/content/AssetBundle.h"
#include "engine/content/BundleWriter.h"
#include "engine/graphics/GraphicsFixture.h"
#include "engine/graphics/QualitySettings.h"
#include "engine/graphics/components/LineRenderer.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/resources/ConstantBuffer.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/object/Json.h"

namespace engine {
namespace {

class PictureTest : public GraphicsFixture {
protected:
    PictureTest() : GraphicsFixture(false) {}
};

TEST_F(PictureTest, TheSunLightsTheSideThatItShinesOn) {
    AddCamera().GetTransform().SetPosition({0, 0, -1.2f});
    SceneObject& sun = SceneObject::Create("Sun");
    sun.AddComponent<Light>();
    sun.GetTransform().SetForward({1, 0, 0});    // from the left
    MeshRenderer& ball = Add("Ball", Mesh::Sphere(), Material::Create(SampleShader("Lit")), {});
    RenderSettings::Current().ambient = {0.25f, 0.25f, 0.25f, 1};
    for (const float mirror : {1.0f, -1.0f}) {
        ball.GetTransform().SetLocalScale({mirror, 1, 1});
        Draw();
        const int left = PixelAt(8, 16).r, right = PixelAt(24, 16).r, top = PixelAt(16, 24).r, bottom = PixelAt(16, 8).r;
        EXPECT_GT(left, 150) << mirror;
        EXPECT_EQ(right, 64) << mirror;    // only the ambient light, unchanged: there is no gamma correction
        EXPECT_EQ(top, bottom) << mirror;
    }
}

TEST_F(PictureTest, ASurfaceIsSeenFromItsFrontOnly) {
    AddCamera(blue);
    MeshRenderer& quad = Add("Quad", Mesh::Quad(), Paint(red), {0, 0, 1});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(red));
    quad.GetTransform().SetEuler({0, 180, 0});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(blue));
}

TEST_F(PictureTest, AMirroredObjectStillShowsItsFront) {
    Camera& camera = AddCamera(blue);
    MeshRenderer& quad = Add("Quad", Mesh::Quad(), Paint(red), {0, 0, 1});
    quad.GetTransform().SetLocalScale({-1, 1, 1});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(red));
    RenderContext context;
    context.SetCamera(camera);
    const auto buffer = CommandBuffer::Take("Mirrored");
    buffer->SetTarget(TargetId::CameraTarget());
    buffer->ClearTarget(ClearFlags::All);
    buffer->DrawMesh(Mesh::Quad(), quad.GetTransform().GetLocalToWorld(), quad.GetMaterial());
    context.Execute(*buffer);
    EXPECT_EQ(MiddlePixel(), Color32(red));
}

TEST_F(PictureTest, ALineTurnsItsFaceToTheCamera) {
    AddCamera();
    LineRenderer& line = *SceneObject::Create("Line").AddComponent<LineRenderer>();
    line.SetMaterial(Paint(red));
    line.startWidth = line.endWidth = 0.5f;
    line.GetTransform().SetPosition({100, 0, 0});    // no effect, as the points are in world space
    for (const Vector3& way : {Vector3(1, 0, 0), Vector3(0, 1, 0), Vector3(1, -1, 0.5f)}) {
        const Vector3 middle(0, 0, 2);
        line.positions = {middle - way, middle + way};
        Draw();
        EXPECT_EQ(MiddlePixel(), Color32(red));
        const std::vector<Color32> pixels = Screen::ReadPixels();
        const auto count = std::count(pixels.begin(), pixels.end(), Color32(red));
        EXPECT_GT(count, 100);
        EXPECT_LT(count, 350);
    }
}

TEST_F(PictureTest, NearThingsHideFarOnesInAnyOrderOfQueues) {
    AddCamera();
    for (const bool isNearFirst : {true, false}) {
        MeshRenderer& near =
            Add("Near", Mesh::Cube(), Paint(green, isNearFirst ? "\"queue\": 1500" : "\"queue\": 2400"), {0, 0, 2});
        MeshRenderer& far = Add("Far", Mesh::Cube(), Paint(red), {0, 0, 4});
        Draw();
        EXPECT_EQ(MiddlePixel(), Color32(green));
        DestroyNow(&near.owner);
        DestroyNow(&far.owner);
    }
}

TEST_F(PictureTest, TheSkyFillsOnlyWhatIsEmpty) {
    AddCamera(red).clearMode = CameraClear::Sky;
    RenderSettings::Current().sky = Material::Create(SampleShader("Sky"));
    RenderSettings::Current().sky->properties.SetColor("_TopColor", blue);
    RenderSettings::Current().sky->properties.SetColor("_HorizonColor", blue);
    Add("Cube", Mesh::Cube(), Paint(green), {0, 0, 3});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(green));
    EXPECT_EQ(PixelAt(16, 30), Color32(blue));
}

TEST_F(PictureTest, ACameraClearsAndDrawsItsPartOfTheScreen) {
    AddCamera(red);
    Camera& second = AddCamera(green);
    second.depth = 1;
    second.viewport = {0.5f, 0, 0.5f, 0.5f};
    Draw();
    EXPECT_EQ(PixelAt(4, 4), Color32(red));
    EXPECT_EQ(PixelAt(20, 4), Color32(green));
    EXPECT_EQ(PixelAt(20, 20), Color32(red));
}

TEST_F(PictureTest, ACameraWithATextureIsDrawnBeforeTheOthersNeedIt) {
    Camera& mirror = AddCamera(green);
    mirror.depth = 5;
    mirror.target = RenderTexture::Create({8, 8, TextureFormat::Rgba8, 16});
    AddCamera();
    const Ref<Material> surface = Material::Create(SampleShader("Unlit"));
    surface->properties.SetTexture("_MainTex", Ref<Texture>(mirror.target));
    Add("Screen", Mesh::Quad(), surface, {0, 0, 1});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(green));
}

TEST_F(PictureTest, AShaderThatDoesNotCompileCostsItsObjectsAndOneLine) {
    AddCamera();
    const Ref<Material> broken = Material::Create(PlainShader(R"("keywords": ["_A"])", "nonsense")), variant = broken->Copy();
    variant->SetKeyword("_A", true);
    Add("Broken", Mesh::Cube(), broken, {0, 0, 2});
    Add("Broken too", Mesh::Cube(), variant, {0, 0, 3});
    Add("Whole", Mesh::Cube(), Paint(green), {0, 0, 4});
    for (int i = 0; i < 3; ++i) Draw();
    EXPECT_EQ(MiddlePixel(), Color32(green));
    ASSERT_EQ(log.WarningsAndErrors().size(), 1u);
    EXPECT_THAT(log.WarningsAndErrors()[0], testing::StartsWith("Shader Plain, pass"));
    EXPECT_THAT(log.WarningsAndErrors()[0], testing::HasSubstr("nonsense"));
}

TEST_F(PictureTest, AMissingOrDamagedTextureOrMeshCostsItsObjectAndOneLine) {
    AssetBundle::Describe();
    AddCamera(blue);
    struct Case {
        std::string mesh, texture, complaint;
        Color seen;
    };
    for (const Case& one : {Case{"absent", "plain", "absent", blue}, Case{"torn", "plain", "damaged geometry", blue},
                            Case{"cube", "absent", "absent", white}, Case{"cube", "smudged", "neither PNG nor JPEG", white}}) {
        const Json block = {{"block", 0}};
        BundleWriter writer("things");
        writer.Add("cube", "Mesh", {{"geometry", block}}, {Mesh::Cube()->Encode()});
        writer.Add("torn", "Mesh", {{"geometry", block}}, {Mesh::Cube()->Encode().substr(0, 100)});
        writer.Add("plain", "Texture", Json::object());
        writer.Add("smudged", "Texture", {{"image", block}}, {"no picture"});
        writer.Add("unlit", "Shader", {{"source", block}}, {*ReadFile(Path(SOURCE_DIR) / "shaders/Unlit.shader")});
        writer.Add("paint", "Material", {{"shader", "unlit"}, {"textures", {{"_MainTex", one.texture}}}});
        const Json filter = {{"type", "MeshFilter"}, {"mesh", one.mesh}};
        const Json renderer = {{"type", "MeshRenderer"}, {"materials", Json::array({"paint"})}};
        writer.Add("thing", "SceneObject", {{"position", {0, 0, 3}}, {"components", {filter, renderer}}});
        log.Clear();
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(writer.Write());
        const Ref<SceneObject> thing = &Clone(*bundle->Load<SceneObject>("thing"));
        for (int i = 0; i < 3; ++i) Draw();
        EXPECT_EQ(MiddlePixel(), Color32(one.seen)) << one.mesh << " " << one.texture;
        EXPECT_THAT(log.WarningsAndErrors(), testing::ElementsAre(testing::HasSubstr(one.complaint)));
        DestroyNow(thing);
        AssetBundle::UnloadAll(true);
    }
}

TEST_F(PictureTest, TheShaderCacheOfTheDriverReservesItsSpaceOnTheDisk) {
    const Path cache = Path(testing::TempDir()) / "driver";
    Start(false, cache);
    struct stat table {};
    ASSERT_EQ(::stat((cache / "mesa_shader_cache/index").c_str(), &table), 0);
    EXPECT_GE(table.st_blocks * 512, table.st_size) << "a hole in it would end the program";
    std::filesystem::remove_all(cache);
}

TEST_F(PictureTest, ProgramsOutliveARestartAndADamagedFile) {
    const Path cache = Path(testing::TempDir()) / "programs";
    std::filesystem::remove_all(cache);
    Path file;
    for (const char* state : {"new", "kept", "damaged"}) {
        Start(false, cache);
        AddCamera();
        Add("Cube", Mesh::Cube(), Paint(green), {0, 0, 2});
        Draw();
        EXPECT_EQ(MiddlePixel(), Color32(green)) << state;
        for (const auto& entry : std::filesystem::directory_iterator(cache))
            if (entry.path().extension() == ".program") file = entry.path();
        ASSERT_FALSE(file.empty());
        EXPECT_GT(std::filesystem::file_size(file), 100u) << state;
        if (state == std::string("kept")) WriteFile(file, "damaged");
        Scene::Clear();
    }
    std::filesystem::remove_all(cache);
    EXPECT_TRUE(log.WarningsAndErrors().empty());
}

TEST_F(PictureTest, AReusedProgramForgetsItsOldUniforms) {
    for (const bool isSet : {true, false}) {
        const Ref<Shader> shader = Shader::Create(R"({"name": "Bare"}
---
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
uniform float _Red;
void main() { fragmentColor = vec4(_Red, 0, 0, 1); }
#endif
)");
        const Ref<Material> material = Material::Create(shader);
        if (isSet) material->properties.SetFloat("_Red", 1);
        AddCamera(blue);
        Add("Cube", Mesh::Cube(), material, {0, 0, 2});
        Draw();
        EXPECT_EQ(MiddlePixel(), Color32(isSet ? red : black));
        DestroyNow(shader);
        Scene::Clear();
    }
}

TEST_F(PictureTest, ABlockComesBeforeTheMaterialAndThatBeforeTheGlobals) {
    AddCamera();
    // "_Other" is not declared, so the material has a value for it only when one is set.
    const Ref<Shader> shader = Shader::Create(R"({"name": "Order", "properties": {"_Color": [0, 0, 0, 1]}}
---
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
uniform vec4 _Color, _Other;
void main() { fragmentColor = vec4(_Color.r, _Other.g, 0.0, 1.0); }
#endif
)");
    const Ref<Material> material = Material::Create(shader);
    MeshRenderer& cube = Add("Cube", Mesh::Cube(), material, {0, 0, 2});
    ShaderGlobals::Properties().SetColor("_Color", white);
    ShaderGlobals::Properties().SetColor("_Other", white);
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(0, 255, 0));
    material->properties.SetColor("_Color", {0.2f, 0, 0, 1});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(51, 255, 0));
    PropertyBlock block;
    block.SetColor("_Color", {0.4f, 0, 0, 1});
    block.SetColor("_Other", {0, 0.4f, 0, 1});
    cube.SetPropertyBlock(&block);
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(102, 102, 0));
    cube.SetPropertyBlock(nullptr);
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(51, 255, 0));
}

TEST_F(PictureTest, ValuesOfEveryKindReachTheShaderWhole) {
    AddCamera();
    const Ref<Shader> shader = Shader::Create(R"({"name": "Kinds", "properties": {"_Bits": {"int": 0}, "_Texture": "black"}}
---
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
uniform int _Bits;
uniform float _Float;
uniform vec3 _Vectors[3];
uniform mat4 _Matrix;
uniform sampler2D _Texture;
layout(std140) uniform Table { vec4 entries[2]; };
void main() {
    bool isRight = _Bits == 0x40000001 && _Float == 0.5 && _Vectors[2] == vec3(7.0, 8.0, 9.0) && _Matrix[3].x == 5.0 &&
                   entries[1].z == 3.0 && texture(_Texture, vec2(0.5)).b == 1.0;
    fragmentColor = isRight ? vec4(0.0, 1.0, 0.0, 1.0) : vec4(1.0, 0.0, 0.0, 1.0);
}
#endif
)");
    const Ref<Material> material = Material::Create(shader);
    PropertySheet& values = material->properties;
    values.SetInt("_Bits", 0x40000001);    // a float would lose the last bit
    values.SetFloat("_Float", 0.5f);
    values.SetVectors("_Vectors", std::array{Vector4(1, 2, 3, 0), Vector4(4, 5, 6, 0), Vector4(7, 8, 9, 0)});
    Matrix4 matrix(1.0f);
    matrix[3].x = 5;
    values.SetMatrix("_Matrix", matrix);
    values.SetBuffer("Table", ConstantBuffer::Create(std::array{Vector4(), Vector4(1, 2, 3, 4)}));
    Ref<Texture> texture = Texture::Create(1, 1);
    texture->SetPixels(std::array{Color32(blue)});
    values.SetTexture("_Texture", texture);
    Add("Cube", Mesh::Cube(), material, {0, 0, 2});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(green));
}

TEST_F(PictureTest, ATextureThatIsGoneReadsAsWhite) {
    AddCamera();
    const Ref<Material> material = Material::Create(SampleShader("Unlit"));
    Ref<Texture> texture = Texture::Create(1, 1);
    texture->SetPixels(std::array{Color32(red)});
    material->properties.SetTexture("_MainTex", texture);
    Add("Quad", Mesh::Quad(), material, {0, 0, 1});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(red));
    DestroyNow(texture);
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(white));
    // A picture that could not be read, or a texture of another kind, reads as white, too.
    for (const Ref<Texture>& wrong : {MakeAsset<Texture>(), Ref<Texture>(MakeAsset<CubeMap>())}) {
        material->properties.SetTexture("_MainTex", wrong);
        Draw();
        Graphics::Present();
        EXPECT_EQ(MiddlePixel(), Color32(white));
    }
    EXPECT_TRUE(log.WarningsAndErrors().empty());
}

/// A surface that fills the screen. One of four pixels of its texture is white, so that all smaller mips are dark grey.
class MipTest : public PictureTest {
protected:
    MipTest() {
        Camera& camera = AddCamera();
        camera.isOrthographic = true;
        camera.orthographicSize = 1;
        RenderSettings::Current().ambient = white;
        Add("Wall", Mesh::Quad(), material, {0, 0, 5}).GetTransform().SetLocalScale({2, 2, 1});
    }
    Ref<Texture> Show(int textureSize, bool hasMips = true) {
        Ref<Texture> texture = Texture::Create(textureSize, textureSize, TextureFormat::Rgba8, hasMips);
        texture->filter = TextureFilter::Point;
        std::vector<Color32> pixels(static_cast<std::size_t>(textureSize) * textureSize, Color32(black));
        for (std::size_t i = 0; i < pixels.size(); ++i)
            if (i % 2 == 1 && i / textureSize % 2 == 1) pixels[i] = Color32(white);
        texture->SetPixels(pixels);
        material->properties.SetTexture("_MainTex", texture);
        return texture;
    }
    static bool IsSharp() {
        Draw();
        return std::abs(MiddlePixel().r - 64) > 2;
    }

    const Ref<Material> material = Material::Create(SampleShader("Lit"));
};

TEST_F(MipTest, AQualityCanHalveTheSizeOfTextures) {
    const Ref<Texture> texture = Show(size);
    EXPECT_TRUE(IsSharp());
    QualitySettings::masterTextureLimit = 1;
    EXPECT_FALSE(IsSharp());
    texture->SetPixels(std::vector(texture->GetPixels().size(), Color32(white)));
    Draw();
    EXPECT_EQ(MiddlePixel().r, 255) << "its mips are made from all pixels";
    Show(size, false);
    EXPECT_TRUE(IsSharp()) << "the UI";
    Show(size);
    EXPECT_FALSE(IsSharp());
    QualitySettings::masterTextureLimit = 0;
    EXPECT_TRUE(IsSharp());
}

TEST_F(MipTest, ATextureCanBeSharperOrSofterThanItsDistanceAllows) {
    const Ref<Texture> fitting = Show(size);
    EXPECT_TRUE(IsSharp());
    fitting->SetMipBias(1);
    EXPECT_FALSE(IsSharp());
    const Ref<Texture> large = Show(2 * size);
    EXPECT_FALSE(IsSharp()) << "it has a bias of its own";
    large->SetMipBias(-1);
    EXPECT_TRUE(IsSharp());
    large->SetMipBias(0);
    EXPECT_FALSE(IsSharp());
}

TEST_F(PictureTest, ChangedPartsOfATextureArriveBeforeTheNextDraw) {
    AddCamera();
    const Ref<Material> material = Material::Create(SampleShader("Unlit"));
    Ref<Texture> atlas = Texture::Create(2, 2);
    atlas->filter = TextureFilter::Point;
    material->properties.SetTexture("_MainTex", atlas);
    Add("Quad", Mesh::Quad(), material, {0, 0, 0.8f});
    atlas->SetPixels(std::array{Color32(red), Color32(green), Color32(blue), Color32(white)});
    Draw();
    EXPECT_EQ(PixelAt(8, 8), Color32(red));    // the first row is the lowest
    EXPECT_EQ(PixelAt(24, 8), Color32(green));
    EXPECT_EQ(PixelAt(8, 24), Color32(blue));
    const Color32 yellow(255, 255, 0);
    atlas->SetPixels(1, 1, 1, 1, &yellow);
    Draw();
    EXPECT_EQ(PixelAt(24, 24), yellow);
    EXPECT_EQ(PixelAt(8, 8), Color32(red));
}

TEST_F(PictureTest, ChangedPartsOfAMeshArriveBeforeTheNextDraw) {
    AddCamera();
    Ref<Mesh> mesh = MakeAsset<Mesh>();
    mesh->Decode(Mesh::Quad()->Encode());
    mesh->colors.assign(4, Color32(red));
    MeshRenderer& quad = Add("Quad", mesh, Material::Create(SampleShader("Unlit")), {0, 0, 0.8f});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(red));
    mesh->colors.assign(4, Color32(green));
    mesh->MarkRangeChanged({.firstVertex = 0, .vertexCount = 2});
    mesh->MarkRangeChanged({.firstVertex = 2, .vertexCount = 2});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(green));
    // The last change is drawn even after very many changes without a draw.
    quad.isForcedOff = true;
    for (int i = 0; i < 1000; ++i) {
        mesh->colors.assign(4, Color32(i % 255, 0, 0));
        mesh->MarkRangeChanged({.firstVertex = i % 4, .vertexCount = 1});
    }
    quad.isForcedOff = false;
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(999 % 255, 0, 0));
}

TEST_F(PictureTest, StateCanComeFromPropertiesOfTheMaterial) {
    AddCamera();
    const std::string head = R"("queue": 3000, "depthWrite": false, "blend": ["_SrcBlend", "_DstBlend"], "cull": "_CullMode",
        "stencil": {"reference": "_Stencil", "compare": "_StencilComp", "pass": "_StencilOp"})";
    const auto set = [](const Ref<Material>& material, std::initializer_list<std::pair<const char*, int>> values) {
        for (const auto& [name, value] : values) material->properties.SetInt(name, value);
    };
    // The first writes 1 into the stencil on the left half. The second is drawn only there, half transparent.
    const Ref<Material> mask = Paint(red, head), masked = Paint({0, 1, 0, 0.5f}, head);
    set(mask, {{"_SrcBlend", 1}, {"_DstBlend", 0}, {"_Stencil", 1}, {"_StencilComp", 8}, {"_StencilOp", 2}});
    set(masked, {{"_SrcBlend", 5}, {"_DstBlend", 10}, {"_Stencil", 1}, {"_StencilComp", 3}, {"_StencilOp", 0}});
    Add("Mask", Mesh::Quad(), mask, {-0.5f, 0, 0.5f});
    Add("Masked", Mesh::Quad(), masked, {0, 0, 0.45f}).sortingOrder = 1;
    Draw();
    EXPECT_EQ(PixelAt(8, 16), Color32(127, 128, 0, 191));
    EXPECT_EQ(PixelAt(24, 16), Color32(black));
}

TEST_F(PictureTest, ManyCopiesInOneCallLookLikeSingleOnes) {
    AddCamera();
    const Ref<Material> material = Paint(red);
    for (int i = 0; i < 30; ++i)
        Add("Cube", Mesh::Cube(), material, {i % 6 - 3.0f, i / 6 - 2.0f, 6})
            .GetTransform()
            .SetLocalScale(Vector3(0.1f * (i % 5 + 1)));
    Draw();
    EXPECT_EQ(Graphics::GetFigures().draws, 30);
    const std::vector<Color32> one = Screen::ReadPixels();
    material->isInstanced = true;
    Draw();
    EXPECT_EQ(Graphics::GetFigures().draws, 1);
    EXPECT_EQ(Graphics::GetFigures().instances, 30);
    EXPECT_EQ(Screen::ReadPixels(), one);
    EXPECT_THAT(one, testing::Contains(Color32(red)));
}

TEST_F(PictureTest, DepthCanBeDrawnAloneAndRead) {
    Camera& camera = AddCamera();
    Add("Cube", Mesh::Cube(), Paint(red, R"("passes": [{"tag": "Forward"}, {"tag": "DepthOnly"}])"), {0, 0, 2});
    RenderContext context;
    context.SetCamera(camera);
    CullingResults results;
    results.Find(CullingParameters::Of(camera));
    const auto buffer = CommandBuffer::Take("Depth");
    buffer->TakeTemporary("_CameraDepthTexture", {size, size, TextureFormat::Depth, 16}, TextureFilter::Point);
    buffer->SetTarget(TargetId::Named("_CameraDepthTexture"));
    buffer->ClearTarget(ClearFlags::All);
    context.Execute(*buffer);
    const PassTag tag = "DepthOnly";
    context.DrawRenderers(results, {.tags = std::span(&tag, 1)}, {});
    buffer->Clear();
    buffer->Blit(TargetId::Named("_CameraDepthTexture"), TargetId::CameraTarget());
    context.Execute(*buffer);
    EXPECT_EQ(PixelAt(1, 1).r, 255);    // far
    EXPECT_NEAR(MiddlePixel().r, 255 * (1000.0f / 999.7f) * (1 - 0.3f / 1.5f), 1);
}

TEST_F(PictureTest, BuffersCopyBetweenTexturesAndTheirMips) {
    Camera& camera = AddCamera(red);
    RenderContext context;
    context.SetCamera(camera);
    const Ref<RenderTexture> pyramid = RenderTexture::Create({.width = 8, .height = 8, .mipCount = 3});
    const auto buffer = CommandBuffer::Take("Copies");
    for (const auto& [mip, color] : {std::pair(0, red), std::pair(1, green), std::pair(2, blue)}) {
        buffer->SetTarget(TargetId(pyramid).Mip(mip));
        buffer->ClearTarget(ClearFlags::Color, color);
    }
    // The built-in copy reads the mip that fits: one pixel of the target stands for four of the texture.
    const Ref<RenderTexture> small = RenderTexture::Create({.width = 2, .height = 2});
    pyramid->filter = TextureFilter::Trilinear;
    buffer->Blit(pyramid, small);
    buffer->Blit(small, TargetId::CameraTarget());
    context.Execute(*buffer);
    EXPECT_EQ(MiddlePixel(), Color32(blue));
}

TEST_F(PictureTest, AComputeKernelWritesATexture) {
    Camera& camera = AddCamera();
    RenderContext context;
    context.SetCamera(camera);
    const Ref<Shader> shader =
        Shader::Create(R"({"name": "Fill", "passes": [{"name": "Other", "compute": true}, {"name": "Fill", "compute": true}]}
---
layout(local_size_x = 4, local_size_y = 4) in;
layout(rgba8, binding = 0) writeonly uniform image2D _DestTex;
uniform vec4 _Value;
void main() {
#ifdef PASS_Fill
    imageStore(_DestTex, ivec2(gl_GlobalInvocationID.xy), _Value);
#endif
}
)");
    const Ref<RenderTexture> texture = RenderTexture::Create({.width = 8, .height = 8, .isWritable = true});
    const auto buffer = CommandBuffer::Take("Compute");
    const int kernel = shader->FindPass("Fill");
    buffer->SetComputeTexture(shader, kernel, "_DestTex", texture);
    buffer->SetComputeVector(shader, "_Value", {0, 1, 1, 1});
    buffer->Dispatch(shader, kernel, 2, 2, 1);
    buffer->Blit(texture, TargetId::CameraTarget());
    context.Execute(*buffer);
    EXPECT_EQ(MiddlePixel(), Color32(0, 255, 255));
    EXPECT_EQ(PixelAt(31, 31), Color32(0, 255, 255));
}

TEST_F(PictureTest, AComputeKernelReadsTheTextureThatIsBoundAsTarget) {
    // This driver hides what was drawn from kernels for as long as the texture is bound.
    ::setenv("GALLIUM_DRIVER", "softpipe", 1);
    Start(false);
    ::unsetenv("GALLIUM_DRIVER");
    const Ref<Shader> shader = Shader::Create(R"({"name": "Copy", "passes": [{"name": "Copy", "compute": true}]}
---
layout(local_size_x = 4, local_size_y = 4) in;
layout(rgba8, binding = 0) writeonly uniform image2D _DestTex;
uniform sampler2D _SourceTex;
void main() {
    ivec2 place = ivec2(gl_GlobalInvocationID.xy);
    imageStore(_DestTex, place, texelFetch(_SourceTex, place, 0));
}
)");
    const Ref<RenderTexture> target = RenderTexture::Create({.width = 4, .height = 4});
    const Ref<RenderTexture> copy = RenderTexture::Create({.width = 4, .height = 4, .isWritable = true});
    const auto buffer = CommandBuffer::Take("Copy");
    buffer->SetTarget(target);
    buffer->ClearTarget(ClearFlags::Color, green);
    buffer->SetComputeTexture(shader, 0, "_SourceTex", target);
    buffer->SetComputeTexture(shader, 0, "_DestTex", copy);
    buffer->Dispatch(shader, 0, 1, 1, 1);
    buffer->ClearTarget(ClearFlags::Color, blue);    // the target is still bound
    RenderContext().Execute(*buffer);
    EXPECT_THAT(Device::Get().ReadPixels(copy->GetGpu()), testing::Each(Color32(green)));
    EXPECT_THAT(Device::Get().ReadPixels(target->GetGpu()), testing::Each(Color32(blue)));
}

TEST_F(PictureTest, ObjectsKnowTheirLightmapAndTheLightsThatReachThem) {
    Camera& camera = AddCamera();
    const Ref<Material> material = Material::Create(Shader::Create(R"({"name": "Baked", "keywords": ["LIGHTMAP_ON"]}
---
interpolated vec2 uv;
#ifdef VERTEX
void main() {
    gl_Position = LocalToClip(vertexPosition);
#ifdef LIGHTMAP_ON
    uv = _LightmapPlace.zw;
#endif
}
#else
uniform int _ObjectLights;
void main() {
    fragmentColor = vec4(float(_ObjectLights & 255) / 255.0, float(_ObjectLights >> 24 & 255) / 255.0, 0.0, 1.0);
#ifdef LIGHTMAP_ON
    fragmentColor.b = texture(_Lightmap, uv).b;
#endif
}
#endif
)"));
    Ref<Texture> lightmap = Texture::Create(2, 1);
    lightmap->filter = TextureFilter::Point;
    lightmap->SetPixels(std::array{Color32(black), Color32(blue)});
    RenderSettings::Current().lightmaps = {nullptr, lightmap};
    MeshRenderer& baked = Add("Baked", Mesh::Cube(), material, {-1, 0, 3});
    baked.lightmap = 1;
    baked.lightmapPlace = {1, 1, 0.75f, 0.5f};
    Add("Plain", Mesh::Cube(), material, {1, 0, 3});
    for (const float x : {-40.0f, -2.0f, 0.0f}) {
        Light& lamp = *SceneObject::Create("Lamp").AddComponent<Light>();
        lamp.type = LightType::Point;
        lamp.range = 1.7f;
        lamp.GetTransform().SetPosition({x, 0, x == 0 ? 2.0f : 3.0f});
    }

    RenderContext context;
    CullingResults results;
    context.SetCamera(camera);
    results.Find(CullingParameters::Of(camera));
    ASSERT_EQ(results.lights.size(), 2u);
    results.lightIndices = {2, 31};    // the near one first
    const auto buffer = CommandBuffer::Take("Begin");
    buffer->SetTarget(TargetId::CameraTarget());
    buffer->ClearTarget(ClearFlags::All);
    context.Execute(*buffer);
    const PassTag tag = "DefaultUnlit";
    context.DrawRenderers(results, {.tags = std::span(&tag, 1), .usesLightIndices = true}, {});
    EXPECT_EQ(PixelAt(7, 16), Color32(4, 128, 255));
    EXPECT_EQ(PixelAt(24, 16), Color32(4, 0, 0));
}

TEST_F(PictureTest, AShadowFallsWhereTheCasterHidesTheLight) {
    Camera& camera = AddCamera();
    camera.GetTransform().SetPosition({0, 8, 0});
    camera.GetTransform().SetEuler({90, 0, 0});
    Light& sun = *SceneObject::Create("Sun").AddComponent<Light>();
    sun.shadows = ShadowMode::Hard;
    sun.GetTransform().SetForward({1, -1, 0});
    const std::string code =
        R"({"name": "Shadowed", "passes": [{"name": "Forward", "tag": "Forward"}, {"name": "Caster", "tag": "ShadowCaster"}]}
---
interpolated vec3 place;
#ifdef VERTEX
void main() { place = LocalToWorld(vertexPosition); gl_Position = LocalToClip(vertexPosition); }
#elif defined(PASS_Caster)
void main() {}
#else
uniform sampler2DShadow _Shadows;
uniform mat4 _WorldToShadow;
void main() {
    vec3 inShadow = (_WorldToShadow * vec4(place, 1.0)).xyz * 0.5 + 0.5;
    fragmentColor = vec4(vec3(texture(_Shadows, inShadow - vec3(0.0, 0.0, 0.005))), 1.0);
}
#endif
)";
    const Ref<Material> material = Material::Create(Shader::Create(code));
    Add("Ground", Mesh::Plane(), material, {}).castsShadows = false;
    MeshRenderer& box = Add("Box", Mesh::Cube(), material, {-1, 2, 0});
    box.renderingLayers = 5;

    RenderContext context;
    context.SetCamera(camera);
    CullingResults results;
    CullingParameters parameters = CullingParameters::Of(camera);
    parameters.shadowDistance = 20;
    results.Find(parameters);
    const std::optional<ShadowView> view = results.FindShadowView(0, 0, 1, {}, 256, 0.1f);
    ASSERT_TRUE(view);
    const Ref<RenderTexture> map = RenderTexture::Create({256, 256, TextureFormat::Shadow, 16});
    const auto buffer = CommandBuffer::Take("Shadows");
    buffer->SetTarget(map);
    buffer->ClearTarget(ClearFlags::All);
    buffer->SetViewProjection(view->view, view->projection);
    context.Execute(*buffer);
    context.DrawShadows(results, *view, {.renderingLayers = 4});
    ShaderGlobals::Properties().SetTexture("_Shadows", Ref<Texture>(map));
    ShaderGlobals::Properties().SetMatrix("_WorldToShadow", view->projection * view->view);
    box.isForcedOff = true;    // so that only its shadow is visible
    Draw();
    // The light shines down and to the right, so the shadow is below the box's right side: at x = 1, from 0.5 to 1.5.
    const auto at = [&](Vector3 point) {
        const Vector3 pixel = camera.WorldToScreen(point);
        return PixelAt(static_cast<int>(pixel.x), static_cast<int>(pixel.y)).r;
    };
    EXPECT_EQ(at({1, 0, 0}), 0);
    EXPECT_EQ(at({-1, 0, 0}), 255);
    EXPECT_EQ(at({3, 0, 0}), 255);
}

TEST_F(PictureTest, ASkinFollowsItsBones) {
    AddCamera();
    Ref<Mesh> mesh = MakeAsset<Mesh>();
    mesh->Decode(Mesh::Quad()->Encode());
    mesh->bindPoses = {Matrix4(1.0f), Matrix4(1.0f)};
    mesh->boneWeights.assign(4, {{1, 0}, {1, 0}});
    SceneObject& object = SceneObject::Create("Skin");
    SceneObject &still = SceneObject::Create("Still", &object), &moving = SceneObject::Create("Moving", &object);
    SkinnedMeshRenderer& skin = *object.AddComponent<SkinnedMeshRenderer>();
    skin.mesh = mesh;
    skin.SetMaterial(Paint(red));
    skin.bones = {&still.GetTransform(), &moving.GetTransform()};
    skin.rootBone = &moving.GetTransform();
    object.GetTransform().SetPosition({0, 0, 1.5f});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(red));
    moving.GetTransform().SetLocalPosition({0.7f, 0, 0});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(black));
    EXPECT_EQ(PixelAt(26, 16), Color32(red));
    moving.GetTransform().SetLocalPosition({100, 0, 0});
    Draw();
    EXPECT_EQ(Graphics::GetFigures().draws, 0);    // its bounds have moved with it
    moving.GetTransform().SetLocalPosition({});
    skin.bones.clear();
    Draw();
    EXPECT_EQ(Graphics::GetFigures().draws, 0);    // without bones it is not drawn
}

TEST_F(PictureTest, ThePictureFileShowsTheScreenUpright) {
    AddCamera(red);
    Camera& upper = AddCamera(green);
    upper.depth = 1;
    upper.viewport = {0, 0.5f, 1, 0.5f};
    Draw();
    Graphics::Present();
    const Path file = Path(testing::TempDir()) / "screen.png";
    ASSERT_TRUE(Screen::SavePicture(file));
    const Ref<Texture> picture = Texture::Load(*ReadFile(file));
    std::filesystem::remove(file);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->GetWidth(), size);
    EXPECT_EQ(picture->GetPixels().front(), Color32(red));
    EXPECT_EQ(picture->GetPixels().back(), Color32(green));
    EXPECT_FALSE(Screen::SavePicture("/nowhere/screen.png"));
    EXPECT_TRUE(log.WarningsAndErrors().empty());
}

}    // namespace
}    // namespace engine
