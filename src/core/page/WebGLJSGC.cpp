#include "core/page/WebGLJSGC.h"

#include "assets/delivery/resident/WebGLMemory.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Maths.h"

namespace client {
namespace {

constexpr float minGCTime = 5;    // seconds between two collections
constexpr std::int64_t gcMemThreshold = 100 * 1024 * 1024;

}    // namespace

void WebGLJSGC::Initialize(const Callback<void()>& start, const Callback<void(int)>& trigger) {
    allocateMem = 0;
    startAction = start;
    triggerGCAction = trigger;
}

void WebGLJSGC::Update() {
    if (allocateMem < gcMemThreshold || SRPTime::GetFrameTime() - lastGCTime < minGCTime) return;
    const int strength = RoundToInt(static_cast<float>(allocateMem) / gcMemThreshold * 1000000);
    lastGCTime = SRPTime::GetFrameTime();
    allocateMem = 0;
    triggerGCAction(strength);
}

void WebGLJSGC::OnEnterGameScene() {
    if (WebGLMemory::memoryCapacity == MemoryCapacity::Low) startAction();
}

}    // namespace client
