#include "assets/delivery/download/WebGLDiskCache.h"

#include "assets/delivery/resident/WebGLMemory.h"
#include "core/WebGLGameEngineEvent.h"

namespace client {

/// State that ends with the game.
struct WebGLDiskCache::Run {
    CacheMode curCacheMode = CacheMode::AllSave;
    float cacheInterval = 0;
    bool useInterval = false;
};

/// State that outlives a restart.
struct WebGLDiskCache::Lasting {
    SetDiskCacheMode setDiskCacheMode;
    // Set by scripts.
    float Interval = 1;
    std::int32_t MaxCacheCount = 20;
    std::int32_t MaxCountPerFrame = 3;
};

WebGLDiskCache::Run WebGLDiskCache::run;
WebGLDiskCache::Lasting WebGLDiskCache::lasting;
WebGLDiskCache::SetDiskCacheMode& WebGLDiskCache::setDiskCacheMode = lasting.setDiskCacheMode;

void WebGLDiskCache::Initialize(bool mayUseInterval) {
    run = {};
    run.useInterval = mayUseInterval;
}

void WebGLDiskCache::SetInterval(float interval, std::int32_t cacheCount, std::int32_t maxCountPerFrame) {
    lasting.Interval = interval;
    lasting.MaxCacheCount = cacheCount;
    lasting.MaxCountPerFrame = maxCountPerFrame;
    if (interval == 0) lasting.setDiskCacheMode(run.curCacheMode, 0, cacheCount, maxCountPerFrame);
}

void WebGLDiskCache::OnEnterGameScene() {
    UpdateCacheMode();
    Pass();
}

void WebGLDiskCache::Pass() {
    setDiskCacheMode(run.curCacheMode, run.cacheInterval, lasting.MaxCacheCount, lasting.MaxCountPerFrame);
}

void WebGLDiskCache::UpdateCacheMode() {
    const CacheMode mode = CaclCacheMode();
    if (mode == run.curCacheMode) return;
    run.curCacheMode = mode;
    Pass();
}

WebGLDiskCache::CacheMode WebGLDiskCache::CaclCacheMode() {
    const int level = WebGLGameEngineEvent::roleLevel;
    const bool isInGame =
        WebGLGameEngineEvent::loginStepAction >= WebGLGameEngineEvent::LoginStepAction::LoginStep_EnterGameScene;
    run.cacheInterval = 0;
    if (WebGLMemory::memoryCapacity == MemoryCapacity::Low || !isInGame) return CacheMode::AllSave;
    if (level <= 30) return CacheMode::AllDonotSave;
    if (level <= 50) return CacheMode::DonotSave_AllUI_Actor_Effect;
    if (level <= 70) return CacheMode::DonotSave_UIIcon_Actor_Effect;
    if (level <= 90) return CacheMode::DonotSave_Actor_Effect;
    if (level <= 100) return CacheMode::DonotSave_Effect;
    if (run.useInterval) run.cacheInterval = lasting.Interval;
    return CacheMode::AllSave;
}

}    // namespace client
