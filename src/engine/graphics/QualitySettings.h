#pragma once

namespace engine {

enum class AnisotropicFiltering { Disable, Enable, ForceEnable };
enum class SkinWeights { OneBone = 1, TwoBones = 2, FourBones = 4, Unlimited = 255 };

/// What the game wants of the engine at its current quality. The screen waits for so many of the display's beats with
/// `vSyncCount`; the other values are there for whoever can spare work by them.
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

    // These two come from the pipeline, and stay when the others are replaced.
    static inline int masterTextureLimit = 0;    // how often textures may be halved
    static inline bool isPipelineBatching = true;

    static QualitySettings& Current() {
        static QualitySettings settings;
        return settings;
    }
};

}    // namespace engine
