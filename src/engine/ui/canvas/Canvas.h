#pragma once

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/DrawItem.h"
#include "engine/graphics/shading/Material.h"
#include "engine/ui/UIBehaviour.h"
#include "engine/ui/canvas/CanvasMesh.h"

namespace engine {

class CanvasGroup;
class Graphic;

enum class CanvasMode { Overlay, Camera, World };

/// Draws the graphics below it in the order of the tree, later ones over earlier ones.
///
/// The mode of the topmost canvas says where the UI is drawn: over all cameras, on a plane in front of one camera, or in the
/// world. In the first two modes its size follows the screen, and `scaleFactor` is the number of pixels for one unit. Canvases
/// further below are rebuilt and drawn on their own, so put elements that change often on one. With `overrideSorting` such a
/// canvas leaves the order of the tree and uses its own `sortingOrder`, like particles and models.
class Canvas final : public UIBehaviour {
public:
    static void Describe();

    CanvasMode GetMode() const { return mode; }
    void SetMode(CanvasMode value);
    const Ref<Camera>& GetWorldCamera() const { return worldCamera; }
    void SetWorldCamera(const Ref<Camera>& camera);
    float GetScaleFactor() const { return scaleFactor; }
    void SetScaleFactor(float value);
    bool IsOverridingSorting() const { return isOverridingSorting; }
    void SetOverrideSorting(bool isOn);
    /// Whether a `RectMask2D` above still clips it while it has a sorting order of its own.
    bool IsClippedFromAbove() const { return isClippedFromAbove; }
    void SetClippedFromAbove(bool isOn);
    int GetSortingOrder() const;
    void SetSortingOrder(int order) { sortingOrder = order; }

    float planeDistance = 100;             // in front of its camera
    float referencePixelsPerUnit = 100;    // a sprite with the same value shows each pixel one unit wide
    bool isPixelPerfect = false;           // has no effect

    bool IsRoot() const { return !GetParentCanvas(); }
    Canvas& GetRootCanvas();
    const Canvas& GetRootCanvas() const { return const_cast<Canvas*>(this)->GetRootCanvas(); }
    /// The camera that converts pointer positions; null if the canvas is drawn over all cameras.
    Camera* GetEventCamera() const;
    /// Size of the screen, or of what its camera fills.
    Vector2 GetPixelSize() const;

    /// The nearest running canvas at or above an object; null when there is none.
    static Canvas* Find(const SceneObject& object);
    /// Call it when something below the object was added, removed or reordered.
    static void MarkOrderChanged(const SceneObject& object);
    void MarkOrderChanged() { isOrderOld = true; }
    /// Marks one graphic, or all of them, to be drawn again.
    void MarkChanged(const Graphic& graphic);
    void MarkAllChanged() { areBatchesOld = true; }
    /// Lets `FindMoved` call `OnMoved` for a graphic with a new size. Not at once: its listeners may lay out the list that is
    /// just being laid out.
    void MarkMoved(const Graphic& graphic);

    /// All graphics that it draws, in order, without those of canvases below it.
    const std::vector<Graphic*>& GetGraphics();

    /// All enabled canvases, in the order of the tree.
    static const std::vector<Canvas*>& All();

    // The steps of a frame; `UI::Update` runs each of them for all canvases.
    void FitToScreen();
    void FindMoved();
    void BuildBatches();
    static void AddAllTo(DrawList& list);

    void OnEnabled() override;
    void OnDisabled() override;
    void OnParentChanged() override;
    void OnCanvasGroupChanged() override { areBatchesOld = true; }

private:
    struct Entry {
        Graphic* graphic = nullptr;
        Canvas* canvas = nullptr;    // instead of `graphic`: a nested canvas that is drawn here
        const Transform* transform = nullptr;
        int group = -1;        // in `groups`
        bool isPop = false;    // the second draw of a mask, which clears the stencil
        bool isPlaced = false;
        unsigned placeVersion = 0;    // version of the transform minus that of the canvas; changes with every move on the canvas
        Matrix4 toCanvas{1.0f};

        // The state when it was last drawn.
        int batch = -1;      // -1: not drawn
        Rectangle bounds;    // in the canvas; the graphic may have shrunk since
        MeshRange range;     // in the mesh, with spare room if the graphic has grown before
    };
    struct Group {
        const CanvasGroup* group;
        int parent;
    };
    struct Batch {
        Ref<Canvas> canvas;    // a nested canvas that is drawn here; the other fields are then unused
        Ref<Material> material;
        Ref<Texture> texture;
        PropertyBlock block;
        Rectangle bounds;
        std::vector<int> entries;    // indices, in drawing order
        int part = -1;               // of the mesh; -1 if clipping leaves nothing of it
    };

    /// The pixels of the screen, for letters that must be aligned to them.
    struct PixelGrid {
        Matrix4 toRoot{1.0f};
        Vector2 middle{0.0f};
        float perUnit = 0;    // 0: a canvas in the world has no pixels to align to
        Matrix4 Align(const Matrix4& toCanvas) const;
    };

    Canvas* GetParentCanvas() const;
    void MarkOuterOrderChanged();
    void TellBelow();
    void RefreshOrder();
    void CollectAnew();
    void Number(int& next);
    void Collect(SceneObject& object, int group);
    float FindAlpha(int group) const;
    Material* FindMaterial(const Entry& entry) const;    // null: it is not drawn
    bool Redraw(int index);
    void RebuildBatches();
    bool CanCover(int index, const Rectangle& bounds) const;
    Batch& NewBatch();
    void Join(int index, Material* material);
    bool HasPieceAt(const Batch& batch, const Rectangle& bounds) const;
    CanvasMesh::Piece MakePiece(const Entry& entry);
    PixelGrid FindPixelGrid() const;
    void AddTo(DrawList& list, int order, Vector3 sortPoint) const;

    CanvasMode mode = CanvasMode::Overlay;
    Ref<Camera> worldCamera;
    float scaleFactor = 1;
    bool isOverridingSorting = false, isClippedFromAbove = false;
    int sortingOrder = 0;

    bool isOrderOld = true;
    bool areBatchesOld = true;
    bool hasAligned = false;      // has graphics that are aligned to pixels
    unsigned placeVersion = 0;    // relative to the topmost canvas
    Ref<Canvas> outer;            // the canvas that has this one in its `entries`
    std::vector<Entry> entries;
    std::vector<int> changedEntries;    // only used while `areBatchesOld` is false
    // From when the batches were last built.
    float outerAlpha = 1;    // of the groups above
    PixelGrid pixels;
    std::vector<Group> groups;
    std::vector<Graphic*> graphics;
    std::vector<Batch> batches;    // those from `batchCount` on are unused, and kept for later
    std::size_t batchCount = 0;
    CanvasMesh mesh;
};

}    // namespace engine
