#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/controls/ScrollView.h"

namespace client {

/// A list, beside a `ScrollView`, that only has objects for the cells in sight. Its owner gives it an object for each of them
/// and takes those back that have left:
///     view->CellCountDel = [&] { return static_cast<int>(goods.size()); };
///     view->GetCellDel = [&](int index) { return MakeCell(goods[index]); };
///     view->RecycleCellDel = [&](int, SceneObject* cell) { spare.push_back(cell); };
///     view->Reload();
/// The heirs say where cells stand. A list begins in its middle and grows to both sides: jump to where it shall be seen.
/// A callback that fails leaves the list as it is until the next `Reload`.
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
    RecycleCellDelegate RecycleCellDel;    // may be missing

    /// Makes all cells anew in the next step of the frame, however often it is called until then.
    void Reload(const Callback<void()>& callback = {});
    /// Shows a cell at the beginning of the view, `offset` further on. With a speed a horizontal list glides there, so many
    /// lengths of itself a second. A negative index takes the order back.
    void JumpToIndex(int index, float offset, float speed);
    bool IsJumping() const { return jumpIndex >= 0; }

    int GetCellCount() const { return CellCount; }
    int GetActiveCellsStartIndex() const { return activeCellsStartIndex; }
    int GetActiveCellsEndIndex() const { return activeCellsEndIndex; }
    std::vector<SceneObject*> GetActiveCells();    // by index
    ScrollView* GetScrollBox();

    void OnBeginDrag(PointerEventData& eventData) override;
    void OnEndDrag(PointerEventData& eventData) override;
    void OnEnabled() override;
    void OnDisabled() override;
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
    /// May reach beyond the list.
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

    EventCallback<const Vector2&> onScrolled;
    bool refreshSize = false, refreshData = false, refreshActive = false;
    Callback<void()> refreshCallback;
    int activeCellsStartIndex = 0, activeCellsEndIndex = 0;
    std::vector<CellData> activeCells;    // one for each index of that range, also where the owner had none to give
    bool draging = false;
    int jumpIndex = -1;
    float jumpOffset = 0, jumpSpeed = -1;
    int CellCount = 0;
    Vector2 viewSize{0.0f};    // that the cells were laid out for
    bool isLoaded = false, isBroken = false;
};

}    // namespace client
