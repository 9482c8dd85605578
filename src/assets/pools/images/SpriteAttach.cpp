/*
 * Puts a shared material and a borrowed sprite on the `Image` or `SpriteRenderer` of the same
 * object. The material is taken at creation and held until destruction. Enabling or `LoadSprite`
 * settles the names, replaces them by an alias if there is one, and then `TryGetSprite` borrows
 * from the pool that `useAtlas` selects. While `SystemInfos::s_isAssetBundle` is false, neither
 * material nor sprite is fetched.
 */
#include "assets/pools/images/SpriteAttach.h"

#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/typed/SpriteAtlasPools.h"
#include "core/host/SystemInfos.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/SpriteRenderer.h"

namespace client {

void SpriteAttach::Describe() {
    Description<SpriteAttach>("SpriteAttach")
        .Base<Component>()
        .Stored("guidStrId", &SpriteAttach::guidStrId)
        .Stored("useAtlas", &SpriteAttach::useAtlas)
        .Stored("materialId", &SpriteAttach::materialId)
        .Method("LoadSprite", &SpriteAttach::LoadSprite);
}

SpriteAttach::~SpriteAttach() {
    // `hasMaterial` pairs this release with a successful `GetSharedMaterial`, so `materialId` must
    // not change in between.
    if (hasMaterial) MaterialDatas::ReleaseSharedMaterial(materialId);
}

void SpriteAttach::OnCreated() {
    const Ref<Material> material = SystemInfos::s_isAssetBundle ? MaterialDatas::GetSharedMaterial(materialId) : nullptr;
    if (!material) return;
    hasMaterial = true;
    if (auto* image = owner.GetComponent<Image>()) image->SetMaterial(material);
    if (auto* renderer = owner.GetComponent<SpriteRenderer>()) renderer->SetMaterial(material);
}

void SpriteAttach::OnEnabled() {
    if (!SystemInfos::s_isAssetBundle) return;
    // Looks up the path only while there is no name, so names from `LoadSprite` are kept.
    if (abName.empty() && guidStrId != 0) WebGLDatabase::GuidToPath(guidStrId, abName, assetName);
    if (useAtlas) TryUseAliasAtlasName();    // the atlas to use may have changed
    TryGetSprite();
}

void SpriteAttach::LoadSprite(int bundleNameId, int assetNameId, bool newUseAtlas) {
    const std::string newBundle = StringPool::IdToLuaString(bundleNameId), newAsset = StringPool::IdToLuaString(assetNameId);
    // Compares with the stored names, which `TryUseAliasAtlasName` may have changed since the last
    // request.
    if (newBundle == abName && newAsset == assetName && newUseAtlas == useAtlas) return;
    // Needed before `TryGetSprite`, which does nothing while a sprite is held and borrows only
    // when there is no loan.
    sprite.Return();
    abName = newBundle;
    assetName = newAsset;
    useAtlas = newUseAtlas;
    // Comes after `useAtlas` is set and before borrowing, because the pool is asked for the final
    // names.
    if (useAtlas) TryUseAliasAtlasName();
    if (IsActiveAndEnabled()) TryGetSprite();
}

ISpritePools& SpriteAttach::GetPools() const {
    if (useAtlas) return SpriteAtlasPools::Instance();
    return SpritePools::Instance();
}

void SpriteAttach::TryUseAliasAtlasName() {
    // A sprite has the name of its image file without the extension.
    assetName = assetName.substr(0, assetName.find('.'));
    // Separate results, so that both names stay unchanged when there is no alias.
    std::string aliasAbName, aliasAssetName;
    if (!WebGLAliasAtlas::TryGetAliasName(abName, assetName, WebGLAliasAtlas::AliasAtlasType::None, aliasAbName, aliasAssetName))
        return;
    abName = aliasAbName;
    assetName = aliasAssetName;
}

void SpriteAttach::TryGetSprite() {
    if (!SystemInfos::s_isAssetBundle || sprite.Get() || abName.empty() || assetName.empty()) return;
    const bool isFirst = !sprite;
    if (isFirst)
        sprite = GetPools().BorrowSprite(abName, assetName, WebGLAliasAtlas::AliasAtlasType::None, LoadPriority::UISprite);
    const Ref<Sprite> arrived = sprite.TryGet();
    // The first call shows even a null sprite, which hides the previous picture while the new one
    // loads. Later calls change the graphic only once the sprite has arrived.
    if (isFirst || arrived) Show(arrived);
}

void SpriteAttach::Show(const Ref<Sprite>& shown) const {
    // The `Image` takes precedence: a `SpriteRenderer` beside it gets no sprite, although
    // `OnCreated` gives the material to both.
    if (auto* image = owner.GetComponent<Image>()) {
        image->SetIsForceRenderingOff(!shown);
        image->SetSprite(shown);
    } else if (auto* renderer = owner.GetComponent<SpriteRenderer>()) {
        renderer->isForcedOff = !shown;
        renderer->sprite = shown;
    }
}

}    // namespace client
