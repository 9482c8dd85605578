/*
 * Turns target ids, materials and draws into the short texts of the trace. Null pointers get words
 * of their own, so tracing a draw that lacks a mesh or shader works too.
 */
#include "engine/graphics/drawing/TraceNames.h"

#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"

namespace engine {

std::string TraceName(const TargetId& id) {
    std::string name = "nothing";
    if (id.kind == TargetId::Kind::Bound) name = "bound target";
    if (id.kind == TargetId::Kind::CameraTarget) name = "camera target";
    if (id.kind == TargetId::Kind::Named) name = id.name.GetName();
    // An id made from a null texture has the kind `None`, so a null here means that the texture
    // was destroyed later.
    if (id.kind == TargetId::Kind::Texture)
        name = id.texture ? (id.texture->name.empty() ? "texture" : id.texture->name) : "gone";
    if (id.mip != 0) name += " mip " + std::to_string(id.mip);
    return id.isDepth ? name + " (depth)" : name;
}

std::string TraceName(const Material* material, int pass) {
    const Shader* shader = material ? material->GetShader().Get() : nullptr;
    if (!shader) return "no shader";
    const auto& passes = shader->GetPasses();
    // Passes outside of the list, such as -1, read as `all`.
    return shader->name + ":" + (pass < 0 || pass >= static_cast<int>(passes.size()) ? "all" : passes[pass].name);
}

void TraceDraw(const Mesh* mesh, int part, const Material* material, int pass, std::size_t count) {
    std::string line = "draw " + (mesh ? mesh->name : "nothing");
    // Part 0 and a count of 1 are left out: `draw Cube Lit:Main`, but `draw Cube/2 Lit:Main x5`.
    if (part != 0) line += "/" + std::to_string(part);
    line += " " + TraceName(material, pass);
    if (count != 1) line += " x" + std::to_string(count);
    RenderTrace::Write(line);
}

}    // namespace engine
