#include "assets/pools/warmup/ShaderWarmupItem.h"

#include <map>

#include "assets/pools/warmup/ShaderWarmupSetting.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "profiling/logs/WebGLLoginLog.h"

namespace client {

ShaderWarmupItem::ShaderWarmupItem(AssetBundle& shaders, const std::string& collectionName, const std::string& warmupSettingName,
                                   float singleFrameTime)
    : collection(shaders.Load<ShaderVariants>(collectionName)), singleFrameTime(singleFrameTime) {
    using enum ShaderWarmupSetting::ShaderGroup;
    const Ref<ShaderWarmupSetting> setting = shaders.Load<ShaderWarmupSetting>(warmupSettingName);
    if (!setting) return;
    std::map<std::string, ShaderWarmupSetting::ShaderGroup> groups;
    for (const auto& item : setting->materialGroups) groups.emplace(item.name, item.group);

    std::map<ShaderWarmupSetting::ShaderGroup, std::vector<Ref<Material>>> materials;
    std::set<std::string> known;
    for (const auto& variant : setting->shaderVariants) {
        const std::string key = "w_" + Replace(ToLower(variant.shaderName), "/", "_");
        if (!known.insert(key).second) continue;
        if (const Ref<Material> material = shaders.Load<Material>(key + ".mat"))
            materials[groups.contains(key) ? groups[key] : Other].push_back(material);
        else
            WebGLLoginLog::LogStep(Format("[ShaderWarmup] CalcMaterialsDic, 找不到对应的材质球, 将烘焙失败!  {0}", key));
    }
    for (const auto group : {Other, RolePhong, RolePbr, MapPhong, MapPbr, Effect})
        waitList.insert(waitList.end(), materials[group].begin(), materials[group].end());
    WebGLLoginLog::LogStep(
        Format("[ShaderWarmup] 等待Warmup的Shader数:{0}，变种数:{1}", waitList.size(), setting->shaderVariants.size()));
}

void ShaderWarmupItem::StartWarmup(float delay, float interval) {
    if (isWarmuping || waitList.empty()) return;
    WebGLLoginLog::LogStep("[ShaderWarmup] StartWarmup");
    nextWarmupTime = SRPTime::GetFrameTime() + delay;
    warmupTimeInterval = interval;
    isWarmuping = true;
}

void ShaderWarmupItem::StopWarmup() {
    if (!isWarmuping) return;
    WebGLLoginLog::LogStep("[ShaderWarmup] StopWarmup");
    isWarmuping = false;
}

void ShaderWarmupItem::Update() {
    constexpr double budget = 0.01;
    constexpr float slowFrame = 0.03f;
    const float now = SRPTime::GetFrameTime();
    if (!isWarmuping || waitList.empty() || now < nextWarmupTime) return;
    // Measure the whole frame, because some drivers finish compiling later in the frame.
    if (Shader::HasJustMadeProgram() && Clock::UnscaledFrameTime() > slowFrame) return;
    if (std::exchange(lastFrame, Clock::FrameCount()) == Clock::FrameCount()) return;
    if (batchEnd < 0) batchEnd = now + singleFrameTime;
    const double begin = Clock::Seconds();
    while (!waitList.empty()) {
        if (InternalWarmup()) {
            const double spent = Clock::Seconds() - begin;
            if (spent <= 0 || spent >= budget) break;    // the clock stands still in tests: one variant per frame
            continue;
        }
        waitList.pop_front();
        nextVariant = 0;
        costTime = 0;
    }
    if (now >= batchEnd) {
        nextWarmupTime = now + warmupTimeInterval;
        batchEnd = -1;
    }
    if (!waitList.empty()) return;
    WebGLLoginLog::LogStep("[ShaderWarmup] 所有Shader烘焙完成");
    if (const auto callback = std::exchange(warmupAllCallback, nullptr)) callback();    // the callback may destroy this object
}

bool ShaderWarmupItem::InternalWarmup() {
    const Ref<Material>& material = waitList.front();
    if (!collection || !material || !material->GetShader()) {
        WebGLLoginLog::LogStep(Format("[ShaderWarmup] InternalWarmup Fail,  {0} {1}", !collection, !material));
        return false;
    }
    const Shader& shader = *material->GetShader();
    if (nextVariant == 0 && !warmupedSet.insert(shader.name).second) return false;
    const double begin = Clock::Seconds();
    const bool isMade = collection->WarmUpOne(shader, nextVariant);
    costTime += Clock::Seconds() - begin;
    if (!isMade)
        WebGLLoginLog::LogStep(Format("[ShaderWarmup] InternalWarmup Succ {0}, {1}, costTime={2}", material->name, shader.name,
                                      static_cast<float>(costTime)));
    return isMade;
}

}    // namespace client
