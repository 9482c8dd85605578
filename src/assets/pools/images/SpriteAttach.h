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
    void OnFrame() override { TryGetSprite(false); }
    void OnDisabled() override { TryReleaseSprite(); }

private:
    enum class LoadState { None, Loading, Loaded };

    ISpritePools& GetPools() const;
    void TryUseAliasAtlasName();
    void TryGetSprite(bool isRetryDownloadAgain);
    void TryReleaseSprite();
    void Show() const;

    std::int32_t guidStrId = 0;
    bool useAtlas = false;    // the sprite is part of an atlas
    int materialId = 0;
    bool hasMaterial = false;    // a reference of the database
    Ref<Sprite> sprite;
    std::string abName, assetName;
    LoadState loadState = LoadState::None;
};

}    // namespace client
