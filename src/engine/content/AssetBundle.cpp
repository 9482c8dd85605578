/*
 * Opens bundles, keeps a list of the loaded ones, and creates their assets on demand. `Open` only
 * indexes the file: records and blocks stay views into the shared bytes. `Load` has `Make` build
 * an asset, and `BundleResolver` leads from its references back to `Load`, so one load can recurse
 * through several bundles. Each entry then holds a reference to its asset, which `DropUnused`
 * gives up. `UpdateRequests` drives the work that is spread over frames, and `UnloadAll` with
 * destruction cancels scenes that still wait to be entered.
 */
#include "engine/content/AssetBundle.h"

#include <deque>

#include "engine/base/ByteReader.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/content/BundleWriter.h"
#include "engine/content/TextAsset.h"
#include "engine/content/TreeReader.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace engine {
namespace {

// Lives on the heap and is never deleted, so no bundle is released by static destructors at exit.
// Its references are what keeps a bundle loaded.
std::vector<Ref<AssetBundle>>& LoadedBundles() {
    static auto* const bundles = new std::vector<Ref<AssetBundle>>;
    return *bundles;
}

// Owns a copy of the name, as the caller's view may be gone by the time the request is served. The
// type is kept by address and must live until then.
struct WaitingRequest {
    Ref<AssetBundle> bundle;
    std::string name;
    const TypeInfo* type;
    std::shared_ptr<AssetRequest> request;
};
std::deque<WaitingRequest> waitingRequests;

std::string ReadName(ByteReader& reader) { return std::string(reader.ReadBytes(reader.Read<std::uint16_t>())); }

constexpr std::string_view sceneType = "Scene", sceneSuffix = ".scene";

int unloadAllCount = 0;           // how often `UnloadAll` has destroyed all assets
bool hasDroppedAssets = false;    // in the last round of `DropUnusedAssets`

// A chain of 21 assets fails at the innermost one, where `nestedLoads` is 21. That one reads as
// null, and the asset around it logs a warning.
constexpr int mostNestedLoads = 20;    // how many assets may load each other, one inside the other; real ones need five
int nestedLoads = 0;

}    // namespace

/// Finds what a record refers to: its own blocks, assets of its bundle ("name") and of others ("bundle:name").
class BundleResolver final : public ReferenceResolver {
public:
    BundleResolver(AssetBundle& bundle, const AssetBundle::Entry& entry) : bundle(bundle), entry(entry) {}

    // Splits at the last colon: "a:b:c" means asset "c" in bundle "a:b". The other bundle must be
    // loaded already; nothing loads it here. The plain pointer outlives the local reference
    // because the bundle's entry holds one too.
    Object* FindAsset(const std::string& name, const TypeInfo& type) override {
        const std::size_t colon = name.rfind(':');
        const Ref<AssetBundle> other =
            colon == std::string::npos ? Ref<AssetBundle>(&bundle) : AssetBundle::FindLoaded(name.substr(0, colon));
        const Ref<Object> asset = other ? other->Load(colon == std::string::npos ? name : name.substr(colon + 1), type) : nullptr;
        if (!asset) Log::Warning("{0}: {1} has no {2} \"{3}\"", bundle.name, entry.name, type.ShortName(), name);
        return asset.Get();
    }
    void FindInTree(const std::string&, const TypeInfo& type, std::function<void(Object*)>) override {
        // These messages start with a colon because the log puts them directly after the name of
        // the asset.
        throw ContentError(": only templates can refer to a " + type.name);
    }
    std::string_view FindBytes(const Json& name) override {
        if (!name.is_object() || !name.contains("block")) FailExpected("{\"block\": number}", name);
        // Must come before the next line, where `size() - 1` would wrap around for an empty list.
        // With three blocks, the numbers 0 to 2 are allowed.
        if (entry.blocks.empty()) throw ContentError(": the asset has no blocks");
        return entry.blocks[ReadInteger(name["block"], 0, entry.blocks.size() - 1)];
    }

private:
    AssetBundle& bundle;
    const AssetBundle::Entry& entry;
};

void AssetBundle::Describe() {
    Description<AssetBundle>("AssetBundle")
        .Base<Object>()
        .Method("Contains", &AssetBundle::Contains)
        .Method("GetAllAssetNames", &AssetBundle::GetAssetNames)
        .Method("LoadAsset",
                [](AssetBundle& self, std::string_view name, std::string_view type) { return self.Load(name, FindType(type)); })
        .Method("Unload", &AssetBundle::Unload);
}

// The bundle enters the list only after `Open` has succeeded, so a half-read one can't be found by
// name and goes away with the local reference.
Ref<AssetBundle> AssetBundle::LoadFromFile(const Path& path) {
    std::optional<std::string> bytes = ReadFile(path);
    if (!bytes) {
        Log::Error("The bundle {0} can't be read", path.string());
        return nullptr;
    }
    Ref<AssetBundle> bundle = MakeAsset<AssetBundle>();
    if (!bundle->Open(std::make_shared<const std::string>(std::move(*bytes)))) {
        Log::Error("The bundle {0} is broken", path.string());
        return nullptr;
    }
    LoadedBundles().push_back(bundle);
    return bundle;
}

Ref<AssetBundle> AssetBundle::LoadFromMemory(std::string_view bytes) {
    return LoadFromMemory(std::make_shared<const std::string>(bytes));
}

// The pointer must not be null. It is copied into `Open`, not moved, since the error message still
// needs the size.
Ref<AssetBundle> AssetBundle::LoadFromMemory(std::shared_ptr<const std::string> bytes) {
    Ref<AssetBundle> bundle = MakeAsset<AssetBundle>();
    if (!bundle->Open(bytes)) {
        Log::Error("A bundle of {0} bytes is broken", bytes->size());
        return nullptr;
    }
    LoadedBundles().push_back(bundle);
    return bundle;
}

// Returns false at the first mismatch and may leave the bundle partly filled; the callers then
// discard it. The checksum is compared before names and counts are used.
bool AssetBundle::Open(std::shared_ptr<const std::string> bytes) {
    // Stored first, because the views in the entries point into these bytes.
    content = std::move(bytes);
    ByteReader reader(*content);
    if (reader.ReadBytes(4) != "BNDL" || reader.Read<std::uint32_t>() != BundleWriter::version) return false;
    if (reader.Read<std::uint64_t>() != BundleWriter::FindChecksum(*content)) return false;
    name = ReadName(reader);
    for (int count = reader.Read<std::uint16_t>(); count > 0 && reader.IsGood(); --count) needs.push_back(ReadName(reader));
    const auto count = reader.Read<std::uint32_t>();
    // The smallest entry takes 14 bytes: 2 for each of the two name lengths, 4 + 4 for offset and
    // size of the record, 2 for the count of blocks. Without this check, a wrong count could make
    // `resize` ask for a huge amount of memory.
    if (!reader.HasRoomFor(count, 14)) return false;
    // Sized once and not grown later: the keys of `byName` are views of the entries' names, which
    // would dangle if the entries moved.
    entries.resize(count);
    for (Entry& entry : entries) {
        const auto readPart = [&] {
            // Read in a statement of its own, as C++ doesn't fix the order in which arguments are
            // evaluated.
            const auto offset = reader.Read<std::uint32_t>();
            return reader.Part(offset, reader.Read<std::uint32_t>());
        };
        entry.name = ReadName(reader);
        entry.type = ReadName(reader);
        entry.record = readPart();
        const int blocks = reader.Read<std::uint16_t>();
        if (!reader.HasRoomFor(blocks, 8)) return false;
        for (int i = 0; i < blocks; ++i) entry.blocks.push_back(readPart());
        // When a name occurs twice, the first entry keeps it.
        byName.emplace(entry.name, static_cast<std::size_t>(&entry - entries.data()));
    }
    return reader.IsGood();
}

AssetBundle::Entry* AssetBundle::Find(std::string_view assetName) const {
    const auto found = byName.find(assetName);
    return found == byName.end() ? nullptr : &entries[found->second];
}

// The declared type is compared before anything is created, so a request for the wrong type costs
// nothing. The check at the end covers assets that exist already, and the cast in the template
// `Load` relies on it. A failed asset isn't remembered: the next call tries again.
Ref<Object> AssetBundle::Load(std::string_view assetName, const TypeInfo& type) {
    Entry* entry = Find(assetName);
    if (!entry) return nullptr;
    if (!entry->asset) {
        const TypeInfo* own = TypeInfo::Find(entry->type);
        if (!own || !own->Is(type)) return nullptr;
        entry->asset = Make(*entry);
    }
    return entry->asset && entry->asset->GetType().Is(type) ? entry->asset : nullptr;
}

Ref<Object> AssetBundle::Make(Entry& entry) {
    // If A refers to B and B to A, the entry of A has no asset yet when B asks for it. This flag
    // stops the second `Make` of A, which would otherwise recurse.
    if (entry.isLoading) {
        Log::Error("{0}: {1} refers to itself", name, entry.name);
        return nullptr;
    }
    entry.isLoading = true;
    ++nestedLoads;
    Ref<Object> asset;
    try {
        if (nestedLoads > mostNestedLoads) throw ContentError(": too many assets refer to each other");
        const Json json = ParseJson(entry.record);
        BundleResolver resolver(*this, entry);
        const TypeInfo& type = FindType(entry.type);
        if (&type == &TypeOf<SceneObject>()) {
            asset = ReadTemplate(json, resolver).Get();
        } else {
            // Ensures that the cast below is valid, and keeps out components, which can't stand
            // alone as assets.
            if (!type.create || !type.Is(TypeOf<Object>()) || type.Is(TypeOf<Component>()))
                throw ContentError(": " + type.name + " is no kind of asset");
            asset = static_cast<Object*>(type.create());
            asset->GetLife()->diesUnreferenced = true;
            ReadFields(asset.Get(), type, json, resolver);
            // Comes after `ReadFields`, so that the asset finds all its fields filled in.
            asset->OnLoaded();
        }
        // A name from the record takes precedence.
        if (asset->name.empty()) asset->name = entry.name;
    } catch (const std::exception& exception) {
        Log::Error("{0}: {1}{2}", name, entry.name, exception.what());
        DestroyNow(asset);
        asset = nullptr;
    }
    // Reached after success and after a caught error alike, so that the asset can be tried again.
    --nestedLoads;
    entry.isLoading = false;
    return asset;
}

std::shared_ptr<AssetRequest> AssetBundle::LoadLater(std::string_view assetName, const TypeInfo& type) {
    auto request = std::make_shared<AssetRequest>();
    waitingRequests.push_back({this, std::string(assetName), &type, request});
    return request;
}

// Dropping comes before the clock starts and doesn't count against the time. With 0.004 seconds
// and loads of 3 ms each, two are done: after the first, 3 ms are used, after the second 6.
void AssetBundle::UpdateRequests(double seconds) {
    if (hasDroppedAssets) DropUnusedAssets();
    const double end = Clock::Seconds() + seconds;
    // The count is taken once, so requests that are added during these loads wait for the next
    // call.
    for (std::size_t count = waitingRequests.size(); count > 0; --count) {
        // Taken out of the queue before loading, because a load may itself add requests.
        const WaitingRequest next = std::move(waitingRequests.front());
        waitingRequests.pop_front();
        // If the bundle was unloaded in the meantime, the request still ends as done, with a null
        // asset.
        if (next.bundle) next.request->asset = next.bundle->Load(next.name, *next.type);
        next.request->isDone = true;
        if (Clock::Seconds() >= end) return;
    }
}

std::vector<Ref<Object>> AssetBundle::LoadAll(const TypeInfo& type) {
    std::vector<Ref<Object>> all;
    for (const Entry& entry : entries)
        if (Ref<Object> asset = Load(entry.name, type)) all.push_back(std::move(asset));
    return all;
}

std::vector<std::string> AssetBundle::GetAssetNames() const {
    std::vector<std::string> names;
    for (const Entry& entry : entries) names.push_back(entry.name);
    return names;
}

// For "village", the entry must be named "village.scene" and have the type "Scene".
bool AssetBundle::HasScene(std::string_view sceneName) const {
    const Entry* entry = Find(std::string(sceneName).append(sceneSuffix));
    return entry && entry->type == sceneType;
}

// Parses the record anew on each call; unlike assets, scenes aren't kept in the entry.
std::optional<SceneContent> AssetBundle::ReadScene(std::string_view sceneName) {
    if (!HasScene(sceneName)) {
        Log::Error("{0} has no scene {1}", name, sceneName);
        return {};
    }
    const Entry& entry = *Find(std::string(sceneName).append(sceneSuffix));
    try {
        BundleResolver resolver(*this, entry);
        return engine::ReadScene(ParseJson(entry.record), resolver);
    } catch (const std::exception& exception) {
        Log::Error("{0}: {1}{2}", name, entry.name, exception.what());
        return {};
    }
}

bool AssetBundle::BuildScene(std::string_view sceneName) {
    const std::optional<SceneContent> scene = ReadScene(sceneName);
    if (scene) scene->Enter();
    return scene.has_value();
}

// Reads the scene at once, so that the result is known now, and only defers entering it. If the
// count was 2 at the call and `UnloadAll(true)` makes it 3 before the frame ends, `enter` does
// nothing.
bool AssetBundle::LoadScene(std::string_view sceneName, SceneLoadMode mode) {
    const std::optional<SceneContent> scene = ReadScene(sceneName);
    const auto enter = [scene, mode, known = unloadAllCount] {
        if (known == unloadAllCount) scene->Enter(mode);    // otherwise a restart has destroyed the assets
    };
    if (scene) Scene::LoadAfterFrame(std::string(sceneName), enter, mode);
    return scene.has_value();
}

void AssetBundle::Unload(bool destroysAssets) {
    // Taken out first, since destroying the bundle clears its entries while their assets are still
    // needed below. After `DestroyNow`, only local variables are used.
    const std::vector<Entry> unloaded = std::exchange(entries, {});
    DestroyNow(this);
    if (!destroysAssets) return;
    for (const Entry& entry : unloaded) DestroyNow(entry.asset);
}

void AssetBundle::OnDestroyed() {
    std::erase(LoadedBundles(), Ref<AssetBundle>(this));
    // Cleared before the entries, whose names its keys point into.
    byName.clear();
    entries.clear();
    content = nullptr;
}

// An asset with 2 own references is dropped at 3 in total and stays at 4. If a texture comes
// before the material that uses it, it is still in use when its turn comes and goes in the next
// round.
bool AssetBundle::DropUnused() {
    bool hasDropped = false;
    for (Entry& entry : entries) {
        const Life* life = entry.asset ? entry.asset->GetLife() : nullptr;
        if (!life || life->references != life->ownReferences + 1) continue;    // one reference is the bundle's own
        entry.asset = nullptr;
        hasDropped = true;
    }
    return hasDropped;
}

void AssetBundle::DropUnusedAssets() {
    hasDroppedAssets = false;
    // `|=` doesn't short-circuit, so each bundle gets its turn even after one has dropped
    // something. The rounds end when one drops nothing.
    for (const Ref<AssetBundle>& bundle : GetLoaded()) hasDroppedAssets |= bundle->DropUnused();
}

void AssetBundle::UnloadAll(bool destroysAssets) {
    if (destroysAssets) ++unloadAllCount;
    // Walks over a copy of the list, because `Unload` removes the bundle from the original.
    for (const Ref<AssetBundle>& bundle : GetLoaded())
        if (bundle) bundle->Unload(destroysAssets);
}

std::vector<Ref<AssetBundle>> AssetBundle::GetLoaded() { return LoadedBundles(); }

// Of several bundles with the same name, the one loaded first is found.
Ref<AssetBundle> AssetBundle::FindLoaded(std::string_view bundleName) {
    for (const Ref<AssetBundle>& bundle : LoadedBundles())
        if (bundle && bundle->name == bundleName) return bundle;
    return nullptr;
}

void DescribeContent() {
    AssetBundle::Describe();
    TextAsset::Describe();
}

}    // namespace engine
