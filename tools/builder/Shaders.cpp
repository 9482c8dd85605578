/*
 * Prepares what the client needs for the shaders in the content: table entries with default
 * values, base materials, checked shared materials and a list of variants to warm up. AddTo has to
 * run first, because it parses the bundle "shaders" into the member list that Complete and
 * AddWarmUp read. Complete checks one shared material against its parsed shader. AddWarmUp crosses
 * shaders, keyword lists and passes, and stores the result as two assets in the same bundle.
 */
#include "Shaders.h"

#include <algorithm>
#include <set>

#include "assets/pools/warmup/ShaderWarmupSetting.h"
#include "engine/base/Text.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

constexpr const char* shaderBundle = "shaders";

// Copies the floats, whole numbers and vectors of the sheet under their names. Entries of other
// kinds, such as textures, are left out.
MaterialTable::Properties DefaultsOf(const engine::Shader& shader) {
    using Kind = engine::PropertySheet::Kind;
    const engine::PropertySheet& sheet = shader.GetDefaults();
    MaterialTable::Properties defaults;
    for (const engine::PropertySheet::Entry& entry : sheet.GetEntries()) {
        // The table has no whole numbers, but uniforms and render states accept both kinds.
        if (entry.kind == Kind::Float || entry.kind == Kind::Int) defaults.floats[entry.id.GetName()] = sheet.GetFloat(entry.id);
        if (entry.kind == Kind::Vector) {
            const engine::Vector4 value = sheet.GetVector(entry.id);
            defaults.vectors[entry.id.GetName()] = {value.x, value.y, value.z, value.w};
        }
    }
    return defaults;
}

/// The keyword lists with which a pass draws a material: with the best shadows, and with or without lamps and a lightmap.
std::vector<std::vector<std::string>> VariantsOf(const engine::Shader::Pass& pass, const std::vector<std::string>& keywords) {
    // A compute pass gets one empty list rather than none, so the caller still records one variant
    // for it.
    if (pass.isCompute) return {std::vector<std::string>()};
    std::vector<std::vector<std::string>> variants = {keywords};
    // A pass that writes no colour has no use for light, so it keeps just the material's own
    // keywords.
    const bool isDepthAlone = pass.state.colorMask.value == 0;
    if (isDepthAlone) return variants;
    const auto isKnown = [&](const char* keyword) {
        return std::find(pass.keywords.begin(), pass.keywords.end(), engine::Keyword(keyword)) != pass.keywords.end();
    };
    // The shadow keywords go into the first list before the loop below copies it, so all later
    // lists inherit them.
    for (const char* keyword : {"_MAIN_LIGHT_SHADOWS", "_MAIN_LIGHT_SHADOWS_CASCADE", "_SHADOWS_SOFT"})
        if (isKnown(keyword)) variants[0].push_back(keyword);
    for (const char* keyword : {"_ADDITIONAL_LIGHTS", "LIGHTMAP_ON"}) {
        if (!isKnown(keyword)) continue;
        // Each known keyword doubles the lists: a pass that knows both ends with four, namely
        // neither, lamps, lightmap, and both. The count is taken before the loop, because the loop
        // appends to the list it walks through and would otherwise never end.
        for (std::size_t i = 0, count = variants.size(); i < count; ++i) {
            variants.push_back(variants[i]);
            variants.back().push_back(keyword);
        }
    }
    return variants;
}

}    // namespace

// "Scene/Lit" is "scene_lit" in the names of assets.
std::string Shaders::BaseMaterialOf(const std::string& shader) {
    return engine::ToLower(engine::Replace(shader, "/", "_")) + ".mat";
}

// Parses a shader asset twice: the whole text becomes the engine's shader, and the JSON head
// before the first line that starts with "---" gives the fields for the warm-up. Without such a
// line, substr takes the whole text as the head.
Shaders::Known Shaders::Read(const std::string& name, const Asset& asset) {
    using Group = client::ShaderWarmupSetting::ShaderGroup;
    const std::string& text = asset.blocks.front();
    // The set starts with one empty keyword list, so a shader whose head names no variants is
    // still warmed up without keywords.
    Known known{name, engine::Shader::Create(text), nullptr, false, {{}}};
    const Json head = engine::ParseJson(text.substr(0, text.find("\n---")));
    // The head is const, and a const JSON object must not be indexed with a missing key, so
    // contains has to come first here and below.
    known.isForCopies = head.contains("copies") && head["copies"] == true;
    if (head.contains("variants")) {
        // Drops the empty list as well: a head with "variants" has to name [] among them to keep
        // the variant without keywords.
        known.variants.clear();
        for (const Json& keywords : head["variants"]) {
            std::vector<std::string> variant;
            for (const Json& keyword : keywords) engine::ReadValue(variant.emplace_back(), keyword);
            known.variants.insert(variant);
        }
    }
    if (head.contains("group")) {
        known.group = head["group"];
        try {
            engine::ReadEnum(known.group, engine::EnumOf<Group>());
        } catch (const ContentError& error) {
            // Adds the field to the error, so that the message tells where in the head the wrong
            // value is.
            throw error.Inside(".group");
        }
    }
    return known;
}

// Fills the list of shaders, and creates a base material for each one unless the bundle already
// has an asset of that name.
void Shaders::AddTo(MaterialTable& materials) {
    std::vector<Asset> made;
    for (const auto& [assetName, asset] : content.GetBundles().at(shaderBundle)) {
        if (asset.type != "Shader") continue;
        // Errors in the head, the shader or its defaults are reported with the shader's file.
        InSource(asset.file, [&] {
            shaders.push_back(Read(assetName, asset));
            materials.AddShader(shaders.back().shader->name, DefaultsOf(*shaders.back().shader));
        });
        made.push_back({.name = BaseMaterialOf(shaders.back().shader->name),
                        .type = "Material",
                        .record = {{"shader", assetName}},
                        .file = asset.file});
    }
    // The materials are added only after the loop, because they go into the very bundle that it
    // iterates over.
    for (Asset& material : made)
        if (!content.Find(shaderBundle, material.name)) content.Add(shaderBundle, std::move(material));
}

// Throws a ContentError without a file name, so the caller has to add the file, for example with
// InSource. The shader is looked up by its own name, as in "Scene/Lit", not by its asset name.
void Shaders::Complete(SharedMaterial& material) const {
    const auto known =
        std::find_if(shaders.begin(), shaders.end(), [&](const Known& each) { return each.shader->name == material.shader; });
    if (known == shaders.end()) throw ContentError(": there is no shader " + material.shader);
    std::vector<std::string> names = material.keywords;
    using Kind = engine::PropertySheet::Kind;
    // Collects the names for the text search below and compares kinds where the shader has a
    // default. A float for a whole-number default passes, since material files have no separate
    // field for whole numbers. A name without a default gets no kind check.
    const auto add = [&](const auto& values, Kind kind) {
        for (const auto& [name, value] : values) {
            names.push_back(name);
            const engine::PropertySheet::Entry* standard = known->shader->GetDefaults().Find(name);
            const bool isWhole = standard && standard->kind == Kind::Int && kind == Kind::Float;
            if (standard && standard->kind != kind && !isWhole)
                throw ContentError(": the shader " + material.shader + " has another kind of " + name);
        }
    };
    add(material.floats, Kind::Float);
    add(material.colors, Kind::Vector);
    add(material.vectors, Kind::Vector);
    add(material.texturePlaces, Kind::Texture);
    add(material.textures, Kind::Texture);
    // The names are looked up in the shader's full text, so one search covers keywords, uniforms
    // and textures, including those without a default.
    const std::string& text = content.Find(shaderBundle, known->asset)->blocks.front();
    for (const std::string& name : names)
        if (text.find(name) == text.npos) throw ContentError(": the shader " + material.shader + " knows no " + name);
    if (material.renderQueue < 0) material.renderQueue = known->shader->GetRenderQueue();
}

// Needs isOnSkins to be set in the materials beforehand, since it decides which variants are also
// listed for skinned meshes.
void Shaders::AddWarmUp(const std::vector<SharedMaterial>& materials, const std::set<std::string>& otherBundles) {
    // Works on a copy, because Complete looks up the assets of the member list in the bundle
    // "shaders", where those of other bundles are not found.
    std::vector<Known> all = shaders;
    for (const std::string& bundle : otherBundles) {
        const auto assets = content.GetBundles().find(bundle);
        if (assets == content.GetBundles().end() || bundle == shaderBundle) continue;
        for (const auto& [assetName, asset] : assets->second)
            if (asset.type == "Shader") InSource(asset.file, [&] { all.push_back(Read("@" + bundle + ":" + assetName, asset)); });
    }

    Json variants = Json::array(), names = Json::array(), groups = Json::array();
    for (const Known& known : all) {
        const std::string& shader = known.shader->name;
        // The material that draws with this shader while the player logs in.
        const std::string material = "w_" + BaseMaterialOf(shader);
        if (!content.Find(shaderBundle, material))
            content.Add(shaderBundle,
                        {.name = material, .type = "Material", .record = {{"shader", known.asset}}, .file = "shaders"});
        // The group refers to the material without its ending: "w_scene_lit.mat" becomes
        // "w_scene_lit".
        if (!known.group.is_null()) groups.push_back({{"group", known.group}, {"name", material.substr(0, material.rfind('.'))}});

        // Sets merge materials with the same keywords, but the lists compare in order, so A B and
        // B A count as two.
        std::set<std::vector<std::string>> wanted = known.variants, onSkins;
        for (const SharedMaterial& shared : materials) {
            if (shared.shader != shader) continue;
            wanted.insert(shared.keywords);
            if (shared.isOnSkins) onSkins.insert(shared.keywords);
        }
        for (const std::vector<std::string>& keywords : wanted) {
            names.push_back({{"shaderName", shader}, {"keywords", engine::Join(keywords, " ")}});
            for (const engine::Shader::Pass& pass : known.shader->GetPasses())
                for (const std::vector<std::string>& variant : VariantsOf(pass, keywords)) {
                    variants.push_back({{"shader", known.asset}, {"pass", pass.name}, {"keywords", variant}});
                    if (known.isForCopies) variants.back()["isInstanced"] = true;
                    // A skinned twin is added only for keywords that a material on skins uses, and
                    // not with a lightmap. If a single pass knows lamps and lightmap, its four
                    // variants become six, because the two without LIGHTMAP_ON get a twin.
                    if (!onSkins.contains(keywords) || std::count(variant.begin(), variant.end(), "LIGHTMAP_ON") > 0) continue;
                    // The twin copies the finished entry, so it also keeps isInstanced.
                    variants.push_back(variants.back());
                    variants.back()["isSkinned"] = true;
                }
        }
    }
    content.Add(
        shaderBundle,
        {.name = "allvariants.variants", .type = "ShaderVariants", .record = {{"variants", variants}}, .file = "shaders"});
    content.Add(shaderBundle, {.name = "shaderwarmup.asset",
                               .type = "ShaderWarmupSetting",
                               .record = {{"materialGroups", groups}, {"shaderVariants", names}},
                               .file = "shaders"});
}

}    // namespace builder
