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

/// Compiles the variants of one shader after the other. Each has a material, "w_scene_lit.mat" for "Scene/Lit".
class ShaderWarmupItem {
public:
    /// A batch lasts `singleFrameTime` seconds. In that time each frame compiles variants for some 10 ms, at least one. A slow frame
    /// that has made some is followed by one without, so that the picture never stands still.
    ShaderWarmupItem(AssetBundle& shaders, const std::string& collectionName, const std::string& warmupSettingName,
                     float singleFrameTime);

    /// The first batch comes after `delay` seconds, each other one `interval` seconds after the last.
    void StartWarmup(float delay, float interval);
    /// A later start goes on from here.
    void StopWarmup();
    void Update();
    bool IsAllWamupComplete() const { return waitList.empty(); }

    /// Is called once, when nothing is left to compile.
    std::function<void()> warmupAllCallback;

private:
    /// Compiles one variant for the first material; false when there is none left.
    bool InternalWarmup();

    Ref<ShaderVariants> collection;
    std::deque<Ref<Material>> waitList;
    std::set<std::string> warmupedSet;    // names of shaders
    std::size_t nextVariant = 0;          // of the first material
    double costTime = 0;                  // that it has taken so far
    bool isWarmuping = false;
    float nextWarmupTime = 0, warmupTimeInterval = 0;
    float batchEnd = -1;    // between two batches
    int lastFrame = -1;     // that has compiled some
    float singleFrameTime;
};

}    // namespace client
