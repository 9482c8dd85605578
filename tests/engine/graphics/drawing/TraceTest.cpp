/*
 * Renders small scenes and compares what was drawn, in which order and how often, with what is
 * expected. Some tests add meshes with names of their own, render a frame with the trace directed
 * into a string and compare the names found there. Others drive a RenderContext and CullingResults
 * by hand to look at filters, lights, shadows and temporary textures, and the last one logs the
 * calls that a pipeline receives. The trace target, the clock step and the active pipeline are
 * static state, so the tests set them back after use.
 */
#include "engine/base/Text.h"
#include "engine/graphics/GraphicsFixture.h"
#include "engine/graphics/drawing/RenderPipeline.h"
#include "engine/graphics/shading/ShaderGlobals.h"

namespace engine {
namespace {

/// Checks in the trace what is drawn, when and how often.
class TraceTest : public GraphicsFixture {
protected:
    TraceTest() : GraphicsFixture(true) {}

    /// The names of the meshes that one frame draws, in order.
    static std::vector<std::string> Drawn() {
        std::string trace;
        // The trace goes to a local string, so it has to be switched off again before this
        // function returns and the string is gone.
        RenderTrace::WriteTo(&trace);
        Draw();
        RenderTrace::WriteTo(nullptr);
        std::vector<std::string> names;
        // Trim takes off the indentation, so "  draw Cube Plain:DefaultUnlit x3" gives "Cube".
        // Instanced copies that share a line count once, and a mesh name must not contain a space,
        // or only its first word is returned.
        for (const std::string& line : Split(trace, '\n'))
            if (const std::string_view text = Trim(line); text.starts_with("draw ")) names.push_back(Split(text, ' ')[1]);
        return names;
    }

    /// A cube that has its own name in the trace.
    static MeshRenderer& AddNamed(const std::string& name, Vector3 position, const Ref<Material>& material = Paint(red)) {
        // The name goes to a copy made by encoding and decoding, so the mesh that Mesh::Cube()
        // returns keeps its own name.
        Ref<Mesh> mesh = MakeAsset<Mesh>();
        mesh->Decode(Mesh::Cube()->Encode());
        mesh->name = name;
        return Add(name, mesh, material, position);
    }
};

using testing::ElementsAre;
using testing::IsEmpty;

std::string TraceOfOneFrame() {
    std::string trace;
    RenderTrace::WriteTo(&trace);
    Graphics::Render();
    RenderTrace::WriteTo(nullptr);
    // The first line differs from frame to frame and would spoil a comparison of two runs. Without
    // a line break, find returns npos, npos + 1 wraps to 0 and the whole text is kept.
    return trace.substr(trace.find('\n') + 1);    // without the frame number
}

TEST_F(TraceTest, IsTheSameWithAndWithoutAGpu) {
    std::string traces[2];
    // The flag is also the index: traces[1] comes from the silent device and traces[0] from the
    // other. The scene is built anew in each round and cleared at its end, so that the second
    // trace does not contain the objects of the first.
    for (const bool isSilent : {true, false}) {
        Start(isSilent);
        AddCamera().clearMode = CameraClear::Sky;
        SceneObject::Create("Sun").AddComponent<Light>();
        RenderSettings::Current().sky = Paint(blue);
        const Ref<Material> copied = Paint(red);
        // Instancing joins the three cubes at distances 5, 6 and 7 into the single line that ends
        // in x3.
        copied->isInstanced = true;
        for (int i = 0; i < 3; ++i) Add("Copy", Mesh::Cube(), copied, {0, 0, 5.0f + i});
        // A shader with an unusable body must still leave a draw line, the second Cube below, or
        // the traces of the two devices would differ.
        Add("Broken", Mesh::Cube(), Material::Create(PlainShader("", "nonsense")), {0, 0, 5});
        // Queue 3000 lies in the range 2501 to 5000, so the sphere is drawn after the sky.
        Add("Glass", Mesh::Sphere(), Paint(green, "\"queue\": 3000"), {0, 0, 4});
        traces[isSilent] = TraceOfOneFrame();
        Scene::Clear();
    }
    EXPECT_EQ(traces[0], traces[1]);
    // The fixed text catches a change that alters both traces in the same way, which comparing
    // them with each other cannot show.
    EXPECT_EQ(traces[1], R"(camera Camera 32x32
buffer Begin camera
  target camera target
  clear color 0 0 0 1 depth stencil
  global _MainLightDirection 0 0 -1 0
  global _MainLightColor 1 1 1 1
  global _AmbientLight 0.35 0.4 0.45 1 0.35 0.4 0.45 1 0.35 0.4 0.45 1
renderers Forward DefaultUnlit queues 0 to 2500
  draw Cube Plain:DefaultUnlit x3
  draw Cube Plain:DefaultUnlit
sky Plain:DefaultUnlit
renderers Forward DefaultUnlit queues 2501 to 5000
  draw Sphere Plain:DefaultUnlit
)");
}

TEST_F(TraceTest, OnlyWhatACameraLooksAtIsDrawn) {
    Camera& camera = AddCamera();
    // Bits 0 and 5 let through the default layer and layer 5, so Layer5 is drawn and Layer6, at
    // the same place, is not.
    camera.cullingMask = {1 << 0 | 1 << 5};
    AddNamed("Seen", {0, 0, 5});
    AddNamed("Edge", {-3.2f, 0, 5});    // its middle is outside
    AddNamed("Behind", {0, 0, -5});
    AddNamed("Beside", {20, 0, 5});
    AddNamed("Far", {0, 0, 2000});
    AddNamed("Layer5", {0, 0, 6}).owner.SetLayer(5);
    AddNamed("Layer6", {0, 0, 6}).owner.SetLayer(6);
    AddNamed("ForcedOff", {0, 0, 5}).isForcedOff = true;
    AddNamed("Disabled", {0, 0, 5}).SetEnabled(false);
    AddNamed("Inactive", {0, 0, 5}).owner.SetActive(false);
    AddNamed("NoMaterial", {0, 0, 5}, nullptr);
    // The mesh belongs to the MeshFilter, so the renderer itself stays enabled and has a material,
    // but nothing to draw.
    AddNamed("NoMesh", {0, 0, 5}).owner.GetComponent<MeshFilter>()->mesh = nullptr;
    EXPECT_THAT(Drawn(), testing::UnorderedElementsAre("Seen", "Edge", "Layer5"));

    // The camera turns, but still culls by what it saw before.
    camera.SetCullingMatrix(camera.GetCullingMatrix());
    // The culling matrix has to be stored before this turn, as afterwards it would already
    // describe the new view.
    camera.GetTransform().SetEuler({0, 180, 0});
    EXPECT_THAT(Drawn(), testing::Contains("Seen"));
    // An empty value drops the stored matrix. Culling follows the camera again, which now looks
    // along negative z, where only Behind stands.
    camera.SetCullingMatrix({});
    EXPECT_THAT(Drawn(), ElementsAre("Behind"));
}

TEST_F(TraceTest, OpaqueThingsComeByQueueAndTransparentOnesFromTheBack) {
    AddCamera();
    const std::string transparent = "\"queue\": 3000";
    AddNamed("NearGlass", {0, 0, 5}, Paint(red, transparent));
    AddNamed("FarGlass", {0, 0, 9}, Paint(red, transparent));
    AddNamed("OnTop", {0, 0, 20}, Paint(red, transparent)).sortingOrder = 1;
    // This value and the layers of Highest and Lowest do not fit into 16 bits, so a sort key that
    // cuts them short can put these objects in the wrong place.
    AddNamed("Below", {0, 0, 3}, Paint(red, transparent)).sortingOrder = -70000;
    AddNamed("Above", {0, 0, 21}, Paint(red, transparent)).sortingLayer = 1;
    AddNamed("Highest", {0, 0, 22}, Paint(red, transparent)).sortingLayer = std::numeric_limits<int>::max();
    AddNamed("Lowest", {0, 0, 2}, Paint(red, transparent)).sortingLayer = -70000;
    AddNamed("LastGlass", {0, 0, 30}, Paint(red, "\"queue\": 3001"));
    AddNamed("Late", {0, 0, 4}, Paint(red, "\"queue\": 2400"));
    AddNamed("Far", {0, 0, 100});
    AddNamed("Near", {0, 0, 4});
    // Near and Far share a queue and come front to back, then Late with its higher queue. For the
    // transparent ones the sorting layer counts first, then the sorting order, then the queue,
    // then the distance from the back. So LastGlass, the farthest of those with layer and order 0,
    // still follows NearGlass because 3001 is above 3000, and Below comes before FarGlass though
    // it is nearer.
    EXPECT_THAT(Drawn(), ElementsAre("Near", "Far", "Late", "Lowest", "Below", "FarGlass", "NearGlass", "LastGlass", "OnTop",
                                     "Above", "Highest"));
}

TEST_F(TraceTest, AFilterTakesQueuesLayersMasksAndTags) {
    Camera& camera = AddCamera();
    const std::string depthToo = R"("passes": [{"tag": "Forward"}, {"tag": "DepthOnly"}])";
    AddNamed("Plain", {0, 0, 5}, Paint(red, depthToo));
    AddNamed("Late", {0, 0, 5}, Paint(red, depthToo + ", \"queue\": 2450"));
    AddNamed("Masked", {0, 0, 5}, Paint(red, depthToo)).renderingLayers = 8;
    AddNamed("Layered", {0, 0, 5}, Paint(red, depthToo)).owner.SetLayer(3);
    // Without the depthToo passes this material has no DepthOnly pass, so it must be missing from
    // the lists for that tag.
    AddNamed("NoDepth", {0, 0, 5});

    RenderContext context;
    CullingResults results;
    context.SetCamera(camera);
    // Culling runs once, and all the draws below choose from these same results, so differences
    // between them come from the settings and filters alone.
    results.Find(CullingParameters::Of(camera));
    const PassTag depthOnly = "DepthOnly", both[] = {"DepthOnly", "Forward"};
    const auto drawn = [&](DrawSettings settings, DrawFilter filter) {
        std::string trace;
        RenderTrace::WriteTo(&trace);
        // Without sorting, the lines come in the order in which the objects were added, which the
        // expected lists rely on.
        settings.sorting = Sorting::None;
        context.DrawRenderers(results, settings, filter);
        RenderTrace::WriteTo(nullptr);
        std::vector<std::string> lines = Split(trace, '\n');
        // The first line is the heading of the renderer list, and the last is the empty piece
        // after the final line break. What remains is shortened, so "  draw Late Plain:DepthOnly"
        // becomes "Late DepthOnly".
        lines.erase(lines.begin());
        lines.pop_back();
        for (std::string& line : lines) line = Replace(Replace(line, "  draw ", ""), "Plain:", "");
        return lines;
    };
    const std::span<const PassTag> one(&depthOnly, 1);
    EXPECT_THAT(drawn({.tags = one}, {}),
                ElementsAre("Plain DepthOnly", "Late DepthOnly", "Masked DepthOnly", "Layered DepthOnly"));
    // The queue limit drops Late, whose queue is 2450, and the rendering layer mask 1 drops
    // Masked, which has only bit 8.
    EXPECT_THAT(drawn({.tags = one}, {.highestQueue = 2449, .renderingLayers = 1}),
                ElementsAre("Plain DepthOnly", "Layered DepthOnly"));
    // The lower limit is inclusive: Late has exactly this queue.
    EXPECT_THAT(drawn({.tags = one}, {.lowestQueue = 2450}), ElementsAre("Late DepthOnly"));
    EXPECT_THAT(drawn({.tags = one}, {.layers = {1 << 3}}), ElementsAre("Layered DepthOnly"));
    // An object is drawn once for each tag that its material has a pass for, in the order of the
    // tags.
    EXPECT_THAT(drawn({.tags = both}, {.layers = {1 << 3}}), ElementsAre("Layered DepthOnly", "Layered Forward"));
    const Ref<Material> override = Material::Create(Shader::Create("{\"name\": \"Override\"}\n---\n"));
    // The override replaces the object's own passes, so two matching tags still give one draw.
    EXPECT_THAT(drawn({.tags = both, .overrideMaterial = override}, {.layers = {1 << 3}}),
                ElementsAre("Layered Override:DefaultUnlit"));
    // Pass -1 stands for the whole material and appears in the trace as "all".
    EXPECT_THAT(drawn({.tags = one, .overrideMaterial = override, .overridePass = -1}, {.layers = {1 << 3}}),
                ElementsAre("Layered Override:all"));
}

/// Imitates a canvas: batches at one distance, drawn for one camera or on top of all cameras.
class Batches final : public DrawSource {
public:
    explicit Batches(const Camera* camera) : camera(camera) { SetShown(true); }
    void AddTo(DrawList& list) override {
        // A list without a camera is the one drawn on top, so a source made with nullptr fills
        // only that list, and any other source only the list of its own camera.
        if (list.camera != camera) return;
        for (const Ref<Mesh>& mesh : meshes) {
            DrawItem& item = list.Add({{static_cast<float>(meshes.size()), 0, 3}, {1, 1, 1}});
            item.mesh = mesh.Get();
            // The size is read after Add, so neighbouring batches alternate between the two
            // materials. Sorting by material would pull them apart and show up as a wrong order.
            item.material = materials[list.items.size() % 2].Get();
            // All batches lie at the same distance, so only keepsOrder can decide their order.
            item.sortPoint = {0, 0, 3};
            item.keepsOrder = true;
        }
    }
    const Camera* camera;
    std::vector<Ref<Mesh>> meshes;
    Ref<Material> materials[2];
};

TEST_F(TraceTest, BatchesOfACanvasKeepTheirOrderInTheirCameraOnly) {
    Camera& camera = AddCamera();
    AddCamera();
    Batches canvas(&camera), overlay(nullptr);
    for (Ref<Material>& material : canvas.materials) material = Paint(red, "\"queue\": 3000");
    // The overlay uses the same two materials in swapped places.
    overlay.materials[0] = canvas.materials[1];
    overlay.materials[1] = canvas.materials[0];
    for (int i = 0; i < 20; ++i) {
        Ref<Mesh> mesh = MakeAsset<Mesh>();
        mesh->name = std::to_string(i);
        (i < 18 ? canvas : overlay).meshes.push_back(mesh);
    }
    AddNamed("Glass", {0, 0, 1}, Paint(red, "\"queue\": 3000")).sortingOrder = 1;
    std::vector<std::string> expected;
    for (int i = 0; i < 18; ++i) expected.push_back(std::to_string(i));
    // The first camera draws batches 0 to 17 and then Glass, whose sorting order is higher. The
    // second camera draws only Glass, and the overlay's 18 and 19 follow once, after both cameras.
    for (const char* rest : {"Glass", "Glass", "18", "19"}) expected.emplace_back(rest);
    EXPECT_EQ(Drawn(), expected);
}

TEST_F(TraceTest, ACameraKnowsTheLightsInItsViewNearOnesFirst) {
    Camera& camera = AddCamera();
    const auto addLight = [](const char* name, LightType type, Vector3 position, float range) {
        Light& light = *SceneObject::Create(name).AddComponent<Light>();
        light.type = type;
        light.range = range;
        light.GetTransform().SetPosition(position);
    };
    // The far lamp is added first, so the expected order cannot come from the order of creation.
    addLight("FarLamp", LightType::Point, {0, 0, 50}, 5);
    addLight("NearLamp", LightType::Point, {0, 0, 10}, 5);
    addLight("Behind", LightType::Point, {0, 0, -20}, 5);
    // A directional light reaches everywhere, so its place far behind the camera and its short
    // range must not exclude it. The lamp at -20 with range 5 ends at -15 and is left out.
    addLight("Sun", LightType::Directional, {0, 0, -500}, 1);
    RenderContext context;
    CullingResults results;
    results.Find(CullingParameters::Of(camera));
    std::vector<std::string> names;
    for (const VisibleLight& light : results.lights) names.push_back(light.light->owner.name);
    EXPECT_THAT(names, ElementsAre("Sun", "NearLamp", "FarLamp"));
}

TEST_F(TraceTest, ShadowsComeFromCastersInReachAlsoBehindTheCamera) {
    Camera& camera = AddCamera();
    AddNamed("Behind", {0, 0, -10});
    AddNamed("Far", {0, 0, 100});
    AddNamed("NoCaster", {0, 0, 5}).castsShadows = false;
    Light& sun = *SceneObject::Create("Sun").AddComponent<Light>();
    RenderContext context;
    CullingResults results;
    CullingParameters parameters = CullingParameters::Of(camera);
    // Far, at 100, is beyond this distance, and NoCaster casts nothing, which leaves Behind as the
    // only caster.
    parameters.shadowDistance = 50;
    // Culling is repeated on each call, so that changes to the light since the last call are taken
    // into account.
    const auto find = [&] {
        results.Find(parameters);
        return results.FindShadowView(0, 0, 1, {}, 512, 0.2f);
    };
    EXPECT_FALSE(find());    // the light casts no shadows
    sun.shadows = ShadowMode::Hard;
    const std::optional<ShadowView> view = find();
    ASSERT_TRUE(view);
    // The centre is exactly that of Behind. Any other caster in the bounds would move it.
    EXPECT_EQ(results.casterBounds->center, Vector3(0, 0, -10));
    // The caster is inside the view, though far in front of the part that the camera sees.
    EXPECT_TRUE(IsInside(PlanesOf(view->projection * view->view), *results.casterBounds));

    // Moving the camera a little moves the view in whole texels.
    camera.GetTransform().SetPosition({0.01f, 0.03f, 0});
    const std::optional<ShadowView> moved = find();
    // With another radius the texels would have another size, and the shift could not be counted
    // in them.
    EXPECT_EQ(moved->radius, view->radius);
    // The view is 2 * radius wide and 512 texels across. A shift by a fraction of a texel would
    // make shadow edges flicker as the camera moves.
    const float texel = 2 * view->radius / 512;
    const Vector3 way = (moved->center - view->center) / texel;
    // The sun is not turned and shines along z, so x and y are the sides of the shadow map. Depth
    // needs no rounding and is not checked.
    EXPECT_NEAR(way.x, std::round(way.x), 1e-2);
    EXPECT_NEAR(way.y, std::round(way.y), 1e-2);
}

TEST_F(TraceTest, NamedTemporariesKeepTheirContentUntilTheCameraIsDone) {
    RenderContext context;
    context.BeginCamera(AddCamera());
    const auto buffer = CommandBuffer::Take("Temporaries");
    buffer->TakeTemporary("_Grab", {.width = 8, .height = 8});
    context.Execute(*buffer);
    const Ref<Texture> texture = context.Resolve(TargetId::Named("_Grab"));
    ASSERT_TRUE(texture);
    // Taking a named temporary also sets it as the global shader texture of that name.
    EXPECT_EQ(ShaderGlobals::Properties().GetTexture("_Grab"), texture);
    // Running the same commands again must find the texture already taken under this name, not
    // borrow a second one.
    context.Execute(*buffer);
    EXPECT_EQ(context.Resolve(TargetId::Named("_Grab")), texture);
    EXPECT_EQ(RenderTexturePool::CountLent(), 1);
    context.EndCamera();
    EXPECT_EQ(RenderTexturePool::CountLent(), 0);

    // It is lent again as the same object, or freed after a second.
    EXPECT_EQ(Ref<Texture>(RenderTexturePool::Take({.width = 8, .height = 8})), texture);
    // The cast holds because the pool itself has just handed out this same object.
    RenderTexturePool::Return(static_cast<RenderTexture*>(texture.Get()));
    // Two frames of 0.6 seconds bring the unused time to 0.6 and then 1.2, on either side of the
    // one second limit. After FinishDestroys the reference itself tests as false, though nobody
    // reset it.
    Clock::SetStep(0.6);
    for (const bool isThere : {true, false}) {
        Clock::BeginFrame();
        RenderTexturePool::FreeUnused();
        FinishDestroys();
        EXPECT_EQ(static_cast<bool>(texture), isThere);
    }
    // The clock is shared, so the fixed step must not stay on for later tests.
    Clock::SetStep(0);

    RenderTexturePool::Take({.width = 8, .height = 8});    // its borrower forgets it at once
    FinishDestroys();
    EXPECT_EQ(RenderTexturePool::CountLent(), 0);
}

class CountingAsset final : public RenderPipelineAsset {
public:
    // The test calls this before it makes the first asset of this type.
    static void Describe() { Description<CountingAsset>("CountingAsset").Base<RenderPipelineAsset>(); }
    struct Pipeline final : RenderPipeline {
        // The pipeline writes into the asset's own list, so creation, frames and disposal appear
        // there in one sequence.
        explicit Pipeline(std::vector<std::string>& calls) : calls(calls) {}
        void Render(RenderContext&, std::span<Camera* const> cameras) override {
            // The call is logged before the throw, so a frame that fails is still in the list.
            calls.push_back("render " + std::to_string(cameras.size()));
            if (cameras.size() > 1) throw std::runtime_error("too many");
        }
        void Dispose() override { calls.emplace_back("dispose"); }
        std::vector<std::string>& calls;
    };
    std::unique_ptr<RenderPipeline> CreatePipeline() override {
        calls.emplace_back("create");
        return std::make_unique<Pipeline>(calls);
    }
    std::vector<std::string> calls;
};

TEST_F(TraceTest, ThePipelineIsMadeAtItsFirstFrameAndDisposedAtOnce) {
    CountingAsset::Describe();
    Ref<CountingAsset> asset = MakeAsset<CountingAsset>();
    RenderPipelineAsset::SetActive(asset);
    EXPECT_THAT(asset->calls, IsEmpty());
    Draw();    // also without a camera
    Camera& camera = AddCamera();
    Draw();
    RenderPipelineAsset::SetActive(asset);    // the same: nothing happens
    camera.Render();
    AddCamera();
    Draw();    // throws, which costs only this frame
    EXPECT_EQ(log.WarningsAndErrors().size(), 1u);
    // The camera with a target is rendered in a call of its own before the two that draw to the
    // screen. This frame therefore logs "render 1" and then "render 2", which throws again.
    AddCamera().target = RenderTexture::Create({4, 4});
    Draw();
    // Here "dispose" has to be logged without another frame being drawn.
    RenderPipelineAsset::SetActive(nullptr);
    EXPECT_THAT(asset->calls,
                ElementsAre("create", "render 0", "render 1", "render 1", "render 2", "render 1", "render 2", "dispose"));

    // When an asset is unloaded, its pipeline is disposed, at the latest when the next frame is drawn.
    RenderPipelineAsset::SetActive(asset);
    Draw();
    // The asset is destroyed while it is still active, and the frame after it must cope with that
    // and leave no active asset.
    DestroyNow(asset);
    Draw();
    EXPECT_FALSE(RenderPipelineAsset::GetActive());
}

}    // namespace
}    // namespace engine
