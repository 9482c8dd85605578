/*
 * Keeps a shader together with the values, keywords and queue that one surface uses, and turns
 * them into passes that can be drawn. Reads look in the material's own sheet first and then in the
 * shader's defaults, while writes go only to the own sheet. Content is read into plain maps, which
 * `OnLoaded` must move into the sheet before the values count. Drawing code calls `Prepare`, which
 * keeps each result and compares version numbers to see whether `Fill` has to choose the program
 * and state again. So a change to anything a pass depends on must raise one of those versions.
 */
#include "engine/graphics/shading/Material.h"

#include <algorithm>

#include "engine/graphics/resources/Texture.h"
#include "engine/graphics/shading/PreparedPass.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

// Switched on by `Fill` only for materials that have a texture with a bias, so the others keep the
// variant without it.
const Keyword mipBiasKeyword = "MIP_BIAS";

// "_MainTex" becomes "_MainTex_ST", a vector with the scale in x and y and the offset in z and w.
PropertyId PlaceOf(PropertyId texture) { return texture.GetName() + "_ST"; }

// Looks only at textures in the given sheet. `Fill` passes the material's own, so a bias on a
// texture from the shader's defaults doesn't count here.
bool HasMipBias(const PropertySheet& properties) {
    const auto& entries = properties.GetEntries();
    return std::any_of(entries.begin(), entries.end(), [&](const PropertySheet::Entry& entry) {
        const auto* texture =
            entry.kind == PropertySheet::Kind::Texture ? As<Texture>(properties.GetObject(entry).Get()) : nullptr;
        return texture && texture->GetMipBias() != 0;
    });
}

}    // namespace

// The maps registered as stored hold values only until `OnLoaded`. Scripts get and set values by
// name instead: their setters write to `properties`, which raises its version, while their getters
// also see the shader's defaults.
void Material::Describe() {
    Description<Material>("Material")
        .Base<Object>()
        .Constructor(&Material::Create)
        .Stored("shader", &Material::shader)
        .Stored("renderQueue", &Material::renderQueue)
        .Stored("keywords", &Material::keywordNames)
        .Stored("floats", &Material::floats)
        .Stored("ints", &Material::ints)
        .Stored("vectors", &Material::vectors)
        .Stored("colors", &Material::colors)
        .Stored("textures", &Material::textures)
        .Field("isInstanced", &Material::isInstanced)
        .Property("shader", &Material::GetShader, &Material::SetShader)
        .Property("renderQueue", &Material::GetRenderQueue, &Material::SetRenderQueue)
        .Property(
            "color", [](Material& self) { return self.GetColor("_Color"); },
            [](Material& self, Color color) { self.properties.SetColor("_Color", color); })
        .Property(
            "mainTexture", [](Material& self) { return self.GetTexture("_MainTex"); },
            [](Material& self, Texture* texture) { self.properties.SetTexture("_MainTex", texture); })
        .Method("HasProperty", [](Material& self, std::string_view id) { return self.HasProperty(id); })
        .Method("GetFloat", [](Material& self, std::string_view id) { return self.GetFloat(id); })
        .Method("SetFloat", [](Material& self, std::string_view id, float value) { self.properties.SetFloat(id, value); })
        .Method("GetInt", [](Material& self, std::string_view id) { return self.GetInt(id); })
        .Method("SetInt", [](Material& self, std::string_view id, std::int32_t value) { self.properties.SetInt(id, value); })
        .Method("GetVector", [](Material& self, std::string_view id) { return self.GetVector(id); })
        .Method("SetVector", [](Material& self, std::string_view id, Vector4 value) { self.properties.SetVector(id, value); })
        .Method("GetColor", [](Material& self, std::string_view id) { return self.GetColor(id); })
        .Method("SetColor", [](Material& self, std::string_view id, Color value) { self.properties.SetColor(id, value); })
        .Method("GetTexture", [](Material& self, std::string_view id) { return self.GetTexture(id); })
        .Method("SetTexture", [](Material& self, std::string_view id, Texture* value) { self.properties.SetTexture(id, value); })
        .Method("EnableKeyword", [](Material& self, std::string_view keyword) { self.SetKeyword(keyword, true); })
        .Method("DisableKeyword", [](Material& self, std::string_view keyword) { self.SetKeyword(keyword, false); })
        .Method("IsKeywordEnabled", [](Material& self, std::string_view keyword) { return self.IsKeywordEnabled(keyword); });
}

// Both are defined here because the header only declares `PreparedPass`, and a vector of it needs
// the complete type to be destroyed.
Material::Material() = default;
Material::~Material() = default;

Ref<Material> Material::Create(Ref<Shader> shader) {
    Ref<Material> material = MakeAsset<Material>();
    if (shader) material->name = shader->name;
    material->shader = std::move(shader);
    return material;
}

Ref<Material> Material::Copy() const {
    Ref<Material> copy = MakeAsset<Material>();
    copy->name = name;
    copy->CopyFrom(*this);
    return copy;
}

// The prepared passes aren't copied. Those already made here go out of date by themselves, as
// `Prepare` compares the new sheet version, keyword version and shader id with the recorded ones.
void Material::CopyFrom(const Material& other) {
    shader = other.shader;
    properties = other.properties;
    renderQueue = other.renderQueue;
    isInstanced = other.isInstanced;
    SetKeywords(other.keywords);
}

void Material::SetShader(Ref<Shader> newShader) { shader = std::move(newShader); }

bool Material::HasProperty(PropertyId id) const { return shader && shader->GetDefaults().Has(id); }

// The own sheet wins as soon as it has an entry, even one that holds null or zero. With no shader,
// the own sheet also answers for missing ids, with zero or null.
const PropertySheet& Material::SheetOf(PropertyId id) const {
    return !properties.Has(id) && shader ? shader->GetDefaults() : properties;
}

// Lists what the shader declares, in the order of the ids. A texture set only on the material is
// not included.
std::vector<PropertyId> Material::GetTextureProperties() const {
    std::vector<PropertyId> ids;
    if (!shader) return ids;
    for (const PropertySheet::Entry& entry : shader->GetDefaults().GetEntries())
        if (entry.kind == PropertySheet::Kind::Texture) ids.push_back(entry.id);
    return ids;
}

Vector2 Material::GetTextureScale(PropertyId texture) const { return Vector2(GetTexturePlace(texture)); }
Vector2 Material::GetTextureOffset(PropertyId texture) const {
    const Vector4 place = GetTexturePlace(texture);
    return {place.z, place.w};
}
Vector4 Material::GetTexturePlace(PropertyId texture) const {
    const PropertyId id = PlaceOf(texture);
    // Asks `Has` first because `GetVector` gives zeros for a missing entry, and a scale of zero
    // would shrink the texture coordinates to one point.
    return SheetOf(id).Has(id) ? GetVector(id) : Vector4(1, 1, 0, 0);
}
// Scale and offset share one vector, so the other half is read and written back. With a shader
// default of (1, 1, 0.5, 0), a scale of (2, 2) stores (2, 2, 0.5, 0) in the material, and later
// changes to that default no longer reach it.
void Material::SetTextureScale(PropertyId texture, Vector2 scale) {
    properties.SetVector(PlaceOf(texture), Vector4(scale, GetTextureOffset(texture)));
}
void Material::SetTextureOffset(PropertyId texture, Vector2 offset) {
    properties.SetVector(PlaceOf(texture), Vector4(GetTextureScale(texture), offset));
}

void Material::SetKeywords(std::vector<Keyword> newKeywords) {
    std::erase(newKeywords, Keyword());
    // The comparison depends on order: the same keywords in another order count as a change, which
    // costs no more than filling the passes again.
    if (newKeywords == keywords) return;
    keywords = std::move(newKeywords);
    ++keywordVersion;
}

void Material::SetKeyword(Keyword keyword, bool isOn) {
    // Returning early when nothing changes keeps the version, and with it all prepared passes. It
    // also prevents adding a keyword twice.
    if (keyword == Keyword() || IsKeywordEnabled(keyword) == isOn) return;
    if (isOn)
        keywords.push_back(keyword);
    else
        std::erase(keywords, keyword);
    ++keywordVersion;
}

bool Material::IsKeywordEnabled(Keyword keyword) const {
    return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}

// Any negative number means that no queue was set. 2000 is used when there is no shader to ask
// either.
int Material::GetRenderQueue() const { return renderQueue >= 0 ? renderQueue : shader ? shader->GetRenderQueue() : 2000; }

// The exchange empties each map, so its memory and texture references don't stay beside the sheet.
// If one name appears in several maps, the last one written wins: textures over colors, colors
// over vectors, and so on.
void Material::OnLoaded() {
    for (const auto& [id, value] : std::exchange(floats, {})) properties.SetFloat(id, value);
    for (const auto& [id, value] : std::exchange(ints, {})) properties.SetInt(id, value);
    for (const auto& [id, value] : std::exchange(vectors, {})) properties.SetVector(id, value);
    for (const auto& [id, value] : std::exchange(colors, {})) properties.SetColor(id, value);
    for (const auto& [id, value] : std::exchange(textures, {})) properties.SetTexture(id, value);
    std::vector<Keyword> newKeywords;
    for (const std::string& keyword : std::exchange(keywordNames, {})) newKeywords.emplace_back(keyword);
    SetKeywords(std::move(newKeywords));
}

// Passes are found by their index and extra bits; the rest only decides whether they are still up
// to date. A material has few combinations, so a plain search will do. Adding one can move the
// vector, which ends the life of earlier references.
const PreparedPass& Material::Prepare(int pass, std::uint32_t extraBits, bool canWait) {
    const int shaderId = shader ? shader.GetId() : 0;
    for (PreparedPass& known : prepared) {
        if (known.pass != pass || known.extraBits != extraBits) continue;
        if (known.propertyVersion != properties.GetVersion() || known.keywordVersion != keywordVersion ||
            known.shader != shaderId || known.globalKeywordVersion != ShaderGlobals::GetKeywordVersion() ||
            known.mipBiasVersion != Texture::GetMipBiasVersion() || known.device != GpuResource::GetDeviceSerial())
            Fill(known, canWait);
        return known;
    }
    // A new entry has keyword version 0, while that of a material starts at 1. So it counts as out
    // of date until `Fill` gets as far as recording the versions.
    PreparedPass& made = prepared.emplace_back();
    made.pass = pass;
    made.extraBits = extraBits;
    Fill(made, canWait);
    return made;
}

void Material::Fill(PreparedPass& target, bool canWait) {
    const int shaderId = shader ? shader.GetId() : 0, device = GpuResource::GetDeviceSerial();
    // A program of another shader or device must not be drawn, even while waiting. If only
    // keywords or values changed, the old program stays and is drawn until the new one is ready.
    if (target.shader != shaderId || target.device != device) target.program = nullptr;
    const bool hasPass = shader && target.pass >= 0 && target.pass < static_cast<int>(shader->GetPasses().size());
    std::uint32_t variant = target.extraBits;
    if (hasPass) {
        // Each call adds the bits of the keywords that this pass knows, so material, global and
        // extra bits combine into one variant.
        variant |= shader->FindVariant(target.pass, keywords) | shader->FindVariant(target.pass, ShaderGlobals::GetKeywords());
        if (HasMipBias(properties)) variant |= shader->FindVariant(target.pass, std::span(&mipBiasKeyword, 1));
        if (canWait && shader->MustWait(target.pass, variant)) return;    // it stays out of date, so the next frame tries again
    }

    // Recorded only after the wait above. Recording earlier would make an unfinished pass look up
    // to date, and it would never be filled. A missing pass is recorded too, with a null program,
    // so it isn't tried again on every draw.
    target.propertyVersion = properties.GetVersion();
    target.keywordVersion = keywordVersion;
    target.globalKeywordVersion = ShaderGlobals::GetKeywordVersion();
    target.mipBiasVersion = Texture::GetMipBiasVersion();
    target.shader = shaderId;
    target.device = device;
    target.program = nullptr;
    if (!hasPass) return;
    target.program = shader->GetProgram(target.pass, variant);
    // The same order as in `SheetOf`: the material's own value comes before the shader's default.
    const PropertySheet* const sheets[] = {&properties, &shader->GetDefaults()};
    target.state = ResolveState(shader->GetPasses()[target.pass].state, sheets);
}

// A value is either fixed or names a property. If no sheet has that property, the fixed number
// written beside it is used.
DrawState ResolveState(const RenderState& state, std::span<const PropertySheet* const> sheets) {
    const auto resolve = [&](const StateValue& value) -> std::uint8_t {
        if (value.property == PropertyId()) return value.value;
        // The first sheet with an entry decides, even if its kind gives 0, as a texture does.
        // Results are cut to 8 bits, so 256 becomes 0.
        for (const PropertySheet* sheet : sheets)
            if (sheet && sheet->Has(value.property)) return static_cast<std::uint8_t>(sheet->GetInt(value.property));
        return value.value;
    };
    // The two depth biases are taken as they are, since they can't name a property.
    return {.cull = resolve(state.cull),
            .depthTest = resolve(state.depthTest),
            .depthWrite = resolve(state.depthWrite),
            .colorMask = resolve(state.colorMask),
            .sourceBlend = resolve(state.sourceBlend),
            .destinationBlend = resolve(state.destinationBlend),
            .sourceAlphaBlend = resolve(state.sourceAlphaBlend),
            .destinationAlphaBlend = resolve(state.destinationAlphaBlend),
            .blendOperation = resolve(state.blendOperation),
            .stencil = resolve(state.stencil),
            .stencilCompare = resolve(state.stencilCompare),
            .stencilPass = resolve(state.stencilPass),
            .stencilFail = resolve(state.stencilFail),
            .stencilDepthFail = resolve(state.stencilDepthFail),
            .stencilReadMask = resolve(state.stencilReadMask),
            .stencilWriteMask = resolve(state.stencilWriteMask),
            .depthBias = state.depthBias,
            .slopeDepthBias = state.slopeDepthBias};
}

}    // namespace engine
