#pragma once

#include <cstdint>
#include <string>

#include "core/Client.h"
#include "engine/object/Component.h"
#include "profiling/tools/FrameRate.h"

namespace engine {
class Canvas;
class Text;
}    // namespace engine

namespace client {

class SafeAreaAdpater;

/// Shows the client's statistics in five lines of text, updated every frame. It needs a `Canvas` on its object and a
/// `SafeAreaAdpater` there or below. Both are disabled until a script calls
///     ShowFPS.SetSwich("true")
/// A slash separates a value from the largest value so far.
class ShowFPS final : public Component {
public:
    static void Describe();

    /// "true" shows it, anything else hides it. The setting also applies to overlays of scenes loaded later.
    static void SetSwich(const std::string& on);
    static inline bool isShowfps = false;
    static inline float defaultPixelRatio = 0;    // the one that the player has set, or the device's own

    Ref<Text> text;
    float fpsMeasuringDelta = 1;    // seconds
    bool isUseRecored = false;      // whether it shows draw calls and triangles

    void OnEnabled() override;
    void OnFrame() override;

private:
    struct Battery {    // levels in percent, times in whole seconds, costs in seconds for each percent
        int maxBatteryLevel = 0;
        int firstCalcBatteryCostTimeStamp = 0, firstCaclBatteryCostLevel = 0, avageBatteryCostTime = 0;
        int lastCalcBatteryCostTimeStamp = 0, lastCaclBatteryCostLevel = 0;
        int caclBatteryCostTime = 0, minCaclBatteryCostTime = 0;

        void Update(int level, int now);
    };
    void Show(bool isOn);
    std::string MakeText();

    Ref<Canvas> canvas;
    Ref<SafeAreaAdpater> safeAreaAdpater;
    bool isProfiling = false;    // whether the overlay is visible
    FrameRate frameRate;
    int fps = 0;
    Battery battery;

    // The largest values so far. Sizes are in MiB, except `maxAudioSize`, which is in bytes.
    int maxStateSwitch = 0, maxDC = 0, maxTriangle = 0;
    std::int64_t maxTotalMem = 0, maxTotalReserver = 0, maxHeap = 0, maxGraphicMem = 0;
    std::int64_t maxABCount = 0, maxABSize = 0, maxAudioCount = 0, maxAudioSize = 0, maxAnimClipCount = 0, maxSkeletonCount = 0;
    std::int64_t maxSpriteAtlasCount = 0, maxSpriteAtlasMemSize = 0, maxTextureCount = 0, maxTextureSize = 0;
    std::int64_t maxMeshCount = 0, maxMeshSize = 0, maxTemplateCount = 0, maxGoCount = 0, maxOtherAssetCount = 0;
    std::int64_t maxTotalParticleCount = 0, maxActTotalParticleCount = 0;
};

}    // namespace client
