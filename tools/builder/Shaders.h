#pragma once

#include <set>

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

    /// Lists what is worth making before the game needs it: each pass with the keywords of each material, and as it looks in the
    /// best shadows, near lamps, with a lightmap and in fog. Shaders in these other bundles count too: they are loaded as early.
    void AddWarmUp(const std::vector<SharedMaterial>& materials, const std::set<std::string>& otherBundles);

private:
    struct Known {
        std::string asset;    // as those in the bundle "shaders" name it
        engine::Ref<engine::Shader> shader;
        Json group;                                     // in which the client warms it up; null when its file names none
        bool isForCopies;                               // it draws only what comes in many copies
        std::set<std::vector<std::string>> variants;    // keywords that the client switches on by itself
    };
    static Known Read(const std::string& name, const Asset& asset);

    Content& content;
    std::vector<Known> shaders;
};

}    // namespace builder
