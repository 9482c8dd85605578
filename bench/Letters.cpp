// Compares the worst texts of 64 kB that players could send with plain text of that length. The text changes in every frame.
// Measures until its mesh is on the GPU; its letters are already in the font's texture.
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
#include "engine/ui/graphics/Text.h"
#include "support/Markups.h"

namespace engine {
namespace {

// Builds texts from short pieces and measures how long a Text component needs to take in a new
// one. The makers hand Repeat a function that gives the piece for an index. Rewrite sets up a
// canvas without a window, alternates between two versions of the made text and runs a UI frame
// for each, up to the request for the GPU mesh.
std::string Plain() {
    return Repeat([](int) { return "a plain text of many words "; });
}
// Opens bold 10,000 times and then closes only italics, so no closing tag has a partner.
std::string WrongTags() {
    return Repeat([](int i) { return i < 10000 ? "<b>" : "</i>"; });
}
std::string CrossedTags() {
    return Repeat([](int) { return "<b><i>a</b></i>"; });
}
// The 4,400 opening tags take 4,400 * 11 = 48,400 bytes. At 64 kB, that leaves room for about
// 2,100 closing tags of 8 bytes, so the nesting reaches its full depth and is only partly undone.
std::string NestedTags() {
    return Repeat([](int i) { return i < 4400 ? "<color=red>" : "</color>"; });
}
// The sizes run from 1 to 999 and then start again: piece 0 gets 1, piece 998 gets 999 and piece
// 999 gets 1.
std::string Sizes() {
    return Repeat([](int i) { return "<size=" + std::to_string(i % 999 + 1) + ">" + Letter(i) + "</size>"; });
}
std::string AllLetters() { return Repeat(Letter); }

void Rewrite(benchmark::State& bench, std::string (*make)()) {
    DescribeObjects();
    DescribeGraphics();
    DescribeUI();
    // The inner block ends before ShutDown, so the shader, the list and the scene are gone while
    // the graphics still exist.
    Graphics::Initialize({.width = 1280, .height = 720, .isHeadless = true});
    {
        const Ref<Shader> shader = Shader::Create(*ReadFile(Path(SOURCE_DIR) / "shaders/ui/UIFont.shader"));
        SceneObject& canvas = SceneObject::Create("Canvas");
        canvas.AddComponent<Canvas>();
        Text& text = *SceneObject::Create("Text", &canvas).AddComponent<Text>();
        text.GetRectTransform()->SetSizeDelta({600, 700});
        text.SetVerticalOverflow(VerticalWrapMode::Overflow);
        // The versions differ only in a final full stop. SetText thus receives a different string
        // in each frame, while the amount of work stays the same.
        const std::string contents[] = {make(), make() + "."};
        DrawList list;
        int frame = 0;
        const auto update = [&] {
            Clock::BeginFrame();
            text.SetText(contents[++frame % 2]);
            UI::Update();
            list.items.clear();
            DrawSource::CollectAll(list);
            for (const DrawItem& item : list.items) item.mesh->GetGpu();
        };
        // Four frames outside the measurement let both versions pass twice, so that one-time work
        // isn't counted.
        for (int i = 0; i < 4; ++i) update();
        for (auto _ : bench) update();
        Scene::Clear();
    }
    Graphics::ShutDown();
}
BENCHMARK_CAPTURE(Rewrite, Plain, Plain)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rewrite, WrongTags, WrongTags)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rewrite, CrossedTags, CrossedTags)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rewrite, NestedTags, NestedTags)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rewrite, Sizes, Sizes)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rewrite, AllLetters, AllLetters)->Unit(benchmark::kMillisecond);

}    // namespace
}    // namespace engine
