// Models as other programs write them.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>

#include "BundleCompiler.h"
#include "Picture.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"
#include "engine/object/Json.h"
#include "models/ModelContent.h"
#include "script/DescribeAll.h"
#include "support/CapturedLog.h"

namespace builder {
namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vector3;
using testing::HasSubstr;

/// A triangle on two bones below a mirrored node. Three nodes share a name, one has none, and one has a "/" in it.
class ModelTest : public testing::Test {
protected:
    // The members folder and file are already initialised when this body runs, although they are
    // declared at the end of the class.
    ModelTest() {
        client::DescribeAll();
        ModelContent::Setting::Describe();
        // The first vertex follows joint 0, the second joint 1, and the third both by half. The
        // first two share one position, so only their joints can move them apart.
        const float positions[] = {1, 0, 0, 1, 0, 0, 0, 0, 0}, weights[] = {1, 0, 0, 0, 1, 0, 0, 0, 0.5f, 0.5f, 0, 0};
        const unsigned char joints[] = {0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0};
        // Positions take bytes 0 to 35, joints 36 to 47 and weights 48 to 95. The bufferViews of
        // the JSON below rely on these offsets.
        std::string data(96, '\0');
        std::memcpy(data.data(), positions, sizeof(positions));
        std::memcpy(&data[36], joints, sizeof(joints));
        std::memcpy(&data[48], weights, sizeof(weights));
        // The space in the name is written as %20 in the uri of the JSON, so the default file
        // already needs its uri decoded.
        engine::WriteFile(folder / "figures" / "its data.bin", data);
    }
    ~ModelTest() override {
        // Loaded bundles are shared by the whole process, so they are dropped here before the next
        // test loads bundles with the same names.
        engine::AssetBundle::UnloadAll(true);
        std::filesystem::remove_all(folder);
    }

    /// Builds the file, and loads it as the game does.
    Ref<SceneObject> Build() {
        // The current state of file is written on each call. A test changes the JSON first and
        // then builds, as often as it likes.
        engine::WriteFile(folder / "figures" / "Hero.gltf", file.dump());
        Content content;
        ReadBundles(content, folder, folder);
        CompleteBundle(content, "shaders", Path(SOURCE_DIR) / "shaders");
        const References references(content, nullptr);
        BundleCompiler compiler(content, references);
        // Tests that build several times would otherwise load a bundle while its predecessor of
        // the same name is still there. The shaders go in before the figures, whose materials use
        // them.
        engine::AssetBundle::UnloadAll(true);
        engine::AssetBundle::LoadFromMemory(compiler.Compile("shaders"));
        return engine::AssetBundle::LoadFromMemory(compiler.Compile("figures"))->Load<SceneObject>("hero_model.template");
    }

    /// The line that says why the file can't be built.
    std::string FindMistake() {
        // Only a SourceError counts as an answer. Another exception leaves the function and fails
        // the test, and a file that builds gives an empty text, which contains none of the
        // expected words.
        try {
            Build();
            return "";
        } catch (const SourceError& error) {
            return error.what();
        }
    }

    const Path folder = std::filesystem::temp_directory_path() / ("outside_models_" + std::to_string(getpid()));
    // Scene 1 is the default and scene 0 is empty, so a reader that takes the first scene finds
    // nothing. The last bufferView ends at 90 + 48 = 138 of 96 bytes; it does no harm until
    // something refers to it.
    Json file = engine::ParseJson(R"({
        "asset": {"version": "2.0"}, "scene": 1, "scenes": [{"nodes": []}, {"nodes": [0]}],
        "nodes": [{"scale": [-1, 1, 1], "children": [1, 3, 4, 5]},
                  {"name": "arm", "translation": [0, 0, 2], "children": [2]}, {"name": "arm", "translation": [0, 1, 0]},
                  {"name": "arm"}, {"name": "skin/left", "mesh": 0, "skin": 0, "translation": [7, 7, 7]}, {"name": "box", "mesh": 1}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "JOINTS_0": 1, "WEIGHTS_0": 2}, "material": 0}]},
                   {"primitives": [{"attributes": {"POSITION": 0}}]}],
        "skins": [{"joints": [1, 2]}], "materials": [{"pbrMetallicRoughness": {"baseColorFactor": [1, 0, 0, 1]}}],
        "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
                      {"bufferView": 1, "componentType": 5121, "count": 3, "type": "VEC4"},
                      {"bufferView": 2, "componentType": 5126, "count": 3, "type": "VEC4"}],
        "bufferViews": [{"buffer": 0, "byteLength": 36}, {"buffer": 0, "byteOffset": 36, "byteLength": 12},
                        {"buffer": 0, "byteOffset": 48, "byteLength": 48}, {"buffer": 0, "byteOffset": 90, "byteLength": 48}],
        "buffers": [{"uri": "its%20data.bin", "byteLength": 96}]})");
};

TEST_F(ModelTest, AModelKeepsItsTreeMaterialsAndSkin) {
    const Ref<SceneObject> hero = Build();
    ASSERT_TRUE(hero);
    // A node without a name is called after its index. Its mirroring stays in the transform and
    // isn't worked into the meshes.
    EXPECT_EQ(hero->Find("node_0")->GetTransform().GetLocalScale(), Vector3(-1, 1, 1));
    // Only siblings need different names. The inner arm keeps its name because it has another
    // parent, while the second arm below node_0 becomes arm_2.
    EXPECT_TRUE(hero->Find("node_0/arm/arm"));
    EXPECT_TRUE(hero->Find("node_0/arm_2"));
    EXPECT_TRUE(hero->Find("node_0/box")->GetComponent<engine::MeshRenderer>()->GetMaterial())
        << "even if the file has no material for it";

    // Find splits its path at "/", so a "/" within a name has to be replaced or the node could
    // never be found.
    auto* skin = hero->Find("node_0/skin_left")->GetComponent<engine::SkinnedMeshRenderer>();
    ASSERT_TRUE(skin);
    EXPECT_EQ(skin->GetMaterial()->properties.GetVector("_Color"), engine::Vector4(1, 0, 0, 1));
    // In the file the corners are at (-1, 0, 2), (-1, 1, 2) and between the joints; the game mirrors x.
    const Ref<engine::Mesh> baked = engine::MakeAsset<engine::Mesh>();
    // The baked positions are relative to the node of the skin, so they go through its transform
    // before the comparison. The node's own translation of (7, 7, 7) must not show, since a skin
    // follows its joints alone.
    skin->Bake(*baked);
    const Vector3 corners[] = {{1, 0, 2}, {1, 1, 2}, {0, 0.5f, 2}};
    for (int i = 0; i < 3; ++i) {
        const Vector3 place = skin->GetTransform().TransformPoint(baked->positions[i]);
        EXPECT_LT(glm::distance(place, corners[i]), 1e-5f) << i;
        // How far the corner sticks out of the bounds on each axis; zero or less means inside. The
        // largest of the three must not exceed the rounding error.
        const Vector3 away = glm::abs(place - skin->GetBounds().center) - skin->GetBounds().extents;
        EXPECT_LT(std::max({away.x, away.y, away.z}), 1e-5f) << i;
    }
}

TEST_F(ModelTest, ItsFilesMayHaveAnyName) {
    // Follows the buffer through its renames, since each round starts from the name that the round
    // before gave it.
    Path buffer = folder / "figures" / "its data.bin";
    file["textures"] = {{{"source", 0}}};
    file["materials"][0]["pbrMetallicRoughness"]["baseColorTexture"]["index"] = 0;
    // The first name is UTF-8 in percent signs with large and small hex digits, the second is the
    // same name unescaped. The third becomes 9%+ and must be decoded once only, as its result has
    // a percent sign again.
    for (const auto& [uri, name] :
         {std::pair<std::string, std::string>("%E6%9C%A8%e5%b1%8b", "木屋"), {"木屋", "木屋"}, {"9%25%2B", "9%+"}}) {
        file["buffers"][0]["uri"] = uri + ".bin";
        file["images"] = {{{"uri", uri + ".png"}}};
        std::filesystem::rename(buffer, folder / "figures" / (name + ".bin"));
        buffer = folder / "figures" / (name + ".bin");
        engine::WriteFile(folder / "figures" / (name + ".png"), Picture(1, 1).ToPng());
        const auto* skin = Build()->Find("node_0/skin_left")->GetComponent<engine::SkinnedMeshRenderer>();
        // The texture carries the decoded name, which shows that the picture was found on disk and
        // not just skipped.
        EXPECT_EQ(skin->GetMaterial()->GetTexture("_MainTex")->name, name + ".png");
    }
}

TEST_F(ModelTest, NodesWithTheSameMeshAndSkinShareOneAsset) {
    // The same two joints in the other order. Vertices name joints by position in this list, so
    // mesh 0 can't share its asset between the two skins.
    file["skins"].push_back({{"joints", {2, 1}}});
    // -1 stands for a node without a skin. The pairs must share an asset, and the last node stands
    // alone.
    const int skins[] = {-1, -1, 0, 0, 1};
    for (const int skin : skins) {
        Json node = {{"name", "copy"}, {"mesh", 0}};
        if (skin >= 0) node["skin"] = skin;
        // The size before the push is the index that the new node is about to get: 6 for the first
        // copy, as the file starts with nodes 0 to 5.
        file["nodes"][0]["children"].push_back(file["nodes"].size());
        file["nodes"].push_back(node);
    }
    const Ref<SceneObject> hero = Build();
    std::vector<Ref<engine::Mesh>> meshes;
    for (const char* name : {"copy", "copy_2", "copy_3", "copy_4", "copy_5"}) {
        const SceneObject& copy = *hero->Find("node_0/" + std::string(name));
        const auto* skinned = copy.GetComponent<engine::SkinnedMeshRenderer>();
        // A skinned node holds its mesh in the renderer, a plain one in its MeshFilter.
        meshes.push_back(skinned ? skinned->mesh : copy.GetComponent<engine::MeshFilter>()->mesh);
    }
    EXPECT_TRUE(meshes[0]);
    EXPECT_EQ(meshes[1], meshes[0]);
    EXPECT_EQ(meshes[2], hero->Find("node_0/skin_left")->GetComponent<engine::SkinnedMeshRenderer>()->mesh);
    EXPECT_EQ(meshes[3], meshes[2]);
    // One mesh from each group: without a skin, with skin 0 and with skin 1. A set of three means
    // that no two groups share.
    EXPECT_EQ(std::set<engine::Mesh*>({meshes[0].Get(), meshes[2].Get(), meshes[4].Get()}).size(), 3u);
}

TEST_F(ModelTest, TextureTransformsOfTheFileAreApplied) {
    // The second set has (1, 0) twice and (0.5, 0.5), counted from above.
    file["meshes"][1]["primitives"][0] = {{"attributes", {{"POSITION", 0}, {"TEXCOORD_0", 0}, {"TEXCOORD_1", 2}}},
                                          {"material", 0}};
    // A reference into the JSON, so each case below replaces the texture entry in place before the
    // next build.
    Json& picture = file["materials"][0]["pbrMetallicRoughness"]["baseColorTexture"];
    using Uvs = std::vector<engine::Vector2>;
    // Expected values have v counted from below. In the last case (1, 0) is scaled to (2, 0),
    // rotated to (0, -2) and then flipped to (0, 1 + 2) = (0, 3). The third case also shows that
    // the texCoord of the extension is the one that counts.
    const std::pair<const char*, Uvs> cases[] = {
        {R"({"index": 0})", {{1, 1}, {1, 1}, {0, 1}}},
        {R"({"index": 0, "texCoord": 1})", {{1, 1}, {1, 1}, {0.5f, 0.5f}}},
        {R"({"index": 0, "extensions": {"KHR_texture_transform": {"texCoord": 1, "offset": [0.25, 0]}}})",
         {{1.25f, 1}, {1.25f, 1}, {0.75f, 0.5f}}},
        // Twice as wide, then rotated by 90 degrees counter-clockwise: the right side becomes the top.
        {R"({"index": 0, "texCoord": 1, "extensions": {"KHR_texture_transform": {"rotation": 1.5707964, "scale": [2, 1]}}})",
         {{0, 3}, {0, 3}, {0.5f, 2}}},
    };
    for (const auto& [text, expected] : cases) {
        picture = engine::ParseJson(text);
        const Ref<engine::Mesh> mesh = Build()->Find("node_0/box")->GetComponent<engine::MeshFilter>()->mesh;
        // The chosen set ends up in uvs[0] with its transform applied, whichever set it was in the
        // file.
        for (int i = 0; i < 3; ++i) EXPECT_LT(glm::distance(mesh->uvs[0].at(i), expected[i]), 1e-5f) << text << i;
        EXPECT_EQ(mesh->uvs[1], (Uvs{{1, 1}, {1, 1}, {0.5f, 0.5f}})) << "the lightmap stays where it is";
    }
}

TEST_F(ModelTest, UnsupportedPartsOfAModelAreLogged) {
    // Has to exist before Build, or the messages would be gone by the time they are counted.
    CapturedLog log;
    file["images"] = {{{"uri", "skin.png"}}};
    file["textures"] = {{{"source", 0}}};
    file["materials"][0]["pbrMetallicRoughness"]["baseColorTexture"]["index"] = 0;
    file["materials"][0]["emissiveFactor"] = {0, 1, 0};
    file["materials"][0]["extensions"]["KHR_materials_pbrSpecularGlossiness"]["diffuseFactor"] = {1, 0, 0, 1};
    file["nodes"][5]["extensions"]["EXT_mesh_gpu_instancing"]["attributes"]["TRANSLATION"] = 0;
    file["meshes"][1]["primitives"][0]["targets"] = {{{"POSITION", 0}}};
    // These parts are only left out, so the build must still succeed. Each kind is expected in the
    // log exactly once.
    EXPECT_TRUE(Build());
    EXPECT_EQ(log.Count("its picture skin.png does not exist"), 1);
    for (const char* part :
         {"morph targets are", "the emission of materials is", "KHR_materials_pbrSpecularGlossiness are", "instanced copies are"})
        EXPECT_EQ(log.Count(std::string(part) + " left out"), 1) << part;
}

TEST_F(ModelTest, AWrongFileEndsWithOneLine) {
    // Each case starts again from this copy, so its mistake is the only one in the file.
    const Json good = file;
    // Place in the JSON, new value, and words the error must contain. For example, [0] below node
    // 2 closes the circle 0, 1, 2, 0, and a skin with one joint knows only joint 0, while the
    // second vertex asks for joint 1.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"/nodes/2/children", "[2]", "nodes[2]"},
        {"/nodes/2/children", "[0]", "is below itself"},
        {"/nodes/2/children", "[99]", "nodes[2]"},
        {"/scenes/1/nodes", "[0, 0]", "nodes[0]"},
        {"/scene", "7", "scenes[7]"},
        {"/skins/0/joints", "[1]", "meshes[0]: a vertex follows joint 1, but skins[0] has 1"},
        {"/skins/0/joints", "[1, 99]", "skins[0]"},
        {"/skins/0/inverseBindMatrices", "9", "accessors[9]"},
        {"/accessors/0/count", "300", "accessors[0]"},
        {"/accessors/0/bufferView", "9", "bufferViews[9]"},
        {"/nodes/5/mesh", "9", "nodes[5]"},
        {"/nodes/4/skin", "9", "skins[9]"},
        {"/meshes/0/primitives/0/material", "9", "materials[9]"},
        {"/buffers/0/uri", "\"none.bin\"", "none.bin"},
        {"/images", "[{\"bufferView\": 3, \"mimeType\": \"image/png\"}]", "images[0] lies outside its buffer"},
        {"/extensionsRequired", "[\"KHR_draco_mesh_compression\"]", "KHR_draco_mesh_compression"},
    };
    for (const auto& [place, value, expected] : cases) {
        file = good;
        // The pointer creates keys that the file doesn't have yet, such as the children of node 2
        // or the list of required extensions.
        file[Json::json_pointer(place)] = engine::ParseJson(value);
        const std::string line = FindMistake();
        EXPECT_THAT(line, HasSubstr("Hero.gltf: ")) << place << " " << value;
        EXPECT_THAT(line, HasSubstr(expected));
        // The text is meant to be one line of a log, so a line break inside it counts as a
        // failure.
        EXPECT_EQ(line.find('\n'), line.npos) << line;
    }
}

TEST_F(ModelTest, PackedGeometryIsRefusedByTheNameOfItsExtension) {
    file["extensionsRequired"] = {"KHR_draco_mesh_compression"};
    // Points at the accessor that the next statement appends, so the size has to be read before
    // the push.
    file["meshes"][0]["primitives"][0]["indices"] = file["accessors"].size();
    file["accessors"].push_back({{"componentType", 5123}, {"count", 3}, {"type", "SCALAR"}});    // without bytes of its own
    // The error must name the extension. A complaint about the geometry or its accessor wouldn't
    // tell the user what the file needs.
    EXPECT_THAT(FindMistake(), HasSubstr("Hero.gltf: can't be read without KHR_draco_mesh_compression"));
}

}    // namespace
}    // namespace builder
