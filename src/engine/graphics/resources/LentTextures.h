#pragma once

#include "engine/object/Object.h"

namespace engine {

/// Whether `RenderTexturePool` has lent this texture to a borrower that still refers to it.
bool IsLent(ObjectId texture);

}    // namespace engine
