/*
 * Draws the graphics below a canvas with few draw calls, without changing what covers what.
 * Collect flattens the tree into entries, FindMoved gives each its place in the canvas, and
 * BuildBatches groups them by material and texture into one mesh, whose parts AddTo passes on for
 * drawing. Changes mostly set flags or note an entry's index, and the work waits for the next
 * update, which must fit, find moves and build batches in this order. A nested canvas keeps its
 * own entries and batches and is a single entry in the outer one.
 */
#include "engine/ui/canvas/Canvas.h"

#include <algorithm>

#include "engine/base/ListPool.h"
#include "engine/base/MainThread.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/object/TreeVersion.h"
#include "engine/text/RoundToPixel.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RectMask2D.h"

namespace engine {
namespace {

std::vector<Canvas*> runningCanvases;    // in the order of the tree
// Set when a canvas comes, changes its parent, or objects above all canvases are reordered. All()
// sorts on the next call, so many changes cost one sort.
bool isCanvasOrderOld = false;
unsigned lastReorder = 0;    // edition of the tree that they were sorted for

/// The position of an object in the scene: its sibling index at every level.
std::vector<int> PathOf(const SceneObject& object) {
    std::vector<int> path;
    for (const SceneObject* current = &object; current; current = current->GetParent())
        path.push_back(current->GetSiblingIndex());
    // Gathered from the object upwards but compared from the root down. {0, 2} sorts before {0, 2,
    // 1}, and that before {1}, so a parent comes before what is below it.
    std::reverse(path.begin(), path.end());
    return path;
}

Rectangle BoundsOf(const MeshBuilder& mesh, const Matrix4& matrix) {
    // Without positions low would stay above high. Join and Redraw come here after FindMaterial
    // has turned away missing and empty meshes.
    Vector2 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (const Vector3& position : mesh.positions) {
        const Vector2 point(matrix * Vector4(position, 1));
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Rectangle Around(const Rectangle& a, const Rectangle& b) {
    const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.Right(), b.Right()) - x, std::max(a.Top(), b.Top()) - y};
}

/// Passes the canvases to the cameras.
class CanvasSource final : public DrawSource {
public:
    CanvasSource() { SetShown(true); }
    void AddTo(DrawList& list) override { Canvas::AddAllTo(list); }
};

}    // namespace

void Canvas::Describe() {
    DescribeEnum<CanvasMode>("RenderMode",
                             {{"Overlay", CanvasMode::Overlay}, {"Camera", CanvasMode::Camera}, {"World", CanvasMode::World}});
    // `sortingOrder` is bound twice: as the stored number of this canvas, and as a property whose
    // getter may answer with the number of a canvas above.
    Description<Canvas>("Canvas")
        .Base<UIBehaviour>()
        .OnePerObject()
        .Needs<RectTransform>()
        .Field("renderMode", &Canvas::mode, &Canvas::SetMode)
        .Field("worldCamera", &Canvas::worldCamera, &Canvas::SetWorldCamera)
        .Field("planeDistance", &Canvas::planeDistance)
        .Field("scaleFactor", &Canvas::scaleFactor, &Canvas::SetScaleFactor)
        .Field("referencePixelsPerUnit", &Canvas::referencePixelsPerUnit)
        .Field("pixelPerfect", &Canvas::isPixelPerfect)
        .Field("overrideSorting", &Canvas::isOverridingSorting, &Canvas::SetOverrideSorting)
        .Stored("sortingOrder", &Canvas::sortingOrder)
        .Property("sortingOrder", &Canvas::GetSortingOrder, &Canvas::SetSortingOrder)
        .Property("isRootCanvas", &Canvas::IsRoot)
        .Property("rootCanvas", [](Canvas& self) { return &self.GetRootCanvas(); })
        .Static("ForceUpdateCanvases", &UI::Update);
}

void Canvas::SetMode(CanvasMode value) {
    if (mode == value) return;
    mode = value;
    TellBelow();
}

void Canvas::SetWorldCamera(const Ref<Camera>& camera) {
    if (worldCamera == camera) return;
    worldCamera = camera;
    TellBelow();
}

void Canvas::SetScaleFactor(float value) {
    // Written as a negation so that NaN is refused too. FitToScreen divides by this value, so it
    // must not become 0.
    if (scaleFactor == value || !(value > 0)) return;
    scaleFactor = value;
    // Comes before the listeners are told, so they find the new size.
    FitToScreen();
    TellBelow();
}

void Canvas::SetOverrideSorting(bool isOn) {
    if (std::exchange(isOverridingSorting, isOn) != isOn) TellBelow();    // masks above now reach them, or no longer do
}

void Canvas::SetClippedFromAbove(bool isOn) {
    // The flag is kept in any case, but it changes the clipping only while the canvas overrides
    // sorting.
    if (std::exchange(isClippedFromAbove, isOn) == isOn || !isOverridingSorting) return;
    for (Clippable* clippable : owner.GetComponentsInChildren<Clippable>()) clippable->RecalculateClipping();
}

int Canvas::GetSortingOrder() const {
    // Climbs until a canvas overrides sorting or has no parent canvas. That one's own number
    // counts for all canvases on the way.
    const Canvas* parent = isOverridingSorting ? nullptr : GetParentCanvas();
    return parent ? parent->GetSortingOrder() : sortingOrder;
}

Canvas* Canvas::Find(const SceneObject& object) {
    // Goes by the pointer that OnEnabled sets and OnDisabled clears, so disabled canvases are
    // passed over. The search includes the object itself.
    for (const SceneObject* current = &object; current; current = current->GetParent())
        if (const auto* rect = As<RectTransform>(&current->GetTransform()); rect && rect->canvas) return rect->canvas;
    return nullptr;
}

Canvas* Canvas::GetParentCanvas() const {
    // Starts one level higher, as Find would otherwise return this very canvas.
    const SceneObject* parent = owner.GetParent();
    return parent ? Find(*parent) : nullptr;
}

Canvas& Canvas::GetRootCanvas() {
    Canvas* canvas = this;
    while (Canvas* parent = canvas->GetParentCanvas()) canvas = parent;
    return *canvas;
}

Camera* Canvas::GetEventCamera() const {
    // Mode and camera of the root decide, whatever a nested canvas has set. In camera mode without
    // a camera the result is null, the same as for an overlay.
    const Canvas& root = GetRootCanvas();
    if (root.mode == CanvasMode::Overlay) return nullptr;
    if (root.worldCamera) return root.worldCamera.Get();
    return root.mode == CanvasMode::World ? Camera::Main() : nullptr;
}

Vector2 Canvas::GetPixelSize() const {
    const Camera* camera = mode == CanvasMode::Overlay ? nullptr : worldCamera.Get();
    return camera ? camera->GetPixelRectangle().Size() : Vector2(Screen::GetWidth(), Screen::GetHeight());
}

void Canvas::MarkOrderChanged(const SceneObject& object) {
    // With a canvas above, the change concerns the entries of that canvas. Without one, it may
    // change the order of whole canvases.
    if (Canvas* canvas = Find(object))
        canvas->isOrderOld = true;
    else
        isCanvasOrderOld = true;
}

void Canvas::MarkChanged(const Graphic& graphic) {
    // A full rebuild is already due and covers this graphic. Its index may also be out of date
    // while the order is old.
    if (areBatchesOld || isOrderOld) return;
    // The graphic of a mask is drawn twice, and a new graphic has no entry yet: both need a full rebuild.
    const auto index = static_cast<std::size_t>(graphic.entry);
    // After the cast a negative entry is a huge index and fails the size check. The comparison of
    // pointers catches an index that belongs to another canvas or an earlier list.
    if (index >= entries.size() || entries[index].graphic != &graphic || graphic.GetRenderer().GetPopMaterialCount() > 0)
        areBatchesOld = true;
    else
        changedEntries.push_back(graphic.entry);
}

void Canvas::MarkMoved(const Graphic& graphic) {
    const auto index = static_cast<std::size_t>(graphic.entry);
    // Makes FindMoved compute the place again even if the version of the transform is unchanged.
    if (index < entries.size() && entries[index].graphic == &graphic) entries[index].isPlaced = false;
}

const std::vector<Canvas*>& Canvas::All() {
    // Screens may be at the root, or below objects that don't report reordered children. So compare the edition of the tree.
    isCanvasOrderOld |= std::exchange(lastReorder, TreeVersion::reorder) != TreeVersion::reorder;
    if (std::exchange(isCanvasOrderOld, false)) {
        std::vector<std::pair<std::vector<int>, Canvas*>> paths;
        for (Canvas* canvas : runningCanvases) paths.emplace_back(PathOf(canvas->owner), canvas);
        std::sort(paths.begin(), paths.end());
        for (std::size_t i = 0; i < paths.size(); ++i) runningCanvases[i] = paths[i].second;
    }
    return runningCanvases;
}

void Canvas::OnEnabled() {
    // Made once, when the first canvas is enabled. It stays, and calls AddAllTo for all canvases.
    static const CanvasSource source;
    // Comes before the listeners are told, so that Find already leads them to this canvas.
    GetRectTransform()->canvas = this;
    runningCanvases.push_back(this);
    isCanvasOrderOld = isOrderOld = areBatchesOld = true;
    MarkOuterOrderChanged();
    FitToScreen();
    TellBelow();
}

void Canvas::OnDisabled() {
    // From here on Find leads the objects below to the next canvas above, which is what the
    // listeners should see.
    GetRectTransform()->canvas = nullptr;
    std::erase(runningCanvases, this);
    // The outer canvas has to drop its entry for this one and collect the graphics below itself.
    MarkOuterOrderChanged();
    TellBelow();
    batches.clear();
    // Has to be reset together with the list, because AddTo and Join count on that many batches
    // being there.
    batchCount = 0;
    entries.clear();
    graphics.clear();
    mesh = {};
}

void Canvas::OnParentChanged() {
    if (!IsActiveAndEnabled()) return;
    isCanvasOrderOld = isOrderOld = true;
    MarkOuterOrderChanged();
    FitToScreen();
}

void Canvas::MarkOuterOrderChanged() {
    // It may have left `outer`, and the objects in between may not have reported that.
    if (outer) outer->MarkOrderChanged();
    if (const SceneObject* parent = owner.GetParent()) MarkOrderChanged(*parent);
}

void Canvas::TellBelow() {
    if (!owner.IsActive()) return;
    // Reaches into nested canvases too, because they take camera and sorting order from above.
    for (UIBehaviour* listener : owner.GetComponentsInChildren<UIBehaviour>())
        if (listener->IsActiveAndEnabled()) Guarded("Canvas changed", [&] { listener->OnCanvasChanged(); });
}

void Canvas::FitToScreen() {
    // A world canvas keeps the place it was given, and a nested one is laid out by its parent.
    if (!IsActiveAndEnabled() || mode == CanvasMode::World || !IsRoot()) return;
    auto& transform = static_cast<RectTransform&>(GetTransform());
    const Vector2 pixels = GetPixelSize();
    // With both anchors at one point, sizeDelta is the size itself, and with the pivot in the
    // middle the position below is the centre.
    transform.SetAnchors({0, 0}, {0, 0});
    transform.SetPivot({0.5f, 0.5f});
    // The size shrinks by the factor and the scale restores it. 1920 x 1080 pixels with a factor
    // of 2 give 960 x 540 units at scale 2, centred at (960, 540).
    transform.SetSizeDelta(pixels / scaleFactor);

    Vector3 position(pixels * 0.5f, 0);
    Quaternion rotation = noRotation;
    float scale = scaleFactor;
    if (const Camera* camera = mode == CanvasMode::Camera ? worldCamera.Get() : nullptr) {
        const Transform& eye = camera->GetTransform();
        // The height of the view in world units, at the distance of the canvas for a perspective
        // camera. A field of view of 60 degrees and a distance of 100 give 2 * 100 * tan(30°),
        // about 115.5.
        const float height = camera->isOrthographic ? 2 * camera->orthographicSize
                                                    : 2 * planeDistance * std::tan(camera->fieldOfView * 0.5f * degreesToRadians);
        rotation = eye.GetRotation();
        position = eye.GetPosition() + rotation * forward * planeDistance;
        // World units per pixel, times the factor. A view 10 high with 1000 pixels and a factor of
        // 2 gives 0.02, and the canvas, 500 units high, fills the 10 exactly. The lower limit of 1
        // avoids a division by zero.
        scale *= height / std::max(pixels.y, 1.0f);
    }
    // This runs for each active canvas in every update. Writing equal values again could make an
    // unmoved canvas look moved.
    if (transform.GetPosition() != position) transform.SetPosition(position);
    if (transform.GetRotation() != rotation) transform.SetRotation(rotation);
    if (transform.GetLocalScale() != Vector3(scale)) transform.SetLocalScale(Vector3(scale));
}

void Canvas::RefreshOrder() {
    if (!isOrderOld) return;
    CollectAnew();
    int next = 0;
    // Depths run through the whole tree of canvases, so one more graphic here shifts those behind
    // it in other canvases as well. Numbering therefore starts at the root.
    GetRootCanvas().Number(next);
}

void Canvas::CollectAnew() {
    isOrderOld = false;
    entries.clear();
    groups.clear();
    graphics.clear();
    // Entries refer to groups by index, so both lists are refilled together. A group of -1 means
    // that no canvas group applies within this canvas.
    Collect(owner, -1);
    // The batches hold indices into the old entries.
    areBatchesOld = true;
}

void Canvas::Number(int& next) {
    if (isOrderOld) CollectAnew();    // old entries may refer to destroyed objects
    // The counter passes through nested canvases at their place in the tree. Graphic A, a canvas
    // with B and C, then D get 0, 1, 2 and 3. The closing entry of a mask shares its graphic and
    // must not number it again.
    for (const Entry& entry : entries) {
        if (entry.canvas)
            entry.canvas->Number(next);
        else if (!entry.isPop)
            entry.graphic->depth = next++;
    }
}

void Canvas::Collect(SceneObject& object, int group) {
    bool isMask = false;
    Graphic* drawn = nullptr;
    // A canvas group applies to the graphic on its own object too, so the entry is made after this
    // loop, in whatever order the components were added. Of several enabled graphics the last one
    // counts.
    for (Component* component : object.GetComponents()) {
        if (!component->IsActiveAndEnabled()) continue;
        if (auto* found = As<CanvasGroup>(component)) {
            // Remembers the group around it, so FindAlpha can follow the chain. `group` is a copy
            // for this call, so siblings of the object are not affected.
            groups.push_back({found, group});
            group = static_cast<int>(groups.size()) - 1;
        } else if (auto* graphic = As<Graphic>(component)) {
            drawn = graphic;
        } else if (As<Mask>(component)) {
            isMask = true;
        }
    }
    Entry entry{.graphic = drawn, .transform = &object.GetTransform(), .group = group};
    if (drawn) {
        // Lets MarkChanged and MarkMoved find the entry without a search.
        drawn->entry = static_cast<int>(entries.size());
        entries.push_back(entry);
        graphics.push_back(drawn);
    }
    for (SceneObject* child : object.GetChildren()) {
        if (!child->IsActive()) continue;
        if (auto* canvas = child->GetComponent<Canvas>(); canvas && canvas->IsActiveAndEnabled()) {
            // Remembered for MarkOuterOrderChanged, which must reach this canvas even after the
            // nested one has been moved elsewhere. The graphics of the nested one are left to its
            // own Collect.
            canvas->outer = this;
            entries.push_back({.canvas = canvas, .group = group});
        } else {
            Collect(*child, group);
        }
    }
    // The second entry comes after all children, so it can end the mask. A mask M with children A
    // and B yields M, A, B, M.
    if (drawn && isMask) {
        entry.isPop = true;
        entries.push_back(entry);
    }
}

const std::vector<Graphic*>& Canvas::GetGraphics() {
    RefreshOrder();
    return graphics;
}

void Canvas::FindMoved() {
    // Must come first, because old entries may point to destroyed objects.
    RefreshOrder();
    const Transform& own = GetTransform();
    const unsigned ownVersion = own.GetVersion();
    std::optional<Matrix4> toOwn;
    auto moved = ListPool<Graphic*>::Get();
    for (Entry& entry : entries) {
        if (!entry.graphic) continue;
        // The place within the canvas counts, not that in the world. This relies on a move of the
        // canvas raising both versions equally: 12 - 5 and 13 - 6 are both 7, so nothing is
        // computed again. Unsigned numbers keep the difference right when a version wraps around.
        const unsigned version = entry.transform->GetVersion() - ownVersion;
        if (entry.isPlaced && version == entry.placeVersion) continue;
        // The inverse is computed for the first entry that needs it, so a canvas at rest doesn't
        // pay for it.
        if (!toOwn) {
            // A canvas that is scaled to 0 shows nothing. The places are found when it has a size again.
            toOwn = WorldToPlane(own);
            if (!toOwn) return;
        }
        entry.isPlaced = true;
        entry.placeVersion = version;
        entry.toCanvas = *toOwn * entry.transform->GetLocalToWorld();
        MarkChanged(*entry.graphic);
        // The closing entry of a mask has the same graphic, which should hear of the move once.
        if (!entry.isPop) moved.push_back(entry.graphic);
    }
    const Canvas& root = GetRootCanvas();
    if (hasAligned && root.mode != CanvasMode::World && root.GetPixelSize() * 0.5f != pixels.middle)
        areBatchesOld = true;    // the screen has another size, so its pixels lie elsewhere in the canvas
    // Tells whether this canvas has moved within the root. For the root itself it is always 0.
    const unsigned version = ownVersion - root.GetTransform().GetVersion();
    if (std::exchange(placeVersion, version) != version) {
        // Aligned graphics were rounded to pixels for the old place, so their vertices no longer
        // fit.
        areBatchesOld |= hasAligned;
        moved.assign(graphics.begin(), graphics.end());    // masks above the canvas now clip them elsewhere
    }
    // Listeners may change the tree. What they destroy stays in memory until the end of the frame.
    for (Graphic* graphic : moved) graphic->OnMoved();
}

float Canvas::FindAlpha(int group) const {
    float alpha = 1;
    // Multiplies outwards from the innermost group. Two groups of 0.5 and an outer alpha of 0.8
    // give 0.2. If the inner one ignores its parents, the result is 0.5, and the outer alpha is
    // left out as well.
    for (; group >= 0; group = groups[group].parent) {
        alpha *= groups[group].group->GetAlpha();
        if (groups[group].group->IsIgnoringParents()) return alpha;
    }
    return alpha * outerAlpha;
}

Material* Canvas::FindMaterial(const Entry& entry) const {
    const CanvasRenderer& renderer = entry.graphic->GetRenderer();
    // A null result means that the entry draws nothing and belongs to no batch.
    if (renderer.IsCulled() || !renderer.mesh || renderer.mesh->IsEmpty()) return nullptr;
    if (entry.graphic->srpGraphic) return nullptr;    // the proxy draws it elsewhere
    // Faded out graphics are not drawn, but a mask still masks.
    if (FindAlpha(entry.group) < 0.5f / 255 && renderer.GetPopMaterialCount() == 0) return nullptr;
    return (entry.isPop ? renderer.GetPopMaterial() : renderer.GetMaterial()).Get();
}

void Canvas::BuildBatches() {
    if (!areBatchesOld && changedEntries.empty()) return;
    if (!WorldToPlane(GetTransform())) {
        // Nothing of it is visible, but its old batches may refer to a canvas that has moved elsewhere.
        batchCount = 0;
        areBatchesOld = true;
        return;
    }
    const SceneObject* parent = owner.GetParent();
    // The groups of this canvas begin at its own object, so those above it are combined into one
    // factor here. This and the pixel grid must be ready before Redraw or MakePiece use them.
    outerAlpha = parent ? CanvasGroup::FindAlpha(*parent) : 1;
    pixels = FindPixelGrid();

    // A graphic may have been marked several times. Duplicates would be redrawn twice and would
    // count towards the limit below.
    std::sort(changedEntries.begin(), changedEntries.end());
    changedEntries.erase(std::unique(changedEntries.begin(), changedEntries.end()), changedEntries.end());
    // Redrawing many graphics one by one costs more than a full rebuild.
    areBatchesOld |= changedEntries.size() > entries.size() / 4 + 1;
    // Stops at the first graphic that can't be redrawn in place, since the rebuild takes care of
    // the others.
    for (std::size_t i = 0; i < changedEntries.size() && !areBatchesOld; ++i) areBatchesOld = !Redraw(changedEntries[i]);
    changedEntries.clear();
    if (std::exchange(areBatchesOld, false)) RebuildBatches();
}

bool Canvas::Redraw(int index) {
    Entry& entry = entries[index];
    const Material* material = FindMaterial(entry);
    // It was not drawn at the last rebuild. If that is still so there is nothing to do, otherwise
    // it needs a batch.
    if (entry.batch < 0) return !material;
    // It keeps its batch and range while hidden, so it may return without a rebuild.
    if (!material) return mesh.Replace(entry.range, nullptr);
    const CanvasRenderer& renderer = entry.graphic->GetRenderer();
    const Batch& batch = batches[entry.batch];
    // The batch has one material and one texture for all its graphics.
    if (batch.material != material || batch.texture != renderer.texture) return false;
    // The bounds only grow until the next rebuild. A graphic that swings to and fro soon stays
    // within them and skips the check for overlaps.
    const Rectangle bounds = Around(entry.bounds, BoundsOf(*renderer.mesh, entry.toCanvas));
    if (bounds != entry.bounds && !CanCover(index, bounds)) return false;
    entry.bounds = bounds;
    const CanvasMesh::Piece piece = MakePiece(entry);
    if (mesh.Replace(entry.range, &piece)) return true;
    // A graphic that has grown once will probably grow again.
    entry.range.vertexCount *= 2;
    // RebuildBatches passes this range to Append, so the larger wish outlives the failed redraw.
    entry.range.indexCount *= 2;
    return false;
}

bool Canvas::CanCover(int index, const Rectangle& bounds) const {
    // Batches are drawn one after the other. The graphic may only overlap others if their batches are in the order of the tree.
    const int batch = entries[index].batch;
    for (int i = 0; i < static_cast<int>(entries.size()); ++i) {
        const Entry& other = entries[i];
        // Skips entries whose batch order agrees with the tree. If entry 5 has joined batch 0 and
        // entry 2 is in batch 1, entry 5 should cover entry 2 but is drawn first, so neither may
        // grow over the other.
        if (other.batch < 0 || other.batch == batch || (i > index) == (other.batch > batch)) continue;
        if (other.bounds.Overlaps(bounds)) return false;
    }
    return true;
}

void Canvas::RebuildBatches() {
    // MakePiece sets it again if an aligned graphic is left.
    hasAligned = false;
    batchCount = 0;
    for (int i = 0; i < static_cast<int>(entries.size()); ++i) {
        Entry& entry = entries[i];
        entry.batch = -1;
        if (entry.canvas)
            NewBatch().canvas = entry.canvas;
        else if (Material* material = FindMaterial(entry))
            Join(i, material);
    }
    for (std::size_t i = 0; i < batches.size(); ++i) {
        Batch& batch = batches[i];
        if (i < batchCount && !batch.canvas) continue;
        // An unused batch must not keep the textures of a closed screen.
        batch.material = nullptr;
        batch.texture = nullptr;
        batch.block.Clear();
    }

    mesh.Clear();
    int part = 0;
    for (std::size_t i = 0; i < batchCount; ++i) {
        // The mesh is filled batch by batch, not in the order of the tree, so that each batch is
        // one connected part. Within a batch the indices still ascend, so later graphics cover
        // earlier ones.
        for (const int index : batches[i].entries) {
            Entry& entry = entries[index];
            entry.batch = static_cast<int>(i);
            entry.range = mesh.Append(MakePiece(entry), entry.range);
        }
        // A batch without a part gets -1 and is skipped by AddTo. The others are numbered without
        // gaps.
        batches[i].part = mesh.EndPart() ? part++ : -1;
    }
}

Canvas::Batch& Canvas::NewBatch() {
    // Batches of earlier rebuilds are used again with the memory of their lists. A texture left in
    // one is compared in Join.
    if (batchCount == batches.size()) batches.emplace_back();
    Batch& batch = batches[batchCount++];
    batch.canvas = nullptr;
    batch.entries.clear();
    return batch;
}

bool Canvas::HasPieceAt(const Batch& batch, const Rectangle& bounds) const {
    // The common bounds are a quick first test. They also span gaps between the graphics, so a hit
    // has to be confirmed piece by piece.
    return batch.bounds.Overlaps(bounds) && std::any_of(batch.entries.rbegin(), batch.entries.rend(),
                                                        [&](int index) { return entries[index].bounds.Overlaps(bounds); });
}

void Canvas::Join(int index, Material* material) {
    Entry& entry = entries[index];
    const CanvasRenderer& renderer = entry.graphic->GetRenderer();
    const Ref<Texture>& texture = renderer.texture;
    entry.bounds = BoundsOf(*renderer.mesh, entry.toCanvas);
    // One draw call takes all graphics with the same material and texture. A graphic may join an earlier batch if it doesn't
    // overlap anything drawn in between. So the texts of a list need one draw call, and its images another.
    constexpr std::size_t farthest = 16;
    // Take two rows, each an image with a text on it. The first text overlaps its image and opens
    // batch 1. The second image overlaps nothing in batch 1, goes past it and joins batch 0, and
    // the second text joins batch 1: two draw calls for four graphics.
    for (std::size_t back = 0; back < std::min(batchCount, farthest); ++back) {
        Batch& batch = batches[batchCount - 1 - back];
        // Nothing may move past a nested canvas, whose contents have no bounds here.
        if (batch.canvas) break;
        // Tested before the overlap, because a graphic may cover others of the same batch: it is
        // appended behind them.
        if (batch.material == material && batch.texture == texture) {
            batch.bounds = Around(batch.bounds, entry.bounds);
            batch.entries.push_back(index);
            return;
        }
        if (HasPieceAt(batch, entry.bounds)) break;
    }
    Batch& batch = NewBatch();
    batch.material = material;
    batch.bounds = entry.bounds;
    batch.entries.push_back(index);
    // A reused batch with the same texture still has the right block, since RebuildBatches clears
    // texture and block together.
    if (std::exchange(batch.texture, texture) == texture) return;
    batch.block.Clear();
    if (!texture) return;
    batch.block.SetTexture("_MainTex", texture);
    if (texture->GetFormat() == TextureFormat::R8) batch.block.SetInt("_HasCoverageOnly", 1);    // letters
}

Canvas::PixelGrid Canvas::FindPixelGrid() const {
    const Canvas& root = GetRootCanvas();
    if (root.mode == CanvasMode::World) return {};
    // Pixels are counted in the root, so a nested canvas needs the way there. The root itself
    // skips the product and its rounding errors.
    return {.toRoot = &root == this ? Matrix4(1.0f) : root.GetTransform().GetWorldToLocal() * GetTransform().GetLocalToWorld(),
            .middle = root.GetPixelSize() * 0.5f,
            .perUnit = root.scaleFactor};
}

Matrix4 Canvas::PixelGrid::Align(const Matrix4& toCanvas) const {
    const Matrix4 inRoot = toRoot * toCanvas;
    // A rotated or scaled element can't be brought onto the pixels by a shift alone. The check for
    // 0 also protects the division below.
    if (perUnit == 0 || !IsPlainMove(inRoot)) return toCanvas;
    // The origin of the root is the middle of the screen. At 10.3 units, with 2 pixels per unit
    // and a middle of 960, the place is 980.6. If that is rounded to 981, the element moves by 0.4
    // / 2 = 0.2 units.
    const Vector2 place = Vector2(inRoot[3]) * perUnit + middle;
    Matrix4 aligned = toCanvas;
    const Vector2 pixel(RoundToPixel(place.x), RoundToPixel(place.y));
    aligned[3] += Vector4((pixel - place) / perUnit, 0, 0);
    return aligned;
}

CanvasMesh::Piece Canvas::MakePiece(const Entry& entry) {
    const CanvasRenderer& renderer = entry.graphic->GetRenderer();
    const bool isAligned = entry.graphic->IsPixelAligned();
    // FindMoved reads this to decide whether another screen size or a move within the root calls
    // for a rebuild.
    hasAligned |= isAligned;
    Color tint = renderer.GetTint();
    tint.a *= FindAlpha(entry.group);
    return {*renderer.mesh, isAligned ? pixels.Align(entry.toCanvas) : entry.toCanvas, tint,
            renderer.HasClip() ? &renderer.GetClip() : nullptr};
}

void Canvas::AddAllTo(DrawList& list) {
    for (const Canvas* canvas : All()) {
        // Nested canvases are reached through the batches of their outer one.
        if (!canvas->IsRoot()) continue;
        const Camera* camera = canvas->mode == CanvasMode::Overlay ? nullptr : canvas->worldCamera.Get();
        // A list without a camera takes the overlays, and also canvases in camera mode that have
        // no camera.
        if (canvas->mode != CanvasMode::World && camera != list.camera) continue;
        // World canvases go to each camera's list but not to the one without a camera.
        if (canvas->mode == CanvasMode::World && !list.camera) continue;
        canvas->AddTo(list, canvas->sortingOrder, canvas->GetTransform().GetPosition());
    }
}

void Canvas::AddTo(DrawList& list, int order, Vector3 sortPoint) const {
    // Returning here leaves out the nested canvases too, whatever their own layers are.
    if (list.camera && !list.layers.Has(owner.GetLayer())) return;
    const Matrix4& matrix = GetTransform().GetLocalToWorld();
    for (std::size_t i = 0; i < batchCount; ++i) {
        const Batch& batch = batches[i];
        // Drawn at its place between the batches and with its own matrix. It shares the sort point
        // of the root and takes over the order unless it overrides it.
        if (batch.canvas) {
            if (batch.canvas->IsActiveAndEnabled())
                batch.canvas->AddTo(list, batch.canvas->isOverridingSorting ? batch.canvas->sortingOrder : order, sortPoint);
            continue;
        }
        if (batch.part < 0) continue;
        DrawItem& item = list.Add({sortPoint, {}});
        // The sequence of the batches decides what covers what, so it has to survive any sorting
        // of the list.
        item.keepsOrder = true;
        item.mesh = mesh.GetMesh();
        item.material = batch.material.Get();
        item.block = batch.texture ? &batch.block : nullptr;
        // Vertices are stored in the space of the canvas, so moving the whole canvas changes this
        // matrix and not the mesh.
        item.matrix = matrix;
        item.part = batch.part;
        item.layer = owner.GetLayer();
        item.sortingOrder = order;
    }
}

}    // namespace engine
