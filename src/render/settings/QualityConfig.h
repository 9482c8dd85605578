#pragma once

#include "core/util/CallList.h"
#include "engine/base/ItemAt.h"
#include "engine/graphics/QualitySettings.h"
#include "engine/object/Component.h"
#include "render/settings/QevRenderPipelineAsset.h"

namespace client {

/// A quality level: the pipeline asset for each kind of host, and settings of the engine.
struct QualityLevel : QualitySettings {
    std::string name;
    Ref<QevRenderPipelineAsset> editorRenderPipeline, androidWebRenderPipeline, iosWebRenderPipeline, pcWebRenderPipeline,
        appRenderPipeline;
    bool enableOutLine = true, enableShadow = true;    // for texts

    void Active() const;

private:
    const Ref<QevRenderPipelineAsset>& FindPipeline() const;
};

/// The table of quality levels, and the current level. Scripts choose the level. Loading a table applies it.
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
    /// Applies the level and calls the listeners, unless it is already the current one.
    static void SetQualityLevel(int level);
    void OnQualityLevelChanged() const;
    using Listener = CallList<>::Call;
    static int ListenQualityChanged(Listener listener) { return onQualityChanged.Add(std::move(listener)); }
    static void UnlistenQualtiy(int handle) { onQualityChanged.Remove(handle); }

    int GetLevelCount() const { return static_cast<int>(levels.size()); }
    QualityLevel& GetLevel(int index) { return ItemAt(levels, index); }
    QualityLevel* GetLevel(std::string_view levelName);    // null if there is no such level
    static int GetMaxQualityLevel() { return 0; }

    // Switches of the current pipeline asset. Without one they read as off and can't be changed.
    static bool GetOpenSceneObjCulling();
    static void SetOpenSceneObjCulling(bool isOpen);
    static bool GetOpenActorLOD();
    static void SetOpenActorLOD(bool isOpen);
    static bool GetTerrainDetailsSync();
    static void SetTerrainDetailsSync(bool isSync);
    static bool GetOpenShadowNoCascades();
    static void SetOpenShadowNoCascades(bool isOpen);

    /// Scripts call this after the device's pixel ratio has changed.
    static void OnPixelRatioChanged();

    /// Shadows and outlines of texts are drawn as the quality level says, and always while a full-screen view is open.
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

/// Stores which objects should be active at each quality level. Nothing in the client applies it.
class QualityControlActive final : public Component {
public:
    static void Describe();

    struct ControlItem {
        Ref<Object> Target;
        std::vector<int> EnabledLevels;    // 0 or 1 for each quality level
    };
    std::vector<ControlItem> controls;
    int overrideLevel = -1;    // -1: none
    bool isBestFlagByArt = false;

    void SetOverrideLevel(int level) { overrideLevel = level; }
};

}    // namespace client
