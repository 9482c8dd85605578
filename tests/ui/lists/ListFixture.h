/*
 * Puts a scroll view on the test canvas and joins a list of a chosen type to a small pool of
 * cells. The list asks for a cell by number, gets a spare or a new one named after that number,
 * and hands it back through the recycle callback. Because the name is the number, tests read what
 * is in sight from the names of the active cells. Set `count` before a reload, since the list asks
 * for it through a callback.
 */
#pragma once

#include <map>
#include <random>

#include "engine/tween/TweenManager.h"
#include "engine/ui/UIFixture.h"
#include "ui/DescribeUIFramework.h"
#include "ui/lists/GridView.h"
#include "ui/lists/LinearView.h"
#include "ui/lists/ListViewDelegate.h"
#include "ui/lists/PageView.h"

namespace client {

/// A scroll view of 200 x 200 pixels in the middle of the screen.
class ListFixture : public UIFixture {
protected:
    ListFixture() {
        DescribeUIFramework();
        SceneObject& object = Add("view", {100, 50, 200, 200});
        AddImage(object);
        view = object.AddComponent<ScrollView>();
    }

    static void RunFrame() {
        // Tweens move on before the frame itself, so the frame works with the values they have
        // just set.
        TweenManager::Update(Clock::UnscaledFrameTime(), Clock::UnscaledFrameTime());
        UIFixture::RunFrame();
    }

    void AddContent() { view->content = &RectOf(Add("content", view->owner, {0, 0, 10, 10})); }

    /// A list whose cells are named after their numbers.
    template <class List>
    List& AddList(bool isVertical) {
        AddContent();
        view->isHorizontal = !isVertical;
        view->isVertical = isVertical;
        List& list = *view->owner.template AddComponent<List>();
        list.CellCountDel = [this] { return count; };
        list.GetCellDel = [this](int index) { return TakeCell(index); };
        list.RecycleCellDel = [this](int index, SceneObject* cell) {
            // A cell has to come back under the number it was lent with. Switching it off makes
            // `Shown` pass over it while it waits in `spare`.
            EXPECT_EQ(cell->name, std::to_string(index));
            cell->SetActive(false);
            spare.emplace_back(cell);
        };
        return list;
    }
    SceneObject* TakeCell(int index) {
        if (spare.empty()) {
            ++made;
            spare.emplace_back(&Add("cell", *canvas, {0, 0, 10, 10}));
        }
        const Ref<SceneObject> cell = spare.back();
        spare.pop_back();
        cell->SetActive(true);
        cell->name = std::to_string(index);
        return cell.Get();
    }
    static SceneObject& Add(const std::string& name, Component& parent, const Rectangle& place) {
        return UIFixture::Add(name, parent.owner, place);
    }
    using UIFixture::Add;

    /// The numbers of the visible cells.
    std::vector<int> Shown() const {
        std::vector<int> numbers;
        // `std::stoi` throws on a name that doesn't begin with a number, so active children of the
        // content need such names. Sorting makes the result independent of the order of the
        // children.
        for (const SceneObject* cell : view->content->owner.GetChildren())
            if (cell->IsActive()) numbers.push_back(std::stoi(cell->name));
        std::sort(numbers.begin(), numbers.end());
        return numbers;
    }

    Ref<ScrollView> view;
    int count = 0;
    std::vector<Ref<SceneObject>> spare;
    int made = 0;
};

}    // namespace client
