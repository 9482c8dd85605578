/*
 * Builds small games from sources in a temporary folder and looks at the files that come out. The
 * fixture writes a minimal game that builds as it is; a test adds or replaces sources, builds,
 * finds the output by the beginning of its name and often loads it with classes of the engine or
 * the client, so builder and client are checked against each other. Sources and output lie under
 * one root, so a second build within a test meets the output of the first.
 */
#include "GameBuilder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "Gaps.h"
#include "Picture.h"
#include "Shaders.h"
#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/tables/WebGLLuaConfuse.h"
#include "assets/pools/attach/MeshAttach.h"
#include "assets/pools/materials/MaterialAttach.h"
#include "audio/hosts/WebGLWXAudioSetting.h"
#include "engine/audio/AudioClip.h"
#include "engine/base/Base64.h"
#include "engine/base/Text.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Describe.h"
#include "scene/data/RSceneData.h"
#include "script/DescribeAll.h"
#include "support/Tones.h"

using namespace builder;
using engine::WriteFile;
using testing::HasSubstr;

namespace {

/// A model of one triangle. `fields` are further fields of its part.
std::string Triangle(const std::string& fields) {
    // `fields` goes right behind the attributes of the part, so it has to begin with a comma. It
    // may also close the part and open another, as the gate in AMapMayHaveThirtyThousandThings
    // does. The 36 bytes are three corners of three 4-byte floats.
    return R"({"asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}], "nodes": [{"name": "Flag", "mesh": 0}],
               "materials": [{"name": "cloth"}, {"name": "wood"}], "meshes": [{"primitives": [{"attributes": {"POSITION": 0})" +
           fields + R"(}]}], "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"}],
               "bufferViews": [{"buffer": 0, "byteLength": 36}], "buffers": [{"byteLength": 36,
               "uri": "data:application/octet-stream;base64,AAAAAAAAAAAAAAAAAACAPwAAAAAAAAAAAAAAAAAAgD8AAAAA"}]})";
}

// A game with one bundle for the start, one installed bundle, a script and a shader. GoogleTest
// makes a new object for each test, so changes of one test do not reach the next.
class GameBuilderTest : public testing::Test {
protected:
    GameBuilderTest() {
        client::DescribeAll();
        // A folder left by a crashed process with the same number would mix its files into this
        // game.
        std::filesystem::remove_all(root);
        Write("game.json", R"({"title": "Reef", "packs": {"initres": ["misc/bundle"]}, "installed": ["uis/login"]})");
        Write("bundles/misc/bundle/Emoji.txt", "1 smile");
        Write("bundles/uis/login/view.template.json", R"({"name": "View", "children": [{"template": "@button.template"}]})");
        Write("bundles/uis/login/button.template.json", R"({"name": "Button"})");
        Write("scripts/login/lib/startup.lua", "return 1");
        Write("shaders/Lit.shader",
              "{\"name\": \"Lit\", \"properties\": {\"_Color\": [1, 1, 1, 1]}, \"passes\": [{}]}\n---\nvoid main() {}");
    }
    ~GameBuilderTest() override { std::filesystem::remove_all(root); }

    // A failed ASSERT leaves Write but not its caller, and it needs a function that returns void.
    void Write(const std::string& name, const std::string& content) { ASSERT_TRUE(WriteFile(root / "game" / name, content)); }
    // Uses a new builder for each call but the same output folder, like a repeated build on disk.
    void Build() { GameBuilder(root / "game").Build(root / "out"); }

    /// The only file whose name begins like this. Empty if there is no such file, or more than one.
    Path Find(const std::string& beginning) {
        Path found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(root / "out")) {
            // Compared relative to the output folder and with slashes, for example
            // server/uis/login_ and then a hash.
            const std::string name = entry.path().lexically_relative(root / "out").generic_string();
            if (!entry.is_regular_file() || !name.starts_with(beginning)) continue;
            // A second match gives an empty path, so an old version left beside the new one makes
            // the test fail instead of picking one by chance.
            if (!found.empty()) return {};
            found = entry.path();
        }
        return found;
    }

    // The process number keeps tests that run at the same time in separate folders.
    const Path root = std::filesystem::temp_directory_path() / ("builder_test_" + std::to_string(getpid()));
};

TEST_F(GameBuilderTest, PicturesAreReadFromTheTopDown) {
    Picture picture(1, 2);
    // One of the two rows is coloured and the other is not, so a picture read upside down would
    // differ.
    picture.At(0, 1) = 0xFF0000FF;
    EXPECT_EQ(Picture(picture.ToPng(), "x.png").pixels, picture.pixels);
}

TEST_F(GameBuilderTest, ClientsFindEachFileUnderItsVersion) {
    Build();
    const std::string version = *engine::ReadFile(root / "out/server/version.txt");
    // The part of the version before the underscore is the ending of the packs' names.
    const std::string start = version.substr(0, version.find('_'));
    // In the path, the inner brackets build a std::string first, because a const char* can't be
    // added to a literal.
    for (const char* pack : {"initcfg", "initres", "lua_login"})
        EXPECT_TRUE(std::filesystem::exists(root / "out/server/lzmas" / (pack + ("_brotli_" + start)))) << pack;

    const Path bundle = Find("server/misc/bundle_");
    // A bundle's name ends with the MD5 of its content, so a change of content changes the name.
    EXPECT_EQ(bundle.filename(), "bundle_" + Md5(*engine::ReadFile(bundle)));
    const engine::Ref<engine::AssetBundle> loaded = engine::AssetBundle::LoadFromFile(bundle);
    // The source is Emoji.txt, but the asset is found in small letters.
    EXPECT_TRUE(loaded->Contains("emoji.txt"));

    const std::string installed = *engine::ReadFile(root / "out/app/file_list.txt");
    EXPECT_EQ(installed, "AssetBundle/uis/" + Find("app/AssetBundle/uis/login_").filename().string() + "\n");
    EXPECT_EQ(*engine::ReadFile(root / "out/app/title.txt"), "Reef");
}

TEST_F(GameBuilderTest, EveryGameGetsTheCommonShadersUnlessItHasItsOwn) {
    // A file in app/start makes the installed bundle of that name, into which the common shader
    // for the interface goes.
    Write("app/start/first.scene.json", R"({"objects": []})");
    Build();
    const auto nameOf = [](const Path& file, const char* asset) {
        const engine::Ref<engine::AssetBundle> bundle = engine::AssetBundle::LoadFromFile(file);
        // The name is copied before the bundle is unloaded with its assets.
        const std::string name = bundle->Load(asset, engine::FindType("Shader"))->name;
        bundle->Unload(true);
        return name;
    };
    EXPECT_EQ(nameOf(Find("server/shaders_"), "blit.shader"), "Pipeline/Blit");
    EXPECT_EQ(nameOf(Find("server/shaders_"), "lit.shader"), "Lit");
    EXPECT_EQ(nameOf(root / "out/app/start", "uidefault.shader"), "UI/Default");
}

TEST_F(GameBuilderTest, EachMissingPartThatPreventsAStartIsReported) {
    using testing::ElementsAre;
    // FindGaps reads the sources, so nothing is built here. The fixture's game builds but can't
    // start: its initres lacks the shaders and there is no first scene.
    EXPECT_THAT(FindGaps(root / "game"), ElementsAre(HasSubstr("game.json: packs.initres: \"shaders\""),
                                                     HasSubstr("app/start/first.scene.json: missing")));
    Write("game.json", R"({"packs": {"initres": ["misc/bundle", "shaders"]}})");
    // The capital F is accepted for the first.scene.json that was missing above.
    Write("app/start/First.scene.json", R"({"objects": []})");
    EXPECT_THAT(FindGaps(root / "game"), ElementsAre());
    // The plan below makes a pack `few` but none called `none`, so just the second path is
    // reported.
    Write("bundles/misc/bundle/uilodssetting.asset.json",
          R"({"templates": [{"packageStrIdList": ["$text:lzmas/few_brotli", "$text:lzmas/none_brotli"]}]})");
    Write("game.json", R"({"packs": {"initres": ["misc/bundle", "shaders"]}, "smallPicturePacks": {"few": []}})");
    EXPECT_THAT(FindGaps(root / "game"), ElementsAre(HasSubstr("uilodssetting.asset.json: lzmas/none_brotli: ")));
    std::filesystem::remove(root / "game/bundles/misc/bundle/uilodssetting.asset.json");
    std::filesystem::remove_all(root / "game/scripts");
    EXPECT_THAT(FindGaps(root / "game"), ElementsAre(HasSubstr("lib/startup.lua: missing")));
}

TEST_F(GameBuilderTest, OnlyChangedFilesGetNewNames) {
    Build();
    // The paths are kept, since a later Find looks for the files of the second build.
    const Path emoji = Find("server/misc/bundle_"), view = Find("server/uis/login_"),
               configuration = Find("server/lzmas/initcfg");
    const auto written = std::filesystem::last_write_time(view);
    Write("bundles/misc/bundle/Emoji.txt", "2 grin");
    Build();
    EXPECT_NE(Find("server/misc/bundle_"), emoji);
    EXPECT_FALSE(std::filesystem::exists(emoji));
    // The configuration holds the MD5 of the bundles, so one changed bundle gives it a new name
    // too.
    EXPECT_NE(Find("server/lzmas/initcfg"), configuration);
    EXPECT_EQ(Find("server/uis/login_"), view);
    // An unchanged file is not even written again.
    EXPECT_EQ(std::filesystem::last_write_time(view), written);
}

TEST_F(GameBuilderTest, FilesOfAKilledBuildAreRemovedByTheNextOne) {
    const Path server = root / "out/server";
    ASSERT_TRUE(WriteFile(server / "notes", "by hand"));
    // Writes through OutputFolder without the rest of a build, which leaves the traces of one that
    // was killed. The file notes was not written this way, so the next build must leave it alone.
    OutputFolder(server).Write("uis/killed_0a1b", "its last file");
    Build();
    EXPECT_FALSE(std::filesystem::exists(server / "uis/killed_0a1b"));
    EXPECT_TRUE(std::filesystem::exists(server / "notes"));
    EXPECT_FALSE(std::filesystem::exists(server / ".new"));
}

// The check is that Build does not throw. LL marks a 64-bit integer in LuaJIT, which plain Lua
// does not know, and the hundred functions make the script long.
TEST_F(GameBuilderTest, ALongScriptMayHave64BitNumbers) {
    std::string script = "local big, all = 1234567890123456789LL, {}\n";
    for (int i = 0; i < 100; ++i) {
        const std::string number = std::to_string(i);
        script += "function all.f" + number + "(a) local text = 'word" + number + "' .. a return text, " + number + ".5 end\n";
    }
    Write("scripts/game/long.lua", script);
    Build();
}

TEST_F(GameBuilderTest, FileEndingsMayBeInCapitals) {
    // The head of the file and of its only part, each with its length.
    std::string model = Triangle(R"(, "material": 0)");
    // The GLB format wants the JSON part padded with spaces to a multiple of 4: 701 bytes would
    // become 704.
    model.resize((model.size() + 3) / 4 * 4, ' ');
    // Takes the first four bytes of the value in memory, which are the low ones on a little-endian
    // machine, as the format needs.
    const auto number = [](std::size_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
    // The size of the whole file includes 12 bytes of file head and 8 of the part's head, hence
    // the 20.
    const std::string binary = "glTF" + number(2) + number(model.size() + 20) + number(model.size()) + "JSON" + model;
    Write("bundles/a/flag.GLB", binary);
    // PNG data under a JPEG ending builds as well, so the content decides and not the ending.
    Write("bundles/a/photo.JPEG", Picture(1, 1).ToPng());
    Write("models/flag.GLB", binary);
    Write("materials/cloth.json", R"({"shader": "Lit"})");
    Write("maps/cove_main.json", R"({"objects": [{"model": "flag", "position": [0, 0, 0]}]})");
    Write("sounds/bell.WAV", MakeSound({{440, 0.1}}));
    Write("scripts/game/bag.LUA", "return 1");
    Build();
    const auto bundle = engine::AssetBundle::LoadFromFile(Find("server/a_"));
    EXPECT_THAT(bundle->GetAssetNames(), testing::IsSupersetOf({"flag_model.template", "photo.jpeg"}));
    bundle->Unload(true);
    EXPECT_EQ(Find("server/Assets/bell_").extension(), ".wav") << "clients know no other ending";
}

TEST_F(GameBuilderTest, TheClientKeepsStartBundlesToWhichOthersRefer) {
    // `shared` is among the bundles loaded at the start, and props, which is not, refers to a
    // sound in it.
    Write("game.json", R"({"packs": {"initres": ["misc/bundle", "shared", "uis/login"]}})");
    Write("bundles/shared/wind.wav", MakeSound({{440, 0.1}}));
    Write("bundles/props/gust.asset.json", R"({"type": "AudioItem", "subItems": [{"audioClip": "@shared:wind.wav"}]})");
    // The game's own setting must survive: props stays first and `shared` is added behind it.
    Write("bundles/misc/bundle/baseressetting.asset.json",
          R"({"type": "WebGLBaseResSetting", "cacheAbNames": ["props"], "notUnloadNames": ["wind.wav"]})");
    Build();
    const auto props = engine::AssetBundle::LoadFromFile(Find("server/props_"));
    EXPECT_TRUE(props->GetNeeds().empty()) << "the client has the bundle since its start";
    const auto bundle = engine::AssetBundle::LoadFromFile(Find("server/misc/bundle_"));
    const auto setting = bundle->Load<client::WebGLBaseResSetting>("baseressetting.asset");
    ASSERT_TRUE(setting);
    EXPECT_THAT(setting->cacheAbNames, testing::ElementsAre("props", "shared"));
    EXPECT_THAT(setting->notUnloadNames, testing::ElementsAre("wind.wav"));
    props->Unload(true);
    bundle->Unload(true);
}

TEST_F(GameBuilderTest, TheClientGetsTheScriptNamesOfItsMembers) {
    using client::WebGLLuaConfuse;
    Write("game.json", R"({"renamings": {"Jump": "a1"}, "profileRenamings": {"Walk": "p1"}})");
    Build();
    // The client's own reader takes the pack, so the test covers the way from game.json to the
    // lookup.
    const auto pack = client::WebGLSharedBuffers::Wrap(*engine::ReadFile(Find("server/lzmas/initcfg")), "Test");
    ASSERT_TRUE(client::WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", "1", pack, ""));
    // Without the profile the first table counts and Walk keeps its name; with it the second
    // counts, and Jump keeps its own.
    EXPECT_EQ(WebGLLuaConfuse::TryGetNewName("Jump") + WebGLLuaConfuse::TryGetNewName("Walk"), "a1Walk");
    WebGLLuaConfuse::isOpenProfile = true;
    EXPECT_EQ(WebGLLuaConfuse::TryGetNewName("Jump") + WebGLLuaConfuse::TryGetNewName("Walk"), "Jumpp1");
    // The flag is static and would otherwise stay set for later tests in this process.
    WebGLLuaConfuse::isOpenProfile = false;
}

TEST_F(GameBuilderTest, MaterialsTakeMissingValuesFromTheirShader) {
    Content content;
    content.Add("shaders",
                MakeRawAsset("smoke.shader", "Shader",
                             "{\"name\": \"Smoke\", \"queue\": 3000, \"properties\": {\"_ZWrite\": {\"int\": 1}}}\n---\n",
                             "smoke.shader"));
    StringTable strings;
    // Both tables share the strings, so equal names get equal numbers and the written bytes can be
    // compared.
    MaterialTable table(strings), expected(strings);
    Shaders shaders(content);
    shaders.AddTo(table);
    // The whole number 1 under _ZWrite is expected as the float 1.0.
    expected.AddShader("Smoke", {.floats = {{"_ZWrite", 1.0f}}});
    EXPECT_EQ(table.Write(), expected.Write()) << "with a whole number among its values";

    // `smoke` leaves its queue open and takes 3000 from the shader, while `sign` has 2450, which
    // must stay.
    SharedMaterial smoke{.shader = "Smoke"}, sign{.shader = "Smoke", .renderQueue = 2450};
    for (SharedMaterial* material : {&smoke, &sign}) shaders.Complete(*material);
    EXPECT_EQ(smoke.renderQueue, 3000);
    EXPECT_EQ(sign.renderQueue, 2450);
}

TEST_F(GameBuilderTest, SoundsAreStoredInTheirBundleUnchanged) {
    Write("bundles/a/wind.wav", MakeSound({{100, 0.5}}));
    Write("bundles/a/song.mp3", MakeSound({{440, 4}}, SoundFormat::Mp3, 2));
    Write("bundles/a/bell.ogg", MakeSound({{880, 1}}, SoundFormat::Ogg));
    Build();
    const auto bundle = engine::AssetBundle::LoadFromFile(Find("server/a_"));
    // The first entry fixes the type as a tuple of const char*, float and int, to which the others
    // are converted. The durations and channels are those given to MakeSound above.
    for (const auto& [name, length, channels] : {std::tuple{"wind.wav", 0.5f, 1}, {"song.mp3", 4, 2}, {"bell.ogg", 1, 1}}) {
        const auto clip = bundle->Load<engine::AudioClip>(name);
        ASSERT_TRUE(clip) << name;
        EXPECT_FLOAT_EQ(clip->length, length) << name;
        EXPECT_EQ(clip->channels, channels) << name;
    }
    bundle->Unload(true);
}

TEST_F(GameBuilderTest, AModelMayLeaveItsMeshesToAnotherBundle) {
    Write("materials/cloth.json", R"({"shader": "Lit"})");
    Write("bundles/props/flag.gltf", Triangle(R"(, "material": 0)"));
    // A file named after the model with .json behind it holds its settings; this one moves the
    // meshes to props/meshes.
    Write("bundles/props/flag.gltf.json", R"({"meshBundle": "props/meshes"})");
    Build();
    const engine::Ref<engine::AssetBundle> meshes = engine::AssetBundle::LoadFromFile(Find("server/props/meshes_"));
    // The mesh is called after the file and the node, flag and Flag, in small letters.
    EXPECT_EQ(meshes->Load<engine::Mesh>("flag_flag.mesh")->GetVertexCount(), 3);
    const engine::Ref<engine::AssetBundle> props = engine::AssetBundle::LoadFromFile(Find("server/props_"));
    EXPECT_EQ(props->GetAssetNames(), std::vector<std::string>{"flag_model.template"});
    // props does not list the mesh bundle as needed. The renderer and the filter therefore come
    // empty, and the attach components carry the numbers that stand for mesh and material.
    EXPECT_TRUE(props->GetNeeds().empty());
    const engine::Ref<engine::SceneObject> flag = props->Load<engine::SceneObject>("flag_model.template");
    auto* renderer = flag->Find("Flag")->GetComponent<engine::MeshRenderer>();
    EXPECT_TRUE(renderer->materials.empty());
    EXPECT_FALSE(renderer->owner.GetComponent<engine::MeshFilter>()->mesh);
    const auto* meshAttach = flag->GetComponent<client::MeshAttach>();
    const auto* materialAttach = flag->GetComponent<client::MaterialAttach>();
    ASSERT_TRUE(meshAttach && materialAttach);
    EXPECT_GT(meshAttach->GetMeshItem(renderer)->guidStrId, 0);
    EXPECT_EQ(materialAttach->renderers.at(0).renderer, renderer);
    // The renderer refers to its material by an id that the same component lists.
    EXPECT_EQ(materialAttach->renderers.at(0).materialId, materialAttach->materials.at(0).materialId);
    props->Unload(true);
    meshes->Unload(true);
}

TEST_F(GameBuilderTest, ModelsOfTheSameNameKeepTheirOwnMaterials) {
    std::filesystem::remove(root / "game/shaders/Lit.shader");    // models use the common shader
    // A set merges equal ids, so a size of 2 at the end means that neither model took the other's
    // material.
    std::set<int> materials;
    const std::pair<std::string, std::string> bodies[] = {{"bear", "OPAQUE"}, {"ghost", "BLEND"}};
    for (const auto& [bundle, mode] : bodies) {
        // Puts a further field behind the material's name: "cloth" becomes "cloth", "alphaMode":
        // "BLEND". File, node and material are called the same in both bundles.
        const std::string look = R"("cloth", "alphaMode": ")" + mode + "\"";
        Write("bundles/" + bundle + "/body.gltf", engine::Replace(Triangle(R"(, "material": 0)"), "\"cloth\"", look));
        Write("bundles/" + bundle + "/body.gltf.json", R"({"meshBundle": ")" + bundle + "/meshes\"}");
    }
    Build();
    for (const auto& [bundle, mode] : bodies) {
        const engine::Ref<engine::AssetBundle> loaded = engine::AssetBundle::LoadFromFile(Find("server/" + bundle + "_"));
        const auto body = loaded->Load<engine::SceneObject>("body_model.template");
        materials.insert(body->GetComponent<client::MaterialAttach>()->materials.at(0).materialId);
        loaded->Unload(true);
    }
    EXPECT_EQ(materials.size(), 2u);
}

TEST_F(GameBuilderTest, SoundsBecomeDownloadsOfTheirOwnThatTheSettingLists) {
    const std::string bell = MakeSound({{440, 0.5}});
    Write("sounds/Church/Bell.wav", bell);
    Write("sounds/Church/Bell.wav.json", R"({"mixerGroup": "far", "isUnloadNow": true})");
    Write("sounds/mixers.json", R"({"far": -0.5})");
    // The same sound inside a bundle, so that the count of clips below covers both places from
    // which a build takes sounds.
    Write("bundles/steps/step.wav", bell);
    Build();
    EXPECT_EQ(engine::Object::CountByType()["AudioClip"], 0) << "all sounds of a large game would stay in memory twice";
    const std::string md5 = Md5(bell);
    // The folder and the name become small letters, and the MD5 of the unchanged source is added.
    EXPECT_EQ(engine::ReadFile(root / "out/server/Assets/church" / ("bell_" + md5 + ".wav")), bell);

    const auto bundle = engine::AssetBundle::LoadFromFile(Find("server/misc/bundle_"));
    ASSERT_TRUE(bundle);
    const auto setting = bundle->Load<client::WebGLWXAudioSetting>("wxaudiosetting.asset");
    ASSERT_TRUE(setting);
    ASSERT_EQ(setting->mixerList.size(), 1u);
    EXPECT_EQ(setting->mixerList[0].name, "far");
    EXPECT_EQ(setting->mixerList[0].volume, -0.5f);
    ASSERT_EQ(setting->audioList.size(), 1u);
    // Path and ending are stored apart: church/bell, the MD5 and .wav make up the file's name
    // above.
    const auto& clip = setting->audioList[0];
    EXPECT_EQ(clip.path, "church/bell");
    EXPECT_EQ(clip.md5, md5);
    EXPECT_EQ(clip.ext, ".wav");
    EXPECT_EQ(clip.size, static_cast<int>(bell.size()));
    EXPECT_FLOAT_EQ(clip.length, 0.5f);
    EXPECT_TRUE(clip.isUnloadNow);
    EXPECT_EQ(clip.mixerGroup, "far");
    bundle->Unload(true);
}

TEST_F(GameBuilderTest, AMapMayHaveThirtyThousandThings) {
    Write("models/flag.gltf", Triangle(R"(, "material": 0)"));
    // The gate gets two parts with different materials, because the text closes the first part and
    // opens a second.
    Write("models/gate.gltf", Triangle(R"(, "material": 0}, {"attributes": {"POSITION": 0}, "material": 1)"));
    for (const std::string material : {"cloth", "wood"}) Write("materials/" + material + ".json", R"({"shader": "Lit"})");
    std::string things = R"({"model": "gate", "link": "gate"})";
    // Starts at 1 because the gate is the first thing: with 29999 flags there are 30000 things
    // and, since the gate has two parts, 30001 renderers.
    for (int i = 1; i < 30000; ++i) things += R"(, {"model": "flag", "isPassable": true})";
    Write("maps/reef_main.json", R"({"objects": [)" + things + "]}");
    Build();
    const auto map = engine::MakeAsset<client::RSceneData>();
    map->ReadDataInBuffer(engine::ReadFile(Find("server/lzmas/reef_main_"))->substr(12));    // without the pack's header
    ASSERT_EQ(map->renderers.size(), 30001u);
    // The first part takes the link of its thing, and the second is placed under the first.
    EXPECT_EQ(map->renderers[0].transform.linkId, map->links.at(0).linkId);
    EXPECT_EQ(map->renderers[1].transform.parentLinkId, map->renderers[0].transform.linkId) << "the gate's parts belong together";
    std::set<int> links;
    // Each renderer needs a link id of its own; 30001 of them still fit below 32767, the end of a
    // signed 16-bit number.
    for (const auto& part : map->renderers) links.insert(part.transform.linkId);
    EXPECT_EQ(links.size(), map->renderers.size());
}

// Puts one mistake at a time into a game that otherwise builds, and looks for the given text in
// the exception's message. A new case needs a path under game/, the whole content of that file and
// a piece of the message.
TEST_F(GameBuilderTest, AWrongSourceIsNamedWithItsFieldAndWhatWasExpected) {
    using namespace std::string_literals;
    const std::string gif = *engine::FromBase64("R0lGODlhAQABAIAAAP///wAAACH5BAEAAAAALAAAAAABAAEAAAICRAEAOw==");
    // The suffix s keeps the zero bytes, at the first of which a plain literal would end. These
    // are heads without picture data, so the checks have to do with the head alone.
    const std::string widePng = "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x4e\x20\0\0\0\x64\x08\x06\0\0\0"s;
    const std::string highJpeg = "\xff\xd8\xff\xe0\0\x04\0\0\xff\xff\xc0\0\x11\x08\x20\x01\x01\0\x03"s;
    const std::string cmykJpeg = "\xff\xd8\xff\xc0\0\x14\x08\0\x10\0\x10\x04"s;
    // The byte before Exif is octal, because a hex escape would take the E for another digit.
    const std::string photo = "\xff\xd8\xff\xe1\0\42Exif\0\0"s, frame = "\xff\xc0\0\x11\x08\0\x10\0\x10\x03"s;
    // The two tagged pictures differ in byte order, MM and II, and both have to be understood.
    const std::string turnedJpeg = photo + "MM\0*\0\0\0\x08\0\1\x01\x12\0\3\0\0\0\1\0\6\0\0\0\0\0\0"s + frame;
    const std::string mirroredJpeg = photo + "II*\0\x08\0\0\0\1\0\x12\x01\3\0\1\0\0\0\2\0\0\0\0\0\0\0"s + frame;
    const struct {
        std::string file, content;
        const char* message;
    } cases[] = {
        {"game.json", R"({"packs": {"initres": ["misc/bund"]}})", "game.json: packs.initres: there is no bundle misc/bund"},
        {"game.json", R"({"smallPicturePacks": {"few": ["uis/lod"]}})",
         "game.json: smallPicturePacks.few: there is no bundle uis/lod"},
        {"game.json", R"({"ahead2": [{"bundle": "uis/login", "asset": "no"}]})",
         "game.json: ahead2: there is no asset no in uis/login"},
        {"game.json", R"({"pack": {}})", "game.json: pack: GamePlan has no such field"},
        {"game.json", R"({"packs": {"../../x": ["misc/bundle"]}})", "game.json: lzmas/../../x_brotli_"},
        {"bundles/a/x.asset.json", R"({"type": "TextAsset", "file": "$file:../../game.json"})",
         "x.asset.json: file: $file must name a file beside the source or in a subfolder, found ../../game.json"},
        {"bundles/a/x.template.json", "{\n\"name\": }", "x.template.json: line 2"},
        {"bundles/a/x.template.json", R"({"children": [{"position": [1, 2]}]})",
         "x.template.json: children[0].position: [x, y, z] expected, found [1,2]"},
        {"bundles/a/x.template.json",
         R"({"layer": "UI", "children": [{"layer": "UI"}, {"layer": "UI", /* again */ "layer": "UI"}]})",
         "x.template.json: children[1].layer: given twice"},
        {"bundles/a/x.template.json", R"({"children": [{"template": "@x.template"}]})", "x.template contains itself"},
        {"bundles/a/x.template.json", R"({"name": "$asset:misc/bundle/no.txt"})",
         "x.template.json: name: there is no asset misc/bundle/no.txt"},
        {"bundles/a/x.template.json",
         R"({"children": [{"components": [{"type": "ImageAttach", "bundleName": "uis/bag_atlas", "assetName": "aple"}]}]})",
         "x.template.json: children[0].components[0].assetName: there is no picture uis/bag_atlas/aple"},
        {"bundles/a/x.scene.json", R"({"objects": [], "renderSettings": {"lightmaps": [null, "@x.png"]}})",
         "x.scene.json: renderSettings.lightmaps[1]: there is no Texture \"x.png\""},
        {"bundles/a/x.asset.json", R"({"type": "Nothing"})", "x.asset.json: type: there is no kind of asset \"Nothing\""},
        {"bundles/a/x.timeline.json", R"({"type": "Timeline", "tracks": [{"type": "AnimationTrack", "slots": [{"start": 1}]}]})",
         "x.timeline.json: tracks[0].slots[0].duration: seconds expected"},
        {"bundles/a/x.timeline.json",
         R"({"type": "Timeline", "tracks": [{"type": "AnimationTrack", "slots": [{"clip": "@no.clip"}]}]})",
         "x.timeline.json: tracks[0].slots[0].clip: there is no AnimationClip \"no.clip\""},
        {"bundles/a/x.doc", "", "x.doc: bundles hold no files of this kind"},
        {"bundles/a/x.png", gif, "x.png: Texture : neither PNG nor JPEG"},
        {"bundles/a/x.atlas/y.png", gif, "y.png: is not a PNG or JPEG"},
        {"bundles/a/x.gltf",
         R"({"asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}], "nodes": [{"children": [1]}, {"children": [0]}]})",
         "x.gltf: nodes[0]: is below itself"},
        {"bundles/a/x.gltf", R"({"asset": {"version": "2.0"}, "nodes": [{"children": [2]}, {"children": [2]}, {}]})",
         "x.gltf: nodes[2]: has two parents"},
        {"maps/x_main.json", R"({"objects": [{"model": "bare", "position": [0, 0, 0]}]})",
         "x_main.json: objects[0].model: a part of bare has no material"},
        {"bundles/a/x.png", "", "x.png: is empty"},
        {"bundles/a/x.png", widePng, "x.png: the picture has 20000 x 100 pixels"},
        {"bundles/a/x.atlas/y.jpg", highJpeg, "y.jpg: the picture has 256 x 8193 pixels"},
        {"bundles/a/x.jpg", cmykJpeg, "x.jpg: the picture has printing colours (CMYK); save it with RGB colours"},
        {"bundles/a/x.jpeg", turnedJpeg, "x.jpeg: the picture is rotated by a tag"},
        {"bundles/a/x.atlas/y.jpg", mirroredJpeg, "y.jpg: the picture is rotated by a tag"},
        {"bundles/a/icons.atlas/Key.png", Picture(1, 1).ToPng(), "there is another picture of that name in the atlas"},
        {"bundles/a/x.mp3", "<html>404</html>", "x.mp3: WAV, MP3 or OGG with one or two channels expected"},
        {"shaders/x.shader", "{\"name\": \"X\", \"group\": \"Maps\"}\n---\n", "x.shader: group: "},
        {"materials/x.json", R"({"shader": "None"})", "x.json: there is no shader None"},
        {"materials/x.json", R"({"shader": "Lit", "colors": {"_Colour": "#ffffff"}})", "x.json: the shader Lit knows no _Colour"},
        {"materials/x.json", R"({"shader": "Lit", "floats": {"_Color": 1}})",
         "x.json: the shader Lit has another kind of _Color"},
        {"maps/x.json", "{}", "x.json: the name of a map ends with _main"},
        {"maps/x_main.json", R"({"objects": [{"model": "none"}]})", "x_main.json: objects[0].model: there is no model none"},
        {"maps/x_main.json", R"({"cellSize": 0})", "x_main.json: cellSize: a length expected"},
        {"maps/x_main.json", R"({"sceneId": 7})", "x_main.json: sceneId: another map has the same one"},
        {"maps/x_main.json", R"({"places": [{"link": "gate"}, {"link": "gate"}]})",
         "x_main.json: places[1].link: something else has the link gate"},
        {"scripts/login/Startup.lua", "", "there is another script of this name"},
        {"scripts/game/startup.lua", "", "game/startup.lua: there is another script of this name"},
        {"scripts/x.lua", "", "scripts/x.lua: move it into the folder of a stage: scripts/login, xinshou"},
        {"scripts/battle/fight/x.lua", "", "scripts/battle/fight/x.lua: move it into the folder of a stage"},
        {"scripts/game/x.lua", "local a =\n= 2", "x.lua:2: unexpected symbol near '='"},
        {"scripts/game/x.lua", "a = 'caf\xc3\xa9'\nb = 'caf\xe9'", "x.lua:2: is not UTF-8 text"},
        {"sounds/x.ogg", "OggS", "x.ogg: an .mp3 or .wav file expected"},
        {"sounds/bell.mp3.json", "{}", "bell.mp3.json: an .mp3 or .wav file expected"},
        {"sounds/x.wav", MakeSound({{440, 0.1}}, SoundFormat::Wav, 6), "x.wav: WAV or MP3 with one or two channels expected"},
        {"sounds/Bell.mp3", "ID3", "there is another sound of that name"},
        {"sounds/bell.wav.json", R"({"volume": 1})", "bell.wav.json: volume: "},
        {"sounds/bell.wav.json", R"({"mixerGroup": "loud"})", "bell.wav.json: mixerGroup: mixers.json has no loud"},
        {"sounds/bell.wav.json", R"({"lowQualityPath": "bel"})", "bell.wav.json: there is no sound bel"},
        {"app/start/x.template.json", R"({"name": "$text:a"})", "x.template.json: name: only downloaded content can name $text"},
        {"app/x.txt", "", "app/x.txt: move it into a folder, which becomes a bundle"},
        {"bundles/x.txt", "", "bundles/x.txt: move it into a folder"},
        {"app/start/inner/x.txt", "", "app/start/inner: installed bundles can't contain other bundles"},
    };
    // Some cases need a counterpart that is correct by itself: the model without a material, a
    // bundle in app/start, a picture called key, the sound bell and a map with the scene id 7.
    Write("models/bare.gltf", Triangle(""));
    Write("app/start/x.txt", "");
    Write("bundles/a/icons.atlas/key.PNG", Picture(1, 1).ToPng());
    Write("sounds/bell.wav", MakeSound({{440, 0.1}}));
    Write("maps/cove_main.json", R"({"sceneId": 7})");
    for (const auto& wrong : cases) {
        // An empty string stands for a missing file, so a case must not replace a source that was
        // empty.
        const std::string before = engine::ReadFile(root / "game" / wrong.file).value_or("");
        Write(wrong.file, wrong.content);
        try {
            Build();
            ADD_FAILURE() << "no error for " << wrong.message;
        } catch (const std::exception& error) {
            EXPECT_THAT(error.what(), HasSubstr(wrong.message));
        }
        // Undoes the mistake, since the build could otherwise stop at it in the next case too.
        if (before.empty())
            std::filesystem::remove(root / "game" / wrong.file);
        else
            Write(wrong.file, before);
    }
    // Succeeds only if the sources are in order again, so it shows that the messages came from the
    // cases and not from the files written before the loop.
    Build();
}

}    // namespace
