/*
 * Builds a mesh from the corners of a sprite and shows it through the mesh filter and renderer of
 * the same object. `SetSprite` replaces texture and mesh together. Before `OnCreated` has found
 * the two components it merely keeps the sprite, which `OnCreated` then applies after it has set
 * the material.
 */
#include "ui/widgets/MeshSprite.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void MeshSprite::Describe() {
    Description<MeshSprite>("MeshSprite")
        .Base<Component>()
        .Needs<MeshFilter>()
        .Needs<MeshRenderer>()
        .Stored("m_sprite", &MeshSprite::m_sprite)
        .Property("sprite", &MeshSprite::GetSprite, &MeshSprite::SetSprite)
        .StaticProperty("material", &MeshSprite::GetMaterial)
        .Method("SetMainTexture", &MeshSprite::SetMainTexture)
        .Method("GenerateFilter", &MeshSprite::GenerateFilter);
}

Ref<Material> MeshSprite::GetMaterial() {
    // A restart destroys the shader.
    if (!m_material || !m_material->GetShader()) {
        // While the shader can't be found the material stays null, and the next call searches
        // again.
        Shader* const shader = Shader::Find("UI/SpriteMesh");
        m_material = shader ? Material::Create(shader) : nullptr;
    }
    return m_material;
}

void MeshSprite::OnCreated() {
    meshFilter = owner.GetComponent<MeshFilter>();
    meshRenderer = owner.GetComponent<MeshRenderer>();
    if (!meshFilter || !meshRenderer) return;
    meshRenderer->SetMaterial(GetMaterial());
    if (m_sprite) SetSprite(m_sprite.Get());
}

void MeshSprite::SetSprite(Sprite* value) {
    m_sprite = value;
    SetMainTexture();
    GenerateFilter();
}

void MeshSprite::SetMainTexture() {
    if (!meshRenderer) return;    // `OnCreated` has not run yet
    // The texture goes into the renderer's own property block, because a texture set in the shared
    // material would show on the other instances too.
    PropertyBlock block;
    if (m_sprite) block.SetTexture("_MainTex", m_sprite->texture);
    meshRenderer->SetPropertyBlock(m_sprite ? &block : nullptr);
}

void MeshSprite::GenerateFilter() {
    if (!meshFilter || !m_sprite) return;
    const Ref<Mesh> mesh = MakeAsset<Mesh>();
    // The uvs and the triangle indices refer to corners by position in this list, so its order
    // must stay that of `GetVertices`.
    for (const Vector2& corner : m_sprite->GetVertices()) mesh->positions.emplace_back(corner, 0);
    mesh->uvs[0] = m_sprite->GetUvs();
    const std::vector<int> triangles = m_sprite->GetTriangles();
    mesh->SetIndices(std::vector<std::uint32_t>(triangles.begin(), triangles.end()));
    mesh->MarkChanged();
    meshFilter->mesh = mesh;
}

}    // namespace client
