/*
 * Collects shader values per renderer and passes them on when rendering begins.
 * `SetPropertyBlockVector` writes into the block of the renderer's `RendererItem` and lists the
 * item in `dirtyRenderers`, which `OnPipelineMonitorRenderBegin` empties. For shared values,
 * `OnEffectAwake` queues new effects and `Update` groups them by template, so that renderers at
 * the same index point to one `SharedPropertyBlockItem`. `OnEffectDestroy` undoes this grouping.
 * Everything but the sharing switch lives in `run`, which `OnGameStop` resets.
 */
#include "assets/pools/materials/MaterialPropertyBlocks.h"

#include <algorithm>
#include <memory>
#include <unordered_map>

#include "assets/pools/SceneObjects.h"
#include "engine/particles/ParticleSystem.h"
#include "render/optimize/SRPEffect.h"
#include "render/optimize/particles/MeshParticleRenderer.h"

namespace client {

/// The shared values of all copies of an effect, for one index in its list of renderers and for one frame.
struct MaterialPropertyBlocks::SharedPropertyBlockItem {
    // Starts below `Run::frame`, which begins at 1, so the first write finds the values outdated
    // and sets the sorting order.
    unsigned frame = 0;
    int sortingOrder = 0;
    std::vector<std::pair<PropertyId, Vector4>> values;    // only a few

    // The first caller in a frame stores its value, and later callers get that one back. The
    // reference is valid only until the next value is added, so it must be copied at once.
    const Vector4& FirstValue(PropertyId nameID, const Vector4& value) {
        for (const auto& [id, first] : values)
            if (id == nameID) return first;
        return values.emplace_back(nameID, value).second;
    }
};

/// The existing copies of a template. `places` is empty if the effect does not loop, because its copies start at different times.
struct MaterialPropertyBlocks::GroupItem {
    // Also counts copies of effects that do not loop, so that each registered copy is matched by
    // one decrement in `OnEffectDestroy`.
    int effectCount = 0;
    std::vector<std::shared_ptr<SharedPropertyBlockItem>> places;
};

struct MaterialPropertyBlocks::RendererItem {
    // An item made by `CalcEffectGroup` has only `shared` set. The renderer is filled in with the
    // first value, and that is when the item starts to count as a block.
    Ref<Renderer> renderer;    // null until it has a block
    PropertyBlock block;
    int dirtyPlace = notDirty;    // index in `dirtyRenderers`
    std::shared_ptr<SharedPropertyBlockItem> shared;
};

struct MaterialPropertyBlocks::Run {
    std::unordered_map<ObjectId, RendererItem> propertyBlockDic;
    int blockCount = 0;
    // Points to elements of `propertyBlockDic`. An `unordered_map` does not move its elements when
    // it grows, so the pointers hold until an element is erased, and `RemoveBlock` clears them
    // then.
    std::vector<RendererItem*> dirtyRenderers;         // null for removed ones
    std::vector<Ref<SRPEffect>> waitGroupEffectSet;    // created since the last update
    // From effect to template. Keeps the template's id, so that the group can be found when the
    // effect is destroyed.
    std::unordered_map<ObjectId, ObjectId> effectTemplateDic;
    std::unordered_map<ObjectId, GroupItem> groupIdDic;    // by template
    unsigned frame = 1;
    bool isWarmingLog = true;
};
struct MaterialPropertyBlocks::Lasting {
    bool isUseSharedProperytBlock = false;
};
MaterialPropertyBlocks::Run MaterialPropertyBlocks::run;
MaterialPropertyBlocks::Lasting MaterialPropertyBlocks::lasting;
// Bound to `lasting`, so the switch keeps its setting when `OnGameStop` replaces `run`. It must be
// defined after `lasting`.
bool& MaterialPropertyBlocks::isUseSharedProperytBlock = lasting.isUseSharedProperytBlock;

void MaterialPropertyBlocks::OnEffectAwake(SRPEffect& effect) {
    if (isUseSharedProperytBlock) run.waitGroupEffectSet.emplace_back(&effect);
}

void MaterialPropertyBlocks::Update() {
    if (!isUseSharedProperytBlock) return;
    for (const Ref<SRPEffect>& effect : run.waitGroupEffectSet)
        if (effect) CalcEffectGroup(*effect);
    run.waitGroupEffectSet.clear();
}

bool MaterialPropertyBlocks::CalcIsCanUseSharedPropertyBlock(const SRPEffect& effect) {
    return std::all_of(effect.cullingRendererList.begin(), effect.cullingRendererList.end(),
                       [](const SRPEffect::RenderCullingItem& item) {
                           // Missing renderers and parts without particles do not prevent sharing;
                           // a single particle part that does not loop does.
                           if (!item.renderer) return true;
                           const SceneObject& part = item.renderer->owner;
                           const auto* system = part.GetComponent<ParticleSystem>();
                           const auto* particle = part.GetComponent<MeshParticleRenderer>();
                           return (!system || system->isLooping) && (!particle || particle->isLoop);
                       });
}

void MaterialPropertyBlocks::CalcEffectGroup(const SRPEffect& effect) {
    const Ref<SceneObject> source = SceneObjects::TryGetGoTemplate(&effect.owner);
    const SRPEffect* original = source ? source->GetComponent<SRPEffect>() : nullptr;
    // `try_emplace` fails for an effect that is already registered, so that it is not counted
    // twice.
    if (!original || !run.effectTemplateDic.try_emplace(effect.GetId(), source.GetId()).second) return;
    GroupItem& group = run.groupIdDic[source.GetId()];
    // The first copy decides for the group: it creates one place per renderer, or none if the
    // template does not loop.
    if (++group.effectCount == 1 && CalcIsCanUseSharedPropertyBlock(*original))
        for (std::size_t i = 0; i < effect.cullingRendererList.size(); ++i)
            group.places.push_back(std::make_shared<SharedPropertyBlockItem>());
    // Copies can differ in length. With three places and two renderers, only indexes 0 and 1 are
    // connected; without places, nothing is.
    const std::size_t count = std::min(group.places.size(), effect.cullingRendererList.size());
    for (std::size_t i = 0; i < count; ++i) {
        const Ref<Renderer>& renderer = effect.cullingRendererList[i].renderer;
        if (!renderer) continue;
        RendererItem& item = run.propertyBlockDic[renderer.GetId()];
        if (!item.shared) item.shared = group.places[i];
    }
}

void MaterialPropertyBlocks::OnEffectDestroy(const SRPEffect& effect) {
    const auto source = run.effectTemplateDic.find(effect.GetId());
    if (source == run.effectTemplateDic.end()) return;
    for (const SRPEffect::RenderCullingItem& culled : effect.cullingRendererList) {
        const auto item = run.propertyBlockDic.find(culled.renderer.GetId());
        if (item == run.propertyBlockDic.end()) continue;
        item->second.shared = nullptr;
        // An item without a block has no use once `shared` is gone. One with a block stays while
        // its renderer lives on, because its values still apply.
        if (!item->second.renderer || culled.renderer->owner.IsDestroying()) RemoveBlock(item->first);
    }
    const auto group = run.groupIdDic.find(source->second);
    // Found without a check, because `CalcEffectGroup` adds both entries together and the group
    // goes only with its last effect.
    if (--group->second.effectCount == 0) run.groupIdDic.erase(group);
    run.effectTemplateDic.erase(source);
}

void MaterialPropertyBlocks::SetPropertyBlockColor(Renderer* renderer, PropertyId nameID, const Color& value, bool isShared) {
    SetPropertyBlockVector(renderer, nameID, value.ToVector(), isShared);
}

Vector4 MaterialPropertyBlocks::SetPropertyBlockVector(Renderer* renderer, PropertyId nameID, const Vector4& value,
                                                       bool isShared) {
    if (!renderer) return value;
    RendererItem& item = run.propertyBlockDic[renderer->GetId()];
    if (!item.renderer) AddBlock(item, *renderer);
    // Lists the item once per frame, however many values are set.
    if (item.dirtyPlace == notDirty) {
        item.dirtyPlace = static_cast<int>(run.dirtyRenderers.size());
        run.dirtyRenderers.push_back(&item);
    }
    SharedPropertyBlockItem* shared = isShared && isUseSharedProperytBlock ? item.shared.get() : nullptr;
    // True only for the first shared write in a frame, which replaces the old values and sets the
    // sorting order. If copy A with order 10 writes red, copy B with order 10 then gets red
    // instead of its blue, while copy C with order 12 keeps its own value.
    if (shared && std::exchange(shared->frame, run.frame) != run.frame) {
        shared->sortingOrder = renderer->sortingOrder;
        shared->values.clear();
    }
    const bool isTaken = shared && shared->sortingOrder == renderer->sortingOrder;
    const Vector4 given = isTaken ? shared->FirstValue(nameID, value) : value;
    item.block.SetVector(nameID, given);
    return given;
}

void MaterialPropertyBlocks::AddBlock(RendererItem& item, Renderer& renderer) {
    constexpr int expectedCount = 10000;
    item.renderer = &renderer;
    // Blocks up to 10000 return at the first test. Number 10001 clears the flag and logs; later
    // ones find it cleared and return, until `OnGameStop` sets it again.
    if (++run.blockCount <= expectedCount || !std::exchange(run.isWarmingLog, false)) return;
    Log::Error("[MaterialPropertyBlocks] GetOrNewMaterialPropertyBlock, 数量超过预期值10000，可能已经泄漏！{0}", run.blockCount);
}

void MaterialPropertyBlocks::UnRegister(const Renderer* renderer) {
    if (renderer) RemoveBlock(renderer->GetId());
}

void MaterialPropertyBlocks::RemoveBlock(ObjectId renderer) {
    const auto item = run.propertyBlockDic.find(renderer);
    if (item == run.propertyBlockDic.end()) return;
    // Tests the id, because the reference to a destroyed renderer is null although its block was
    // counted. Items that never had a block were not counted.
    if (item->second.renderer.GetId() != 0) --run.blockCount;
    // The slot is cleared rather than erased, because other items store their index in this list.
    if (item->second.dirtyPlace != notDirty) run.dirtyRenderers[item->second.dirtyPlace] = nullptr;
    run.propertyBlockDic.erase(item);
}

void MaterialPropertyBlocks::OnPipelineMonitorRenderBegin() {
    ++run.frame;    // invalidates the shared values
    for (RendererItem* item : run.dirtyRenderers) {
        if (!item) continue;
        // Reset before the block is passed on, so that the next value lists the item again. The
        // block keeps its earlier values, so a later change to one value passes the others along
        // too.
        item->dirtyPlace = notDirty;
        if (item->renderer)
            item->renderer->SetPropertyBlock(&item->block);
        else
            RemoveBlock(item->renderer.GetId());
    }
    run.dirtyRenderers.clear();
}

void MaterialPropertyBlocks::OnGameStop() { run = {}; }
int MaterialPropertyBlocks::GetBlockCount() { return run.blockCount; }
// Counts templates with at least one registered copy, including those whose copies share nothing.
int MaterialPropertyBlocks::GetGroupCount() { return static_cast<int>(run.groupIdDic.size()); }

}    // namespace client
