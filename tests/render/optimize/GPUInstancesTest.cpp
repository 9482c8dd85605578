/*
 * Compares batches of instances with the same boxes drawn as single renderers, and counts the
 * draws and buffers that a batch takes. Places and LightmapPlaces produce the input,
 * PictureOfRenderers draws the reference picture, and AddBatch hands the same matrices to
 * GPUInstances. That registry is shared by the whole process, so the fixture collects the keys and
 * removes them at the end. The last test goes through the SRPScene component, read from JSON,
 * whose batches are drawn while its object is active.
 */
#include "engine/content/TreeReader.h"
#include "engine/object/Json.h"
#include "render/PictureFixture.h"
#include "render/optimize/DescribeOptimize.h"
#include "render/optimize/instancing/GPUInstances.h"
#include "render/optimize/instancing/SRPScene.h"
#include "support/AllocationCounter.h"

namespace client {
namespace {

class GPUInstancesTest : public PictureFixture {
protected:
    GPUInstancesTest() {
        DescribeOptimize();
        AddLight(LightType::Directional, {}, {0.3f, -1, 0.5f}).intensity = 0.7f;
        // Different shades of red and green, so that each part of the lightmap looks different.
        const Ref<Texture> lightmap = Texture::Create(16, 16);
        std::vector<Color32> pixels;
        // Red follows the column and green the row: pixel 35 is in column 3 of row 2 and gets (48,
        // 32, 128).
        for (int i = 0; i < 256; ++i) pixels.emplace_back(i % 16 * 16, i / 16 * 16, 128);
        lightmap->SetPixels(pixels);
        // Without blending between texels, a wrong offset gives a clearly different color.
        lightmap->filter = TextureFilter::Point;
        // The lightmap has index 1 and index 0 is empty, so a batch that ignored its index would
        // look wrong.
        RenderSettings::Current().lightmaps = {nullptr, lightmap};
        // CountDraws searches the trace for this name.
        box->name = "Box";
        box->positions = Mesh::Cube()->positions;
        box->normals = Mesh::Cube()->normals;
        box->uvs[0] = box->uvs[1] = Mesh::Cube()->uvs[0];
        box->SetIndices(Mesh::Cube()->indices);
        box->MarkChanged();
    }
    ~GPUInstancesTest() override {
        // Some tests have removed their keys already. Removing a key again has no effect.
        for (const int key : keys) GPUInstances::Instance().RemoveInstancing(key);
        RenderSettings::Current().lightmaps.clear();
    }

    /// Rows of boxes, each with its own rotation and size.
    static std::vector<Matrix4> Places(int count, bool isMirrored) {
        std::vector<Matrix4> places;
        // One more than the whole part of the root, so the grid has room for all: 30 boxes give 5
        // + 1 = 6 in a row and 5 rows.
        const int row = static_cast<int>(std::sqrt(count)) + 1;
        for (int i = 0; i < count; ++i) {
            const float x = static_cast<float>(i % row) / row - 0.5f, y = static_cast<float>(i / row) / row - 0.5f,
                        part = 1.0f / row;
            // The sizes repeat in five steps, from 4 to 8 parts of a row. A mirrored place has a
            // negative scale in x alone, which reverses the winding of its triangles.
            places.push_back(Pose({x * 18, y * 10, 10 + x * 4}, FromEuler({i * 7.0f, i * 13.0f, 0}),
                                  Vector3(isMirrored ? -1 : 1, 1, 1) * part * (4.0f + i % 5)));
        }
        return places;
    }
    static std::vector<Vector4> LightmapPlaces(std::size_t count) {
        std::vector<Vector4> places;
        // The scale of 0.06 is less than the width of a texel, 1 / 16 = 0.0625, so a box with
        // coordinates from 0 to 1 stays within one texel. The places repeat after 256.
        for (std::size_t i = 0; i < count; ++i) places.emplace_back(0.06f, 0.06f, i % 16 / 16.0f, i / 16 % 16 / 16.0f);
        return places;
    }
    std::vector<Color32> PictureOfRenderers(const std::vector<Matrix4>& places, int lightmap,
                                            const std::vector<Vector4>& lightmapPlaces) {
        SceneObject& all = SceneObject::Create("All");
        for (std::size_t i = 0; i < places.size(); ++i) {
            MeshRenderer& renderer = Add("Single", box, lit, Vector3(places[i][3]));
            // Takes the matrix apart into rotation and scale. A quaternion cannot hold a
            // reflection, so the first axis of a mirrored matrix is turned back before the
            // conversion, and the sign goes into the scale instead. One length is enough for the
            // three axes because Places scales them equally.
            const glm::mat3 axes(places[i]);
            const float mirror = IsMirrored(places[i]) ? -1.0f : 1.0f, scale = glm::length(axes[0]);
            renderer.GetTransform().SetRotation(glm::quat_cast(glm::mat3(axes[0] * mirror, axes[1], axes[2]) / scale));
            renderer.GetTransform().SetLocalScale({scale * mirror, scale, scale});
            renderer.lightmap = lightmap;
            if (i < lightmapPlaces.size()) renderer.lightmapPlace = lightmapPlaces[i];
            renderer.owner.SetParent(&all);
        }
        const std::vector<Color32> picture = Picture("renderers");
        // The single boxes must be gone before the batch is drawn, or they would show up in its
        // picture as well.
        DestroyNow(&all);
        return picture;
    }
    int AddBatch(const std::vector<Matrix4>& places, bool isMirrored = false, int lightmap = -1,
                 const std::vector<Vector4>& lightmapPlaces = {}) {
        keys.push_back(GPUInstances::Instance().AddInstancing(box, lit, places, isMirrored, lightmap, lightmapPlaces));
        return keys.back();
    }
    static int CountDraws(const std::string& trace) {
        int count = 0;
        for (std::size_t at = trace.find("draw Box"); at != std::string::npos; at = trace.find("draw Box", at + 1)) ++count;
        return count;
    }

    Ref<Material> lit = Material::Create(SampleShader("Lit"));
    Ref<Mesh> box = MakeAsset<Mesh>();
    std::vector<int> keys;
};

TEST_F(GPUInstancesTest, ABatchLooksLikeSingleRenderers) {
    struct Case {
        const char* name;
        int count, draws;
        bool isMirrored, hasLightmap;
        std::size_t lightmapPlaces;
    };
    // Without a lightmap, 5000 boxes fit into one draw. With one they are split: 5 draws for 5000
    // and 2 for 1100 mean a limit of 1000 to 1099 boxes for a draw. The short table ends 50 places
    // before the boxes do, and the rest must look like renderers whose place was not set.
    for (const Case& one : {Case{"plain", 30, 1, false, false, 0}, Case{"mirrored", 30, 1, true, false, 0},
                            Case{"lightmapped", 30, 1, false, true, 30}, Case{"many", 5000, 1, false, false, 0},
                            Case{"many with lightmaps", 5000, 5, false, true, 5000},
                            Case{"short table", 1100, 2, false, true, 1050}, Case{"no table", 30, 1, false, true, 0}}) {
        const std::vector<Matrix4> places = Places(one.count, one.isMirrored);
        const std::vector<Vector4> lightmapPlaces = LightmapPlaces(one.lightmapPlaces);
        const int lightmap = one.hasLightmap ? 1 : -1;
        const std::vector<Color32> expected = PictureOfRenderers(places, lightmap, lightmapPlaces);
        const int key = AddBatch(places, one.isMirrored, lightmap, lightmapPlaces);
        const std::vector<Color32> picture = Picture(Format("batch {0}", one.name));
        EXPECT_LT(CountDifferent(picture, expected), 3) << one.name;
        // Two empty pictures would match as well, so enough pixels have to differ from the blue
        // background.
        EXPECT_GT(CountDifferent(picture, std::vector<Color32>(picture.size(), Color32(blue))), 1000) << one.name;
        EXPECT_EQ(CountDraws(Trace()), one.draws) << one.name;
        GPUInstances::Instance().RemoveInstancing(key);
    }
}

TEST_F(GPUInstancesTest, ABrokenBatchDoesNotAffectTheOthers) {
    const std::vector<Matrix4> places = Places(30, false);
    AddBatch(places);
    const std::vector<Color32> good = Picture("good batch");
    EXPECT_GT(keys.front(), 0);

    const Ref<Mesh> lostMesh = MakeAsset<Mesh>();
    const Ref<Material> lostMaterial = lit->Copy();
    auto& instances = GPUInstances::Instance();
    // This batch and the next are complete when they are added and lose their mesh or material
    // afterwards, so a check in AddInstancing alone would not be enough.
    keys.push_back(instances.AddInstancing(lostMesh, lit, places, false, -1, {}));
    keys.push_back(instances.AddInstancing(box, lostMaterial, places, false, -1, {}));
    // 99 here and -5 below are both outside the list of two lightmaps.
    keys.push_back(instances.AddInstancing(nullptr, nullptr, places, false, 99, {}));
    keys.push_back(instances.AddInstancing(box, Material::Create(nullptr), places, false, -5, {}));
    DestroyNow(lostMesh);
    DestroyNow(lostMaterial);
    // A batch without boxes, although it names a lightmap and has three places in it.
    AddBatch({}, false, 1, LightmapPlaces(3));
    EXPECT_TRUE(Picture("with bad batches") == good);
    EXPECT_EQ(CountDraws(Trace()), 1);

    const int last = keys.back();
    // Removing a key twice, or a number that is not in use, must do no harm. The next batch gets
    // last + 1, so the number of a removed batch is not given out again.
    for (const int key : {last, last, 0, -1, 1 << 30}) instances.RemoveInstancing(key);
    EXPECT_EQ(AddBatch(places), last + 1);

    camera.owner.tag = "Untagged";    // only the main camera draws instances
    EXPECT_EQ(CountDraws(Trace()), 0);
}

TEST_F(GPUInstancesTest, ASteadyFrameAllocatesNothingAndABatchTakesItsBuffersAlong) {
    const Graphics::Counts before = Graphics::CountResources();
    const int key = AddBatch(Places(2000, false), false, 1, LightmapPlaces(2000));
    // The first draws may still create what the batch needs. After them a frame must not allocate.
    for (int i = 0; i < 3; ++i) Draw();
    EXPECT_EQ(Graphics::CountResources().buffers, before.buffers + 2);
    const int allocations = CountAllocations();
    Draw();
    EXPECT_EQ(CountAllocations(), allocations);
    GPUInstances::Instance().RemoveInstancing(key);
    // Runs the pending destructions, so that the count below no longer includes resources that are
    // merely waiting for their release.
    FinishDestroys();
    EXPECT_EQ(Graphics::CountResources().buffers, before.buffers);
}

/// Resolves a single mesh and a single material.
class Assets final : public ReferenceResolver {
public:
    // Keeps references, so the mesh and the material have to outlive the resolver.
    Assets(Object& mesh, Object& material) : mesh(mesh), material(material) {}
    // The name is ignored: a request for a mesh gets the mesh, and a request for another type gets
    // the material.
    Object* FindAsset(const std::string&, const TypeInfo& type) override { return &(type.Is(TypeOf<Mesh>()) ? mesh : material); }
    std::string_view FindBytes(const Json&) override { return {}; }
    void FindInTree(const std::string&, const TypeInfo&, std::function<void(Object*)>) override {}

private:
    Object &mesh, &material;
};

TEST_F(GPUInstancesTest, AScenesCopiesShowWhileItIsEnabled) {
    Assets assets(*box, *lit);
    // The matrices are written column by column, so the last four numbers hold the position. The
    // first entry has boxes at x = -2 and x = 2, the second a single box of twice the size. Two
    // entries make two draws.
    const Ref<SceneObject> pattern = ReadTemplate(ParseJson(R"({"name": "Meadow", "components": [{
        "type": "SRPScene", "assetMask": "Scene",
        "instances": [
            {"mesh": "@box", "material": "@lit", "matrices": [[1,0,0,0, 0,1,0,0, 0,0,1,0, -2,0,8,1], [1,0,0,0, 0,1,0,0, 0,0,1,0, 2,0,8,1]]},
            {"mesh": "@box", "material": "@lit", "matrices": [[2,0,0,0, 0,2,0,0, 0,0,2,0, 0,2,9,1]], "lightmapIndex": 1,
             "lightmapScaleOffsets": [[0.06, 0.06, 0.5, 0.5]]}]}]})"),
                                                  assets);
    // The template itself must draw nothing; the batches appear with its clone.
    EXPECT_EQ(CountDraws(Trace()), 0);
    SceneObject& scene = Clone(*pattern, nullptr);
    EXPECT_EQ(CountDraws(Trace()), 2);
    EXPECT_NE(PixelAt(width / 2, height - 20), Color32(blue));
    scene.SetActive(false);
    EXPECT_EQ(CountDraws(Trace()), 0);
    SRPScene& component = *scene.GetComponent<SRPScene>();
    // Instances set while the object is off have to wait for its activation. They replace both old
    // entries, so a single draw is left.
    component.SetInstances({{.mesh = box, .material = lit, .matrices = Places(3, false)}});
    EXPECT_EQ(CountDraws(Trace()), 0);
    scene.SetActive(true);
    EXPECT_EQ(CountDraws(Trace()), 1);
    DestroyNow(&scene);
    EXPECT_EQ(CountDraws(Trace()), 0);
}

}    // namespace
}    // namespace client
