#include "Shaders.h"

#include <algorithm>
#include <set>

#include "engine/base/Text.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

constexpr const char* shaderBundle = "shaders";

MaterialTable::Properties DefaultsOf(const engine::Shader& shader) {
    using Kind = engine::PropertySheet::Kind;
    const engine::PropertySheet& sheet = shader.GetDefaults();
    MaterialTable::Properties defaults;
    for (const engine::PropertySheet::Entry& entry : sheet.GetEntries()) {
        // The table knows no whole numbers; uniforms and render states take either.
        if (entry.kind == Kind::Float || entry.kind == Kind::Int) defaults.floats[entry.id.GetName()] = sheet.GetFloat(entry.id);
        if (entry.kind == Kind::Vector) {
            const engine::Vector4 value = sheet.GetVector(entry.id);
            defaults.vectors[entry.id.GetName()] = {value.x, value.y, value.z, value.w};
        }
    }
    return defaults;
}

}    // namespace

// "Scene/Lit" is "scene_lit" in the names of assets.
std::string Shaders::BaseMaterialOf(const std::string& shader) {
    return engine::ToLower(engine::Replace(shader, "/", "_")) + ".mat";
}

void Shaders::AddTo(MaterialTable& materials) {
    std::vector<Asset> made;
    for (const auto& [assetName, asset] : content.GetBundles().at(shaderBundle)) {
        if (asset.type != "Shader") continue;
        InSource(asset.file, [&] {
            shaders.push_back({assetName, engine::Shader::Create(asset.blocks.front())});
            materials.AddShader(shaders.back().shader->name, DefaultsOf(*shaders.back().shader));
        });
        // The second one is drawn with while the player logs in.
        for (const char* beginning : {"", "w_"})
            made.push_back({.name = beginning + BaseMaterialOf(shaders.back().shader->name),
                            .type = "Material",
                            .record = {{"shader", assetName}},
                            .file = asset.file});
    }
    for (Asset& material : made)
        if (!content.Find(shaderBundle, material.name)) content.Add(shaderBundle, std::move(material));
}

void Shaders::Complete(SharedMaterial& material) const {
    const auto known =
        std::find_if(shaders.begin(), shaders.end(), [&](const Known& each) { return each.shader->name == material.shader; });
    if (known == shaders.end()) throw ContentError(": there is no shader " + material.shader);
    std::vector<std::string> names = material.keywords;
    const auto add = [&](const auto& values) {
        for (const auto& value : values) names.push_back(value.first);
    };
    add(material.floats);
    add(material.colors);
    add(material.vectors);
    add(material.texturePlaces);
    add(material.textures);
    const std::string& text = content.Find(shaderBundle, known->asset)->blocks.front();
    for (const std::string& name : names)
        if (text.find(name) == text.npos) throw ContentError(": the shader " + material.shader + " knows no " + name);
    if (material.renderQueue < 0) material.renderQueue = known->shader->GetRenderQueue();
}

void Shaders::AddWarmUp(const std::vector<SharedMaterial>& materials) {
    std::set<std::pair<const Known*, std::vector<std::string>>> wanted;
    for (const Known& known : shaders) {
        wanted.insert({&known, {}});
        for (const SharedMaterial& material : materials)
            if (material.shader == known.shader->name) wanted.insert({&known, material.keywords});
    }
    Json variants = Json::array(), names = Json::array();
    for (const auto& [known, keywords] : wanted) {
        names.push_back({{"shaderName", known->shader->name}, {"keywords", engine::Join(keywords, " ")}});
        for (const engine::Shader::Pass& pass : known->shader->GetPasses()) {
            if (pass.isCompute) continue;
            variants.push_back({{"shader", known->asset}, {"pass", pass.name}, {"keywords", keywords}});
            if (!pass.isLit) continue;
            for (const char* keyword : {"_MAIN_LIGHT_SHADOWS", "_MAIN_LIGHT_SHADOWS_CASCADE", "_SHADOWS_SOFT"})
                variants.back()["keywords"].push_back(keyword);
            variants.push_back(variants.back());
            variants.back()["keywords"].push_back("_ADDITIONAL_LIGHTS");
        }
    }
    content.Add(
        shaderBundle,
        {.name = "allvariants.variants", .type = "ShaderVariants", .record = {{"variants", variants}}, .file = "shaders"});
    content.Add(
        shaderBundle,
        {.name = "shaderwarmup.asset", .type = "ShaderWarmupSetting", .record = {{"shaderVariants", names}}, .file = "shaders"});
}

}    // namespace builder
