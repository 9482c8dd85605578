#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"
#include "core/util/AssetID.h"
#include "core/util/Singleton.h"
#include "engine/base/Color.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Classes that content and scripts share with the content editor. In the game most functions return a fixed value.

/// The editor's access to assets without bundles.
struct EditorResourceMgr {
    static void Describe();

    static bool IsExistsAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/) { return true; }
    static Ref<SceneObject> LoadSceneObject(const std::string& /*bundleName*/, const std::string& /*assetName*/) { return {}; }
    static Ref<Object> LoadObject(const std::string& /*bundleName*/, const std::string& /*assetName*/,
                                  std::string_view /*type*/) {
        return {};
    }
    static bool LoadLevelSync(const std::string& /*bundleName*/, const std::string& /*assetName*/, SceneLoadMode /*mode*/) {
        return false;
    }
    /// Null, as there is no operation to wait for.
    static Ref<Object> LoadLevelAsync(const std::string& /*bundleName*/, const std::string& /*assetName*/,
                                      SceneLoadMode /*mode*/) {
        return {};
    }
    static void CacheOrginalInstanceMapping(const Ref<Object>& /*instance*/, const Ref<Object>& /*original*/) {}
    static void SweepOriginalInstanceIdMap() {}
    static bool IsCanLoadAssetInSceneObj(const Ref<SceneObject>& /*object*/, const std::string& /*bundleName*/,
                                         const std::string& /*assetName*/) {
        return true;
    }
};

/// The editor's panel over the running game.
class RuntimeGUIMgr final : public Singleton<RuntimeGUIMgr> {
public:
    static void Describe();
    bool IsGUIOpening() const { return false; }
    float GetGameSpeed() const { return -1; }    // the panel has not changed the speed
};

/// Logs at its creation whether a scene is loaded.
class SceneDetails final : public Component {
public:
    static void Describe();
    AssetID detailScene;

    void LoadScene(const AssetID& assetId);
    /// Ignores `assetId` and checks `detailScene`.
    bool IsLoaded(const AssetID& assetId) const;
    void OnCreated() override { LoadScene(detailScene); }
};

/// Shows box colliders in the editor. In the game it removes itself.
class DrawColorBoxColider final : public Component {
public:
    static void Describe();
    int _layer = 0;
    engine::Color Color{0, 0, 0, 1};

    void OnCreated() override { Destroy(this); }
};

class TestCase final : public Component {
public:
    static void Describe();
};

}    // namespace client
