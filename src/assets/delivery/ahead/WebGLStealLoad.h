#pragma once

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/ahead/StealLists.h"
#include "engine/object/Object.h"

namespace client {

/// Loads the assets for the player's next levels in the background, one at a time, each after its bundle has been downloaded. For
/// new players, some assets are loaded all at once before that.
class WebGLStealLoad {
public:
    enum class AssetType { Unknown, Texture, Mesh, SceneObject, AnimClip, SpriteAtlas };

    /// Section 9 (`settingId` 0) or 10 (1) of the configuration pack. Returns false if it is damaged.
    static bool ReadDataInBuffer(std::string_view section, int settingId);
    static void SetUseSttingId(int settingId);
    static void SetIsUseProfSexXinshou0Load(bool value) { useStealLoadProfSexXinshou0 = value; }

    static void StartSteal();
    static void Update();
    static void OnRoleLevelChange();
    static void Clear();

    /// Whether to load these for new players at once: assets of the player's profession and sex, monsters, screens.
    static bool& useStealLoadProfSexXinshou0;
    static bool& useStealLoadMonsterXinshou0;
    static bool& useStealLoadUIXinshou0;

    // Statistics: the index of the next entry, and the last index that the player's level allows.
    static std::int32_t GetStealLoadIndex();
    static std::int32_t GetTargetLoadIndex();

private:
    enum class LoadState { None, WaitProfSex, WaitLoad, Loading, Loaded };
    struct LoadAssetItem {
        std::int32_t abNameStrId, assetNameStrId, level, prof, sex;
        AssetType assetType;
    };

    static void LoadAtOnce();
    static void LoadForAll(std::string_view bundlePrefix, int maxLevel, LoadPriority loadPriority, int keepTime,
                           bool withAttaches);
    static void UpdateStealLoad();
    static bool IsWanted(const LoadAssetItem& item);
    static void OnLoadComplete();
    static const TypeInfo* GetAssetType(AssetType type);

    static constexpr int xinshou0Level = 3;

    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
