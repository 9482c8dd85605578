#include "assets/pools/warmup/ShaderWarmup.h"

#include <memory>

#include "assets/pools/warmup/ShaderWarmupItem.h"

namespace client {

struct ShaderWarmup::Run {
    std::unique_ptr<ShaderWarmupItem> allWarmItem;
};
struct ShaderWarmup::Lasting {
    SetShaderWarmupStateAction setShaderWarmupStateAction;
};
ShaderWarmup::Run ShaderWarmup::run;
ShaderWarmup::Lasting ShaderWarmup::lasting;
ShaderWarmup::SetShaderWarmupStateAction& ShaderWarmup::setShaderWarmupStateAction = lasting.setShaderWarmupStateAction;

void ShaderWarmup::Initialize(const Ref<AssetBundle>& shaders) {
    run.allWarmItem = std::make_unique<ShaderWarmupItem>(*shaders, "allvariants.variants", "shaderwarmup.asset", 0.3f);
}

void ShaderWarmup::StartWarmup(float delay, float interval) {
    if (!run.allWarmItem) return;
    run.allWarmItem->StartWarmup(delay, interval);
    if (setShaderWarmupStateAction) setShaderWarmupStateAction(1);
}

void ShaderWarmup::StopWarmup() {
    if (!run.allWarmItem) return;
    run.allWarmItem->StopWarmup();
    if (setShaderWarmupStateAction) setShaderWarmupStateAction(2);
}

void ShaderWarmup::Update() {
    if (run.allWarmItem) run.allWarmItem->Update();
}

void ShaderWarmup::Clear() { run = {}; }

bool ShaderWarmup::IsAllWamupComplete() { return !run.allWarmItem || run.allWarmItem->IsAllWamupComplete(); }

}    // namespace client
