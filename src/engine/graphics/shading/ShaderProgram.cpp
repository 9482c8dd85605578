/*
 * Sends the values of property sheets to the inputs of a linked GPU program. The constructor sorts
 * the program's inputs once: the object matrix and the bones get their own members, and textures
 * are paired with their mip bias. `Fill` then looks up each remaining input in the sheets and
 * passes the entry on as numbers or as an object. Numbers are skipped while their version is
 * unchanged, whereas textures and buffers are handed to the device on every call.
 */
#include "engine/graphics/shading/ShaderProgram.h"

#include <algorithm>
#include <bit>

#include "engine/graphics/resources/BuiltIn.h"
#include "engine/graphics/resources/ConstantBuffer.h"
#include "engine/graphics/resources/RenderTexture.h"

namespace engine {
namespace {

using InputKind = ProgramInput::Kind;
using ValueKind = PropertySheet::Kind;

/// The texture that a shader reads if none was set, or if it no longer exists.
Ref<Texture> SubstituteFor(InputKind kind) {
    if (kind == InputKind::CubeMap)
        return BuiltIn<CubeMap>("Black cube", [] {
            Ref<CubeMap> cube = MakeAsset<CubeMap>();
            cube->SetFace(0, 1, std::array{Color32(0, 0, 0)});
            return cube;
        });
    if (kind == InputKind::ShadowMap)
        return BuiltIn<RenderTexture>("No shadow", [] {
            // Write the pixel instead of clearing it: this happens in the middle of a draw, whose target must stay bound.
            Ref<RenderTexture> texture = RenderTexture::Create({1, 1, TextureFormat::Shadow, 16});
            // 0xFFFF is a depth of 1.0, the far end of the 16-bit range.
            const std::uint16_t farthest = 0xFFFF;
            texture->GetGpu().Write(0, 0, 0, 1, 1, &farthest);
            return texture;
        });
    return Texture::White();
}

constexpr const char* mipBiasEnding = "_MipBias";

int WidthOf(ValueKind kind) { return kind == ValueKind::Matrix ? 16 : kind == ValueKind::Vector ? 4 : 1; }

}    // namespace

ShaderProgram::ShaderProgram(std::unique_ptr<GpuProgram> program) : gpu(std::move(program)) {
    static const PropertyId objectToWorld = "_ObjectToWorld", boneBlock = "Bones";
    for (const ProgramInput& input : gpu->inputs) {
        if (input.name == objectToWorld)
            objectMatrix = input;
        else if (input.name == boneBlock)
            bones = input;
        else
            inputs.push_back({input});
    }
    // A texture `_Glow` takes its bias from an input named `_Glow_MipBias`. Cube maps and shadow
    // maps get none.
    for (Input& texture : inputs) {
        if (texture.input.kind != InputKind::Texture) continue;
        const PropertyId name = texture.input.name.GetName() + mipBiasEnding;
        for (const ProgramInput& input : gpu->inputs)
            if (input.name == name) texture.mipBias = input;
    }
    // `FillObject` sends these from the texture itself, so `Fill` must not treat them as ordinary
    // numbers too.
    std::erase_if(inputs, [](const Input& each) { return each.input.name.GetName().ends_with(mipBiasEnding); });
}

void ShaderProgram::Fill(std::span<const PropertySheet* const> sheets) {
    for (Input& each : inputs) {
        const PropertySheet* owner = nullptr;
        const PropertySheet::Entry* entry = nullptr;
        // The first sheet with the name wins even if its entry has the wrong kind. The entry then
        // counts as missing, and later sheets are not asked.
        for (const PropertySheet* sheet : sheets)
            if (sheet && (entry = sheet->Find(each.input.name))) {
                owner = sheet;
                break;
            }
        // Relies on the order of both enums: the kinds of numbers come before `Texture`. For an
        // object, the entry's count is the mip level.
        if (each.input.kind < InputKind::Texture)
            FillNumbers(each, owner, entry);
        else
            FillObject(each, entry && entry->kind >= ValueKind::Texture ? owner->GetObject(*entry).Get() : nullptr,
                       entry ? static_cast<int>(entry->count) : 0);
    }
}

void ShaderProgram::FillNumbers(Input& each, const PropertySheet* owner, const PropertySheet::Entry* entry) {
    if (entry && entry->kind >= ValueKind::Texture) entry = nullptr;
    const std::uint64_t version = entry ? entry->version : 0;
    // Versions are compared without their sheet, so two different values must not share one. When
    // a value disappears, the version falls back to 0 and zeros are sent once.
    if (each.version == version) return;    // the numbers of a new program are zero, as if version 0 had been sent
    each.version = version;

    const ProgramInput& input = each.input;
    const bool isInt = input.kind == InputKind::Int;
    const int width = entry ? WidthOf(entry->kind) : 0;
    // Without an entry the width is 0, which matches no input of numbers, so the null entry is not
    // read here.
    if (width == input.width && isInt == (entry->kind == ValueKind::Int))
        return Device::Get().SetNumbers(input, owner->GetNumbers(*entry), std::min<int>(entry->count, input.width * input.count));

    // Convert between integers and floats, and between different widths. Missing numbers are zero.
    static std::vector<float> fitted;
    fitted.assign(static_cast<std::size_t>(input.width) * input.count, 0.0f);
    // `count` is in numbers, not elements. Two vectors (count 8, width 4) for an input of width 3
    // and count 2 give 2 elements: the second is read from index 4 and written from index 3, and
    // its fourth number is dropped.
    const int elements = entry ? std::min<int>(entry->count / width, input.count) : 0;
    for (int element = 0; element < elements; ++element)
        for (int i = 0; i < std::min(width, input.width); ++i) {
            // Integers travel as bit patterns inside floats. The integer 3 would read as a float
            // close to zero, so a float input needs it converted to 3.0f.
            float number = owner->GetNumbers(*entry)[element * width + i];
            if (isInt && entry->kind != ValueKind::Int)
                number = std::bit_cast<float>(TruncateToInt(number));
            else if (!isInt && entry->kind == ValueKind::Int)
                number = static_cast<float>(std::bit_cast<std::int32_t>(number));
            fitted[element * input.width + i] = number;
        }
    Device::Get().SetNumbers(input, fitted.data(), static_cast<int>(fitted.size()));
}

void ShaderProgram::FillObject(Input& each, Object* object, int mip) {
    const ProgramInput& input = each.input;
    // All programs share the texture units, so bind every time. The device skips what is already bound.
    if (input.kind == InputKind::Block) {
        auto* buffer = As<ConstantBuffer>(object);
        if (buffer && buffer->GetGpu()) Device::Get().SetBuffer(input, *buffer->GetGpu());
        return;
    }
    auto* texture = As<Texture>(object);
    GpuTexture* found = texture && texture->GetWidth() > 0 ? &texture->GetGpu() : nullptr;    // a damaged picture has no size
    // A cube map in a flat input, or the reverse, is replaced as well.
    if (found && found->info.isCube == (input.kind == InputKind::CubeMap))
        Device::Get().SetTexture(input, *found, mip);
    else
        Device::Get().SetTexture(input, SubstituteFor(input.kind)->GetGpu(), 0);
    const float mipBias = texture ? texture->GetMipBias() : 0;
    if (mipBias != each.sentMipBias && each.mipBias.location >= 0)
        Device::Get().SetNumbers(each.mipBias, &(each.sentMipBias = mipBias), 1);
}

}    // namespace engine
