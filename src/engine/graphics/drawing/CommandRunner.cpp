/*
 * Runs recorded commands on the device. Run visits the commands in order, and the overload for
 * each type turns ids into textures, updates the shader globals or the device, or hands a draw to
 * the painter. Target, viewport, scissor and named temporaries carry over from one command to the
 * next, and Run does not reset them, so a later buffer continues where the last one stopped.
 * Temporaries go back to the pool through a release command or ReleaseTemporaries.
 */
#include "engine/graphics/drawing/CommandRunner.h"

#include <algorithm>
#include <bit>

#include "engine/graphics/Screen.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/graphics/drawing/TraceNames.h"
#include "engine/graphics/resources/BuiltIn.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/graphics/shading/ShaderProgram.h"

namespace engine {
namespace {

// SetViewProjection writes the four matrices together. The picture corner is written when a target
// is bound, not by a viewport command.
const PropertyId viewId = "_View", projectionId = "_Projection", viewProjectionId = "_ViewProjection",
                 inverseViewProjectionId = "_InverseViewProjection", pictureCornerId = "_PictureCorner";

// Truncates both edges and subtracts, instead of truncating the width, so that neighbours meet
// without a gap. An area from 0 to 100.5 gets x 0 and width 100; the next one, from 100.5 to 201,
// gets x 100 and width 101. A negative size becomes 0.
PixelArea ToPixels(const Rectangle& area) {
    const int x = TruncateToInt(area.x), y = TruncateToInt(area.y);
    return {x, y, std::max(0, TruncateToInt(area.Right()) - x), std::max(0, TruncateToInt(area.Top()) - y)};
}

// The vertex positions go straight to clip space, so no camera matrix matters. The depth buffer
// neither hides the picture nor is changed by it.
Ref<Material> CopyMaterial() {
    return BuiltIn<Material>("Copy", [] {
        return Material::Create(Shader::Create(R"({"name": "Copy", "depthTest": "Always", "depthWrite": false, "cull": "Off"}
---
interpolated vec2 uv;
#ifdef VERTEX
void main() { uv = vertexUv0.xy; gl_Position = vec4(vertexPosition.xy, 0.0, 1.0); }
#else
uniform sampler2D _MainTex;
void main() { fragmentColor = texture(_MainTex, uv); }
#endif
)"));
    });
}

// Integers travel as the bits of floats, so they are cast back before printing. At most 16 numbers
// are written: 20 numbers end with "and 4 more".
std::string NumbersOf(const float* numbers, std::size_t count, bool isInt) {
    std::string text;
    for (std::size_t i = 0; i < std::min<std::size_t>(count, 16); ++i)
        text += isInt ? Format(" {0}", std::bit_cast<std::int32_t>(numbers[i])) : Format(" {0}", numbers[i] + 0.0f);    // no "-0"
    return count > 16 ? text + Format(" and {0} more", count - 16) : text;
}

}    // namespace

void CommandRunner::Run(const CommandBuffer::Data& buffer) {
    // The commands hold positions in this buffer's lists, so the overloads that read numbers,
    // matrices or blocks depend on this pointer. The buffer must not change during the run.
    data = &buffer;
    for (const Command& command : buffer.commands) std::visit(*this, command);
}

// Targets

Ref<Texture> CommandRunner::Resolve(const TargetId& id) const {
    Ref<Texture> texture;
    // The result can be null: for no target, for the bound one, and for a texture or name that
    // leads to nothing. Callers have to expect that.
    switch (id.kind) {
        case TargetId::Kind::None:
        case TargetId::Kind::Bound:
            return nullptr;
        case TargetId::Kind::Texture:
            texture = id.texture;
            break;
        case TargetId::Kind::CameraTarget:
            texture = camera && camera->target ? camera->target : Screen::GetTexture();
            break;
        case TargetId::Kind::Named:
            // Temporaries come before globals of the same name.
            for (const NamedTexture& named : temporaries)
                if (named.id == id.name) texture = named.texture;
            if (!texture) texture = ShaderGlobals::Properties().GetTexture(id.name);
            break;
    }
    auto* target = As<RenderTexture>(texture.Get());
    // Only a render texture has a depth part to switch to. Other textures are returned as they
    // are, even if depth was asked for.
    return id.isDepth && target ? Ref<Texture>(target->GetDepth()) : texture;
}

void CommandRunner::BindTarget(const TargetId& color, BufferAction colorAction, const TargetId& depth, BufferAction depthAction) {
    // The target stays, and so do its viewport and scissor.
    if (color.kind == TargetId::Kind::Bound) return;
    const auto find = [&](const TargetId& id) { return Ref<RenderTexture>(As<RenderTexture>(Resolve(id).Get())); };
    const Ref<RenderTexture> colorTexture = find(color);
    // Without a depth target of its own, the colour texture brings its own depth, if it has one.
    const Ref<RenderTexture> depthOwner = depth.kind == TargetId::Kind::None ? colorTexture : find(depth);
    const Ref<RenderTexture> depthTexture = depthOwner ? depthOwner->GetDepth() : nullptr;
    const bool hasColor = colorTexture && colorTexture != colorTexture->GetDepth();    // a depth texture has no colours
    // The size comes from the colour texture, or from the depth if only that is given.
    const Ref<RenderTexture>& sized = colorTexture ? colorTexture : depthTexture;
    if (!sized) {
        // If the texture no longer exists, bind a dummy. Otherwise the following draws would end up in the target that was
        // bound before.
        return BindTarget(BuiltIn<RenderTexture>("Nowhere", [] { return RenderTexture::Create({1, 1}); }));
    }
    // Mip 2 of a 1024x512 texture is 256x128. Shifting can reach 0 on the short side, so at least
    // 1 is kept.
    targetArea = {0, 0, std::max(sized->GetWidth() >> color.mip, 1), std::max(sized->GetHeight() >> color.mip, 1)};
    // Depth must have exactly the size of the chosen mip, or it is left out. Mip 1 of a texture is
    // therefore drawn without that texture's full-size depth.
    const bool fits =
        depthTexture && depthTexture->GetWidth() == targetArea.width && depthTexture->GetHeight() == targetArea.height;
    Device::Get().SetTarget(hasColor ? &colorTexture->GetGpu() : nullptr, color.mip, fits ? &depthTexture->GetGpu() : nullptr,
                            colorAction.isLoaded, depthAction.isLoaded);
    // The member is reset together with the device, because ClearCommand reads it to decide
    // whether a scissor is active.
    scissor.reset();
    Device::Get().SetScissor(scissor);
    // Only the camera's target starts with a part of the area; other targets start with all of it.
    SetViewport(color.kind == TargetId::Kind::CameraTarget && camera ? ToPixels(camera->GetPixelRectangle()) : targetArea);
    ShaderGlobals::Properties().SetVector(pictureCornerId, {viewport.x, viewport.y, 0, 0});
}

void CommandRunner::SetViewport(const PixelArea& area) {
    viewport = area;
    Device::Get().SetViewport(area);
}

void CommandRunner::operator()(const SetTargetCommand& command) {
    // The text is built only while tracing, so normal frames do not pay for it.
    if (RenderTrace::IsOn())
        RenderTrace::Write("target " + TraceName(command.color) +
                           (command.depth.kind == TargetId::Kind::None ? "" : ", depth " + TraceName(command.depth)));
    BindTarget(command.color, command.colorAction, command.depth, command.depthAction);
}

void CommandRunner::operator()(const ClearCommand& command) {
    const bool color = Has(command.flags, ClearFlags::Color), depth = Has(command.flags, ClearFlags::Depth),
               stencil = Has(command.flags, ClearFlags::Stencil);
    if (!color && !depth && !stencil) return;
    if (RenderTrace::IsOn())
        RenderTrace::Write(std::string("clear") + (color ? " color" + NumbersOf(&command.color.r, 4, false) : "") +
                           (depth ? " depth" : "") + (stencil ? " stencil" : ""));
    // A camera that draws to a part of the screen clears only that part.
    const bool isPart = viewport != targetArea && !scissor;
    // The scissor is borrowed for the clear. With two cameras side by side on a 1920x1080 screen,
    // the left one clears only its 960x1080 pixels. A scissor set by a command is left alone and
    // limits the clear itself.
    if (isPart) Device::Get().SetScissor(viewport);
    Device::Get().Clear(color, depth, stencil, command.color);
    // The member was empty, so switching the device's scissor off restores the state from before.
    if (isPart) Device::Get().SetScissor({});
}

void CommandRunner::operator()(const SetViewportCommand& command) { SetViewport(ToPixels(command.pixels)); }

void CommandRunner::operator()(const SetScissorCommand& command) {
    // Kept in the member as well as on the device, so that a later clear does not replace it.
    scissor = command.pixels ? std::optional(ToPixels(*command.pixels)) : std::nullopt;
    Device::Get().SetScissor(scissor);
}

// Named temporaries

void CommandRunner::operator()(const TakeTemporaryCommand& command) {
    if (RenderTrace::IsOn())
        RenderTrace::Write(Format("temporary {0} {1}x{2} {3}", command.id.GetName(), command.description.width,
                                  command.description.height, command.description.format));
    auto named = std::find_if(temporaries.begin(), temporaries.end(), [&](const auto& known) { return known.id == command.id; });
    // The entry is added without a texture, which the next test then sees as missing.
    if (named == temporaries.end()) named = temporaries.insert(named, {command.id, nullptr});
    // Compares with the rounded description, so a request that differs only before rounding keeps
    // its texture and content.
    if (!named->texture || named->texture->GetDescription() != command.description.Rounded()) {
        // For a new name this passes null, so Return has to accept it.
        RenderTexturePool::Return(named->texture);
        named->texture = RenderTexturePool::Take(command.description);
    }
    // Name, filter and global are set even if the texture was kept: the filter may differ this
    // time, and another command may have put a different texture under this global.
    named->texture->name = command.id.GetName();
    named->texture->filter = command.filter;
    ShaderGlobals::Properties().SetTexture(command.id, named->texture);
}

void CommandRunner::operator()(const ReleaseTemporaryCommand& command) {
    // Returns the texture and removes the entry in one pass. An unknown name does nothing.
    std::erase_if(temporaries, [&](const NamedTexture& named) {
        if (named.id == command.id) RenderTexturePool::Return(named.texture);
        return named.id == command.id;
    });
}

void CommandRunner::ReleaseTemporaries() {
    for (const NamedTexture& named : temporaries) RenderTexturePool::Return(named.texture);
    // Forgetting the entries keeps a second call from returning the same textures again.
    temporaries.clear();
}

// Values for all shaders

void CommandRunner::operator()(const SetGlobalNumbersCommand& command) {
    const std::span<const float> numbers(data->numbers.data() + command.numbers.first, command.numbers.count);
    if (RenderTrace::IsOn())
        RenderTrace::Write("global " + command.id.GetName() +
                           NumbersOf(numbers.data(), numbers.size(), command.kind == PropertySheet::Kind::Int));
    ShaderGlobals::Properties().SetNumbers(command.id, command.kind, numbers);
}

void CommandRunner::operator()(const SetGlobalTextureCommand& command) {
    if (RenderTrace::IsOn()) RenderTrace::Write("global " + command.id.GetName() + " " + TraceName(command.texture));
    // The id is resolved now. If the name gets another texture later, this global still refers to
    // the old one.
    ShaderGlobals::Properties().SetTexture(command.id, Resolve(command.texture));
}

void CommandRunner::operator()(const SetKeywordCommand& command) {
    if (RenderTrace::IsOn()) RenderTrace::Write("keyword " + command.keyword.GetName() + (command.isOn ? " on" : " off"));
    ShaderGlobals::SetKeyword(command.keyword, command.isOn);
}

void CommandRunner::operator()(const SetViewProjectionCommand& command) { SetViewProjection(command.view, command.projection); }

void CommandRunner::SetViewProjection(const Matrix4& view, const Matrix4& projection) {
    PropertySheet& globals = ShaderGlobals::Properties();
    // The view is applied first, then the projection. The product must be invertible, or the
    // inverse below has no usable values.
    const Matrix4 both = projection * view;
    globals.SetMatrix(viewId, view);
    globals.SetMatrix(projectionId, projection);
    globals.SetMatrix(viewProjectionId, both);
    globals.SetMatrix(inverseViewProjectionId, glm::inverse(both));
}

// Drawing

void CommandRunner::operator()(const SetWindingCommand& command) { Device::Get().SetInvertedWinding(command.isInverted); }

void CommandRunner::operator()(const DrawMeshCommand& command) {
    if (RenderTrace::IsOn())
        TraceDraw(command.mesh.Get(), command.part, command.material.Get(), command.pass, command.matrices.count);
    // A block position of -1 becomes null. Only a single draw checks its matrix for mirroring; for
    // copies the material has to deal with it. Only instanced draws of a camera without its own
    // target may wait, so a picture rendered to a texture is not left with missing copies.
    painter.DrawPasses({.mesh = command.mesh.Get(),
                        .part = command.part,
                        .material = command.material.Get(),
                        .pass = command.pass,
                        .block = command.block < 0 ? nullptr : &data->blocks[command.block],
                        .isMirrored = !command.isInstanced && IsMirrored(data->matrices[command.matrices.first]),
                        .canWait = command.isInstanced && camera && !camera->target},
                       {data->matrices.data() + command.matrices.first, command.matrices.count}, command.isInstanced);
}

void CommandRunner::operator()(const BlitCommand& command) {
    // Without a material, or with one whose shader no longer exists, at least copy the picture.
    const Ref<Material> material = command.material && command.material->GetShader() ? command.material : CopyMaterial();
    if (RenderTrace::IsOn())
        RenderTrace::Write("blit " + TraceName(command.from) + " to " + TraceName(command.to) + " " +
                           TraceName(material.Get(), command.pass));
    const Ref<Texture> source = Resolve(command.from);
    // If the destination is the bound target, this changes nothing and the picture fills the
    // current viewport. Any other destination resets viewport and scissor first.
    BindTarget(command.to);
    // These values apply to this draw only, so the camera's matrices stay as they are.
    blitProperties.SetTexture("_MainTex", source);
    const Matrix4 identity(1.0f);
    // The inverse matrix is not replaced, so a material can still use the camera's to get from the
    // screen back to the world.
    for (const PropertyId matrix : {viewId, projectionId, viewProjectionId}) blitProperties.SetMatrix(matrix, identity);
    painter.DrawPasses(
        {.mesh = Mesh::FullScreen().Get(), .material = material.Get(), .pass = command.pass, .block = &blitProperties},
        std::span(&identity, 1), false);
    // Keeps the member from holding on to the source after the draw.
    blitProperties.SetTexture("_MainTex", nullptr);
}

// Computing

void CommandRunner::operator()(const SetComputeTextureCommand& command) {
    // The value belongs to the shader, not to one kernel, so later dispatches of the same shader
    // see it too. The texture is resolved now, so a temporary must be taken before this command.
    if (command.shader) command.shader->computeValues.SetTexture(command.id, Resolve(command.texture), command.mip);
}

void CommandRunner::operator()(const SetComputeVectorCommand& command) {
    if (command.shader) command.shader->computeValues.SetVector(command.id, command.value);
}

void CommandRunner::operator()(const DispatchCommand& command) {
    Shader* shader = command.shader.Get();
    // A kernel is a position in the shader's list of passes. A missing shader or a position
    // outside the list skips the dispatch.
    if (!shader || command.kernel < 0 || command.kernel >= static_cast<int>(shader->GetPasses().size())) return;
    if (RenderTrace::IsOn())
        RenderTrace::Write(Format("dispatch {0}:{1} {2}x{3}x{4}", shader->name, shader->GetPasses()[command.kernel].name,
                                  command.x, command.y, command.z));
    // The variant follows from the keywords that are on at this moment, so keyword commands have
    // to come before the dispatch.
    ShaderProgram* program =
        shader->GetProgram(command.kernel, shader->FindVariant(command.kernel, ShaderGlobals::GetKeywords()));
    if (!program) return;
    Device::Get().UseProgram(program->GetGpu());
    const PropertySheet* const sheets[] = {&shader->computeValues, &shader->GetDefaults(), &ShaderGlobals::Properties()};
    program->Fill(sheets);
    // At least one group runs in each direction: a caller that divides a 4 pixel mip by a group
    // size of 8 gets 0, which becomes 1 here.
    Device::Get().Dispatch(std::max(command.x, 1), std::max(command.y, 1), std::max(command.z, 1));
}

}    // namespace engine
