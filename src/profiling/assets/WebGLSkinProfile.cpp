#include "profiling/assets/WebGLSkinProfile.h"

#include "actors/render/IActorRender.h"
#include "assets/pools/SceneObjects.h"
#include "engine/base/Format.h"
#include "engine/base/ListPool.h"
#include "engine/base/Text.h"
#include "engine/content/TreeReader.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"
#include "render/optimize/SRPEffect.h"

namespace client {
namespace {

constexpr std::string_view lod1Suffix = "_lod1", lod2Suffix = "_lod2";

std::string Without(std::string text, std::string_view first, std::string_view second) {
    return Replace(Replace(std::move(text), first, ""), second, "");
}

/// The name without the file extension.
std::string NameOf(const Mesh& mesh) {
    constexpr std::string_view suffix = ".mesh";
    return mesh.name.ends_with(suffix) ? mesh.name.substr(0, mesh.name.size() - suffix.size()) : mesh.name;
}

std::string OrDash(int count) { return count == 0 ? "-" : ToText(count); }

}    // namespace

void WebGLSkinProfile::OnEffectEnable(SRPEffect& effect) { OnEnable(effect.owner); }
void WebGLSkinProfile::OnEffectDisable(SRPEffect& effect) { OnDisable(effect.owner); }
void WebGLSkinProfile::OnEffectDestroy(SRPEffect& effect) { OnDestroy(effect.owner); }
void WebGLSkinProfile::OnActorRenderEnable(IActorRender& actorRender) { OnEnable(actorRender.GetSceneObject()); }
void WebGLSkinProfile::OnActorRenderDisable(IActorRender& actorRender) { OnDisable(actorRender.GetSceneObject()); }
void WebGLSkinProfile::OnActorRenderDestroy(IActorRender& actorRender) { OnDestroy(actorRender.GetSceneObject()); }

void WebGLSkinProfile::Start() {
    if (!isOpen) items.Resume();
    TableProfile::Start();
}

void WebGLSkinProfile::OnEnable(SceneObject& go) {
    if (isOpen && items.Enable(go).assetName.empty()) unnamed.push_back(&go);
}

void WebGLSkinProfile::OnDisable(SceneObject& go) {
    if (isOpen) items.Disable(go);
}

void WebGLSkinProfile::OnDestroy(SceneObject& go) {
    if (isOpen) items.Destroy(go, [this](GoItem& item) { CalcSkins(item); });
}

/// Finds the templates of copies enabled in this frame. The template of a copy is known only while the copy is in use: not yet
/// when it is first enabled, and no longer when it is disabled.
void WebGLSkinProfile::Update() {
    for (const Ref<SceneObject>& go : unnamed)
        if (GoItem* item = go ? items.Find(*go) : nullptr) TryCalcAbAssetName(*item);
    unnamed.clear();
}

void WebGLSkinProfile::TryCalcAbAssetName(GoItem& item) {
    if (item.assetName.empty()) SceneObjects::TryGetGoAbAssetName(item.go.Get(), item.abName, item.assetName);
}

void WebGLSkinProfile::CalcSkins(GoItem& item) {
    TryCalcAbAssetName(item);
    auto renderers = ListPool<const SkinnedMeshRenderer*>::Get();
    if (item.go->GetComponent<SRPEffect>())
        ForEachRenderer(*item.go, [&](Renderer& renderer) {
            if (const auto* skin = As<SkinnedMeshRenderer>(&renderer)) renderers.push_back(skin);
        });
    if (const auto* actorRender = item.go->GetComponent<IActorRender>())
        for (const Ref<SkinnedMeshRenderer>& skin : actorRender->GetSkinnedMeshRenderers())
            if (skin) renderers.push_back(skin.Get());
    if (renderers.empty()) return;

    std::vector<SkinRecordItem>& records =
        skinRecordsDic[item.assetName.empty() ? item.go->name : Format("{0}#{1}", item.abName, item.assetName)];
    for (std::size_t i = 0; i < renderers.size(); ++i) {
        if (i >= records.size()) records.push_back({.name = renderers[i]->owner.name});
        SkinRecordItem& record = records[i];
        if (const Ref<Mesh>& mesh = renderers[i]->mesh) {
            record.meshName = NameOf(*mesh);
            int& count = record.meshName.ends_with(lod1Suffix)   ? record.triangleCountLod1
                         : record.meshName.ends_with(lod2Suffix) ? record.triangleCountLod2
                                                                 : record.triangleCount;
            count = mesh->GetIndexCount(0) / 3;
        }
        record.totalActiveTime += item.totalActiveTime;
    }
}

std::string WebGLSkinProfile::MakeTable() {
    items.RecordAll(isOpen, [this](GoItem& item) { CalcSkins(item); });
    std::string table =
        "power, abName, assetName, skinName, meshName, totalActiveTime(s), triangleCount, triangleCountLod1, triangleCountLod2\n";
    for (const auto& [key, records] : skinRecordsDic) {
        const std::vector<std::string> names = Split(key, '#');
        const bool hasBundle = names.size() == 2;
        for (const SkinRecordItem& record : records) {
            const int seconds = RoundToInt(record.totalActiveTime);
            const int triangles = std::max({record.triangleCount, record.triangleCountLod1, record.triangleCountLod2});
            const float power = static_cast<float>(seconds) / 60 * 0.8f + static_cast<float>(triangles) / 1000 * 0.2f;
            table += Format("{0:0.0}, {1}, {2}, {3}, {4}, {5}, {6}, {7}, {8}\n", power, hasBundle ? InCell(names[0]) : "-",
                            InCell(Without(hasBundle ? names[1] : key, cloneSuffix, templateSuffix)), InCell(record.name),
                            record.meshName.empty() ? "-" : InCell(Without(record.meshName, lod1Suffix, lod2Suffix)), seconds,
                            OrDash(record.triangleCount), OrDash(record.triangleCountLod1), OrDash(record.triangleCountLod2));
        }
    }
    return table;
}

}    // namespace client
