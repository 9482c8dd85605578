#pragma once

#include "engine/graphics/shading/Material.h"

namespace engine {

/// Lists shader variants that will be needed. The first draw of a variant stalls the frame. Compiling variants ahead, one in
/// each frame or while something loads, avoids that.
class ShaderVariants final : public Object {
public:
    static void Describe();

    struct Variant {
        Ref<Shader> shader;
        std::string pass;
        std::vector<std::string> keywords;
        bool isSkinned = false;      // for meshes with bones
        bool isInstanced = false;    // for many copies in one draw
        static void Describe();
    };
    std::vector<Variant> variants;

    /// Compiles all variants of one shader now.
    void WarmUp(const Shader& shader) const;
    /// Compiles the shader's next variant from `place` in the list on, and moves `place` behind it. False if none is left.
    bool WarmUpOne(const Shader& shader, std::size_t& place) const;

    /// For an effect that draws with several passes in every frame, and could stall its first frame: whether all passes of the
    /// material have their programs, with the keywords that are on. Missing programs are compiled ahead, one in each frame.
    ///     if (!ShaderVariants::AreReady(*glow)) return;    // no glow for some frames
    static bool AreReady(const Material& material);
    /// Compiles the program that `AreReady` found missing. Call it between two frames.
    static void MakeMissing();
};

}    // namespace engine
