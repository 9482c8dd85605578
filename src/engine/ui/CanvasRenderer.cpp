/*
 * Keeps the drawing state of a graphic and pools of mesh builders for reuse. Each setter returns
 * early if nothing changes, and otherwise marks the graphic in its canvas, if it has one.
 * `CanvasRendererVisibles` combines several reasons for hiding into the single culled state of a
 * renderer.
 */
#include "engine/ui/CanvasRenderer.h"

#include "engine/base/Log.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

namespace engine {

std::unique_ptr<MeshBuilder> MeshPool::Take() {
    if (free.empty()) return std::make_unique<MeshBuilder>();
    std::unique_ptr<MeshBuilder> mesh = std::move(free.back());
    free.pop_back();
    return mesh;
}

// Takes ownership. A mesh that finds the pool full is destroyed on return; others are cleared
// here, so `Take` hands out empty ones.
void MeshPool::Release(std::unique_ptr<MeshBuilder> mesh) {
    if (!mesh || free.size() >= most) return;
    mesh->Clear();
    free.push_back(std::move(mesh));
}

void MeshPool::SetMost(std::size_t count) {
    most = count;
    if (free.size() > most) free.resize(most);
}

MeshPool& MeshPool::Plain() {
    static MeshPool pool;
    return pool;
}
MeshPool& MeshPool::OfTexts() {
    static MeshPool pool;
    return pool;
}
MeshPool& MeshPool::OfSkeletons() {
    static MeshPool pool;
    return pool;
}

void CanvasRenderer::Change(Ref<Material>& field, const Ref<Material>& value) {
    if (field == value) return;
    field = value;
    if (Canvas* canvas = graphic.GetCanvas()) canvas->MarkChanged(graphic);
}

void CanvasRenderer::SetTint(const Color& color) {
    if (tint == color) return;
    tint = color;
    if (Canvas* canvas = graphic.GetCanvas()) canvas->MarkChanged(graphic);
}

void CanvasRenderer::SetCulled(bool culled) {
    if (isCulled == culled) return;
    isCulled = culled;
    if (Canvas* canvas = graphic.GetCanvas()) canvas->MarkChanged(graphic);
    // Comes after `isCulled` is cleared, so the graphic already counts as visible when it resumes.
    if (!culled) graphic.ResumeRebuild();
}

void CanvasRenderer::EnableClipping(const Rectangle& newClip) {
    // The old rectangle stays stored while clipping is off, so enabling it again with the same one
    // is still a change.
    if (isClipping && clip == newClip) return;
    isClipping = true;
    clip = newClip;
    if (Canvas* canvas = graphic.GetCanvas()) canvas->MarkChanged(graphic);
}

void CanvasRenderer::DisableClipping() {
    if (!std::exchange(isClipping, false)) return;
    if (Canvas* canvas = graphic.GetCanvas()) canvas->MarkChanged(graphic);
}

std::unordered_map<ObjectId, std::uint32_t> CanvasRendererVisibles::renderDic(1024);
bool CanvasRendererVisibles::isWarmingLog = true;

void CanvasRendererVisibles::SetCull(CanvasRenderer& renderer, bool isCull, RenderingReason reason) {
    // Creates an entry without reasons for a new graphic. The entry stays, even with no bit set,
    // until `Forget` removes it.
    std::uint32_t& reasons = renderDic[renderer.graphic.GetId()];
    if (renderDic.size() > 10000 && isWarmingLog) {
        isWarmingLog = false;
        Log::Error("[RendererVisibles] SetForceRenderingOff, 数量超过预期值10000，可能已经泄漏！{0}", renderDic.size());
    }
    // One bit for each reason, so values must be below 32. With reasons 1 and 3 set, the entry is
    // 2 + 8 = 10; clearing reason 1 leaves 8, and the renderer stays culled.
    const std::uint32_t bit = 1u << static_cast<int>(reason);
    reasons = isCull ? reasons | bit : reasons & ~bit;
    renderer.SetCulled(reasons != 0);
}

bool CanvasRendererVisibles::IsCull(const CanvasRenderer& renderer, RenderingReason reason) {
    const auto entry = renderDic.find(renderer.graphic.GetId());
    // `None` asks for the overall state, which is also the answer for a renderer without an entry.
    if (reason == RenderingReason::None || entry == renderDic.end()) return renderer.IsCulled();
    return (entry->second >> static_cast<int>(reason) & 1u) != 0;
}

void CanvasRendererVisibles::Forget(const CanvasRenderer& renderer) { renderDic.erase(renderer.graphic.GetId()); }

}    // namespace engine
