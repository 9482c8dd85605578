/*
 * Keeps the mesh, material and texture of one drawn UI object up to date. A change marks the
 * vertices or the material dirty and queues the graphic once; `Rebuild` later does the marked
 * parts together and tells the canvas. The mesh is filled by `FillMesh` and then passed through
 * the modifiers on the object; the material goes through its own modifiers. Enabling finds the
 * canvas and marks everything, and disabling gives the mesh back to the pool. `AcceptsRay` decides
 * separately whether a pointer can hit the graphic.
 */
#include "engine/ui/graphics/Graphic.h"

#include "engine/base/Format.h"
#include "engine/graphics/resources/BuiltIn.h"
#include "engine/graphics/shading/Shader.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/graphics/SrpGraphic.h"
#include "engine/ui/layout/Layout.h"

namespace engine {
namespace {

using Reason = CanvasRendererVisibles::RenderingReason;

/// The game provides a shader for each name. Until then, all use the first one.
Ref<Material> SharedMaterial(std::string_view name) {
    return BuiltIn<Material>(name, [&] {
        Shader* shader = Shader::Find(name);
        return Material::Create(shader ? shader : Shader::Find("UI/Default"));
    });
}

}    // namespace

Ref<Material> Graphic::DefaultMaterial() { return SharedMaterial("UI/Default"); }
Ref<Material> Graphic::DefaultWhiteMaterial() { return SharedMaterial("UI/White"); }
Ref<Material> Graphic::DefaultFontMaterial() { return SharedMaterial("UI/Font"); }
Ref<Material> Graphic::DefaultMaskMaterial() { return SharedMaterial("UI/Mask"); }

void Graphic::Describe() {
    Description<Graphic>("Graphic")
        .Base<UIBehaviour>()
        .Needs<RectTransform>()
        .Stored("color", &Graphic::color)
        .Property("color", &Graphic::GetColor, &Graphic::SetColor)
        .Stored("material", &Graphic::material)
        .Property("material", &Graphic::GetMaterial, &Graphic::SetMaterial)
        .Field("raycastTarget", &Graphic::isRaycastTarget)
        .Stored("uiData", &Graphic::uiData)
        .Stored("m_datareaded", &Graphic::m_datareaded)
        .Stored("colorIndex", &Graphic::colorIndex)
        .Field("useOverrideCanvas", &Graphic::isUsingOverrideCanvas, &Graphic::SetUseOverrideCanvas)
        .Field("overrideCanvasOrder", &Graphic::overrideCanvasOrder, &Graphic::SetOverrideCanvasOrder)
        .Property("defaultMaterial", &Graphic::GetDefaultMaterial)
        .Property("mainTexture", &Graphic::GetMainTexture)
        .Property("canvas", &Graphic::GetCanvas)
        .Property("depth", &Graphic::GetDepth)
        .Property("rectTransform", &Graphic::GetRectTransform)
        .Method("SetVerticesDirty", &Graphic::MarkVerticesDirty)
        .Method("SetMaterialDirty", &Graphic::MarkMaterialDirty)
        .Method("SetLayoutDirty", &Graphic::MarkLayoutDirty)
        .Method("SetAllDirty", &Graphic::MarkAllDirty)
        .Method("SetIsForceRenderingOff", &Graphic::SetIsForceRenderingOff)
        .Method("OverrideCanvas", &Graphic::OverrideCanvas)
        .StaticProperty("defaultGraphicWhiteMaterial", &Graphic::DefaultWhiteMaterial)
        .StaticProperty("defaultGraphicFontMaterial", &Graphic::DefaultFontMaterial)
        .StaticProperty("defaultGraphicMaskMaterial", &Graphic::DefaultMaskMaterial);
}

Graphic::Graphic() : renderer(*this) {}

Color Graphic::GetColor() {
    TryReadData();
    return color;
}

// The stored data is read first, so that reading it later cannot replace the new colour. The
// colour is part of the vertices, so the material stays as it is.
void Graphic::SetColor(const Color& value) {
    TryReadData();
    if (color == value) return;
    color = value;
    MarkVerticesDirty();
}

void Graphic::ReadData() { SetColor(uiData->GetColor(colorIndex)); }

void Graphic::SetMaterial(const Ref<Material>& value) {
    if (material == value) return;
    material = value;
    MarkMaterialDirty();
}

// Each modifier gets the result of the one before, in the order of the components.
Ref<Material> Graphic::FindMaterialForRendering() {
    Ref<Material> found = GetMaterial();
    for (Component* component : owner.GetComponents())
        if (auto* modifier = As<MaterialModifier>(component)) found = modifier->AdjustMaterial(found);
    return found;
}

int Graphic::GetDepth() {
    // Called for its effect on `depth`, not for the list.
    if (canvas) canvas->GetGraphics();
    return depth;
}

const Rectangle& Graphic::GetRect() const { return static_cast<const RectTransform&>(GetTransform()).GetRect(); }

// Follows `srpGraphic`, so that the graphics linked to this one are hidden too. The reason is a
// separate one: enabling the graphic only clears `Disable`.
void Graphic::SetIsForceRenderingOff(bool isForceRenderingOff) {
    for (Graphic* drawn = this; drawn; drawn = drawn->srpGraphic.Get())
        CanvasRendererVisibles::SetCull(drawn->renderer, isForceRenderingOff, Reason::ForceRenderingOff);
}

// While the graphic is inactive only the flag changes; `OnEnabled` does the adding later.
void Graphic::SetUseOverrideCanvas(bool value) {
    if (std::exchange(isUsingOverrideCanvas, value) == value || !IsActiveAndEnabled()) return;
    if (value)
        SrpGraphic::Add(*this);
    else
        SrpGraphic::Remove(*this);
}

void Graphic::SetOverrideCanvasOrder(int order) { overrideCanvasOrder = order; }

// One canvas for each order, shared by the graphics that use it. An entry whose canvas is gone
// counts as missing and is made anew. Null without the layer or a usable template.
Canvas* Graphic::OverrideCanvas() {
    if (const auto known = overrideCanvasDic.find(overrideCanvasOrder); known != overrideCanvasDic.end() && known->second)
        return known->second.Get();
    SceneObject* layer = Scene::Find("GameRoot/UILayer");
    if (!layer || !CanvasTemplate || !CanvasTemplate->GetComponent<Canvas>()) return nullptr;
    SceneObject& object = Clone(*CanvasTemplate, layer);
    object.name = Format("GraphicCanvas_{0}", overrideCanvasOrder);
    auto& rect = static_cast<RectTransform&>(object.GetTransform());
    // Fills the whole layer: anchors in its corners, with no offset or extra size.
    rect.SetAnchors({0, 0}, {1, 1});
    rect.SetAnchoredPosition({0, 0});
    rect.SetSizeDelta({0, 0});
    const Ref<Canvas> made = object.GetComponent<Canvas>();
    if (const SceneObject* camera = Scene::Find("GameRoot/UICamera")) made->SetWorldCamera(camera->GetComponent<Camera>());
    made->SetOverrideSorting(true);
    made->SetSortingOrder(overrideCanvasOrder);
    made->FitToScreen();    // has no effect if it is below another canvas
    // Stored before the callback, so that asking for the same order in there finds this canvas
    // instead of making another.
    overrideCanvasDic[overrideCanvasOrder] = made;
    if (createOverrideCanvasCallback) createOverrideCanvasCallback(*made);
    return made.Get();
}

void Graphic::MarkVerticesDirty() {
    areVerticesDirty = true;
    Queue();
    verticesDirtied.Invoke();
}

void Graphic::MarkMaterialDirty() {
    isMaterialDirty = true;
    Queue();
    materialDirtied.Invoke();
}

void Graphic::MarkLayoutDirty() {
    if (!IsActiveAndEnabled()) return;
    LayoutRebuilder::MarkLayoutForRebuild(owner);
    layoutDirtied.Invoke();
}

void Graphic::MarkAllDirty() {
    MarkLayoutDirty();
    MarkVerticesDirty();
    MarkMaterialDirty();
}

// Several changes before a rebuild cost only one. An inactive graphic keeps its flags but is not
// queued.
void Graphic::Queue() {
    if (isQueued || !IsActiveAndEnabled()) return;
    isQueued = true;
    UI::Queue(*this);
}

void Graphic::Rebuild() {
    // Cleared first, so that a change made during the rebuild can queue the graphic again.
    isQueued = false;
    // Hidden graphics wait: a long list only builds the rows in view.
    if (!IsActiveAndEnabled() || renderer.IsCulled() || (!areVerticesDirty && !isMaterialDirty)) return;
    // The flag is cleared before the work; a mark set by a modifier then stays for the next
    // rebuild.
    if (std::exchange(areVerticesDirty, false)) RebuildMesh();
    if (!IsActiveAndEnabled()) return;    // some pass their mesh to scripts
    if (std::exchange(isMaterialDirty, false)) RebuildMaterial();
    if (canvas) canvas->MarkChanged(*this);
    if (srpGraphic) {
        srpGraphic->MarkVerticesDirty();
        srpGraphic->MarkMaterialDirty();
    }
    OnUpdateFinished();
}

// For a graphic that `Rebuild` skipped while it was culled: its flags are still set, but it has
// left the queue.
void Graphic::ResumeRebuild() {
    if (areVerticesDirty || isMaterialDirty) Queue();
}

void Graphic::RebuildMesh() {
    if (!renderer.mesh) renderer.mesh = GetMeshPool().Take();
    renderer.mesh->Clear();
    // A negative size, such as a parent 50 wide with margins of 80, leaves the mesh empty; the
    // modifiers still run.
    if (GetRect().width >= 0 && GetRect().height >= 0) FillMesh(*renderer.mesh);
    // Disabled modifiers are called too and must check that themselves, as `Shadow::AddCopies`
    // does. The mesh is tested each time, because a modifier may disable the graphic, which gives
    // the mesh back.
    for (Component* component : owner.GetComponents())
        if (auto* modifier = As<MeshModifier>(component); modifier && renderer.mesh) modifier->ModifyMesh(*renderer.mesh);
}

void Graphic::RebuildMaterial() {
    renderer.SetMaterial(FindMaterialForRendering());
    renderer.texture = GetMainTexture();
}

void Graphic::FillMesh(MeshBuilder& mesh) { mesh.AddQuad(GetRect(), GetColor(), {0, 0, 1, 1}); }

// Walks up from the graphic; each enabled filter on the way can refuse the ray. The walk ends at
// the first enabled canvas with its own sorting, whose own filters still count. Filters above it
// are not asked, but the masks that clip it are.
bool Graphic::AcceptsRay(Vector2 screenPoint, Camera* camera) {
    if (!CanvasGroup::IsBlockingRaycastsAt(owner)) return false;
    for (const SceneObject* current = &owner; current; current = current->GetParent()) {
        for (Component* component : current->GetComponents()) {
            auto* filter = As<RaycastFilter>(component);
            if (filter && component->IsActiveAndEnabled() && !filter->AcceptsRay(screenPoint, camera)) return false;
        }
        const auto* border = current->GetComponent<Canvas>();
        if (!border || !border->IsActiveAndEnabled() || !border->IsOverridingSorting()) continue;
        // From above, only the masks that clip this canvas count.
        for (RectMask2D* mask = RectMask2D::Find(*current); mask; mask = RectMask2D::Find(mask->owner))
            if (!mask->AcceptsRay(screenPoint, camera)) return false;
        break;
    }
    return true;
}

void Graphic::OnEnabled() {
    TryReadData();
    canvas = Canvas::Find(owner);
    if (canvas) canvas->MarkOrderChanged();
    CanvasRendererVisibles::SetCull(renderer, false, Reason::Disable);
    if (isUsingOverrideCanvas) SrpGraphic::Add(*this);
    MarkAllDirty();
}

// `canvas` is cleared last, since it must first hear of the change. The layout is marked directly,
// because `MarkLayoutDirty` does nothing for a graphic that is not active.
void Graphic::OnDisabled() {
    if (isUsingOverrideCanvas) SrpGraphic::Remove(*this);
    CanvasRendererVisibles::SetCull(renderer, true, Reason::Disable);
    if (canvas) canvas->MarkOrderChanged();
    GetMeshPool().Release(std::move(renderer.mesh));
    renderer.SetMaterial(nullptr);
    renderer.texture = nullptr;
    LayoutRebuilder::MarkLayoutForRebuild(owner);
    canvas = nullptr;
}

void Graphic::OnDestroyed() { CanvasRendererVisibles::Forget(renderer); }

void Graphic::OnLoaded() { MarkAllDirty(); }

// The mesh is built from the rectangle, so a new size needs new vertices; the canvas hears of the
// move as well.
void Graphic::OnRectChanged() {
    MarkVerticesDirty();
    if (!LayoutRebuilder::IsRebuilding()) MarkLayoutDirty();    // some texts then set their own size again
    if (canvas) canvas->MarkMoved(*this);
}

void Graphic::OnParentChanged() {
    OnCanvasChanged();
    if (canvas) canvas->MarkOrderChanged();    // even if the canvas is the same as before
}

// An inactive graphic needs no update here; `OnEnabled` looks for the canvas anyway.
void Graphic::OnCanvasChanged() {
    if (!IsActiveAndEnabled()) return;
    const Ref<Canvas> old = std::exchange(canvas, Canvas::Find(owner));
    if (old && old != canvas) old->MarkOrderChanged();    // a parent that is being destroyed has not reported it
    MarkAllDirty();
}

}    // namespace engine
