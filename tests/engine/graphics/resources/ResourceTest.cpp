#include "engine/base/Base64.h"
#include "engine/graphics/GraphicsFixture.h"
#include "engine/graphics/resources/FrameBones.h"
#include "engine/graphics/shading/PreparedPass.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/graphics/shading/ShaderVariants.h"
#include "engine/object/Json.h"
#include "support/AllocationCounter.h"

namespace engine {
namespace {

class ResourceTest : public GraphicsFixture {
protected:
    ResourceTest() : GraphicsFixture(true) {}
};

TEST_F(ResourceTest, ASteadyFrameAllocatesNothing) {
    AddCamera();
    SceneObject::Create("Sun").AddComponent<Light>()->shadows = ShadowMode::Hard;
    const Ref<Material> material = Paint(red), glass = Paint(blue, "\"queue\": 3000");
    std::vector<Transform*> cubes;
    PropertyBlock block;
    block.SetFloat("_Value", 1);
    for (int i = 0; i < 50; ++i) {
        MeshRenderer& cube = Add("Cube", Mesh::Cube(), i % 3 ? material : glass, {0, 0, 10.0f + i});
        if (i % 5 == 0) cube.SetPropertyBlock(&block);
        cubes.push_back(&cube.GetTransform());
    }
    int before = 0;
    for (int frame = 0; frame < 5; ++frame) {
        before = CountAllocations();
        for (Transform* cube : cubes)
            cube->SetLocalPosition({frame * 0.1f, 0, 5 + (frame * 7 + cube->GetLocalPosition().z * 13) / 20});
        Draw();
        FinishDestroys();
    }
    EXPECT_EQ(CountAllocations(), before);
    EXPECT_EQ(Graphics::GetFigures().draws, 50);
}

TEST_F(ResourceTest, AProgramThatCanWaitIsNotCompiledInALongFrame) {
    Clock::SetStep(0.01);
    Shader::secondsForNewPrograms = 0.05;
    const Ref<Material> first = Paint(red, R"("keywords": ["SHINY"])"), second = Paint(blue), third = Paint(green);
    const auto prepare = [](const Ref<Material>& material, bool canWait) { return material->Prepare(0, 0, canWait).program; };
    Clock::BeginFrame();
    const ShaderProgram* const plain = prepare(first, true);
    EXPECT_TRUE(plain);
    Clock::Advance(0.1);
    EXPECT_FALSE(prepare(second, true));
    EXPECT_TRUE(prepare(third, false));
    // A material that has been drawn keeps its old program, and changes later.
    first->SetKeyword("SHINY", true);
    EXPECT_EQ(prepare(first, true), plain);
    Clock::BeginFrame();
    EXPECT_TRUE(prepare(second, true));
    EXPECT_NE(prepare(first, true), plain);
    Shader::secondsForNewPrograms = std::numeric_limits<double>::infinity();
    Clock::SetStep(0);
}

TEST_F(ResourceTest, AStepWithManyProgramsGetsThemOneAFrame) {
    AddCamera();
    Draw();
    const Ref<Material> glow = Paint(red, R"("keywords": ["SHINY"], "passes": [{"name": "A"}, {"name": "B"}, {"name": "C"}])");
    EXPECT_TRUE(ShaderVariants::AreReady(*glow));    // without a limit nothing waits
    Shader::secondsForNewPrograms = 0.05;
    for (const bool isShiny : {false, true}) {
        const auto isReady = [&] {    // the keyword is only on during this call
            ShaderGlobals::SetKeyword("SHINY", isShiny);
            const bool answer = ShaderVariants::AreReady(*glow);
            ShaderGlobals::SetKeyword("SHINY", false);
            return answer;
        };
        for (int missing = 3; missing > 0; --missing) {
            EXPECT_FALSE(isReady());
            const int before = Graphics::CountResources().programs;
            Draw();
            EXPECT_EQ(Graphics::CountResources().programs, before + 1);
        }
        EXPECT_FALSE(isReady()) << "its first draws have a frame of their own";
        Draw();
        EXPECT_TRUE(isReady());
    }
    Shader::secondsForNewPrograms = std::numeric_limits<double>::infinity();
}

TEST_F(ResourceTest, NothingStaysOnTheGpuWhenAScenesAssetsGo) {
    AddCamera();
    Draw();
    const Graphics::Counts before = Graphics::CountResources();
    for (int round = 0; round < 3; ++round) {
        {
            Ref<Mesh> mesh = MakeAsset<Mesh>();
            mesh->Decode(Mesh::Sphere()->Encode());
            const Ref<Material> material = Paint(red);
            material->properties.SetTexture("_MainTex", Texture::Create(64, 64));
            Add("Ball", mesh, material, {0, 0, 3});
            Draw();
            EXPECT_GT(Graphics::CountResources().meshes, before.meshes);
            EXPECT_GT(Graphics::CountResources().programs, before.programs);
        }
        DestroyNow(Scene::FindRoot("Ball"));
        FinishDestroys();
        EXPECT_EQ(Graphics::CountResources(), before);
    }
}

TEST_F(ResourceTest, AMeshIsDecodedCompletelyOrRefused) {
    const Ref<Mesh> sphere = Mesh::Sphere();
    const std::string bytes = sphere->Encode();
    Ref<Mesh> mesh = MakeAsset<Mesh>();
    ASSERT_TRUE(mesh->Decode(bytes));
    EXPECT_EQ(mesh->positions, sphere->positions);
    EXPECT_EQ(mesh->indices, sphere->indices);
    EXPECT_EQ(mesh->bounds, sphere->bounds);
    EXPECT_EQ(mesh->GetAttributeCount(), 4);
    for (std::size_t cut = 0; cut < bytes.size(); cut += 97) {
        EXPECT_FALSE(mesh->Decode(bytes.substr(0, cut)));
        EXPECT_EQ(mesh->GetVertexCount(), 0);
    }
    // Other damage may stay unnoticed, but must draw nothing outside of the lists.
    std::string damaged = bytes;
    for (std::size_t i = 8; i < damaged.size(); i += 3) {
        const char old = std::exchange(damaged[i], '\x7F');
        if (mesh->Decode(damaged)) mesh->GetGpu();
        for (const std::uint32_t index : mesh->indices) ASSERT_LT(index, mesh->positions.size());
        damaged[i] = old;
    }
    // Decoding removes references to bones for which the GPU has no room.
    Ref<Mesh> skin = MakeAsset<Mesh>();
    skin->bindPoses.resize(FrameBones::mostBones + 1, Matrix4(1.0f));
    skin->boneWeights = {{{FrameBones::mostBones - 1, FrameBones::mostBones}, {1}}};
    ASSERT_TRUE(mesh->Decode(skin->Encode()));
    EXPECT_THAT(mesh->boneWeights[0].bones, testing::ElementsAre(FrameBones::mostBones - 1, 0, 0, 0));
}

TEST_F(ResourceTest, AMeshOnTheGpuFreesItsListsButKeepsItsCounts) {
    Ref<Mesh> mesh = MakeAsset<Mesh>();
    mesh->Decode(Mesh::Cube()->Encode());
    mesh->isReadable = false;
    const std::size_t size = mesh->GetMemorySize();
    EXPECT_EQ(size, 24u * (12 + 12 + 16 + 8) + 36 * 2);
    mesh->GetGpu();
    EXPECT_EQ(mesh->positions.capacity() + mesh->indices.capacity(), 0u);
    EXPECT_EQ(mesh->GetVertexCount(), 24);
    EXPECT_EQ(mesh->GetAttributeCount(), 4);
    EXPECT_EQ(mesh->GetIndexCount(0), 36);
    EXPECT_EQ(mesh->GetIndexCount(1), 0);
    EXPECT_EQ(mesh->GetMemorySize(), size);
    EXPECT_EQ(mesh->GetSentPart(0).count, 36);
}

TEST_F(ResourceTest, ATextureOnTheGpuFreesItsPixels) {
    const Ref<Texture> texture = Texture::Create(64, 64);
    texture->isReadable = false;
    texture->GetGpu();
    EXPECT_EQ(texture->GetPixels().data(), nullptr);
}

TEST_F(ResourceTest, AWrongShaderHeadSaysWhere) {
    const std::pair<const char*, const char*> cases[] = {
        {"{}", ": a JSON head, a line with --- and code expected"},
        {"{\"nme\": \"a\"}\n---\n", ".nme: a shader has no such field"},
        {"{\"properties\": {\"_A\": \"whit\"}}\n---\n", ".properties: number"},
        {"{\"passes\": [{}, {\"cull\": \"Sideways\"}]}\n---\n",
         ".passes[1].cull: one of Off, Front, Back expected, found \"Sideways\""},
        {"{\"passes\": [{\"queue\": 1}]}\n---\n", ".passes[0].queue: a pass has no such field"},
        {"{\"blend\": \"Screen\"}\n---\n", ".blend: Off, Alpha, Add, Multiply or a list of factors expected"},
    };
    for (const auto& [text, message] : cases) {
        try {
            Shader::Create(text);
            ADD_FAILURE() << text;
        } catch (const ContentError& error) {
            EXPECT_THAT(error.what(), testing::StartsWith(message));
        }
    }
}

TEST_F(ResourceTest, PassesAboveTheGreatestLodAreSkipped) {
    const Ref<Shader> shader = Shader::Create(
        R"({"passes": [{"name": "Fine", "tag": "Forward", "lod": 300}, {"name": "Rough", "tag": "Forward", "lod": 100}]}
---
)");
    EXPECT_EQ(shader->FindPassByTag("Forward"), 0);
    Shader::SetGreatestLod(200);
    EXPECT_EQ(shader->FindPassByTag("Forward"), 1);
    EXPECT_EQ(shader->FindPass("Fine"), -1);
    Shader::SetGreatestLod(1000);
}

/// Finds textures and shaders for materials that are read.
class FewAssets final : public ReferenceResolver {
public:
    Object* FindAsset(const std::string& name, const TypeInfo& type) override {
        Object* found = nullptr;
        if (type.Is(TypeOf<Texture>())) found = Texture::Gray().Get();
        if (type.Is(TypeOf<Shader>())) found = shader.Get();
        return found ? found : throw ContentError(": no " + name);
    }
    std::string_view FindBytes(const Json&) override { return {}; }
    void FindInTree(const std::string&, const TypeInfo&, std::function<void(Object*)>) override {}
    Ref<Shader> shader;
};

TEST_F(ResourceTest, AMaterialReadsAllKindsOfValuesAndKnowsItsShadersDefaults) {
    FewAssets assets;
    assets.shader = Shader::Create(
        R"({"name": "Test", "queue": 2450, "properties": {"_MainTex": "white", "_Cutoff": 0.5, "_Mode": {"int": 3}}, "keywords": ["A"]}
---
)");
    Ref<Material> material = MakeAsset<Material>();
    ReadFields(material.Get(), TypeOf<Material>(), Json::parse(R"({
        "shader": "test", "floats": {"_Speed": 2}, "ints": {"_Mode": -2147483648}, "vectors": {"_MainTex_ST": [2, 3, 0, 0]},
        "colors": {"_Color": "#ff0000"}, "textures": {"_MainTex": "grey"}, "keywords": ["A", "", "B"]})"),
               assets);
    material->OnLoaded();
    EXPECT_EQ(material->GetFloat("_Speed"), 2);
    EXPECT_EQ(material->GetInt("_Mode"), std::numeric_limits<int>::min());
    EXPECT_EQ(material->GetFloat("_Cutoff"), 0.5f);
    EXPECT_EQ(material->GetTextureScale("_MainTex"), Vector2(2, 3));
    EXPECT_EQ(material->GetColor("_Color"), red);
    EXPECT_EQ(material->GetTexture("_MainTex"), Texture::Gray());
    EXPECT_EQ(material->GetKeywords(), (std::vector<Keyword>{"A", "B"}));
    EXPECT_EQ(material->GetRenderQueue(), 2450);
    EXPECT_TRUE(material->HasProperty("_Cutoff"));
    EXPECT_FALSE(material->HasProperty("_Speed"));    // set, but not declared by the shader
    EXPECT_EQ(material->GetTextureProperties(), std::vector<PropertyId>{"_MainTex"});

    const Ref<Material> copy = material->Copy();
    copy->SetRenderQueue(3000);
    copy->SetKeyword("A", false);
    copy->properties.SetFloat("_Speed", 5);
    EXPECT_EQ(material->GetRenderQueue(), 2450);
    EXPECT_TRUE(material->IsKeywordEnabled("A"));
    EXPECT_EQ(material->GetFloat("_Speed"), 2);
    EXPECT_EQ(copy->GetInt("_Mode"), std::numeric_limits<int>::min());
}

TEST_F(ResourceTest, BytesThatAreNoPictureChangeNothing) {
    EXPECT_FALSE(Texture::Load("no picture"));
    EXPECT_FALSE(Texture::Load(""));
    Ref<Texture> texture = Texture::Create(4, 2);
    EXPECT_FALSE(texture->LoadImage("\x89PNG\r\n\x1a\n cut"));
    EXPECT_EQ(texture->GetWidth(), 4);
    const Color32 pixel;
    EXPECT_THROW(texture->SetPixels(3, 0, 2, 1, &pixel), std::out_of_range);
    EXPECT_THROW(texture->SetPixels(std::span(&pixel, 1)), std::invalid_argument);
    EXPECT_EQ(texture->GetMemorySize(), 32u);
}

TEST_F(ResourceTest, AGreyPictureMayHaveATransparentColor) {
    const Ref<Texture> texture = Texture::Load(
        *FromBase64("iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAAAAABX3VL4AAAAAnRSTlMAAHaTzTgAAAAOSURBVHicY2D4z9DAAAAFAgGAuc3DGgAA"
                    "AABJRU5ErkJggg=="));
    const Color32 clear(0, 0, 0, 0), grey(128, 128, 128);
    EXPECT_THAT(texture->GetPixels(), testing::ElementsAre(grey, clear, clear, Color32(white)));
}

TEST_F(ResourceTest, AJpegMayHavePrintingColors) {
    // One pixel with cyan 200, magenta 100, yellow 50 and black 128, where 255 means no ink.
    const Ref<Texture> texture = Texture::Load(*FromBase64(
        "/9j/7gAOQWRvYmUAZAAAAAAA/9sAQwABAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQ"
        "EBAQEB/8AAFAgAAQABBEMRAE0RAFkRAEsRAP/EABYAAQEBAAAAAAAAAAAAAAAAAAoACP/EABQQAQAAAAAAAAAAAAAAAAAAAAD/2gAOBEMATQBZ"
        "AEsAAD8ASAw+Men/2Q=="));
    ASSERT_EQ(texture->GetPixels().size(), 1u);
    const Color32 pixel = texture->GetPixels()[0];
    EXPECT_NEAR(pixel.r, 100, 2);
    EXPECT_NEAR(pixel.g, 50, 2);
    EXPECT_NEAR(pixel.b, 25, 2);
    EXPECT_EQ(pixel.a, 255);
}

TEST_F(ResourceTest, PicturesOfOldFormatsAreRefused) {
    EXPECT_FALSE(Texture::Load(*FromBase64("R0lGODlhAQABAIAAAP///wAAACH5BAEAAAAALAAAAAABAAEAAAICRAEAOw=="))) << "a GIF";
}

TEST_F(ResourceTest, CamerasTurnPointsIntoPixelsAndBack) {
    Camera& camera = AddCamera();
    camera.viewport = {0.5f, 0, 0.5f, 1};
    camera.GetTransform().SetPosition({1, 2, 3});
    camera.GetTransform().SetEuler({0, 90, 0});    // looks along +x
    for (const bool isOrthographic : {false, true}) {
        camera.isOrthographic = isOrthographic;
        const Vector3 ahead = camera.WorldToScreen({6, 2, 3});
        EXPECT_TRUE(IsSame(ahead, {24, 16, 5})) << ahead.x << " " << ahead.y << " " << ahead.z;
        EXPECT_GT(camera.WorldToScreen({6, 2, 2}).x, 24);    // its right is -z
        EXPECT_GT(camera.WorldToScreen({6, 3, 3}).y, 16);
        const Vector3 point(7, 2.5f, 2.5f);
        EXPECT_LT(glm::distance(camera.ScreenToWorld(camera.WorldToScreen(point)), point), 1e-3f);
        const Ray ray = camera.ScreenToRay(Vector2(camera.WorldToScreen(point)));
        EXPECT_LT(glm::length(glm::cross(point - ray.origin, ray.direction)), 1e-3f);
    }
    EXPECT_LT(camera.WorldToScreen({-4, 2, 3}).z, 0);    // behind
}

TEST_F(ResourceTest, AnObliqueProjectionCutsAtItsPlane) {
    const Camera& camera = AddCamera();
    // In camera space, which looks along -z: keep what is farther than 5.
    const Matrix4 projection = camera.GetObliqueProjection({0, 0, -1, -5});
    const auto depthAt = [&](float distance) {
        const Vector4 clip = projection * Vector4(0.5f, 0.3f, -distance, 1);
        return clip.z / clip.w;
    };
    EXPECT_NEAR(depthAt(5), -1, 1e-4);
    EXPECT_LT(depthAt(4.9f), -1);
    EXPECT_GT(depthAt(5.1f), -1);
    EXPECT_LE(depthAt(900), 1);
}

}    // namespace
}    // namespace engine
