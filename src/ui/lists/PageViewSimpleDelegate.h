#pragma once

#include "ui/lists/ListView.h"
#include "ui/lists/LoggedOnce.h"

namespace client {

/// Fills the `ListView` of its object with copies of one template:
///     source.NumberOfCellsDel = function() return #goods end
///     source.CellRefreshDel = function(index, go) Show(go, goods[index + 1]) end
///     list:Reload()
class PageViewSimpleDelegate final : public Component, public EndDragHandler {
public:
    using NumberOfCellsDelegate = Callback<int(), struct PageNumberOfCellsTag>;
    using CellRefreshDelegate = Callback<void(int index, SceneObject* go), struct PageCellRefreshTag>;

    static void Describe();

    static inline int MaxFreeSceneObjCount = 100;    // of each list
    Ref<SceneObject> cellTemplate;
    bool highSensitivity = false;    // a quick flick turns one page
    NumberOfCellsDelegate NumberOfCellsDel;
    CellRefreshDelegate CellRefreshDel;

    void OnEndDrag(PointerEventData& eventData) override;
    void OnCreated() override;

private:
    SceneObject* Spawn();
    void Free(SceneObject& go);

    Ref<ScrollView> scrollBox;
    Ref<ListView> listView;
    std::vector<Ref<SceneObject>> freeSceneObjList;
    LoggedOnce errors;
};

}    // namespace client
