/*
 * Builds figures for the render tests and runs the frames in which they load. `Make` creates a
 * template for each combination of materials and clones it, so figures with the same combination
 * share their materials. The destructor destroys the clones first and then checks that no actor is
 * left over, which makes each test a leak check as well.
 */
#include "actors/render/ActorFixture.h"

#include "actors/render/WebGLActors.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "render/pipeline/Cameras.h"

namespace client {

ActorFixture::ActorFixture() : camera(*SceneObject::Create("Camera").AddComponent<Camera>()) {
    // Figures stay hidden unless a camera has this tag.
    camera.owner.tag = "MainCamera";
    WebGLActors::Initialize();
    keywords = MakeAsset<OptimizeShaderKeywordAsset>();
    // The numbers 1 and 4 are what the tests read back from a grey and a coloured material.
    keywords->keywords = {{1, "NormalGray"}, {4, "MultiColor"}, {8, "Dissolve"}, {16, "HDTexture"}};
    keywords->OnLoaded();
}

ActorFixture::~ActorFixture() {
    Scene::Clear();
    FinishDestroys();
    // The templates hold the shared materials, so these are released only after the clones that
    // use them are gone.
    for (const auto& [key, figure] : templates) figure->GetComponent<MaterialAttach>()->ReleaseMaterials();
    EXPECT_EQ(ActorRender::GetTotalWaitPlaneTestCount(), 0);
    EXPECT_EQ(WebGLActors::GetActorCount(), 0);
    WebGLActors::OnGameStop();
    OptimizeShaderKeywordAsset::ClearInstance();
}

ActorRender& ActorFixture::Make(const std::vector<int>& materials, int uiMaterial, Vector3 position) {
    Ref<SceneObject>& figure = templates[{materials, uiMaterial}];
    if (!figure) {
        figure = SceneObject::CreateTemplate("Figure");
        MaterialAttach& attach = *figure->AddComponent<MaterialAttach>();
        ActorRender& actor = *figure->AddComponent<ActorRender>();
        actor.materialAttach = &attach;
        for (const int material : materials) {
            SceneObject& part = SceneObject::Create("Part", figure.Get());
            part.AddComponent<MeshFilter>()->mesh = Mesh::Cube();
            Renderer* renderer = part.AddComponent<MeshRenderer>();
            actor.renderList.push_back({.renderer = renderer, .highMaterialId = material, .uiMaterialId = uiMaterial});
            attach.materials.push_back({.materialId = material, .isAutoEnable = false});
        }
        if (uiMaterial != None) attach.materials.push_back({.materialId = uiMaterial, .isAutoEnable = false});
        attach.CreateSharedMaterials();
    }
    return *Clone(*figure, position, noRotation).GetComponent<ActorRender>();
}

bool ActorFixture::IsShown(const ActorRender& actor) {
    return std::none_of(actor.renderList.begin(), actor.renderList.end(),
                        [](const ActorRender::RenderItem& item) { return item.renderer->isForcedOff; });
}

void ActorFixture::Frame(double seconds) {
    // The time moves on first, then the components run, and the actors are updated last.
    Pass(1, seconds);
    FrameCalls::RunFrame();
    WebGLActors::Update();
}

}    // namespace client
