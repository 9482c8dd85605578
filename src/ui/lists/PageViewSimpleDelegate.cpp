/*
 * Supplies a list with cells cloned from a template and lets script callbacks fill them.
 * `OnCreated` installs the three functions through which the list asks for its cell count, obtains
 * a cell and gives it back. Cells given back are deactivated and kept for reuse, so scrolling
 * seldom needs a new clone. When a drag ends, a fast movement can also turn a page, if the list is
 * a `PageView`.
 */
#include "ui/lists/PageViewSimpleDelegate.h"

#include "engine/object/Describe.h"
#include "ui/lists/PageView.h"

namespace client {

void PageViewSimpleDelegate::Describe() {
    lua::DescribeCallback<NumberOfCellsDelegate>("PageViewSimpleDelegate.NumberOfCellsDelegate");
    lua::DescribeCallback<CellRefreshDelegate>("PageViewSimpleDelegate.CellRefreshDelegate");
    Description<PageViewSimpleDelegate>("PageViewSimpleDelegate")
        .Base<Component>()
        .Stored("cellTemplate", &PageViewSimpleDelegate::cellTemplate)
        .Stored("highSensitivity", &PageViewSimpleDelegate::highSensitivity)
        .Variable("NumberOfCellsDel", &PageViewSimpleDelegate::NumberOfCellsDel)
        .Variable("CellRefreshDel", &PageViewSimpleDelegate::CellRefreshDel);
}

void PageViewSimpleDelegate::OnCreated() {
    listView = owner.GetComponent<ListView>();
    if (!listView) return;
    // The functions belong to the list and may outlive this component. They hold a `Ref`, which
    // becomes null on destruction, and then report 0 cells or do nothing.
    const Ref<PageViewSimpleDelegate> self = this;
    listView->CellCountDel = [self] { return self ? self->NumberOfCellsDel() : 0; };
    listView->GetCellDel = [self](int index) -> SceneObject* {
        SceneObject* const go = self ? self->Spawn() : nullptr;
        // A failing script is logged, but the cell is still returned, so the list can later
        // recycle it.
        if (go) self->errors.Try("CellRefreshDel", [&] { self->CellRefreshDel(index, go); });
        return go;
    };
    listView->RecycleCellDel = [self](int, SceneObject* go) {
        if (self && go) self->Free(*go);
    };
}

SceneObject* PageViewSimpleDelegate::Spawn() {
    while (!freeSceneObjList.empty()) {
        // The entry leaves the free list before the object is activated, so it can't be handed out
        // twice.
        const Ref<SceneObject> go = std::move(freeSceneObjList.back());
        freeSceneObjList.pop_back();
        if (!go) continue;    // it has been destroyed elsewhere
        go->SetActive(true);
        return go.Get();
    }
    if (!cellTemplate) return nullptr;
    const RectTransform* content = listView && listView->GetScrollBox() ? listView->GetScrollBox()->content.Get() : nullptr;
    SceneObject& go = Clone(*cellTemplate, content ? &content->owner : nullptr);
    go.SetActive(true);    // the template itself may be inactive
    return &go;
}

void PageViewSimpleDelegate::Free(SceneObject& go) {
    // With the default limit, 100 inactive cells are kept. A further one is destroyed and an error
    // is logged.
    if (static_cast<int>(freeSceneObjList.size()) < MaxFreeSceneObjCount) {
        freeSceneObjList.emplace_back(&go);
        go.SetActive(false);
        return;
    }
    Destroy(&go);
    Log::Error("MaxFreeSceneObjCount = {0}, need expanded !", MaxFreeSceneObjCount);
}

void PageViewSimpleDelegate::OnEndDrag(PointerEventData&) {
    auto* const pages = As<PageView>(listView.Get());
    // While a jump is running, a new flick is ignored.
    if (!highSensitivity || !pages || pages->IsJumping()) return;
    if (!scrollBox) scrollBox = owner.GetComponent<ScrollView>();
    const float velocity = scrollBox ? scrollBox->GetVelocity().x : 0;
    // Content that moves right reveals the previous page, hence the minus. Speeds from -5 to 5
    // turn no page.
    if (velocity > 5) pages->JumpToIndex(pages->GetActiveCellsMiddleIndex() - 1, 0, 1);
    if (velocity < -5) pages->JumpToIndex(pages->GetActiveCellsMiddleIndex() + 1, 0, 1);
}

}    // namespace client
