#pragma once

#include <map>

#include "engine/graphics/shading/Shader.h"

namespace engine {

struct PreparedPass;

/// A shader with values for its properties.
///     Ref<Material> paint = Material::Create(shader);
///     paint->properties.SetColor("_Color", {1, 0, 0, 1});
class Material final : public Object {
public:
    static void Describe();
    static Ref<Material> Create(Ref<Shader> shader);
    Ref<Material> Copy() const;
    /// Copies everything but the name.
    void CopyFrom(const Material& other);

    PropertySheet properties;
    bool isInstanced = false;    // allows drawing equal meshes with one call

    const Ref<Shader>& GetShader() const { return shader; }
    void SetShader(Ref<Shader> newShader);

    int FindPass(std::string_view pass) const { return shader ? shader->FindPass(pass) : -1; }
    /// Whether the shader declares the property.
    bool HasProperty(PropertyId id) const;
    // The material's own value, or otherwise the shader's default.
    float GetFloat(PropertyId id) const { return SheetOf(id).GetFloat(id); }
    std::int32_t GetInt(PropertyId id) const { return SheetOf(id).GetInt(id); }
    Vector4 GetVector(PropertyId id) const { return SheetOf(id).GetVector(id); }
    Color GetColor(PropertyId id) const { return SheetOf(id).GetColor(id); }
    Ref<Texture> GetTexture(PropertyId id) const { return SheetOf(id).GetTexture(id); }
    std::vector<PropertyId> GetTextureProperties() const;

    // How a texture is placed on the surface: the vector whose name is that of the texture with "_ST" at its end.
    Vector2 GetTextureScale(PropertyId texture) const;
    Vector2 GetTextureOffset(PropertyId texture) const;
    void SetTextureScale(PropertyId texture, Vector2 scale);
    void SetTextureOffset(PropertyId texture, Vector2 offset);

    const std::vector<Keyword>& GetKeywords() const { return keywords; }
    void SetKeywords(std::vector<Keyword> newKeywords);    // empty names are left out
    void SetKeyword(Keyword keyword, bool isOn);
    bool IsKeywordEnabled(Keyword keyword) const;

    /// The queue that was set, or otherwise the shader's. Setting -1 returns to the shader's queue.
    int GetRenderQueue() const;
    void SetRenderQueue(int queue) { renderQueue = queue; }

    /// For drawing code. The reference is valid until the next call. With `canWait`, a pass whose program is new may stay out
    /// of date, or empty, for a few frames.
    const PreparedPass& Prepare(int pass, std::uint32_t extraBits = 0, bool canWait = false);

    Material();
    ~Material() override;
    void OnLoaded() override;

private:
    const PropertySheet& SheetOf(PropertyId id) const;
    Vector4 GetTexturePlace(PropertyId texture) const;
    void Fill(PreparedPass& target, bool canWait);

    Ref<Shader> shader;
    std::vector<Keyword> keywords;
    unsigned keywordVersion = 1;
    int renderQueue = -1;
    std::vector<PreparedPass> prepared;

    // As stored in content; used only between reading and `OnLoaded`.
    std::map<std::string, float> floats;
    std::map<std::string, std::int32_t> ints;
    std::map<std::string, Vector4> vectors;
    std::map<std::string, Color> colors;
    std::map<std::string, Ref<Texture>> textures;
    std::vector<std::string> keywordNames;
};

}    // namespace engine
