/*
 * Issues the draw calls for one surface at a time. `Prepare` picks the shader program, works out
 * the render state and fills in the properties, then remembers mesh, part and program. `Draw` and
 * `DrawInstanced` use what it remembered, so they may only follow a `Prepare` that returned true,
 * but can then be repeated with other matrices. `DrawPasses` does both steps for one pass or for
 * all.
 */
#include "engine/graphics/drawing/Painter.h"

#include "engine/graphics/shading/PreparedPass.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/graphics/shading/ShaderProgram.h"

namespace engine {

Graphics::FrameFigures Painter::figures;

bool Painter::Prepare(const Surface& surface) {
    // Reset first, so that a failed call doesn't leave the program of an earlier surface behind.
    program = nullptr;
    if (!surface.mesh || !surface.material || !surface.material->GetShader()) return false;
    part = {};
    mesh = &surface.mesh->GetGpu();
    part = surface.mesh->GetSentPart(surface.part);
    if (part.count == 0) return false;
    const std::uint32_t extraBits = surface.extraBits | (surface.isSkin ? Shader::skinnedBit : 0);
    const PreparedPass& pass = surface.material->Prepare(surface.pass, extraBits, surface.canWait);
    if (!pass.program) return false;

    const Shader& shader = *surface.material->GetShader();
    DrawState state = pass.state;
    // `pass.state` was prepared without the block. The block may change properties that the state
    // depends on, so it is resolved again with the block in front.
    if (surface.block) {
        const PropertySheet* const sheets[] = {surface.block, &surface.material->properties, &shader.GetDefaults()};
        state = ResolveState(shader.GetPasses()[surface.pass].state, sheets);
    }
    // Mirroring reverses the winding of triangles, so the culled side is swapped: 1 becomes 2 and
    // the reverse. 0 stays.
    if (surface.isMirrored && state.cull != 0) state.cull = state.cull == 1 ? 2 : 1;
    if (surface.state.depthWrite) state.depthWrite = *surface.state.depthWrite;
    if (surface.state.depthTest) state.depthTest = static_cast<std::uint8_t>(*surface.state.depthTest);

    Device& device = Device::Get();
    device.UseProgram(pass.program->GetGpu());
    const PropertySheet* const sheets[] = {surface.block, surface.object, &surface.material->properties, &shader.GetDefaults(),
                                           &ShaderGlobals::Properties()};
    pass.program->Fill(sheets);
    device.SetState(state);
    program = pass.program;
    ++figures.programChanges;
    return true;
}

void Painter::Draw(const Matrix4& matrix, int bones) {
    program->SetObjectMatrix(matrix);
    if (bones >= 0) program->SetBones(bones);
    Device::Get().Draw(*mesh, part.topology, part.first, part.count);
    ++figures.draws;
    ++figures.instances;
    figures.triangles += part.count / 3;
}

void Painter::DrawInstanced(std::span<const Matrix4> matrices) {
    Device::Get().DrawInstanced(*mesh, part.topology, part.first, part.count, matrices);
    ++figures.draws;
    figures.instances += static_cast<int>(matrices.size());
    figures.triangles += part.count / 3 * static_cast<int>(matrices.size());
}

void Painter::DrawPasses(Surface surface, std::span<const Matrix4> matrices, bool isInstanced, int bones) {
    if (!surface.material || !surface.material->GetShader()) return;
    const int passCount = static_cast<int>(surface.material->GetShader()->GetPasses().size());
    // A negative pass means all: with three passes, -1 runs from 0 to 2, while 2 runs only pass 2.
    const int first = surface.pass < 0 ? 0 : surface.pass, end = surface.pass < 0 ? passCount : surface.pass + 1;
    if (isInstanced) surface.extraBits |= Shader::instancedBit;
    for (surface.pass = first; surface.pass < end; ++surface.pass) {
        // A pass that can't be prepared is skipped, and the others are still drawn.
        if (!Prepare(surface)) continue;
        if (isInstanced)
            DrawInstanced(matrices);
        else
            Draw(matrices.front(), bones);
    }
}

}    // namespace engine
