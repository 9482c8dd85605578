#pragma once

#include <deque>
#include <functional>
#include <set>
#include <string>

#include "core/Client.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/shading/Material.h"
#include "engine/graphics/shading/ShaderVariants.h"

namespace client {

/// Compiles shader variants, one shader after the other. Each shader has a material: "w_scene_lit.mat" for "Scene/Lit".
class ShaderWarmupItem {
public:
    /// A batch lasts `singleFrameTime` seconds. During a batch, each frame compiles variants for about 10 ms, at least one. After
    /// a slow frame that has compiled variants, the next one compiles none, so that the display keeps moving.
    ShaderWarmupItem(AssetBundle& shaders, const std::string& collectionName, const std::string& warmupSettingName,
                     float singleFrameTime);

    /// Starts the first batch after `delay` seconds, and each further one `interval` seconds after the last.
    void StartWarmup(float delay, float interval);
    /// `StartWarmup` continues where it stopped.
    void StopWarmup();
    void Update();
    bool IsAllWamupComplete() const { return waitList.empty(); }

    /// Called once, when nothing is left to compile.
    std::function<void()> warmupAllCallback;

private:
    /// Compiles one variant for the first material. Returns false if none is left.
    bool InternalWarmup();

    Ref<ShaderVariants> collection;
    std::deque<Ref<Material>> waitList;
    std::set<std::string> warmupedSet;    // names of shaders
    std::size_t nextVariant = 0;          // of the first material
    double costTime = 0;                  // seconds spent on the first material
    bool isWarmuping = false;
    float nextWarmupTime = 0, warmupTimeInterval = 0;
    float batchEnd = -1;    // -1 between two batches
    int lastFrame = -1;     // last frame that compiled variants
    float singleFrameTime;
};

}    // namespace client
