#include "assets/delivery/download/WebGLDiskCache.h"

#include "assets/delivery/resident/WebGLMemory.h"
#include "core/WebGLGameEngineEvent.h"

namespace client {

void WebGLDiskCache::Initialize(bool mayUseInterval) {
    curCacheMode = CacheMode::AllSave;
    useInterval = mayUseInterval;
}

void WebGLDiskCache::SetInterval(float interval, std::int32_t cacheCount, std::int32_t maxCountPerFrame) {
    Interval = interval;
    MaxCacheCount = cacheCount;
    MaxCountPerFrame = maxCountPerFrame;
    if (interval == 0) setDiskCacheMode(curCacheMode, 0, cacheCount, maxCountPerFrame);
}

void WebGLDiskCache::OnEnterGameScene() {
    UpdateCacheMode();
    Pass();
}

void WebGLDiskCache::UpdateCacheMode() {
    const CacheMode mode = CaclCacheMode();
    if (mode == curCacheMode) return;
    curCacheMode = mode;
    Pass();
}

WebGLDiskCache::CacheMode WebGLDiskCache::CaclCacheMode() {
    const int level = WebGLGameEngineEvent::roleLevel;
    const bool isInGame =
        WebGLGameEngineEvent::loginStepAction >= WebGLGameEngineEvent::LoginStepAction::LoginStep_EnterGameScene;
    cacheInterval = 0;
    if (WebGLMemory::memoryCapacity == MemoryCapacity::Low || !isInGame) return CacheMode::AllSave;
    if (level <= 30) return CacheMode::AllDonotSave;
    if (level <= 50) return CacheMode::DonotSave_AllUI_Actor_Effect;
    if (level <= 70) return CacheMode::DonotSave_UIIcon_Actor_Effect;
    if (level <= 90) return CacheMode::DonotSave_Actor_Effect;
    if (level <= 100) return CacheMode::DonotSave_Effect;
    if (useInterval) cacheInterval = Interval;
    return CacheMode::AllSave;
}

}    // namespace client
