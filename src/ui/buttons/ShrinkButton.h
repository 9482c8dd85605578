#pragma once

#include "core/Client.h"
#include "engine/tween/Tween.h"
#include "engine/ui/RectTransform.h"
#include "ui/Listening.h"

namespace client {

/// One item of a `ShrinkButton`.
struct ShrinkTransList {
    Ref<SceneObject> gameObj;
    Ref<SceneObject> move;        // the part of it that slides
    Ref<SceneObject> redPoint;    // the dot that says there is news
    static void Describe();
};

/// A row of buttons that a toggle on its object folds together and opens. While it is folded, one dot stands for those of all items.
class ShrinkButton final : public Component {
public:
    static void Describe();

    void ShrinkOrUnShrink(bool value);
    void ToggleIsOnChange(bool value);
    /// Shows the dot of the group when an item has one.
    void CheckRedPoint();
    int GetRedPoint() const;
    void ClearTween();

    void OnStart() override;

private:
    void Move(const ShrinkTransList& item, bool isOpen);
    int GetSlide() const { return normalWidth / 2; }

    int normalWidth = 0;        // of an open item
    int spaceing = 0;           // between the items, which folded ones take back
    float changeTime = 0.5f;    // seconds, whatever the game's time does
    Ref<SceneObject> redPoint;
    std::vector<ShrinkTransList> transList;
    std::vector<Ref<Tween>> tweenList;
    Listening listening;
};

}    // namespace client
