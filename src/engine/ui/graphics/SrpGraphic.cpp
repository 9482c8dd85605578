#include "engine/ui/graphics/SrpGraphic.h"

#include <algorithm>

#include "engine/base/ListPool.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Mask.h"

namespace engine {
namespace {

using Reason = CanvasRendererVisibles::RenderingReason;

std::vector<Graphic*> overridingGraphics;    // the enabled ones, from back to front

/// Where a graphic would be drawn if it had no order of its own.
auto FindLayer(Graphic& graphic) {
    const std::vector<Canvas*>& canvases = Canvas::All();
    Canvas* canvas = graphic.GetCanvas();
    const auto root = canvas ? std::find(canvases.begin(), canvases.end(), &canvas->GetRootCanvas()) : canvases.end();
    return std::tuple(canvas ? canvas->GetSortingOrder() : 0, root - canvases.begin(), graphic.GetDepth());
}

bool IsBehind(Graphic* a, Graphic* b) { return FindLayer(*a) < FindLayer(*b); }

}    // namespace

void SrpGraphic::Describe() { Description<SrpGraphic>("SrpGraphic").Base<Graphic>(); }

void SrpGraphic::Add(Graphic& graphic) { overridingGraphics.push_back(&graphic); }

void SrpGraphic::Remove(Graphic& graphic) {
    std::erase(overridingGraphics, &graphic);
    const Ref<SrpGraphic> proxy = std::exchange(graphic.srpGraphic, nullptr);
    if (!proxy) return;
    proxy->source = nullptr;
    proxy->owner.SetActive(false);    // it must not be seen for the rest of the frame
    Destroy(&proxy->owner);
    graphic.OnCanvasChanged();
}

bool SrpGraphic::FollowAll() {
    if (overridingGraphics.empty()) return false;
    const bool isSorted = std::is_sorted(overridingGraphics.begin(), overridingGraphics.end(), IsBehind);
    if (!isSorted) std::stable_sort(overridingGraphics.begin(), overridingGraphics.end(), IsBehind);
    // Listeners to new canvases may disable graphics. Their memory stays valid for the frame.
    const auto graphics = ListPool<Graphic*>::CopyOf(overridingGraphics);
    bool isOrderOld = !isSorted;
    for (Graphic* graphic : graphics) {
        Guarded("Graphic with an order of its own", [&] {
            const Ref<SrpGraphic> known = graphic->srpGraphic;
            SrpGraphic* proxy = graphic->IsActiveAndEnabled() ? FindOrMake(*graphic) : nullptr;
            if (!proxy) return;
            isOrderOld |= known != proxy;
            if (isOrderOld) proxy->owner.SetSiblingIndex(std::numeric_limits<int>::max());    // in front of those before it
            proxy->Follow();
        });
    }
    return true;
}

SrpGraphic* SrpGraphic::FindOrMake(Graphic& graphic) {
    // A canvas in the world is drawn by other cameras than the screen's, and a mask has to set its mark where its content is
    // drawn.
    const Canvas* own = graphic.GetCanvas();
    const auto* mask = graphic.owner.GetComponent<Mask>();
    const bool canLeave = own && own->GetRootCanvas().GetMode() != CanvasMode::World && !(mask && mask->IsActiveAndEnabled());
    Canvas* canvas = canLeave ? graphic.OverrideCanvas() : nullptr;
    if (graphic.srpGraphic && canvas && graphic.srpGraphic->owner.GetParent() == &canvas->owner) return graphic.srpGraphic.Get();
    if (graphic.srpGraphic) {
        Remove(graphic);
        Add(graphic);
    }
    if (!canvas) return nullptr;
    SceneObject& object = SceneObject::Create(graphic.owner.name, &canvas->owner);
    object.SetLayer(canvas->owner.GetLayer());
    auto* proxy = object.AddComponent<SrpGraphic>();
    proxy->source = &graphic;
    graphic.srpGraphic = proxy;
    const bool isOff = CanvasRendererVisibles::IsCull(graphic.GetRenderer(), Reason::ForceRenderingOff);
    CanvasRendererVisibles::SetCull(proxy->GetRenderer(), isOff, Reason::ForceRenderingOff);
    graphic.OnCanvasChanged();
    return proxy;
}

void SrpGraphic::Follow() {
    if (!GetCanvas()) return;    // the canvas of its order is disabled
    const Canvas& from = *source->GetCanvas();
    const Canvas& to = *GetCanvas();
    const std::optional<Matrix4> toRoot = WorldToPlane(from.GetRootCanvas().GetTransform());
    if (!toRoot) return;
    // Both fill the same screen from its middle, but the sizes of their units may differ.
    const float unit = from.GetRootCanvas().GetScaleFactor() / to.GetRootCanvas().GetScaleFactor();
    const Matrix4 rootToHere = glm::mat4(glm::mat3(unit)) * *toRoot;
    const Matrix4 place = rootToHere * source->GetTransform().GetLocalToWorld();
    isUpright = IsPlainMove(*toRoot * source->GetTransform().GetLocalToWorld());
    // The position moves the object, and only the rest changes the mesh: so letters stay on whole pixels.
    if (GetTransform().GetLocalPosition() != Vector3(place[3])) GetTransform().SetLocalPosition(Vector3(place[3]));
    if (std::exchange(turn, glm::mat3(place)) != glm::mat3(place)) MarkVerticesDirty();

    const CanvasRenderer& shown = source->GetRenderer();
    CanvasRendererVisibles::SetCull(GetRenderer(), CanvasRendererVisibles::IsCull(shown, Reason::Maskable), Reason::Maskable);
    Color tint = shown.GetTint();
    tint.a *= CanvasGroup::FindAlpha(source->owner);
    GetRenderer().SetTint(tint);
    if (!shown.HasClip()) {
        GetRenderer().DisableClipping();
        return;
    }
    const Matrix4 clipToHere = rootToHere * from.GetTransform().GetLocalToWorld();
    const Rectangle& clip = shown.GetClip();
    const Vector2 low(clipToHere * Vector4(clip.Position(), 0, 1)), high(clipToHere * Vector4(clip.Right(), clip.Top(), 0, 1));
    GetRenderer().EnableClipping({low.x, low.y, high.x - low.x, high.y - low.y});
}

Ref<Material> SrpGraphic::GetDefaultMaterial() { return source ? source->GetRenderer().GetMaterial() : DefaultMaterial(); }
Ref<Texture> SrpGraphic::GetMainTexture() { return source ? source->GetRenderer().texture : nullptr; }

void SrpGraphic::OnDestroyed() {
    if (source) source->OnCanvasChanged();    // it was destroyed with its canvas, and may not be replaced
    Graphic::OnDestroyed();
}

void SrpGraphic::FillMesh(MeshBuilder& mesh) {
    if (!source || !source->GetRenderer().mesh) return;
    mesh = *source->GetRenderer().mesh;
    if (turn == glm::mat3(1.0f)) return;
    for (Vector3& position : mesh.positions) position = turn * position;
    for (Vector3& normal : mesh.normals) normal = turn * normal;
}

}    // namespace engine
