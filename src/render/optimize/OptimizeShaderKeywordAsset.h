#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/graphics/shading/Material.h"

namespace client {

/// Names the bits of the material property "_PostEffectType", with which our shaders switch effects on and off without
/// a program for each:
///     OptimizeShaderKeywordAsset::EnableKeyword(material, "NormalGray", true);
/// Materials whose shader knows no such property stay as they are. Until the asset is loaded, names do nothing.
class OptimizeShaderKeywordAsset final : public Object {
public:
    static void Describe();

    struct Keyword {
        static void Describe();
        std::int32_t mask = 0;
        std::string key;
    };
    std::vector<Keyword> keywords;

    /// The one that was loaded last; it stays until `ClearInstance`.
    static const Ref<OptimizeShaderKeywordAsset>& Instance();
    static void ClearInstance();

    static bool TryGetMask(const std::string& key, std::int32_t& mask);
    /// Alone, or besides those that are on.
    static void EnableKeyword(Material* material, const std::string& key, bool isSingle);
    static void EnableKeyword(Material* material, std::int32_t mask, bool isSingle);
    static void DisableKeyword(Material* material, const std::string& key);
    static void DisableKeyword(Material* material, std::int32_t mask);
    static void DisablePostEffect(Material* material);

    const std::string& GetKeyword(std::int32_t mask) const;       // empty when there is none with exactly these bits
    std::int32_t GetKeywordMask(const std::string& key) const;    // 0 when there is none

    void OnLoaded() override;

private:
    const Keyword* Find(const std::string& key) const;
};

}    // namespace client
