#pragma once

#include "core/util/CallList.h"
#include "engine/base/ItemAt.h"
#include "engine/graphics/QualitySettings.h"
#include "engine/object/Component.h"
#include "render/settings/QevRenderPipelineAsset.h"

namespace client {

/// A quality level: the pipeline asset for each kind of host, and what the engine is asked for.
struct QualityLevel : QualitySettings {
    std::string name;
    Ref<QevRenderPipelineAsset> editorRenderPipeline, androidWebRenderPipeline, iosWebRenderPipeline, pcWebRenderPipeline,
        appRenderPipeline;
    bool enableOutLine = true, enableShadow = true;    // of texts

    void Active() const;

private:
    const Ref<QevRenderPipelineAsset>& FindPipeline() const;
};

/// The table of quality levels, and the current one. The scripts choose it; a table that is loaded applies it.
///     QualityConfig::SetQualityLevel(1);    // draws with that level's pipeline from the next frame on
class QualityConfig final : public Object {
public:
    static void Describe();
    std::vector<QualityLevel> levels;

    static const Ref<QualityConfig>& GetInstance() { return instance; }
    static void SetInstance(const Ref<QualityConfig>& config) { instance = config; }
    /// Destroys the loaded table.
    static void ClearInstance();

    static int GetQualityLevel() { return qualityLevel; }
    /// Applies it and tells the listeners, unless it is the current one.
    static void SetQualityLevel(int level);
    void OnQualityLevelChanged() const;
    using Listener = CallList<>::Call;
    static int ListenQualityChanged(Listener listener) { return onQualityChanged.Add(std::move(listener)); }
    static void UnlistenQualtiy(int handle) { onQualityChanged.Remove(handle); }

    int GetLevelCount() const { return static_cast<int>(levels.size()); }
    QualityLevel& GetLevel(int index) { return ItemAt(levels, index); }
    QualityLevel* GetLevel(std::string_view levelName);    // null when there is none
    static int GetMaxQualityLevel() { return 0; }

    // Switches of the current pipeline asset. While there is none they are off and stay so.
    static bool GetOpenSceneObjCulling();
    static void SetOpenSceneObjCulling(bool isOpen);
    static bool GetOpenActorLOD();
    static void SetOpenActorLOD(bool isOpen);
    static bool GetTerrainDetailsSync();
    static void SetTerrainDetailsSync(bool isSync);
    static bool GetOpenShadowNoCascades();
    static void SetOpenShadowNoCascades(bool isOpen);

    /// The scripts call it after the device's pixel ratio has changed.
    static void OnPixelRatioChanged();

    /// Shadows and outlines of texts: those of the level, and always in a full-screen view.
    static void SetIsFullView(bool isInFullScreenView);
    static void EnableUIShadow(bool enableShadow, bool enableOutline);
    static void UpdateUIShadow();

    static void OnGameStop();

    void OnLoaded() override;
    void OnDestroyed() override;

private:
    static inline Ref<QualityConfig> instance;
    static inline int qualityLevel = 0;
    static inline CallList<> onQualityChanged;
    static inline bool isFullView = false, useUIShadow = true, useUIOutline = true;
};

/// Keeps, for each quality level, which objects are to be on. Nothing switches them.
class QualityControlActive final : public Component {
public:
    static void Describe();

    struct ControlItem {
        Ref<Object> Target;
        std::vector<int> EnabledLevels;    // 0 or 1 for each level
    };
    std::vector<ControlItem> controls;
    int overrideLevel = -1;    // none
    bool isBestFlagByArt = false;

    void SetOverrideLevel(int level) { overrideLevel = level; }
};

}    // namespace client
