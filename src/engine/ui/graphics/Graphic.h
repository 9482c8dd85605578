#pragma once

#include <functional>
#include <map>

#include "engine/base/Callback.h"
#include "engine/graphics/shading/Material.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIData.h"
#include "engine/ui/canvas/CanvasRenderer.h"

namespace engine {

class Camera;
class Canvas;
class SrpGraphic;

/// Changes the mesh of the graphic on its object after the graphic has filled it; in the order of the components.
class MeshModifier {
public:
    virtual ~MeshModifier() = default;
    virtual void ModifyMesh(MeshBuilder& mesh) = 0;
};

/// Replaces the material of the graphic on its object; in the order of the components.
class MaterialModifier {
public:
    virtual ~MaterialModifier() = default;
    virtual Ref<Material> AdjustMaterial(const Ref<Material>& baseMaterial) = 0;
};

/// Can make its object, and all below it, ignore pointers at some points.
class RaycastFilter {
public:
    virtual ~RaycastFilter() = default;
    virtual bool AcceptsRay(Vector2 screenPoint, Camera* camera) = 0;
};

/// Something that a canvas draws and a pointer can hit. Base class of `Image`, `Text` and so on.
///
/// Changes only mark it dirty. `UI::Update` rebuilds what is marked once a frame: first the layout, then the clipping,
/// then mesh and material, and then calls `OnUpdateFinished`.
class Graphic : public UIBehaviour, public UIDataReader {
public:
    static void Describe();
    Graphic();

    virtual Color GetColor();
    virtual void SetColor(const Color& value);

    /// The material that was set, or otherwise the default one of its class.
    Ref<Material> GetMaterial() { return material ? material : GetDefaultMaterial(); }
    virtual void SetMaterial(const Ref<Material>& value);
    bool HasOwnMaterial() const { return static_cast<bool>(material); }
    virtual Ref<Material> GetDefaultMaterial() { return DefaultMaterial(); }
    /// The material after all modifiers of its object.
    Ref<Material> FindMaterialForRendering();
    virtual Ref<Texture> GetMainTexture() { return nullptr; }

    bool isRaycastTarget = true;
    std::int16_t colorIndex = 0;    // in `uiData`

    Canvas* GetCanvas() const { return canvas.Get(); }
    /// Its place among all graphics of the topmost canvas; higher ones lie further in front.
    int GetDepth();
    CanvasRenderer& GetRenderer() { return renderer; }
    const CanvasRenderer& GetRenderer() const { return renderer; }

    /// Hides it without disabling it, for example while its texture or font is being loaded.
    void SetIsForceRenderingOff(bool isForceRenderingOff);

    // A graphic can have a sorting order of its own. It is then drawn on another canvas, which all graphics of that order
    // share, and where a `Mask` has no effect on it. Graphics in the world, and those of masks, stay on their canvas.
    void SetUseOverrideCanvas(bool value);
    int GetOverrideCanvasOrder() const { return overrideCanvasOrder; }
    void SetOverrideCanvasOrder(int order);
    /// The shared canvas of its order, created on first use. Null while there is no template or no UI layer.
    Canvas* OverrideCanvas();
    /// The proxy that draws it there, from the next `UI::Update` on; null while it is drawn on its own canvas.
    Ref<SrpGraphic> srpGraphic;

    void MarkVerticesDirty();
    void MarkMaterialDirty();
    virtual void MarkLayoutDirty();
    void MarkAllDirty();
    Event<> verticesDirtied, materialDirtied, layoutDirtied;

    /// Whether the filters at and above it let a pointer hit it. The rectangle has been tested before.
    virtual bool AcceptsRay(Vector2 screenPoint, Camera* camera);

    /// Fills the empty mesh, by default with a rectangle of its colour.
    virtual void FillMesh(MeshBuilder& mesh);
    /// Called after a frame's rebuild if its mesh or material has changed.
    virtual void OnUpdateFinished() {}
    /// Called when it has moved on its canvas, or has another size.
    virtual void OnMoved() {}
    /// Whether its corners are aligned to whole pixels when it is drawn, so that letters stay sharp.
    virtual bool IsPixelAligned() const { return false; }

    // Shared by all graphics without a material of their own: pictures, plain areas, letters and plain masks. The game
    // gives them its shaders.
    static Ref<Material> DefaultMaterial();
    static Ref<Material> DefaultWhiteMaterial();
    static Ref<Material> DefaultFontMaterial();
    static Ref<Material> DefaultMaskMaterial();

    static inline Ref<SceneObject> CanvasTemplate;    // for the canvases of graphics with an order of their own
    static inline std::map<int, Ref<Canvas>> overrideCanvasDic;
    /// Called for each of these canvases when it is created.
    static inline std::function<void(Canvas&)> createOverrideCanvasCallback;

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void OnLoaded() override;
    void OnRectChanged() override;
    void OnParentChanged() override;
    void OnCanvasChanged() override;

    // For the canvas.
    void Rebuild();
    /// Queues the rebuild that was skipped while it was hidden.
    void ResumeRebuild();
    int depth = 0;
    int entry = -1;    // index in its canvas

protected:
    virtual MeshPool& GetMeshPool() { return MeshPool::Plain(); }
    void ReadData() override;
    /// Its rectangle with the pivot at the origin.
    const Rectangle& GetRect() const;

    Color color = white;

private:
    void Queue();
    void RebuildMesh();
    void RebuildMaterial();

    Ref<Material> material;
    Ref<Canvas> canvas;
    CanvasRenderer renderer;
    int overrideCanvasOrder = 0;
    bool isUsingOverrideCanvas = false;
    bool areVerticesDirty = false, isMaterialDirty = false, isQueued = false;
};

}    // namespace engine
