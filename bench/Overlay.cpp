// Compares a frame of the overlay with the client's numbers and a frame that sets a ready-made text of that length. Without a GPU.
#include <benchmark/benchmark.h>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "core/host/WebGLDevice.h"
#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Text.h"
#include "profiling/DescribeProfiling.h"
#include "profiling/tools/ShowFPS.h"
#include "ui/DescribeUIFramework.h"

namespace client {
namespace {

struct Overlay {
    Overlay() {
        DescribeObjects();
        DescribeGraphics();
        DescribeUI();
        DescribeUIFramework();
        DescribeProfiling();
        Graphics::Initialize({.width = 1280, .height = 720, .isHeadless = true, .isSilent = true});
        WebGLDevice::Initialize();
        SceneObject& object = SceneObject::Create("Figures");
        object.AddComponent<Canvas>();
        SceneObject& label = SceneObject::Create("Text", &object);
        text = label.AddComponent<Text>();
        static_cast<RectTransform&>(label.GetTransform()).SetSizeDelta({1280, 200});
        text->SetFontSize(12);
        auto& figures = *object.AddComponent<ShowFPS>();
        figures.text = text;
        figures.isUseRecored = true;
        ShowFPS::SetSwich("true");
        Clock::SetStep(0.04);
    }
    ~Overlay() {
        ShowFPS::SetSwich("false");
        Scene::Clear();
        Graphics::ShutDown();
        Clock::SetStep(0);
    }
    static void RunFrame() {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        UI::Update();
    }
    Ref<Text> text;
};

void ShowFigures(benchmark::State& bench) {
    const Overlay overlay;
    for (auto _ : bench) {
        ++WebGLLoadUtility::totaDownloadCount;    // changes a number, so that the text must be updated
        Overlay::RunFrame();
    }
    WebGLLoadUtility::totaDownloadCount = 0;
    if (overlay.text->GetText().find("uiLodStr:") == std::string::npos) bench.SkipWithError("figures are missing");
}
BENCHMARK(ShowFigures)->Unit(benchmark::kMicrosecond);

void ShowReadyText(benchmark::State& bench) {
    const Overlay overlay;
    Overlay::RunFrame();
    std::string ready = overlay.text->GetText();
    ShowFPS::SetSwich("false");
    Overlay::RunFrame();
    overlay.text->owner.GetParent()->GetComponent<Canvas>()->SetEnabled(true);
    for (auto _ : bench) {
        ready[1] = ready[1] == '0' ? '1' : '0';
        overlay.text->SetText(ready);
        Overlay::RunFrame();
    }
}
BENCHMARK(ShowReadyText)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client
