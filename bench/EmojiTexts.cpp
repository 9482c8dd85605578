// Compares a new chat line with plain text of the same letters, and 64 kB of the worst markup with plain text of the same length.
// Measures until the canvas has its mesh.
#include <benchmark/benchmark.h>

#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "ui/emoji/EmojiText.h"

namespace client {
namespace {

struct Chat {
    Chat() {
        DescribeObjects();
        DescribeGraphics();
        DescribeUI();
        EmojiText::Describe();
        // The lookup of emojis is built before the first text is made, as the markup is resolved
        // with it.
        EmojiText::BuildEmojiLookUp(*ReadFile(Path(SOURCE_DIR) / "sample/bundles/misc/bundle/emoji.txt"));
        Graphics::Initialize({.width = 1280, .height = 720, .isHeadless = true, .isSilent = true});
        for (const char* name : {"UIDefault", "UIWhite", "UIFont"})
            shaders.push_back(Shader::Create(*ReadFile(Path(SOURCE_DIR) / "shaders/ui" / (std::string(name) + ".shader"))));
        canvas = &SceneObject::Create("Canvas");
        canvas->AddComponent<Canvas>();
    }
    ~Chat() {
        Scene::Clear();
        shaders.clear();
        Graphics::ShutDown();
    }
    template <class T>
    void Measure(benchmark::State& bench, const std::string& first, const std::string& second) {
        T& text = *SceneObject::Create("Text", canvas).AddComponent<T>();
        text.GetRectTransform()->SetSizeDelta({200, 600});
        text.SetVerticalOverflow(VerticalWrapMode::Overflow);    // as emoji texts always do
        text.SetFontSize(26);
        if constexpr (std::is_same_v<T, EmojiText>) text.SetIconScale(1.2f);    // emojis then differ in size from the letters
        bool isSecond = false;
        for (auto _ : bench) {
            Clock::BeginFrame();
            // exchange returns the old value and stores the opposite: false picks `first`, then
            // true picks `second`, and so on. The text thus differs from that of the previous
            // frame, so its mesh must be built anew.
            text.SetText(std::exchange(isSecond, !isSecond) ? second : first);
            UI::Update();
        }
    }

    SceneObject* canvas = nullptr;
    std::vector<Ref<Shader>> shaders;
};

void ChatLine(benchmark::State& bench) {
    // The temporary Chat lives until the end of this statement, so the graphics stay up for the
    // whole measurement and are shut down after it.
    Chat().Measure<EmojiText>(
        bench, "<color=#ffd98a>Kai</color>  Look what I found: <button><1>Amber</button> [love] and [fish], at the old jetty",
        "<color=#ffd98a>Mia</color>  Where did you get: <button><2>Bread</button> [wink] and [boat], in the old house");
}
void ChatLineAsPlainText(benchmark::State& bench) {
    // Has the visible letters of the chat line above, with a % in place of each emoji and no tags.
    Chat().Measure<Text>(bench, "Kai  Look what I found: Amber % and %, at the old jetty",
                         "Mia  Where did you get: Bread % and %, in the old house");
}
BENCHMARK(ChatLine)->Unit(benchmark::kMicrosecond);
BENCHMARK(ChatLineAsPlainText)->Unit(benchmark::kMicrosecond);

template <class T>
void MeasureLong(benchmark::State& bench, const std::string& part) {
    // The text may end slightly above 64 kB, as whole parts are added: [sad] has 5 bytes, so
    // 13,108 copies give 65,540.
    std::string text;
    while (text.size() < 64 * 1024) text += part;
    // The added mark makes the two texts differ, so that each frame has to lay out the long text
    // again.
    Chat().Measure<T>(bench, text, text + "!");
}
void Markup(benchmark::State& bench, const char* part) { MeasureLong<EmojiText>(bench, part); }
BENCHMARK_CAPTURE(Markup, Emojis, "[sad]")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Markup, LongEmojis, "[flags]")->Unit(benchmark::kMillisecond);
// These tags are never closed, so 21,846 of them are open at the end of the text.
BENCHMARK_CAPTURE(Markup, OpenTags, "<b>")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Markup, StrangeTags, "<a></b>")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Markup, Links, "<button><1>a</button>")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Markup, Lines, "<line>a</line>b")->Unit(benchmark::kMillisecond);
// No bracket is ever closed, so each of the 65,536 could start an emoji and none does.
BENCHMARK_CAPTURE(Markup, Brackets, "[")->Unit(benchmark::kMillisecond);

void LongPlainText(benchmark::State& bench) { MeasureLong<Text>(bench, "a long text of many words "); }
BENCHMARK(LongPlainText)->Unit(benchmark::kMillisecond);

}    // namespace
}    // namespace client
