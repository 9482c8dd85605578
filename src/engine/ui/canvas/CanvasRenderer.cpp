/*
 * Holds what a canvas draws for each graphic and recycles the mesh builders of hidden ones. The
 * setters compare first and mark the graphic as changed on its canvas only when a value really
 * differs, so repeated calls cost little. `CanvasRendererVisibles` keeps the reasons for hiding as
 * bits inside the renderer and reduces them to the one flag behind `SetCulled`.
 */
#include "engine/ui/canvas/CanvasRenderer.h"

#include "engine/base/Log.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Graphic.h"

namespace engine {

std::unique_ptr<MeshBuilder> MeshPool::Take() {
    if (free.empty()) return std::make_unique<MeshBuilder>();
    std::unique_ptr<MeshBuilder> mesh = std::move(free.back());
    free.pop_back();
    return mesh;
}

// Surplus meshes are destroyed with the parameter. A kept one is cleared here, so `Take` hands out
// an empty mesh whose vectors still have their memory.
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

// A graphic that was hidden but never enabled gets no `OnDestroyed`, which would do this.
CanvasRenderer::~CanvasRenderer() { CanvasRendererVisibles::Forget(*this); }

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
    if (!culled) graphic.ResumeRebuild();
}

void CanvasRenderer::EnableClipping(const Rectangle& newClip) {
    if (isClipping && clip == newClip) return;
    isClipping = true;
    clip = newClip;
    if (Canvas* canvas = graphic.GetCanvas()) canvas->MarkChanged(graphic);
}

void CanvasRenderer::DisableClipping() {
    if (!std::exchange(isClipping, false)) return;
    if (Canvas* canvas = graphic.GetCanvas()) canvas->MarkChanged(graphic);
}

void CanvasRendererVisibles::SetCull(CanvasRenderer& renderer, bool isCull, RenderingReason reason) {
    // The first call counts a renderer, even when `isCull` is false. The exchange stands last, so
    // the error is logged only once.
    if (!renderer.reasons && ++renderCount > 10000 && std::exchange(isWarmingLog, false))
        Log::Error("[RendererVisibles] SetForceRenderingOff, 数量超过预期值10000，可能已经泄漏！{0}", renderCount);
    // Hiding for Disable (bit value 2) and Maskable (4) gives 6; taking Disable back leaves 4, so
    // the graphic stays hidden.
    const std::uint32_t bit = 1u << static_cast<int>(reason), old = renderer.reasons.value_or(0);
    renderer.reasons = isCull ? old | bit : old & ~bit;
    renderer.SetCulled(*renderer.reasons != 0);
}

bool CanvasRendererVisibles::IsCull(const CanvasRenderer& renderer, RenderingReason reason) {
    // Without stored reasons the flag answers, as `SetCulled` can also be called directly.
    if (reason == RenderingReason::None || !renderer.reasons) return renderer.IsCulled();
    return (*renderer.reasons >> static_cast<int>(reason) & 1u) != 0;
}

void CanvasRendererVisibles::Forget(CanvasRenderer& renderer) {
    if (std::exchange(renderer.reasons, std::nullopt)) --renderCount;
}

}    // namespace engine
