#pragma once

#include <string>

#include "engine/graphics/drawing/TargetId.h"

namespace engine {

class Material;
class Mesh;

// How the trace names things.
std::string TraceName(const TargetId& id);
std::string TraceName(const Material* material, int pass);
void TraceDraw(const Mesh* mesh, int part, const Material* material, int pass, std::size_t count);

}    // namespace engine
