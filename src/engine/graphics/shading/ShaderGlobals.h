#pragma once

#include "engine/graphics/shading/PropertySheet.h"

namespace engine {

/// Values and keywords for all shaders. They stay until they are set again. Drawing code uses a `CommandBuffer` instead, so
/// that the change happens in the order of the draws and appears in the trace. A keyword is a value too: a shader that declares
/// a `uniform bool` of its name needs no variant for it.
class ShaderGlobals {
public:
    static PropertySheet& Properties();
    static void SetKeyword(Keyword keyword, bool isOn);
    static bool IsKeywordEnabled(Keyword keyword);
    static const std::vector<Keyword>& GetKeywords();
    static unsigned GetKeywordVersion();    // grows with every change
    static void Clear();
};

}    // namespace engine
