#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/controls/ScrollView.h"

namespace client {

/// A list for the object of a `ScrollView` that only keeps objects for the cells in view. Callbacks provide an object for each
/// cell that comes into view, and take back those that have left it:
///     view->CellCountDel = [&] { return static_cast<int>(goods.size()); };
///     view->GetCellDel = [&](int index) { return MakeCell(goods[index]); };
///     view->RecycleCellDel = [&](int, SceneObject* cell) { spare.push_back(cell); };
///     view->Reload();
/// Derived classes place the cells. A new list shows its middle; call `JumpToIndex` to show another part. If one of these
/// callbacks throws, the list stays as it is until the next `Reload`.
class ListView : public UIBehaviour, public BeginDragHandler, public EndDragHandler {
public:
    using GetCellDelegate = Callback<SceneObject*(int index), struct GetCellTag>;
    using CellCountDelegate = Callback<int(), struct CellCountTag>;
    using GetCellSizeDelegate = Callback<Vector2(int index), struct GetCellSizeTag>;
    using RecycleCellDelegate = Callback<void(int index, SceneObject* go), struct RecycleCellTag>;
    struct CellData {
        Ref<SceneObject> Cell;
        int Index;
    };

    static void Describe();

    GetCellDelegate GetCellDel;
    CellCountDelegate CellCountDel;
    GetCellSizeDelegate GetCellSizeDel;    // for a `LinearView`
    RecycleCellDelegate RecycleCellDel;    // optional

    /// Creates all cells again in the next step of the frame, once, no matter how often it is called before.
    void Reload(const Callback<void()>& callback = {});
    /// Scrolls until a cell is at the beginning of the view, plus `offset`, or until the list is at its end. With a `speed` above
    /// 0, a horizontal list glides there, by so many times its scroll range a second. A negative index cancels the jump.
    void JumpToIndex(int index, float offset, float speed);
    bool IsJumping() const { return jumpIndex >= 0; }

    int GetCellCount() const { return CellCount; }
    int GetActiveCellsStartIndex() const { return activeCellsStartIndex; }
    int GetActiveCellsEndIndex() const { return activeCellsEndIndex; }
    std::vector<SceneObject*> GetActiveCells();    // by index
    ScrollView* GetScrollBox();

    void OnBeginDrag(PointerEventData& eventData) override;
    void OnEndDrag(PointerEventData& eventData) override;
    void OnDisabled() override { draging = false; }
    void OnFrame() override;
    void OnLateFrame() override;

    /// Whether the heights of cells count from the bottom of the content, not from its top.
    virtual bool IsBottomUp() const { return false; }

protected:
    Ref<ScrollView> scrollBox;

    struct Range {
        int start = 0, end = 0;
    };

    virtual Vector2 CalculateContentSize(int cellCount) = 0;
    /// The range may reach beyond the list.
    virtual Range CalculateCurrentActiveCellRange(Vector2 scrollPosition) = 0;
    virtual void LayoutCell(RectTransform& cell, int index) = 0;
    virtual Vector2 GetCellPositionAtIndex(int index) = 0;
    virtual void UpdateCell(RectTransform& /*cell*/, int /*index*/) {}
    virtual void UpdateSnapping() {}

    bool HasContent() { return GetScrollBox() && scrollBox->content; }
    RectTransform& GetContent() const { return *scrollBox->content; }
    Vector2 GetContentSize() const { return GetContent().GetSize(); }
    Vector2 GetViewSize() const { return scrollBox->GetViewRect().GetSize(); }
    /// How far the content can be scrolled.
    Vector2 GetRoom() const { return GetContentSize() - GetViewSize(); }
    /// Moves the content towards a place along one axis.
    void EaseContent(int axis, float target, float speed);

private:
    template <class Work>
    void Step(Work work);
    void DoRefreshSize();
    void DoRefresh();
    void RefreshData();
    void RefreshActive();
    void Recycle(const std::vector<CellData>& cells);
    void ResetVisibleCells(Range range);
    void UpdateJumping();
    void UpdateCells();
    Range FindRange();
    void AddCell(int index);

    bool refreshSize = false, refreshData = false;
    unsigned contentVersion = 0;    // of the place for which the cells were last updated
    Callback<void()> refreshCallback;
    int activeCellsStartIndex = 0, activeCellsEndIndex = 0;
    std::vector<CellData> activeCells;    // one for each index of that range; `Cell` is null if the callback returned none
    bool draging = false;
    int jumpIndex = -1;
    float jumpOffset = 0, jumpSpeed = -1;
    int CellCount = 0;
    Vector2 viewSize{0.0f};    // the view size that the cells were laid out for
    bool isLoaded = false, isBroken = false;
};

}    // namespace client
