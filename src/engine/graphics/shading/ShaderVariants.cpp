#include "engine/graphics/shading/ShaderVariants.h"

#include "engine/graphics/drawing/Painter.h"
#include "engine/graphics/resources/BuiltIn.h"
#include "engine/graphics/resources/FrameBones.h"
#include "engine/graphics/resources/RenderTexture.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

void WarmUpVariant(const ShaderVariants::Variant& variant) {
    const int pass = variant.shader->FindPass(variant.pass);
    if (pass < 0) return;
    if (variant.shader->GetPasses()[pass].isCompute) {
        variant.shader->GetProgram(pass, 0);
        return;
    }
    const Ref<Material> material = Material::Create(variant.shader);
    material->SetKeywords({variant.keywords.begin(), variant.keywords.end()});

    // Many drivers finish a program only when it draws, so it draws something of no size where nobody looks.
    const Ref<RenderTexture> target = BuiltIn<RenderTexture>("Warm-up", [] {
        return RenderTexture::Create({1, 1, TextureFormat::Rgba8, 24});
    });
    Device::Get().SetTarget(&target->GetGpu(), 0, &target->GetDepth()->GetGpu(), false, false);
    const int bones = variant.isSkinned ? FrameBones::Add(std::array{Matrix4(1.0f)}, 1) : -1;
    FrameBones::Send();
    const Matrix4 nowhere(0.0f);
    Painter().DrawPasses({.mesh = Mesh::Cube().Get(), .material = material.Get(), .pass = pass, .isSkin = variant.isSkinned},
                         std::span(&nowhere, 1), variant.isInstanced, bones);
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

}    // namespace engine
