#pragma once

#include "assets/pools/typed/ISpritePools.h"
#include "engine/object/Component.h"

namespace client {

/// Gives the `Image` or `SpriteRenderer` beside it a sprite, which it names by the number of the asset, and a shared material:
///     {"type": "SpriteRenderer"}, {"type": "SpriteAttach", "guidStrId": "$asset:uis/icons/sword", "useAtlas": true}
/// It is hidden until the sprite is there.
class SpriteAttach final : public Component {
public:
    static void Describe();
    ~SpriteAttach() override;

    /// The names by their numbers from `StringPool::LuaStringToId`.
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
    bool hasMaterial = false;    // a reference of the database
    std::string abName, assetName;
    AssetLoan<Sprite> sprite;
};

}    // namespace client
