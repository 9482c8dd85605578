#include "assets/pools/warmup/TextWarmup.h"

#include <algorithm>
#include <deque>

#include "assets/pools/warmup/TextWarmupSetting.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/text/TextGenerator.h"
#include "engine/ui/canvas/Canvas.h"
#include "profiling/logs/WebGLLoginLog.h"

namespace client {
namespace {

constexpr double batchSeconds = 0.1;

/// The size of glyphs in pixels depends on the canvas, so use the scale of the screens that will show them.
float FindScreenScale() {
    for (const Canvas* canvas : Canvas::All())
        if (canvas->IsRoot() && canvas->GetMode() != CanvasMode::World) return canvas->GetScaleFactor();
    return 1;
}

}    // namespace

struct TextWarmup::Run {
    struct WarmupItem {
        TextGenerationSettings generationSetting;
        std::string fontName, content;
        std::size_t length = 0;    // in characters
    };
    bool isInitialized = false;
    std::unique_ptr<TextGenerator> textGenerator;
    std::deque<WarmupItem> waitList;
    bool isWarmuping = false;
    Callback<void()> warmupAllCallback;
    std::size_t totalCharCount = 0;
    float nextWarmupTime = 0, warmupTimeInterval = 0;    // in seconds, by `SRPTime::GetFrameTime`
};
TextWarmup::Run TextWarmup::run;
Callback<void()>& TextWarmup::warmupAllCallback = run.warmupAllCallback;

void TextWarmup::Initialize(const Ref<AssetBundle>& bundle) {
    run = {.isInitialized = true, .textGenerator = std::make_unique<TextGenerator>()};
    if (const Ref<TextWarmupSetting> setting = bundle->Load<TextWarmupSetting>("textwarmup.asset")) {
        for (const auto& [fontName, fontSize, content] : setting->textList) {
            Run::WarmupItem& item = run.waitList.emplace_back();
            item.fontName = fontName;
            item.content = content;
            item.length = ToCharacters(content).size();
            // Overflow, so that no letters are cut off and all are rendered.
            item.generationSetting.fontData = {.fontSize = fontSize,
                                               .horizontalOverflow = HorizontalWrapMode::Overflow,
                                               .verticalOverflow = VerticalWrapMode::Overflow};
            run.totalCharCount += item.length;
        }
    }
    std::stable_sort(run.waitList.begin(), run.waitList.end(), [](const auto& a, const auto& b) { return a.length < b.length; });
    WebGLLoginLog::LogStep(Format("[TextWarmup] Initialize，待预烘文本长度： {0}, {1}", run.waitList.size(), run.totalCharCount));
}

void TextWarmup::StartWarmup(float delay, float interval) {
    if (!run.isInitialized || run.isWarmuping || run.waitList.empty()) return;
    WebGLLoginLog::LogStep("[TextWarmup] StartWarmup");
    run.nextWarmupTime = SRPTime::GetFrameTime() + delay;
    run.warmupTimeInterval = interval;
    run.isWarmuping = true;
}

void TextWarmup::StopWarmup() {
    if (!run.isInitialized || !run.isWarmuping) return;
    WebGLLoginLog::LogStep("[TextWarmup] StopWarmup");
    run.isWarmuping = false;
}

void TextWarmup::Update() {
    const float now = SRPTime::GetFrameTime();
    if (!run.isWarmuping || run.waitList.empty() || !FontData::defaultFont || now < run.nextWarmupTime) return;
    const double begin = Clock::Seconds();
    do {
        InternalWarmup();
        run.waitList.pop_front();
    } while (!run.waitList.empty() && Clock::Seconds() - begin < batchSeconds);
    run.nextWarmupTime = now + run.warmupTimeInterval;
    if (!run.waitList.empty()) return;
    WebGLLoginLog::LogStep("[TextWarmup] 所有Text烘焙完成");
    std::exchange(run.warmupAllCallback, nullptr)();
}

void TextWarmup::InternalWarmup() {
    Run::WarmupItem& item = run.waitList.front();
    const double begin = Clock::Seconds();
    item.generationSetting.fontData.font = FontData::defaultFont;
    item.generationSetting.scaleFactor = FindScreenScale();
    run.textGenerator->Populate(item.content, item.generationSetting);
    WebGLLoginLog::LogStep(Format("[TextWarmup] Update，预烘文本： {0}, {1}, {2}, costTime={3}", item.fontName,
                                  item.generationSetting.fontData.fontSize, item.length,
                                  static_cast<float>(Clock::Seconds() - begin)));
}

bool TextWarmup::IsAllWamupComplete() { return run.waitList.empty(); }

void TextWarmup::Clear() {
    if (run.isInitialized) run = {};
}

}    // namespace client
