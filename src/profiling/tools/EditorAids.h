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

/// What content and scripts share with the tool that the game is made with. In the game most of it has one fixed answer.

/// The tool's way to assets without bundles.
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
    /// No operation to wait for.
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

/// The tool's panel over the running game.
class RuntimeGUIMgr final : public Singleton<RuntimeGUIMgr> {
public:
    static void Describe();
    bool IsGUIOpening() const { return false; }
    float GetGameSpeed() const { return -1; }    // it has not changed it
};

/// Logs at its creation whether a scene is there.
class SceneDetails final : public Component {
public:
    static void Describe();
    AssetID detailScene;

    void LoadScene(const AssetID& assetId);
    /// Always about `detailScene`.
    bool IsLoaded(const AssetID& assetId) const;
    void OnCreated() override { LoadScene(detailScene); }
};

/// Makes box colliders visible in the tool, and goes away here.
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
