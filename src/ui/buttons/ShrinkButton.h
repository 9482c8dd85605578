#pragma once

#include "core/Client.h"
#include "core/util/Listening.h"
#include "engine/tween/Tween.h"
#include "engine/ui/RectTransform.h"

namespace client {

/// One item of a `ShrinkButton`.
struct ShrinkTransList {
    Ref<SceneObject> gameObj;
    Ref<SceneObject> move;        // the part of it that slides
    Ref<SceneObject> redPoint;    // the dot that marks news
    static void Describe();
};

/// A row of buttons that the toggle on its object folds and unfolds. One dot for the whole row shows that an item has news.
class ShrinkButton final : public Component {
public:
    static void Describe();

    void ShrinkOrUnShrink(bool value);
    void ToggleIsOnChange(bool value);
    /// Shows the dot of the row if any item shows its own, and hides it otherwise.
    void CheckRedPoint();
    int GetRedPoint() const;
    void ClearTween();

    void OnStart() override;

private:
    void Move(const ShrinkTransList& item, bool isOpen);
    int GetSlide() const { return normalWidth / 2; }

    int normalWidth = 0;        // of an open item
    int spaceing = 0;           // gap between the items; a folded item has minus this width, which cancels its gap
    float changeTime = 0.5f;    // seconds of real time
    Ref<SceneObject> redPoint;
    std::vector<ShrinkTransList> transList;
    std::vector<Ref<Tween>> tweenList;
    Listening listening;
};

}    // namespace client
