// Compares lists of thousands of things with short ones, a frame in which 45 cells move with a plain loop that writes their
// squares, and opening a screen with cloning it. Measures until the meshes are on the GPU, without the drawing.
#include <benchmark/benchmark.h>

#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/DrawItem.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Shader.h"
#include "engine/input/Input.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Text.h"
#include "support/Squares.h"
#include "ui/DescribeUIFramework.h"
#include "ui/lists/GridView.h"
#include "ui/lists/ListViewSimpleDelegate.h"
#include "ui/lists/PageViewSimpleDelegate.h"

namespace client {
namespace {

// Builds a small UI without a window and measures whole frames of it. Screen owns the canvas, a
// hidden template cell and a scroll view, which UseGrid or UseScroller turns into a list. ScrollBy
// then moves the content and calls Update, which runs a frame from the clock to the meshes and the
// pending destructions. PlainLoop gives the lower bound for such a frame, and OpenScreen uses the
// same Screen to clone and destroy a panel.
constexpr int inLine = 9, lines = 5;    // 45 visible cells
constexpr float pitch = 100;

// The constructor describes the types before it creates any object. A benchmark calls UseGrid or
// UseScroller at most once on a Screen, because both add their components to the same view.
struct Screen {
    Screen() {
        DescribeObjects();
        DescribeGraphics();
        DescribeInput();
        DescribeUI();
        DescribeUIFramework();
        Graphics::Initialize({.width = 1280, .height = 720, .isHeadless = true});
        // The references in shaders keep the three shaders alive for as long as the Screen exists.
        for (const char* name : {"UIDefault", "UIWhite", "UIFont"})
            shaders.push_back(Shader::Create(*ReadFile(Path(SOURCE_DIR) / "shaders/ui" / (std::string(name) + ".shader"))));
        canvas = &SceneObject::Create("Canvas");
        canvas->AddComponent<Canvas>();
        cell = &AddCell(*canvas);
        // The lists copy this cell. It is inactive so that the template itself doesn't appear
        // among the visible cells.
        cell->SetActive(false);
        view = &Add("View", *canvas, {0, 0, inLine * pitch, lines * pitch});
        // Stays inactive until UseGrid or UseScroller has added the list and set its callbacks, so
        // the list doesn't start half configured.
        view->SetActive(false);
        scroll = view->AddComponent<ScrollView>();
        scroll->isHorizontal = false;
        scroll->hasInertia = false;
    }
    ~Screen() {
        Scene::Clear();
        // Members are destroyed only after this body, so without this line the shaders would
        // outlive the graphics.
        shaders.clear();
        Graphics::ShutDown();
    }
    static SceneObject& Add(const char* name, SceneObject& parent, const Rectangle& place) {
        SceneObject& object = SceneObject::Create(name, &parent);
        auto& rect = *object.AddComponent<RectTransform>();
        rect.SetSizeDelta(place.Size());
        rect.SetAnchoredPosition(place.Position());
        return object;
    }
    /// Adds a cell with a frame, an icon and a number.
    static SceneObject& AddCell(SceneObject& parent) {
        SceneObject& made = Add("Cell", parent, {0, 0, 90, 90});
        made.AddComponent<Image>();
        made.AddComponent<ListViewCell>();
        Add("Icon", made, {0, 0, 70, 70}).AddComponent<Image>();
        Add("Count", made, {0, -30, 90, 30}).AddComponent<Text>()->SetText("99");
        return made;
    }
    // Gives numbers from 10 to 99: index 0 shows 10, index 89 shows 99 and index 90 shows 10
    // again. The text always has two digits, which PlainLoop relies on when it counts squares.
    void Fill(SceneObject& shown, int index) const {
        shown.Find("Count")->GetComponent<Text>()->SetText(std::to_string(10 + index % 90));
    }

    void UseGrid(int count) {
        // The cast is valid because Add gives each object a RectTransform.
        scroll->content = &static_cast<RectTransform&>(Add("Content", *view, {}).GetTransform());
        auto& grid = *view->AddComponent<GridView>();
        grid.scrollDirection = GridView::ScrollDirectionEnum::Vertical;
        grid.cellSize = {90, 90};
        // Cell and gap together make one pitch: 90 + 10 = 100. Nine cells with eight gaps need 890
        // units and fit into the view's width of 900.
        grid.spacing = {pitch - 90, pitch - 90};
        grid.arrangeCount = inLine;
        auto& source = *view->AddComponent<PageViewSimpleDelegate>();
        source.cellTemplate = cell;
        source.NumberOfCellsDel = [count] { return count; };
        // The callback keeps the address of this Screen, so the Screen must not be copied or moved
        // afterwards.
        source.CellRefreshDel = [this](int index, SceneObject* go) { Fill(*go, index); };
        view->SetActive(true);
        grid.Reload();
        Update();
    }
    void UseScroller(int count) {
        auto& source = *view->AddComponent<ListViewSimpleDelegate>();
        source.SetCellTemplate(cell->GetComponent<ListViewCell>());
        source.NumberOfCellsDel = [count] { return count; };
        source.CellRefreshDel = [this](ListViewCell* shown, int index, int) { Fill(shown->owner, index); };
        view->SetActive(true);
        Update();
    }

    // Runs the steps of one frame in order: scripts, late scripts, UI, then the collection of what
    // is to be drawn. Asking each mesh for its GPU version brings the upload into the measured
    // time. Objects destroyed during the frame are removed at the end, so they don't pile up over
    // the iterations.
    void Update() {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        FrameCalls::RunLateFrame();
        UI::Update();
        list.items.clear();
        DrawSource::CollectAll(list);
        for (const DrawItem& item : list.items) item.mesh->GetGpu();
        FinishDestroys();
    }
    /// Scrolls back and forth over a short distance, which fits into all lists.
    void ScrollBy(float way) {
        RectTransform& content = *scroll->content;
        // Turns round before the distance would exceed 300. With steps of 20, the 15th call
        // reaches 300, and the 16th would give 320, so it goes back to 280. After that the content
        // swings between 300 and -300.
        if (std::abs(moved + way * direction) > 300) direction = -direction;
        moved += way * direction;
        content.SetAnchoredPosition(content.GetAnchoredPosition() + Vector2(0, way * direction));
        Update();
    }

    std::vector<Ref<Shader>> shaders;
    SceneObject *canvas, *cell, *view;
    ScrollView* scroll;
    DrawList list;
    float moved = 0, direction = 1;
};

void ScrollBag(benchmark::State& bench) {
    Screen screen;
    screen.UseGrid(static_cast<int>(bench.range(0)));
    for (auto _ : bench) screen.ScrollBy(20);
}
// 100 cells make 12 lines of 9, about 1,190 units high against a view of 500. Even the short list
// can therefore be scrolled, and a similar time for 2,000 cells shows that the cost doesn't depend
// on the length.
BENCHMARK(ScrollBag)->Arg(2000)->Arg(100)->Unit(benchmark::kMicrosecond);

// One iteration holds two frames: one with the bag closed and one after it has been opened and
// reloaded.
void OpenBag(benchmark::State& bench) {
    Screen screen;
    screen.UseGrid(static_cast<int>(bench.range(0)));
    for (auto _ : bench) {
        screen.view->SetActive(false);
        screen.Update();
        screen.view->SetActive(true);
        screen.view->GetComponent<ListView>()->Reload();
        screen.Update();
    }
}
BENCHMARK(OpenBag)->Arg(2000)->Arg(100)->Unit(benchmark::kMicrosecond);

void ScrollRows(benchmark::State& bench) {
    Screen screen;
    screen.UseScroller(static_cast<int>(bench.range(0)));
    // Starts in the middle, for example at row 50,000 of 100,000, so that there are rows on both
    // sides for the movement of ScrollBy.
    screen.scroll->owner.GetComponent<ListScroller>()->JumpToDataIndex(static_cast<int>(bench.range(0)) / 2, {});
    for (auto _ : bench) screen.ScrollBy(20);
}
BENCHMARK(ScrollRows)->Arg(100000)->Arg(100)->Unit(benchmark::kMicrosecond);

void PlainLoop(benchmark::State& bench) {
    Screen screen;
    const Ref<Mesh> mesh = MakeAsset<Mesh>();
    // Four squares for each cell: a frame, an icon and two digits. While the list moves, six lines are visible.
    for (auto _ : bench) WriteSquares(*mesh, inLine * (lines + 1) * 4);
}
BENCHMARK(PlainLoop)->Unit(benchmark::kMicrosecond);

/// Creates and destroys a screen of 141 objects: a panel with 35 rows.
void OpenScreen(benchmark::State& bench, bool isShown) {
    Screen screen;
    SceneObject& panel = Screen::Add("Panel", *screen.canvas, {0, 0, 800, 700});
    panel.AddComponent<Image>();
    for (int i = 0; i < 35; ++i) {
        SceneObject& row = Screen::Add("Row", panel, {0, i * 20.0f - 350, 780, 18});
        Screen::AddCell(row);
    }
    const Ref<SceneObject> pattern = CloneTemplate(panel);
    // Only the pattern is kept. If the panel stayed, its 141 objects would be part of every
    // measured frame.
    DestroyNow(&panel);
    screen.Update();
    for (auto _ : bench) {
        SceneObject& copy = Clone(*pattern, screen.canvas);
        if (isShown) screen.Update();
        DestroyNow(&copy);
        // Update already finishes the destructions. Without a frame, they must be finished here,
        // so that both variants pay for removing the copy.
        if (isShown)
            screen.Update();
        else
            FinishDestroys();
    }
}
BENCHMARK_CAPTURE(OpenScreen, shown, true)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(OpenScreen, cloned, false)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client
