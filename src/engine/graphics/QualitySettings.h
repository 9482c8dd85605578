#pragma once

namespace engine {

enum class AnisotropicFiltering { Disable, Enable, ForceEnable };
enum class SkinWeights { OneBone = 1, TwoBones = 2, FourBones = 4, Unlimited = 255 };

/// The engine settings of the current quality level. Of the first ones, the engine itself uses only `vSyncCount`, the number of
/// display refreshes for each frame. The others are for code that can save work by them.
struct QualitySettings {
    AnisotropicFiltering anisotropicFiltering = AnisotropicFiltering::Enable;
    int antiAliasing = 0;    // samples
    bool billboardsFaceCameraPosition = true;
    SkinWeights skinWeights = SkinWeights::FourBones;
    int vSyncCount = 1;
    float lodBias = 2;
    int maximumLODLevel = 0;
    int particleRaycastBudget = 4096;
    int maxQueuedFrames = 2;
    int asyncUploadBufferSize = 4;    // MB
    int asyncUploadTimeSlice = 2;     // milliseconds

    // The render pipeline sets these two. They stay when the others are replaced.
    static inline int masterTextureLimit = 0;    // how many times the size of textures with mips is halved
    static inline bool isPipelineBatching = true;

    static QualitySettings& Current() {
        static QualitySettings settings;
        return settings;
    }
};

}    // namespace engine
