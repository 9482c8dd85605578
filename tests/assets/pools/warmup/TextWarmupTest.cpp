#include "assets/pools/warmup/TextWarmup.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/content/BundleWriter.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "engine/text/TextGenerator.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Text.h"
#include "profiling/logs/WebGLLoginLog.h"
#include "render/kernel/SRPEngine.h"
#include "script/DescribeAll.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

TEST(TextWarmup, WarmedTextsDrawNoLetterWhenTheyAreFirstShown) {
    DescribeAll();
    Graphics::Initialize({.isSilent = true});
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    SRPEngine::isAutoUpdate = false;
    Clock::SetStep(0.05);
    const auto run = [](int frames) {
        for (; frames > 0; --frames) {
            Clock::BeginFrame();
            SRPEngine::ExecuteUpdate();
            TextWarmup::Update();
        }
    };
    SceneObject& screen = SceneObject::Create("Screen");
    screen.AddComponent<Canvas>()->SetScaleFactor(1.5f);

    BundleWriter writer("misc/bundle");
    const Json texts{{{"fontSize", 20}, {"content", "云海之岛的村庄"}}, {{"fontSize", 30}, {"content", "金币"}}};
    writer.Add("textwarmup.asset", "TextWarmupSetting", {{"textList", texts}});
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(writer.Write());
    TextWarmup::Initialize(bundle);
    TextWarmup::StartWarmup(0, 0);
    run(3);
    EXPECT_FALSE(TextWarmup::IsAllWamupComplete()) << "the default font is not loaded yet";
    const Ref<Font> font = MakeAsset<Font>();
    FontData::defaultFont = font;
    TextWarmup::StopWarmup();
    run(3);
    EXPECT_FALSE(font->GetTexture());
    int ends = 0;
    TextWarmup::warmupAllCallback = [&] { ++ends; };
    TextWarmup::StartWarmup(0.2f, 0.1f);
    run(1);
    EXPECT_FALSE(font->GetTexture());
    run(10);
    EXPECT_TRUE(TextWarmup::IsAllWamupComplete());
    EXPECT_EQ(ends, 1);

    const int letters = font->CountPictures();
    EXPECT_EQ(letters, 9);
    for (const auto& [size, content] : {std::pair(20, "村庄的云海"), std::pair(30, "金币")}) {
        Text& text = *SceneObject::Create("Text", &screen).AddComponent<Text>();
        text.SetFontSize(size);
        text.SetText(content);
    }
    UI::Update();
    EXPECT_EQ(font->CountPictures(), letters);

    TextWarmup::Clear();
    FontData::defaultFont = nullptr;
    bundle->Unload(true);
    Scene::Clear();
    Clock::SetStep(0);
}

}    // namespace
}    // namespace client
