// A canvas with 2,000 elements. Compares frames in which a few of them change with frames in which all change, and with a plain
// loop that writes as many rectangles into one mesh. Includes the upload of the mesh to the GPU, but not the drawing.
#include <benchmark/benchmark.h>

#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/DrawItem.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Shader.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/HorizontalOrVerticalLayoutGroup.h"
#include "support/Squares.h"

namespace engine {
namespace {

// Each row has an image and a text, which makes the 2,000 elements. In ten columns they fill 100
// lines.
constexpr int rowCount = 1000, columnCount = 10;

struct Screen {
    Screen() {
        DescribeObjects();
        DescribeGraphics();
        DescribeUI();
        Graphics::Initialize({.width = 1280, .height = 720, .isHeadless = true});
        for (const char* name : {"UIDefault", "UIWhite", "UIFont"})
            shaders.push_back(Shader::Create(*ReadFile(Path(SOURCE_DIR) / "shaders/ui" / (std::string(name) + ".shader"))));
        SceneObject& canvas = SceneObject::Create("Canvas");
        canvas.AddComponent<Canvas>();
        for (int i = 0; i < rowCount; ++i) {
            SceneObject& row = SceneObject::Create("Row", &canvas);
            row.AddComponent<RectTransform>()->SetSizeDelta({120, 6});
            row.GetTransform().SetLocalPosition({i % columnCount * 125.0f - 600, i / columnCount * 7.0f - 350, 0});
            images.push_back(row.AddComponent<Image>());
            SceneObject& label = SceneObject::Create("Label", &row);
            texts.push_back(label.AddComponent<Text>());
            texts.back()->SetFontSize(6);
            texts.back()->SetText("金币 12345");
        }
        Update();
    }
    // The components go first, then the shaders they draw with, and the graphics that both need go
    // last.
    ~Screen() {
        Scene::Clear();
        shaders.clear();
        Graphics::ShutDown();
    }
    void Update() {
        Clock::BeginFrame();
        UI::Update();
        list.items.clear();
        DrawSource::CollectAll(list);
        // GetGpu is called for its upload. Without it the changed mesh would stay in main memory
        // and its transfer would not be measured.
        for (const DrawItem& item : list.items) item.mesh->GetGpu();
        ++frame;
    }

    std::vector<Ref<Shader>> shaders;
    std::vector<Image*> images;
    std::vector<Text*> texts;
    DrawList list;
    int frame = 0;
};

void Measure(benchmark::State& bench, void (*change)(Screen&, int)) {
    Screen screen;
    for (auto _ : bench) {
        // Spreads the changes evenly: with 10 they hit rows 0, 100, up to 900, with 1,000 each
        // row. With 0 the loop does not run, so nothing is divided by zero.
        for (int i = 0; i < bench.range(0); ++i) change(screen, i * rowCount / static_cast<int>(bench.range(0)));
        screen.Update();
    }
}
void Recolor(Screen& screen, int row) { screen.images[row]->SetColor({screen.frame % 10 * 0.1f, 0, 0, 1}); }
// The number has five digits in each frame, so the text changes but not its count of letters.
void Rewrite(Screen& screen, int row) { screen.texts[row]->SetText("金币 " + std::to_string(10000 + screen.frame % 10000)); }
// The number doubles from 1 to 524288 in 20 frames and then starts again, so the text has one to
// six digits. % binds tighter than <<.
void Lengthen(Screen& screen, int row) { screen.texts[row]->SetText("金币 " + std::to_string(1 << screen.frame % 20)); }
void Move(Screen& screen, int row) { screen.images[row]->GetRectTransform()->SetSizeDelta({110.0f + screen.frame % 10, 6}); }
// With 0 changes, Recolor is never called. This gives the cost of a frame in which nothing
// changes.
BENCHMARK_CAPTURE(Measure, Nothing, Recolor)->Arg(0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Measure, Colors, Recolor)->Arg(10)->Arg(rowCount)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Measure, Texts, Rewrite)->Arg(10)->Arg(rowCount)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Measure, Lengths, Lengthen)->Arg(10)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Measure, Sizes, Move)->Arg(10)->Unit(benchmark::kMicrosecond);

/// One text grows in a column of 200 rows. The other rows are texts or pictures.
template <class Row>
void GrowOneOfManyRows(benchmark::State& bench) {
    Screen screen;
    SceneObject& list = SceneObject::Create("List", &SceneObject::Create("Second canvas"));
    list.GetParent()->AddComponent<Canvas>();
    list.AddComponent<VerticalLayoutGroup>()->SetChildControl(true, true);
    for (int i = 0; i < 200; ++i) {
        auto* row = SceneObject::Create("Row", &list).AddComponent<Row>();
        if constexpr (std::is_same_v<Row, Text>) row->SetText("金币 12345 and some more words");
    }
    Text* changing = SceneObject::Create("Row", &list).AddComponent<Text>();
    screen.Update();
    for (auto _ : bench) {
        changing->SetText("金币 " + std::to_string(1 << screen.frame % 20));
        screen.Update();
    }
}
BENCHMARK(GrowOneOfManyRows<Text>)->Name("GrowOneOfManyRows/Texts")->Unit(benchmark::kMicrosecond);
BENCHMARK(GrowOneOfManyRows<Image>)->Name("GrowOneOfManyRows/Pictures")->Unit(benchmark::kMicrosecond);

void PlainLoop(benchmark::State& bench) {
    Screen screen;
    const Ref<Mesh> mesh = MakeAsset<Mesh>();
    // 9,000 squares: one picture for each row and one square for each of the eight characters in
    // its text, the space included.
    for (auto _ : bench) WriteSquares(*mesh, rowCount * 9);
}
BENCHMARK(PlainLoop)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace engine
