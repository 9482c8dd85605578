#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/graphics/shading/Material.h"

namespace client {

/// Names the bits of the material property "_PostEffectType". Our shaders use them to switch effects on and off without a separate
/// program for each combination:
///     OptimizeShaderKeywordAsset::EnableKeyword(material, "NormalGray", true);
/// Materials whose shader has no such property don't change. Until the asset is loaded, calls with names do nothing.
class OptimizeShaderKeywordAsset final : public Object {
public:
    static void Describe();

    struct Keyword {
        static void Describe();
        std::int32_t mask = 0;
        std::string key;
    };
    std::vector<Keyword> keywords;

    /// The asset that was loaded last, until `ClearInstance` is called.
    static const Ref<OptimizeShaderKeywordAsset>& Instance();
    static void ClearInstance();

    static bool TryGetMask(const std::string& key, std::int32_t& mask);
    /// With `isSingle`, disables all other keywords of the material.
    static void EnableKeyword(Material* material, const std::string& key, bool isSingle);
    static void EnableKeyword(Material* material, std::int32_t mask, bool isSingle);
    static void DisableKeyword(Material* material, const std::string& key);
    static void DisableKeyword(Material* material, std::int32_t mask);
    static void DisablePostEffect(Material* material);

    const std::string& GetKeyword(std::int32_t mask) const;       // empty if no keyword has exactly these bits
    std::int32_t GetKeywordMask(const std::string& key) const;    // 0 if there is no such keyword

    void OnLoaded() override;

private:
    const Keyword* Find(const std::string& key) const;
};

}    // namespace client
