#pragma once

#include "assets/pools/typed/ISpritePools.h"
#include "engine/object/Component.h"

namespace client {

/// Loads a sprite, given by the string id of its GUID, and a shared material for the `Image` or `SpriteRenderer` on the same
/// object:
///     {"type": "SpriteRenderer"}, {"type": "SpriteAttach", "guidStrId": "$asset:uis/icons/sword", "useAtlas": true}
/// The object is hidden until the sprite is loaded.
class SpriteAttach final : public Component {
public:
    static void Describe();
    ~SpriteAttach() override;

    /// Takes the ids of the names from `StringPool::LuaStringToId`.
    void LoadSprite(int bundleNameId, int assetNameId, bool newUseAtlas);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override { TryGetSprite(); }
    void OnDisabled() override { sprite.Return(); }

private:
    ISpritePools& GetPools() const;
    void TryUseAliasAtlasName();
    void TryGetSprite();
    void Show(const Ref<Sprite>& shown) const;

    std::int32_t guidStrId = 0;
    bool useAtlas = false;    // the sprite is part of an atlas
    int materialId = 0;
    bool hasMaterial = false;    // holds a reference in `MaterialDatas`
    std::string abName, assetName;
    AssetLoan<Sprite> sprite;
};

}    // namespace client
