/*
 * Keeps a set of reasons for each renderer id and forces the renderer off while the set is not
 * empty. Systems can thus set and clear their own reason without showing a renderer that another
 * one still hides.
 */
#include "render/optimize/RendererVisibles.h"

#include <unordered_map>

#include "engine/base/Log.h"

namespace client {
namespace {

constexpr std::size_t expectedCount = 10000;

std::unordered_map<ObjectId, int> reasonsOfRenderers;    // one bit for each `RenderingReason`
bool warnsOfLeak = true;

int BitOf(RendererVisibles::RenderingReason reason) { return 1 << static_cast<int>(reason); }

}    // namespace

void RendererVisibles::SetForceRenderingOff(Renderer* renderer, bool isForceRendererOff, RenderingReason reason) {
    if (!renderer) return;
    const auto [entry, isNew] = reasonsOfRenderers.try_emplace(renderer->GetId(), 0);
    // Logged once until `OnGameStop`, and checked just for new entries, as updates cannot make the
    // map grow.
    if (isNew && warnsOfLeak && reasonsOfRenderers.size() > expectedCount) {
        warnsOfLeak = false;
        Log::Error("[RendererVisibles] SetForceRenderingOff, 数量超过预期值10000，可能已经泄漏！{0}", reasonsOfRenderers.size());
    }
    int& reasons = entry->second;
    // With `Culling` (2) and `Material` (8) set, the value is 10. Clearing `Culling` leaves 8, so
    // the renderer stays hidden.
    reasons = isForceRendererOff ? reasons | BitOf(reason) : reasons & ~BitOf(reason);
    renderer->isForcedOff = reasons != 0;
}

bool RendererVisibles::IsSetForceReneringOff(const Renderer& renderer, RenderingReason reason) {
    const auto entry = reasonsOfRenderers.find(renderer.GetId());
    return entry != reasonsOfRenderers.end() && (entry->second & BitOf(reason)) != 0;
}

void RendererVisibles::UnRegister(Renderer* renderer) {
    if (renderer) reasonsOfRenderers.erase(renderer->GetId());
}

void RendererVisibles::OnGameStop() {
    reasonsOfRenderers.clear();
    warnsOfLeak = true;
}

}    // namespace client
