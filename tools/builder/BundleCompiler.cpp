/*
 * Compiles a bundle by building its assets with the engine's own classes and noting which other
 * bundles they refer to. Compile fills in the references of each asset, then hands templates to
 * MakeTemplate and the rest to Check. Both read records through a Resolver, which looks up each
 * named asset and calls MakeTemplate again for nested templates. Finished templates are shared
 * between bundles, and `needs` grows while references are resolved, so NeedsOf has the full answer
 * only after all bundles are compiled.
 */
#include "BundleCompiler.h"

#include "Picture.h"
#include "engine/base/Log.h"
#include "engine/content/BundleWriter.h"
#include "engine/content/TreeReader.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace builder {
namespace {

// Keeps the last error that is logged while it lives.
struct ErrorListener {
    std::string error;
    // The callback holds `this`, so the listener must stay where it was created; a copy would also
    // remove the same id twice.
    const int id = engine::Log::AddListener([this](std::string_view text, std::string_view, engine::LogType kind) {
        if (kind == engine::LogType::Error) error = text;
    });
    ~ErrorListener() { engine::Log::RemoveListener(id); }
};

}    // namespace

/// Resolves the references of one asset. Creates only templates, because other templates may copy them. For other assets it is
/// enough that they exist.
class BundleCompiler::Resolver final : public engine::ReferenceResolver {
public:
    Resolver(BundleCompiler& compiler, const std::string& bundle, const Asset& asset)
        : compiler(compiler), bundle(bundle), asset(asset) {}

    engine::Object* FindAsset(const std::string& name, const engine::TypeInfo& type) override {
        // The last colon splits the name: "ui/icons:sword" is "sword" in the bundle "ui/icons",
        // while a plain "sword" is looked up in the asset's own bundle.
        const std::size_t colon = name.rfind(':');
        const std::string other = colon == name.npos ? bundle : name.substr(0, colon);
        const std::string assetName = name.substr(colon == name.npos ? 0 : colon + 1);
        const Asset* found = compiler.content.Find(other, assetName);
        const bool isInstalled = !found && compiler.installed;
        if (isInstalled) found = compiler.installed->Find(other, assetName);
        if (!found || !engine::FindType(found->type).Is(type))
            throw ContentError(": there is no " + type.name + " \"" + name + "\"");
        // An asset found only in the installed content adds no dependency at all.
        if (other != bundle && !isInstalled)
            (compiler.alwaysThere.contains(other) ? compiler.usedByOthers : compiler.needs[bundle]).insert(other);
        return found->type == "SceneObject" ? compiler.MakeTemplate(other, *found).Get() : nullptr;
    }
    std::string_view FindBytes(const Json& name) override {
        if (!name.is_object() || !name.contains("block")) engine::FailExpected("\"$file:name\"", name);
        // Expects the form {"block": 0}, a number into the asset's blocks; `at` throws if it is
        // too high. The result points into the asset and is valid only as long as that lives.
        return asset.blocks.at(name["block"]);
    }
    void FindInTree(const std::string&, const engine::TypeInfo& type, std::function<void(engine::Object*)>) override {
        throw ContentError(": only templates and scenes can refer to a " + type.name);
    }

private:
    BundleCompiler& compiler;
    const std::string& bundle;
    const Asset& asset;
};

engine::Ref<engine::SceneObject> BundleCompiler::MakeTemplate(const std::string& bundle, const Asset& asset) {
    // The empty entry marks a template in progress. If A holds B and B holds A, making A arrives
    // at A again while its entry is still null, and that ends in an error instead of endless
    // recursion.
    const auto [place, isNew] = templates.try_emplace(&asset);
    if (!isNew) {
        if (!place->second) throw ContentError(": " + asset.name + " contains itself");
        return place->second;
    }
    return templates[&asset] = InSource(asset.file, [&] {
               Asset filled = asset;
               references.Fill(filled.record, filled);
               Resolver resolver(*this, bundle, filled);
               return engine::ReadTemplate(filled.record, resolver);
           });
}

void BundleCompiler::Check(const std::string& bundle, const Asset& asset) {
    Resolver resolver(*this, bundle, asset);
    if (asset.type == "Scene") return static_cast<void>(engine::ReadScene(asset.record, resolver));
    const engine::TypeInfo* type = engine::TypeInfo::Find(asset.type);
    if (!type || !type->create || !type->Is(engine::TypeOf<engine::Object>()) || type->Is(engine::TypeOf<engine::Component>()))
        throw ContentError("type: there is no kind of asset \"" + asset.type + "\"" + engine::TypeInfo::ExplainName(asset.type));
    if (type->Is(engine::TypeOf<engine::Texture>()))
        for (const std::string& picture : asset.blocks) CheckPicture(picture);
    const engine::Ref<engine::Object> made = static_cast<engine::Object*>(type->create());
    made->GetLife()->diesUnreferenced = true;
    engine::ReadFields(made.Get(), *type, asset.record, resolver);
    // A damaged picture or sound only costs the player a line in the log; here it is an error.
    const ErrorListener log;
    // The listener was set up just before this call, so errors logged while the fields were read
    // don't count.
    made->OnLoaded();
    if (!log.error.empty()) throw ContentError(log.error);
}

std::string BundleCompiler::Compile(const std::string& bundle) {
    std::vector<Asset> assets;
    for (const auto& [name, source] : content.GetBundles().at(bundle)) {
        InSource(source.file, [&] {
            Asset asset = source;
            references.Fill(asset.record, asset);
            // The cache in MakeTemplate is keyed by address, so it gets the stored `source` and
            // fills in a copy of its own. The address of the local `asset` would mean nothing
            // after this block.
            if (asset.type == "SceneObject")
                MakeTemplate(bundle, source);
            else
                Check(bundle, asset);
            assets.push_back(std::move(asset));
        });
    }
    // The writer wants the dependencies first, which is why the assets wait in a vector until the
    // last one is checked. Only direct ones are listed here.
    const std::set<std::string>& others = needs[bundle];
    engine::BundleWriter writer(bundle, {others.begin(), others.end()});
    for (Asset& asset : assets) writer.Add(asset.name, asset.type, asset.record, std::move(asset.blocks));
    return writer.Write();
}

// Follows the direct needs until nothing new turns up. `all` also tells which bundles were
// visited, so cycles end: if a needs b and b needs a, the walk from a collects both, and the final
// erase leaves only b.
std::set<std::string> BundleCompiler::NeedsOf(const std::string& bundle) const {
    std::set<std::string> all;
    std::vector<std::string> waiting = {bundle};
    while (!waiting.empty()) {
        const auto found = needs.find(waiting.back());
        waiting.pop_back();
        if (found == needs.end()) continue;
        for (const std::string& other : found->second)
            if (all.insert(other).second) waiting.push_back(other);
    }
    all.erase(bundle);
    return all;
}

}    // namespace builder
