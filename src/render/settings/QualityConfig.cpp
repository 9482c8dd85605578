/*
 * Applies the chosen quality level to the engine and gives scripts switches on the pipeline asset
 * in use. A new level number goes from `SetQualityLevel` to the loaded table, whose entry
 * activates the asset for the host, copies its engine settings and passes on its text effects; the
 * listeners are called last. Loading a table applies the number that is already set, so the number
 * and the table may arrive in either order. The number, the listeners and the text effect flags
 * are static and outlive a table. The switches work on the asset that `SRPEngine` reports, not on
 * the table.
 */
#include "render/settings/QualityConfig.h"

#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "engine/object/Describe.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "render/kernel/SRPEngine.h"
#include "ui/emoji/EmojiTexts.h"

namespace client {
namespace {

/// For scripts, which may call while there is no pipeline asset of ours, for instance during a restart.
QevRenderPipelineAsset* FindPipelineAsset(const char* what) {
    // `what` only names the switch in the warning. Callers must check the result for null.
    QevRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    if (!asset) Log::Warning("[QualityConfig] {0}: there is no pipeline asset now", what);
    return asset;
}

}    // namespace

void QualityLevel::Active() const {
    RenderPipelineAsset::SetActive(FindPipeline());
    // The assignment copies the `QualitySettings` part of the level; the name, the pipeline
    // references and the text flags are not in it, so the flags are handed over separately below.
    // As it is a copy, a later edit of the level has no effect here until `Active` runs again.
    QualitySettings::Current() = *this;
    QualityConfig::EnableUIShadow(enableShadow, enableOutLine);
}

// The host tests run in order and the first match wins. Android web takes whatever is left, an
// unknown platform name included. `editorRenderPipeline` is not a candidate. The result refers to
// a member, so the level must outlive its use.
const Ref<QevRenderPipelineAsset>& QualityLevel::FindPipeline() const {
    if (WebGLChannelAgent::IsApp()) return appRenderPipeline;
    if (WebGLDevice::IsPCWeb()) return pcWebRenderPipeline;
    for (const char* ios : {PlatformName::WxIOS, PlatformName::ByteGameIOS, PlatformName::iosWeb})
        if (WebGLDevice::platform == ios) return iosWebRenderPipeline;
    return androidWebRenderPipeline;
}

void QualityConfig::Describe() {
    DescribeEnum<AnisotropicFiltering>("AnisotropicFiltering", {{"Disable", AnisotropicFiltering::Disable},
                                                                {"Enable", AnisotropicFiltering::Enable},
                                                                {"ForceEnable", AnisotropicFiltering::ForceEnable}});
    DescribeEnum<SkinWeights>("SkinWeights", {{"OneBone", SkinWeights::OneBone},
                                              {"TwoBones", SkinWeights::TwoBones},
                                              {"FourBones", SkinWeights::FourBones},
                                              {"Unlimited", SkinWeights::Unlimited}});
    // Stored data and scripts use the quoted names, so these must stay when a member is renamed.
    // `blendWeights` already differs from its member `skinWeights`.
    Description<QualityLevel>("QualityLevel")
        .Stored("name", &QualityLevel::name)
        .Stored("editorRenderPipeline", &QualityLevel::editorRenderPipeline)
        .Stored("androidWebRenderPipeline", &QualityLevel::androidWebRenderPipeline)
        .Stored("iosWebRenderPipeline", &QualityLevel::iosWebRenderPipeline)
        .Stored("pcWebRenderPipeline", &QualityLevel::pcWebRenderPipeline)
        .Stored("appRenderPipeline", &QualityLevel::appRenderPipeline)
        .Stored("anisotropicFiltering", &QualityLevel::anisotropicFiltering)
        .Stored("antiAliasing", &QualityLevel::antiAliasing)
        .Stored("billboardsFaceCameraPosition", &QualityLevel::billboardsFaceCameraPosition)
        .Stored("blendWeights", &QualityLevel::skinWeights)
        .Stored("vSyncCount", &QualityLevel::vSyncCount)
        .Stored("lodBias", &QualityLevel::lodBias)
        .Stored("maximumLODLevel", &QualityLevel::maximumLODLevel)
        .Stored("particleRaycastBudget", &QualityLevel::particleRaycastBudget)
        .Stored("maxQueuedFrames", &QualityLevel::maxQueuedFrames)
        .Stored("asyncUploadTimeSlice", &QualityLevel::asyncUploadTimeSlice)
        .Stored("asyncUploadBufferSize", &QualityLevel::asyncUploadBufferSize)
        .Stored("enableOutLine", &QualityLevel::enableOutLine)
        .Stored("enableShadow", &QualityLevel::enableShadow)
        .Property("Name", [](const QualityLevel& self) { return self.name; })
        .Method("Active", &QualityLevel::Active);

    using LevelPart = lua::PartOf<QualityLevel>;
    Description<QualityConfig>("Zolten.QualityConfig")
        .Base<Object>()
        .Stored("levels", &QualityConfig::levels)
        .StaticProperty("Instance", &GetInstance, &SetInstance)
        .StaticProperty("QualityLevel", &GetQualityLevel, &SetQualityLevel)
        .Method("OnQualityLevelChanged", &QualityConfig::OnQualityLevelChanged)
        .Static("ListenQualityChanged", &ListenQualityChanged)
        .Static("UnlistenQualtiy", &UnlistenQualtiy)
        .Method("GetLevelCount", &QualityConfig::GetLevelCount)
        .Method("GetLevel",
                [](QualityConfig& self, int index) {
                    // The level lives inside the `levels` vector, so its address is handed out
                    // together with the life of the table that owns it. Growing the vector can
                    // move its elements, so don't resize it while scripts hold a level.
                    return LevelPart{self.GetLife(), &self.GetLevel(index)};
                })
        .Method("GetLevel",
                [](QualityConfig& self, std::string_view name) {
                    QualityLevel* level = self.GetLevel(name);
                    return level ? std::optional<LevelPart>({self.GetLife(), level}) : std::nullopt;
                })
        .Static("GetMaxQualityLevel", &GetMaxQualityLevel)
        .StaticProperty("OpenSceneObjCulling", &GetOpenSceneObjCulling, &SetOpenSceneObjCulling)
        .StaticProperty("OpenActorLOD", &GetOpenActorLOD, &SetOpenActorLOD)
        .StaticProperty("TerrainDetailsSync", &GetTerrainDetailsSync, &SetTerrainDetailsSync)
        .StaticProperty("OpenShadowNoCascades", &GetOpenShadowNoCascades, &SetOpenShadowNoCascades)
        .Static("OnPixelRatioChanged", &OnPixelRatioChanged)
        .Static("SetIsFullView", &SetIsFullView)
        .Static("UpdateUIShadow", &UpdateUIShadow)
        .Static("OnGameStop", &OnGameStop);
}

// The reference is emptied before the table is destroyed, so `GetInstance` gives null already
// during the destruction, and `OnDestroyed` finds nothing left to reset.
void QualityConfig::ClearInstance() { DestroyNow(std::exchange(instance, nullptr)); }

void QualityConfig::SetQualityLevel(int level) {
    // The new number is stored before anything is applied, so listeners already read it. Going
    // from 0 to 1, the exchange returns 0, which differs from 1, and the change goes on; a second
    // call with 1 returns here.
    if (std::exchange(qualityLevel, level) == level) return;
    // Without a table the number is only remembered, and `OnLoaded` applies it later. The
    // listeners are called in both cases.
    if (instance) instance->OnQualityLevelChanged();
    onQualityChanged.ForEach([](const Listener& listener, int) { listener(); });
}

void QualityConfig::OnQualityLevelChanged() const {
    // A number outside the table changes nothing: with three levels, 3 and -1 both leave the
    // current pipeline and settings in place. An empty table accepts no number.
    if (qualityLevel >= 0 && qualityLevel < GetLevelCount()) levels[static_cast<std::size_t>(qualityLevel)].Active();
}

QualityLevel* QualityConfig::GetLevel(std::string_view levelName) {
    // The match is exact, case included, and the first of several equal names wins.
    for (QualityLevel& level : levels)
        if (level.name == levelName) return &level;
    return nullptr;
}

bool QualityConfig::GetOpenSceneObjCulling() {
    const auto* asset = FindPipelineAsset("OpenSceneObjCulling");
    return asset && asset->modulesSetting->sceneObjBoundsCullingSetting.useBoundsCulling;
}
void QualityConfig::SetOpenSceneObjCulling(bool isOpen) {
    if (auto* asset = FindPipelineAsset("OpenSceneObjCulling"))
        asset->modulesSetting->sceneObjBoundsCullingSetting.useBoundsCulling = isOpen;
}

bool QualityConfig::GetOpenActorLOD() {
    const auto* asset = FindPipelineAsset("OpenActorLOD");
    return asset && asset->modulesSetting->actorSetting.useActorLod;
}
void QualityConfig::SetOpenActorLOD(bool isOpen) {
    auto* asset = FindPipelineAsset("OpenActorLOD");
    if (!asset) return;
    asset->modulesSetting->actorSetting.useActorLod = isOpen;
    // The flag is raised even if the value is the same as before. The scene object switch above
    // has no such flag to raise.
    asset->modulesSetting->actorSetting.isDirty = true;
}

bool QualityConfig::GetTerrainDetailsSync() {
    const auto* asset = FindPipelineAsset("TerrainDetailsSync");
    return asset && asset->terrainSetting->detail.cpuSetting.isSync;
}
void QualityConfig::SetTerrainDetailsSync(bool isSync) {
    // Writes into the setting object that the current asset refers to. If a level change brings in
    // an asset with another terrain setting, the getter reads the value of that one.
    if (auto* asset = FindPipelineAsset("TerrainDetailsSync")) asset->terrainSetting->detail.cpuSetting.isSync = isSync;
}

bool QualityConfig::GetOpenShadowNoCascades() {
    const auto* asset = FindPipelineAsset("OpenShadowNoCascades");
    return asset && asset->shadow.isSupportShadow;
}
void QualityConfig::SetOpenShadowNoCascades(bool isOpen) {
    auto* asset = FindPipelineAsset("OpenShadowNoCascades");
    if (!asset) return;
    asset->shadow.isSupportShadow = isOpen;
    // Switching off leaves the cascade option as it is; only switching on forces it to a single
    // choice.
    if (isOpen) asset->shadow.shadowCascades = ShadowCascadesOption::NoCascades;
}

void QualityConfig::OnPixelRatioChanged() { EmojiTexts::OnPixelRatioChanged(); }

void QualityConfig::SetIsFullView(bool isInFullScreenView) {
    isFullView = isInFullScreenView;
    UpdateUIShadow();
}

void QualityConfig::EnableUIShadow(bool enableShadow, bool enableOutline) {
    // The wishes of the level are kept apart from the full-screen state, so that closing the view
    // can return to them.
    useUIShadow = enableShadow;
    useUIOutline = enableOutline;
    UpdateUIShadow();
}

void QualityConfig::UpdateUIShadow() {
    // For a level with shadows off and outlines on, texts have only outlines; an open full-screen
    // view turns both on, and closing it turns the shadows off again.
    Shadow::enabledShadow = isFullView || useUIShadow;
    Outline::enabledOutLine = isFullView || useUIOutline;
}

void QualityConfig::OnGameStop() {
    // The number is set directly, so no level is applied and no listener is called. The next table
    // to load starts with level 2, and `SetQualityLevel(2)` before another change does nothing.
    qualityLevel = 2;
    onQualityChanged.Clear();
    isFullView = false;
    EnableUIShadow(true, true);
}

void QualityConfig::OnLoaded() {
    // Set first, so that code reached while the level is applied already finds this table. A table
    // loaded earlier is replaced here.
    instance = this;
    OnQualityLevelChanged();
}

void QualityConfig::OnDestroyed() {
    // A table that was replaced may be destroyed later than its successor was loaded; the test
    // keeps it from clearing the newer reference.
    if (instance == this) instance = nullptr;
}

void QualityControlActive::Describe() {
    Description<ControlItem>("QualityControlActive.ControlItem")
        .Stored("Target", &ControlItem::Target)
        .Stored("EnabledLevels", &ControlItem::EnabledLevels);
    Description<QualityControlActive>("Zolten.QualityControlActive")
        .Base<Component>()
        .Stored("controls", &QualityControlActive::controls)
        .Stored("overrideLevel", &QualityControlActive::overrideLevel)
        .Stored("isBestFlagByArt", &QualityControlActive::isBestFlagByArt)
        .Method("SetOverrideLevel", &QualityControlActive::SetOverrideLevel);
}

}    // namespace client
