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

/// Draws the graphics below it, in the order of the tree: later ones lie over earlier ones.
///
/// The topmost canvas decides where the UI lies: over all cameras, on a plane before one camera, or in the world. Over
/// the screen or before a camera it takes its size from the screen; `scaleFactor` says how many pixels one unit is.
/// Canvases further below are drawn and rebuilt on their own, so put what changes often on one. With `overrideSorting`
/// they leave the order of the tree for their own `sortingOrder`, which they share with particles and models.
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
    int GetSortingOrder() const;
    void SetSortingOrder(int order) { sortingOrder = order; }

    float planeDistance = 100;             // before its camera
    float referencePixelsPerUnit = 100;    // a sprite with so many pixels a unit shows one pixel as one unit
    bool isPixelPerfect = false;

    bool IsRoot() const { return !GetParentCanvas(); }
    Canvas& GetRootCanvas();
    const Canvas& GetRootCanvas() const { return const_cast<Canvas*>(this)->GetRootCanvas(); }
    /// The camera through which pointers reach it; null for the screen itself.
    Camera* GetEventCamera() const;
    /// Size of the screen, or of what its camera fills.
    Vector2 GetPixelSize() const;

    /// The nearest running canvas at or above an object; null when there is none.
    static Canvas* Find(const SceneObject& object);
    /// Something below the object came, went or moved in the order.
    static void MarkOrderChanged(const SceneObject& object);
    void MarkOrderChanged() { isOrderOld = true; }
    /// One of its graphics looks different now, or all may.
    void MarkChanged(const Graphic& graphic);
    void MarkAllChanged() { areBatchesOld = true; }

    /// All graphics that it draws, in order, without those of canvases below it.
    const std::vector<Graphic*>& GetGraphics();

    /// Those that are on, in the order of the tree.
    static const std::vector<Canvas*>& All();

    // The steps of a frame; `UI::Update` runs them for all of these.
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
        Canvas* canvas = nullptr;    // instead: one that is drawn here
        const Transform* transform = nullptr;
        int group = -1;        // in `groups`
        bool isPop = false;    // the second drawing of a mask
        bool isPlaced = false;
        unsigned placeVersion = 0;    // of the transform against the canvas's: it grows with every move on the canvas
        Matrix4 toCanvas{1.0f};

        // As it was drawn last.
        int batch = -1;      // -1: not at all
        Rectangle bounds;    // in the canvas; it may be smaller since
        MeshRange range;     // in the mesh, with some room when it has grown before
    };
    struct Group {
        const CanvasGroup* group;
        int parent;
    };
    struct Batch {
        Ref<Canvas> canvas;    // instead of all else: one that is drawn here
        Ref<Material> material;
        Ref<Texture> texture;
        PropertyBlock block;
        Rectangle bounds;
        std::vector<int> entries;    // in order
        int part = -1;               // of the mesh; -1 when nothing of it is left
    };

    /// Where the pixels of the screen lie, for letters that must stand on whole ones.
    struct PixelGrid {
        Matrix4 toRoot{1.0f};
        Vector2 middle{0.0f};
        float perUnit = 0;    // 0: in the world there is none
        Matrix4 Align(const Matrix4& toCanvas) const;
    };

    Canvas* GetParentCanvas() const;
    void TellAround();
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
    bool isOverridingSorting = false;
    int sortingOrder = 0;

    bool isOrderOld = true;
    bool areBatchesOld = true;
    bool hasAligned = false;      // letters that must stay on whole pixels
    unsigned placeVersion = 0;    // against the topmost canvas
    Ref<Canvas> outer;            // that has it in its order
    std::vector<Entry> entries;
    std::vector<int> changedEntries;    // while not all are old
    // Of this moment, while batches are built.
    float outerAlpha = 1;    // of the groups above
    PixelGrid pixels;
    std::vector<Group> groups;
    std::vector<Graphic*> graphics;
    std::vector<Batch> batches;    // those from `batchCount` on wait to be used again
    std::size_t batchCount = 0;
    CanvasMesh mesh;
};

}    // namespace engine
