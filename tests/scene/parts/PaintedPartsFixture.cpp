#include "scene/parts/PaintedPartsFixture.h"

#include "assets/pools/typed/TypedPools.h"
#include "engine/content/BundleWriter.h"

namespace client {

PaintedPartsFixture::PaintedPartsFixture() {
    BundleWriter writer("shaders");
    writer.Add("lit.shader", "Shader", {{"source", {{"block", 0}}}}, {*ReadFile(Path(SOURCE_DIR) / "shaders/Lit.shader")});
    writer.Add("scene_lit.mat", "Material", {{"shader", "lit.shader"}});
    shaders = AssetBundle::LoadFromMemory(writer.Write());
    tables.names = {packs::Text16("_MainTex") + texts.Id("_MainTex")};
    tables.properties = {DatabaseTables::Set({})};
    tables.keywords = {packs::Text16("")};
    tables.shaders = {packs::Text16("Scene/Lit") + packs::Int16(0)};
    tables.materials = {DatabaseTables::Material(0, 0, 0, 2000, {})};    // never used
    PublishMeshes("base", {"0_1"});
}

PaintedPartsFixture::~PaintedPartsFixture() {
    Release();
    StopMaterials();
}

int PaintedPartsFixture::AddMaterial(int full, int small) {
    tables.textures.push_back(packs::Int16(0) + packs::Int32(full) + packs::Int32(small));
    tables.materials.push_back(DatabaseTables::Material(0, 0, 0, 2000, {static_cast<int>(tables.textures.size()) - 1}));
    return static_cast<int>(tables.materials.size()) - 1;
}

void PaintedPartsFixture::StartMaterials() {
    EXPECT_TRUE(MaterialDatas::ReadDataInBuffer(tables.Write()));
    MaterialDatas::Initialize(shaders);
    MaterialPools::Instance().Initialize();
}

void PaintedPartsFixture::StopMaterials() {
    MaterialDatas::OnGameStop();
    MaterialPools::Instance().OnGameStop();
}

void PaintedPartsFixture::Step() {
    Frame();
    MaterialPools::Instance().Update();
    TexturePools::Instance().Update();
}

bool PaintedPartsFixture::IsLoaded(const std::string& bundle) {
    return TexturePools::Instance().IsExistsTexture(bundle, "picture");
}

}    // namespace client
