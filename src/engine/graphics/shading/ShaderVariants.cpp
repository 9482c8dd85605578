#include "engine/graphics/shading/ShaderVariants.h"

#include "engine/base/Clock.h"
#include "engine/graphics/drawing/Painter.h"
#include "engine/graphics/resources/FrameBones.h"
#include "engine/graphics/resources/RenderTexture.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

struct Missing {
    Ref<Shader> shader;
    int pass = 0;
    std::uint32_t bits = 0;
} missing;    // the first one that `AreReady` has found

struct Made {
    ObjectId shader = {};
    int frame = -1;
} made;    // the last one that was compiled ahead

void DrawNowhere(Material& material, int pass, const ShaderVariants::Variant& variant, std::uint32_t extraBits = 0) {
    // Many drivers finish a program only when it first draws, so draw something of no size into a temporary texture. When this
    // happens depends on the speed of the machine, so it must leave nothing behind.
    const Ref<RenderTexture> target = RenderTexture::Create({1, 1, TextureFormat::Rgba8, 24});
    Device::Get().SetTarget(&target->GetGpu(), 0, &target->GetDepth()->GetGpu(), false, false);
    const int bones = variant.isSkinned ? FrameBones::Add(std::array{Matrix4(1.0f)}, 1) : -1;
    FrameBones::Send();
    const Matrix4 nowhere(0.0f);
    Painter().DrawPasses({.mesh = Mesh::FullScreen().Get(),
                          .material = &material,
                          .pass = pass,
                          .extraBits = extraBits,
                          .isSkin = variant.isSkinned},
                         std::span(&nowhere, 1), variant.isInstanced, bones);
}

void WarmUpVariant(const ShaderVariants::Variant& variant) {
    const int pass = variant.shader->FindPass(variant.pass);
    if (pass < 0) return;
    if (variant.shader->GetPasses()[pass].isCompute) {
        variant.shader->GetProgram(pass, 0);
        return;
    }
    const Ref<Material> material = Material::Create(variant.shader);
    material->SetKeywords({variant.keywords.begin(), variant.keywords.end()});
    DrawNowhere(*material, pass, variant);
}

}    // namespace

void ShaderVariants::Variant::Describe() {
    Description<Variant>("ShaderVariant")
        .Field("shader", &Variant::shader)
        .Field("pass", &Variant::pass)
        .Field("keywords", &Variant::keywords)
        .Field("isSkinned", &Variant::isSkinned)
        .Field("isInstanced", &Variant::isInstanced);
}

void ShaderVariants::Describe() {
    Variant::Describe();
    Description<ShaderVariants>("ShaderVariants").Base<Object>().Field("variants", &ShaderVariants::variants);
}

void ShaderVariants::WarmUp(const Shader& shader) const {
    for (std::size_t place = 0; WarmUpOne(shader, place);) {
    }
}

bool ShaderVariants::WarmUpOne(const Shader& shader, std::size_t& place) const {
    while (place < variants.size()) {
        const Variant& variant = variants[place++];
        if (variant.shader != &shader) continue;
        WarmUpVariant(variant);
        return true;
    }
    return false;
}

bool ShaderVariants::AreReady(const Material& material) {
    const Ref<Shader>& shader = material.GetShader();
    if (!shader || !std::isfinite(Shader::secondsForNewPrograms) || Clock::GetStep() > 0) return true;
    for (int pass = 0; pass < static_cast<int>(shader->GetPasses().size()); ++pass) {
        const std::uint32_t bits =
            shader->FindVariant(pass, material.GetKeywords()) | shader->FindVariant(pass, ShaderGlobals::GetKeywords());
        if (shader->HasProgram(pass, bits)) continue;
        if (!missing.shader) missing = {shader, pass, bits};
        return false;
    }
    // The first real draw with a new program is slow too, so it waits for the frame after the one that created the program.
    return made.shader != shader.GetId() || made.frame != Clock::FrameCount();
}

void ShaderVariants::MakeMissing() {
    if (!missing.shader) return;
    const auto [shader, pass, bits] = std::exchange(missing, {});
    made = {shader.GetId(), Clock::FrameCount()};
    DrawNowhere(*Material::Create(shader), pass, {}, bits);
    shader->GetProgram(pass, bits);    // global keywords may have made the draw use another variant
}

}    // namespace engine
