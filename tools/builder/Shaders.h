#pragma once

#include <set>

#include "Content.h"
#include "SharedMaterial.h"
#include "engine/graphics/shading/Shader.h"

namespace builder {

/// Creates the assets that the client expects beside the shaders in the bundle "shaders".
class Shaders {
public:
    explicit Shaders(Content& content) : content(content) {}

    /// Adds each shader with its defaults to the table, and a base material from which the client creates all others.
    void AddTo(MaterialTable& materials);

    /// Gives a material the queue of its shader unless it names one. Throws if it sets something that the shader does not have.
    void Complete(SharedMaterial& material) const;

    /// The name of a shader's base material.
    static std::string BaseMaterialOf(const std::string& shader);

    /// Lists the shader variants to compile before the game needs them: each pass with the keywords of each material, with
    /// the best shadows, and with and without lamps and a lightmap. Includes the shaders of `otherBundles`, which are loaded
    /// as early.
    void AddWarmUp(const std::vector<SharedMaterial>& materials, const std::set<std::string>& otherBundles);

private:
    struct Known {
        std::string asset;    // the reference to it from the bundle "shaders"
        engine::Ref<engine::Shader> shader;
        Json group;                                     // in which the client warms it up; null if the file names none
        bool isForCopies;                               // it draws only instanced objects
        std::set<std::vector<std::string>> variants;    // keywords that the client switches on by itself
    };
    static Known Read(const std::string& name, const Asset& asset);

    Content& content;
    std::vector<Known> shaders;
};

}    // namespace builder
