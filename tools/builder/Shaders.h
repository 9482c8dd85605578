#pragma once

#include "SharedMaterial.h"
#include "engine/graphics/shading/Shader.h"

namespace builder {

/// What the client expects beside the shaders in the bundle "shaders".
class Shaders {
public:
    explicit Shaders(Content& content) : content(content) {}

    /// Each shader enters the table with its defaults, and gets the material from which the client makes all others.
    void AddTo(MaterialTable& materials);

    /// Gives a material the queue of its shader unless it names one. Throws when it sets what the shader does not know.
    void Complete(SharedMaterial& material) const;

    /// The name of that material.
    static std::string BaseMaterialOf(const std::string& shader);

    /// Lists what is worth making before the game needs it: every pass as it is, and with the keywords of each material; lit ones
    /// in the best shadows, with and without lamps.
    void AddWarmUp(const std::vector<SharedMaterial>& materials);

private:
    struct Known {
        std::string asset;
        engine::Ref<engine::Shader> shader;
    };
    Content& content;
    std::vector<Known> shaders;
};

}    // namespace builder
