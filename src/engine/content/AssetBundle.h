#pragma once

#include "engine/base/Files.h"
#include "engine/object/Scene.h"
#include "engine/object/ValueType.h"

namespace engine {

struct SceneContent;

/// An asset that is being loaded. Check `isDone` once a frame.
struct AssetRequest {
    bool isDone = false;
    Ref<Object> asset;    // null if loading has failed
};

/// A file with assets inside: templates, textures, settings, scenes. An asset is created when it is first loaded; further loads
/// return the same object.
///     Ref<AssetBundle> props = AssetBundle::LoadFromFile(path);
///     Ref<SceneObject> tree = props->Load<SceneObject>("tree");
/// A broken file or asset is logged and reads as null. The bundle stays loaded until `Unload`.
class AssetBundle final : public Object {
public:
    static void Describe();

    static Ref<AssetBundle> LoadFromFile(const Path& path);
    /// Copies the bytes.
    static Ref<AssetBundle> LoadFromMemory(std::string_view bytes);
    /// Shares the bytes instead of copying them.
    static Ref<AssetBundle> LoadFromMemory(std::shared_ptr<const std::string> bytes);

    template <class T>
    Ref<T> Load(std::string_view assetName) {
        return static_cast<T*>(Load(assetName, TypeOf<T>()).Get());
    }
    /// Null if there is no such asset, or if it has another type.
    Ref<Object> Load(std::string_view assetName, const TypeInfo& type);
    /// Loads the asset in one of the next frames. `Load` gives the same object, also in the meantime.
    std::shared_ptr<AssetRequest> LoadLater(std::string_view assetName, const TypeInfo& type);
    std::vector<Ref<Object>> LoadAll(const TypeInfo& type);

    bool Contains(std::string_view assetName) const { return Find(assetName) != nullptr; }
    std::vector<std::string> GetAssetNames() const;    // in the order of the file
    const std::vector<std::string>& GetNeeds() const { return needs; }

    /// Frees the file; references to the bundle then read as null. With `destroysAssets`, everything that was loaded from it is
    /// destroyed too. Otherwise assets that are in use stay.
    void Unload(bool destroysAssets);
    static void UnloadAll(bool destroysAssets);
    /// Releases the assets that only the bundle refers to. They are created again when they are next loaded. Returns whether
    /// there were any.
    bool DropUnused();
    /// Does so for all bundles, and continues in the next frames with what only the released assets have used.
    static void DropUnusedAssets();
    static std::vector<Ref<AssetBundle>> GetLoaded();
    static Ref<AssetBundle> FindLoaded(std::string_view bundleName);

    /// Call it once a frame. Continues `DropUnusedAssets`, and then the loads that `LoadLater` has requested: until the time is used
    /// up, but at least one.
    static void UpdateRequests(double seconds);
    /// The time that `UpdateRequests` may take in each frame.
    static inline double secondsPerFrame = 0.004;

    // Scenes are named by their files: "village" is "village.scene.json".
    bool HasScene(std::string_view sceneName) const;
    /// Adds the objects of a scene to the current one. False if the bundle has no such scene, or if it is broken.
    bool BuildScene(std::string_view sceneName);
    /// Loads the scene after this frame, when the old objects have been destroyed (see `Scene::LoadAfterFrame`). If it can't be
    /// read, nothing happens and the result is false.
    bool LoadScene(std::string_view sceneName, SceneLoadMode mode = SceneLoadMode::Single);

    void OnDestroyed() override;

private:
    friend class ObjectFactory;
    friend class BundleResolver;
    AssetBundle() = default;

    struct Entry {
        std::string name, type;
        std::string_view record;
        std::vector<std::string_view> blocks;
        Ref<Object> asset;
        bool isLoading = false;
    };
    Entry* Find(std::string_view assetName) const;
    bool Open(std::shared_ptr<const std::string> bytes);
    Ref<Object> Make(Entry& entry);
    std::optional<SceneContent> ReadScene(std::string_view sceneName);

    std::shared_ptr<const std::string> content;
    std::vector<std::string> needs;    // bundles that its assets refer to
    mutable std::vector<Entry> entries;
    std::map<std::string_view, std::size_t> byName;
};

/// Describes the classes of this folder.
void DescribeContent();

}    // namespace engine
