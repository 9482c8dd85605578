/*
 * Supplies the mesh, material and picture that `PictureDome` draws, and registers the dome as the
 * sky while it is enabled. The mesh and the material are made only when they are missing.
 * `UpdateMaterial` alone copies the picture and its scale and offset into the material, so a
 * direct change of those fields shows only after the next call of it.
 */
#include "render/features/environment/BackgroundDome.h"

#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Describe.h"
#include "render/features/Features.h"

namespace client {

void BackgroundDome::Describe() {
    Description<BackgroundDome>("BackgroundDome")
        .Base<Component>()
        .Field("SkyDome", &BackgroundDome::SkyDome)
        .Field("Shader", &BackgroundDome::shader)
        .Field("texture", &BackgroundDome::texture, &BackgroundDome::ChangeTexture)
        .Field("MainTexST", &BackgroundDome::MainTexST)
        .Stored("DrawLayer", &BackgroundDome::DrawLayer)
        .Field("preTexture", &BackgroundDome::preTexture)
        .Method("ChangeMesh", &BackgroundDome::ChangeMesh)
        .Method("ChangeTexture", &BackgroundDome::ChangeTexture)
        .Method("UpdateMaterial", &BackgroundDome::UpdateMaterial)
        .Method("GetMaterial", &BackgroundDome::GetMaterial)
        .Method("ChangeSceneAtmosphere", &BackgroundDome::ChangeSceneAtmosphere)
        .Method("RecoverSceneAtmosphere", &BackgroundDome::RecoverSceneAtmosphere);
}

void BackgroundDome::OnEnabled() {
    Features::Instance().AddOverrideSkybox(*this);
    TryInitMesh();
    TryInitMaterial();
    UpdateMaterial();    // `GetMaterial` may have created the material earlier
}

void BackgroundDome::OnDisabled() {
    // Also resets `showsPreTexture`, so the dome starts with `texture` when it is enabled again.
    RecoverSceneAtmosphere();
    Features::Instance().RemoveOverrideSkybox(*this);
    DestroyNow(material);
    // `TryInitMaterial` creates a new material only if this is null. The mesh is kept for the next
    // time.
    material = nullptr;
}

void BackgroundDome::TryInitMesh() {
    // An existing mesh wins, so a later change of `SkyDome` has no effect until the mesh is
    // removed.
    if (mesh || !SkyDome) return;
    if (const auto* filter = SkyDome->GetComponent<MeshFilter>(); filter && filter->mesh) ChangeMesh(filter->mesh);
}

void BackgroundDome::TryInitMaterial() {
    if (material || !shader) return;
    material = Material::Create(shader);
    UpdateMaterial();
}

bool BackgroundDome::UpdateMaterial() {
    if (!material) return false;
    material->properties.SetTexture("_MainTex", showsPreTexture ? preTexture : texture);
    material->properties.SetVector("_MainTex_ST", MainTexST);
    return true;
}

void BackgroundDome::ChangeTexture(const Ref<Texture>& newTexture) {
    texture = newTexture;
    UpdateMaterial();
}

const Ref<Material>& BackgroundDome::GetMaterial() {
    TryInitMaterial();
    return material;
}

void BackgroundDome::ChangeSceneAtmosphere(const Color& fogColor, float fogStatDis, float fogEndDis, bool isChangeSky) {
    // The fog keeps its current mode. `Begin` first ends this dome's earlier change, so repeated
    // calls do not pile up.
    fogChange.Begin(fogColor, RenderSettings::Current().fogMode, fogStatDis, fogEndDis);
    // Without a `preTexture`, only the fog changes.
    showsPreTexture = isChangeSky && preTexture;
    UpdateMaterial();
}

void BackgroundDome::RecoverSceneAtmosphere() {
    fogChange.End();
    showsPreTexture = false;
    UpdateMaterial();
}

}    // namespace client
