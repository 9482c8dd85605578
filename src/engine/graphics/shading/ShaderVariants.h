#pragma once

#include "engine/graphics/shading/Material.h"

namespace engine {

/// Lists variants of shaders that will be needed. The first draw of a variant stalls the frame: making it ahead, one a
/// frame or while something loads, spares the player that.
class ShaderVariants final : public Object {
public:
    static void Describe();

    struct Variant {
        Ref<Shader> shader;
        std::string pass;
        std::vector<std::string> keywords;
        bool isSkinned = false;      // for meshes that bones bend
        bool isInstanced = false;    // for many copies at once
        static void Describe();
    };
    std::vector<Variant> variants;

    /// All of one shader, now.
    void WarmUp(const Shader& shader) const;
    /// The shader's next one from that place of the list on, which then moves behind it; false when none is left.
    bool WarmUpOne(const Shader& shader, std::size_t& place) const;

    /// For a step that draws in every frame with several passes, and could hold up its first one: whether all of the
    /// material's have their programs, with the keywords that are on. What is missing is made ahead, one a frame.
    ///     if (!ShaderVariants::AreReady(*glow)) return;    // the picture stays as it was for some frames
    static bool AreReady(const Material& material);
    /// Makes what was missing. Between two pictures.
    static void MakeMissing();
};

}    // namespace engine
