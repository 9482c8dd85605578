/*
 * Edits an integer bit field on materials, addressed either by a mask or by a name that the loaded
 * asset translates into a mask. The overloads with names look the mask up and forward to the
 * overloads with masks, which end in `ChangePostEffects` and also work while no asset is loaded.
 */
#include "render/optimize/OptimizeShaderKeywordAsset.h"

#include <algorithm>

#include "engine/object/Describe.h"

namespace client {
namespace {

const PropertyId postEffectType = "_PostEffectType";
Ref<OptimizeShaderKeywordAsset> keywordAsset;

// Computes `(old & kept) | added`, which covers enabling, disabling and clearing. With an old
// value of 5, disabling mask 4 keeps ~4 and adds 0, which gives 1.
void ChangePostEffects(Material* material, std::int32_t kept, std::int32_t added) {
    if (!material || !material->HasProperty(postEffectType)) return;
    material->properties.SetInt(postEffectType, (material->GetInt(postEffectType) & kept) | added);
}

}    // namespace

void OptimizeShaderKeywordAsset::Keyword::Describe() {
    Description<Keyword>("OptimizeShaderKeywordAsset.Keyword").Stored("mask", &Keyword::mask).Stored("key", &Keyword::key);
}

void OptimizeShaderKeywordAsset::Describe() {
    Keyword::Describe();
    Description<OptimizeShaderKeywordAsset>("OptimizeShaderKeywordAsset")
        .Base<Object>()
        .Stored("keywords", &OptimizeShaderKeywordAsset::keywords)
        .StaticProperty("Instance", [] { return Instance(); })
        .Static("ClearInstance", &ClearInstance);
}

void OptimizeShaderKeywordAsset::OnLoaded() { keywordAsset = this; }

const Ref<OptimizeShaderKeywordAsset>& OptimizeShaderKeywordAsset::Instance() { return keywordAsset; }

void OptimizeShaderKeywordAsset::ClearInstance() {
    DestroyNow(keywordAsset);
    keywordAsset = nullptr;
}

// If a key occurs twice, the first entry wins. The pointer leads into `keywords` and is valid only
// until that vector changes.
const OptimizeShaderKeywordAsset::Keyword* OptimizeShaderKeywordAsset::Find(const std::string& key) const {
    const auto found = std::find_if(keywords.begin(), keywords.end(), [&](const Keyword& keyword) { return keyword.key == key; });
    return found != keywords.end() ? &*found : nullptr;
}

bool OptimizeShaderKeywordAsset::TryGetMask(const std::string& key, std::int32_t& mask) {
    // Callers get 0 on both kinds of failure. A missing asset fails silently, while an unknown key
    // is logged.
    mask = 0;
    if (!keywordAsset) return false;
    const Keyword* keyword = keywordAsset->Find(key);
    if (keyword)
        mask = keyword->mask;
    else
        Log::Error("EnableKeyword Fail! Not Exist Key:{0}", key);
    return keyword;
}

void OptimizeShaderKeywordAsset::EnableKeyword(Material* material, const std::string& key, bool isSingle) {
    if (std::int32_t mask; TryGetMask(key, mask)) EnableKeyword(material, mask, isSingle);
}

void OptimizeShaderKeywordAsset::EnableKeyword(Material* material, std::int32_t mask, bool isSingle) {
    // With an old value of 3 and mask 4, `isSingle` gives 4, and without it the result is 7.
    ChangePostEffects(material, isSingle ? 0 : ~0, mask);
}

void OptimizeShaderKeywordAsset::DisableKeyword(Material* material, const std::string& key) {
    if (!keywordAsset) return;
    if (const Keyword* keyword = keywordAsset->Find(key))
        DisableKeyword(material, keyword->mask);
    else
        Log::Error("DisableKeyword Fail! Not Exist Key:{0}", key);
}

void OptimizeShaderKeywordAsset::DisableKeyword(Material* material, std::int32_t mask) { ChangePostEffects(material, ~mask, 0); }
void OptimizeShaderKeywordAsset::DisablePostEffect(Material* material) { ChangePostEffects(material, 0, 0); }

const std::string& OptimizeShaderKeywordAsset::GetKeyword(std::int32_t mask) const {
    // Static, because the function returns a reference that must outlive the call.
    static const std::string none;
    // Compares the whole mask, so 3 does not find the keywords with masks 1 and 2.
    const auto found =
        std::find_if(keywords.begin(), keywords.end(), [&](const Keyword& keyword) { return keyword.mask == mask; });
    return found != keywords.end() ? found->key : none;
}

std::int32_t OptimizeShaderKeywordAsset::GetKeywordMask(const std::string& key) const {
    const Keyword* keyword = Find(key);
    return keyword ? keyword->mask : 0;
}

}    // namespace client
