#pragma once

#include "engine/base/Files.h"
#include "engine/object/Scene.h"
#include "engine/object/ValueType.h"

namespace engine {

struct SceneContent;

/// An asset that is being loaded: ask `isDone` once a frame.
struct AssetRequest {
    bool isDone = false;
    Ref<Object> asset;    // none when it failed
};

/// A file with assets inside: templates, textures, settings, scenes. An asset is made when it is first asked for and
/// is the same object from then on.
///     Ref<AssetBundle> props = AssetBundle::LoadFromFile(path);
///     Ref<SceneObject> tree = props->Load<SceneObject>("tree");
/// A broken file or asset costs one log line and answers nothing. The bundle stays loaded until `Unload`.
class AssetBundle final : public Object {
public:
    static void Describe();

    static Ref<AssetBundle> LoadFromFile(const Path& path);
    /// Copies what it needs: the bytes may go afterwards.
    static Ref<AssetBundle> LoadFromMemory(std::string_view bytes);
    /// Shares them instead.
    static Ref<AssetBundle> LoadFromMemory(std::shared_ptr<const std::string> bytes);

    template <class T>
    Ref<T> Load(std::string_view assetName) {
        return static_cast<T*>(Load(assetName, TypeOf<T>()).Get());
    }
    /// Nothing when there is no such asset, or it is of another type.
    Ref<Object> Load(std::string_view assetName, const TypeInfo& type);
    /// Is done some frames later; loading the same asset at once meanwhile gives the same object.
    std::shared_ptr<AssetRequest> LoadLater(std::string_view assetName, const TypeInfo& type);
    std::vector<Ref<Object>> LoadAll(const TypeInfo& type);

    bool Contains(std::string_view assetName) const { return Find(assetName) != nullptr; }
    std::vector<std::string> GetAssetNames() const;    // in the order of the file
    const std::vector<std::string>& GetNeeds() const { return needs; }

    /// Frees the file; references to the bundle read as nothing from now on. With `destroysAssets` all that came from it
    /// goes too; else assets in use live on.
    void Unload(bool destroysAssets);
    static void UnloadAll(bool destroysAssets);
    /// Lets go of the assets that nobody but the bundle refers to. They are made anew when asked for again.
    void DropUnused();
    static void DropUnusedAssets();    // of all bundles
    static std::vector<Ref<AssetBundle>> GetLoaded();
    static Ref<AssetBundle> FindLoaded(std::string_view bundleName);

    /// Works on what `LoadLater` asked for, until the time is used up; at least one asset a call.
    static void UpdateRequests(double seconds);
    /// How much of each frame that may take.
    static inline double secondsPerFrame = 0.004;

    // Scenes are named by their files: "village" is "village.scene.json".
    bool HasScene(std::string_view sceneName) const;
    /// Puts the objects of a scene into the one that is there. False when the bundle has none of that name, or it is broken.
    bool BuildScene(std::string_view sceneName);
    /// The same after this frame, when the old objects are gone (see `Scene::LoadAfterFrame`). False, and nothing happens, when
    /// it can't be had.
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
