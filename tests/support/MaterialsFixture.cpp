/*
 * Encodes a small material database row by row, publishes the textures and the shader that it
 * names, and runs the material services on it. The static functions of `DatabaseTables` make
 * single rows, the constructor fills the tables with them, and `Write` joins the tables behind a
 * head of offsets. Rows refer to rows of other tables by position, so inserting one anywhere but
 * at the end shifts what existing numbers mean. Texts are referred to by ids from `texts`, and an
 * id must be given out before the last `Publish`, which hands over the string pool. Then `Start`
 * reads the tables, `Pass` advances the services, and `Look` turns a material into text that tests
 * can compare.
 */
#include "support/MaterialsFixture.h"

#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/materials/MaterialMgr.h"
#include "assets/pools/typed/TypedPools.h"
#include "core/host/SystemInfos.h"
#include "engine/content/BundleWriter.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

using packs::Int16;
using packs::Int32;
using packs::Text16;

// The JSON before `---` declares the properties, and one source after it serves both stages, split
// by `VERTEX`. `_MainTex_ST` carries the scale in xy and the offset in zw. `GLOW` forces blue to
// 1, so the keyword changes the drawn colour wherever blue would be lower.
static const char* const shader = R"({
    "name": "Test/Lit", "queue": 2000, "blend": ["One", "_DstBlend"], "depthWrite": "_ZWrite", "keywords": ["GLOW"],
    "properties": {"_MainTex": "white", "_BumpMap": "normal", "_Color": [1, 1, 1, 1], "_ZWrite": {"int": 1},
                   "_DstBlend": {"int": 0}, "_Wind": [0, 0, 0, 0], "_PostEffectType": {"int": 0}, "_PostEffectParam": [0, 0, 0, 0],
                   "_Diffuse_color": [1, 1, 1, 1]}
}
---
interpolated vec2 uv;
#ifdef VERTEX
uniform vec4 _MainTex_ST;
void main() { uv = vertexUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw; gl_Position = LocalToClip(vertexPosition); }
#else
uniform sampler2D _MainTex;
uniform vec4 _Color;
void main() {
    fragmentColor = texture(_MainTex, uv) * _Color;
#ifdef GLOW
    fragmentColor.b = 1.0;
#endif
}
#endif
)";

// A property takes 7 bytes: two for the position in `names`, one for the type, here 0, and four
// for the number itself.
std::string DatabaseTables::Float(int name, float value) {
    return Int16(name) + '\0' + std::string(reinterpret_cast<const char*>(&value), sizeof(value));
}
// As long as a `Float` row, but the last four bytes are a position in the table `values` instead
// of the value.
std::string DatabaseTables::Values(int name, int type, int value) { return Int16(name) + static_cast<char>(type) + Int32(value); }
std::string DatabaseTables::Set(const Rows& properties) {
    std::string set = Int16(static_cast<int>(properties.size()));
    for (const std::string& property : properties) set += property;
    return set;
}
// The number of textures is a single byte, so a record has 9 bytes and two more for each texture.
// The textures are positions in `textures`.
std::string DatabaseTables::Material(int shader, int properties, int keywords, int queue, const std::vector<int>& textures) {
    std::string record = Int16(shader) + Int16(properties) + Int16(keywords) + Int16(queue) + static_cast<char>(textures.size());
    for (const int texture : textures) record += Int16(texture);
    return record;
}

// Offsets count from the end of the head, not from the start of the section. With a `headCount` of
// 8 the head takes 4 + 8 * 8 = 68 bytes, so offset 0 means byte 68.
std::string DatabaseTables::Write() const {
    std::string head = Int32(headCount), content;
    for (const Rows* rows : {&names, &values, &properties, &textures, &keywords, &shaders, &materials}) {
        std::string table = Int32(static_cast<int>(rows->size()));
        for (const std::string& row : *rows) table += row;
        head += Int32(static_cast<int>(content.size())) + Int32(static_cast<int>(table.size()));
        content += table;
    }
    // Entries beyond the seven known tables all point to the same last four bytes, a row count of
    // 0. They are thus valid empty tables, however large a test makes `headCount`.
    for (int i = 7; i < headCount; ++i) head += Int32(static_cast<int>(content.size())) + Int32(4);
    return head + content + Int32(0);
}

MaterialsFixture::MaterialsFixture() {
    const auto row = [](std::initializer_list<float> parts) {
        std::string bytes;
        for (const float part : parts) bytes.append(reinterpret_cast<const char*>(&part), sizeof(part));
        return bytes;
    };
    // The position in this list is the number by which properties and textures name a shader
    // property: 0 is `_Color`, 2 is `_MainTex`. These are also the first texts to get ids, so id 0
    // belongs to `_Color`.
    for (const char* name : {"_Color", "_ZWrite", "_MainTex", "_BumpMap", "_Wind", "_DstBlend"})
        tables.names.push_back(Text16(name) + texts.Id(name));
    tables.values = {row({1, 1, 1, 1}), row({1, 0, 0, 0.5f}), row({0, 0, 0, 0}), row({2, 3, 0.25f, 0.5f})};
    using Tables = DatabaseTables;
    // The last argument of `Values` picks a row of `values`: in the second set, `Values(2, 3, 3)`
    // gives `_MainTex` the scale (2, 3) and the offset (0.25, 0.5). The first set repeats the
    // defaults that the shader declares.
    tables.properties = {
        Tables::Set({Tables::Values(0, 1, 0), Tables::Float(1, 1), Tables::Values(4, 2, 2), Tables::Float(5, 0)}),    // defaults
        Tables::Set({Tables::Values(0, 1, 1), Tables::Float(1, 0), Tables::Values(2, 3, 3), Tables::Float(5, 1)}),
        Tables::Set({})};
    // A 0 in place of the small picture means that there is none. No asset here can have that id,
    // because `_Color` took it above.
    const auto texture = [&](int name, const std::string& asset, const std::string& small) {
        return Int16(name) + texts.Id(asset) + (small.empty() ? Int32(0) : texts.Id(small));
    };
    tables.textures = {texture(2, "stone.png", "small.png"), texture(3, "bumps.png", ""), texture(2, "lost.png", ""),
                       texture(2, "gone.png", "")};
    tables.keywords = {Text16(""), Text16("FADE  GLOW")};
    tables.shaders = {Text16("Test/Lit") + Int16(0)};
    const auto material = DatabaseTables::Material;
    // The order must match the enum `Id`. `Glass`, for example, is row 1: property set 1, keyword
    // row 1, queue 3000 and no textures.
    tables.materials = {material(0, 0, 0, 2000, {}),  material(0, 1, 1, 3000, {}), material(0, 2, 0, 2000, {0, 1}),
                        material(0, 2, 0, 2450, {0}), material(0, 2, 0, 2000, {}), material(0, 2, 0, 2000, {2}),
                        material(0, 2, 0, 2000, {3})};

    // After the count, each entry names an asset, its bundle and the asset again. `gone.png`
    // points to a bundle that is not published here, while `lost.png` has no entry at all, so the
    // two fail in different ways.
    std::string database = Int32(4) + texts.Id("gone.png") + texts.Id("gone") + texts.Id("gone.png");
    for (const char* asset : {"stone.png", "small.png", "bumps.png"})
        database += texts.Id(asset) + texts.Id("env_textures") + texts.Id(asset);
    Publish("env_textures", {{"stone.png", "Texture", Json::object()},
                             {"small.png", "Texture", Json::object()},
                             {"bumps.png", "Texture", Json::object()}});
    WebGLDatabase::ReadDataInBuffer(database);

    BundleWriter writer("shaders");
    writer.Add("lit.shader", "Shader", {{"source", {{"block", 0}}}}, {shader});
    writer.Add("test_lit.mat", "Material", {{"shader", "lit.shader"}});
    shaders = AssetBundle::LoadFromMemory(writer.Write());
    SystemInfos::s_isAssetBundle = true;
    Start();
}

MaterialsFixture::~MaterialsFixture() {
    Stop();
    SystemInfos::s_isAssetBundle = false;
}

// Encodes `tables` anew at each call, so a test can call `Stop`, change the tables and start
// again. The data must be read before `Initialize`.
void MaterialsFixture::Start() {
    EXPECT_TRUE(MaterialDatas::ReadDataInBuffer(tables.Write()));
    MaterialDatas::Initialize(shaders);
    MaterialPools::Instance().Initialize();
}

void MaterialsFixture::Stop() {
    MaterialMgr::Instance().OnGameStop();
    MaterialDatas::OnGameStop();
    MaterialPools::Instance().OnGameStop();
}

// The material services update before the pools do, so their updates see what the pools' pass
// delivers only in the next round.
void MaterialsFixture::Pass(int count, double seconds) {
    for (; count > 0; --count) {
        MaterialMgr::Instance().Update();
        MaterialDatas::Update();
        MaterialPools::Instance().Update();
        PoolsFixture::Pass(seconds);
    }
}

// The order of the parts is fixed, since tests compare the whole text. A null material gives
// "nothing", a missing texture "none" followed by its scale and offset all the same.
std::string MaterialsFixture::Look(const Ref<Material>& material) {
    if (!material) return "nothing";
    std::string text = std::to_string(material->GetRenderQueue());
    for (const Keyword keyword : material->GetKeywords()) text += " " + keyword.GetName();
    const auto add = [&](const Vector4& value) { text += Format(" ({0} {1} {2} {3})", value.x, value.y, value.z, value.w); };
    for (const char* vector : {"_Color", "_Wind"}) add(material->GetVector(vector));
    for (const char* number : {"_ZWrite", "_DstBlend"}) text += Format(" {0}", material->GetFloat(number));
    for (const char* name : {"_MainTex", "_BumpMap"}) {
        const Ref<Texture> texture = material->GetTexture(name);
        text += " " + (texture ? texture->name : "none");
        add(Vector4(material->GetTextureScale(name), material->GetTextureOffset(name)));
    }
    return text;
}

}    // namespace client
