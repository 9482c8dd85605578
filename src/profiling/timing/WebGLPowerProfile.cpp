#include "profiling/timing/WebGLPowerProfile.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "core/schedule/SRPTime.h"
#include "profiling/WebGLProfiles.h"
#include "render/optimize/MainCamerCullUIs.h"
#include "render/optimize/Renderers.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/RenderPipelineUtil.h"

namespace client {
namespace {

constexpr int testingReportTime = 3600;    // seconds after which a measurement ends by itself
constexpr int mostDownloads = 6;           // at a time

/// Lowers the scale by one step. From its lowest value it rises again.
void Step(float& scale, int& direction, float step) {
    constexpr double lowest = 0.1;
    scale += static_cast<float>(direction) * step;
    if (direction > 0 && scale >= 1)
        direction = -1;
    else if (direction < 0 && static_cast<double>(scale) <= lowest)
        direction = 1;
}

Ref<Material> LoadMaterial(const char* name) {
    constexpr const char* bundleName = "shaders";    // stays loaded as long as the game runs
    Ref<Material> material;
    if (const Ref<AssetBundle> bundle = WebGLBundleCache::GetAssetBundle(bundleName)) {
        material = bundle->Load<Material>(name);
        WebGLBundleCache::ReleaseAssetBundle(bundleName);
    }
    if (!material) Log::Error("[WebGLPowerProfile] There is no {0} in the bundle {1}", name, bundleName);
    return material;
}

}    // namespace

// ---- The panel ---------------------------------------------------------------------------------------------------

void WebGLPowerProfile::CreateView() {
    const auto add = [this](const char* name, const std::string& label, void (WebGLPowerProfile::*click)()) {
        return AddButton(name, label, [this, click] { (this->*click)(); });
    };
    using Self = WebGLPowerProfile;
    sceneLabel = add("SceneVisibility", "隐藏场景", &Self::OnClickSceneVisibilityBtn);
    effectLabel = add("EffectVisibility", "隐藏特效", &Self::OnClickEffectVisibilityBtn);
    roleLabel = add("RoleVisibility", "隐藏角色", &Self::OnClickRoleVisibilityBtn);
    uiLabel = add("UIVisibility", "隐藏UI", &Self::OnClickUIVisibilityBtn);
    defaultPixelRatio = WebGLProfiles::GetPixelRatio();
    pixelRatioLabel = add("PixelRatio", Format("PixelRatio({0:0.0})", defaultPixelRatio), &Self::OnClickPixelRationBtn);
    cameraScale = Cameras::s_MainCameraScale;
    cameraScaleLabel = add("CameraScale", Format("CameraScale({0:0.00})", cameraScale), &Self::OnClickCameraScaleBtn);
    overrideMaterialLabel = add("OverrideMaterial", "替换Material", &Self::OnClickOverrideMaterialBtn);
    overdrawMaterialLabel = add("Overdraw", "开启Overdraw", &Self::OnClickOverdrawMaterialBtn);
    luaGCLabel = add("LuaGC", "暂停LuaGC", &Self::OnClickLuaGCBtn);
    downloadLabel = add("StartDownload", "开始下载", &Self::OnClickDownloadBtn);
    loadLabel = add("StartLoad", "开始加载", &Self::OnClickLoadBtn);
    testingLabel = add("Testing", "开始Testing", &Self::OnClickTestingBtn);
}

/// Hidden objects are destroyed with the game. These settings would stay, and the next panel would take them for the device's
/// own.
void WebGLPowerProfile::OnGameStop() {
    if (pixelRatioScale != 1) WebGLProfiles::SetPixelRatio(defaultPixelRatio);
    Cameras::s_isOverride_MainCameraScale = false;
    Cameras::s_MainCameraScale = 1;
}

void WebGLPowerProfile::Update() {
    if (!isOpen) return;
    std::string console;
    bool isOver = false;
    if (isDownloading) {
        InternalDownloadAb();
        console += Format("下载总个数：{0}个, 大小：{1}M", totalDownloadCount, totalDownloadSize / 1048576);
    }
    if (testingState == TestingState::Testing) {
        const float elapsed = SRPTime::GetFrameTime() - recordList.back().startTime;
        console += Format("当前收集时间:{0}s", static_cast<int>(elapsed));
        isOver = elapsed >= testingReportTime;
    }
    if (!console.empty()) Tell(console);
    if (isOver) StopAndRepot();
}

// ---- Switches ----------------------------------------------------------------------------------------------------

void WebGLPowerProfile::OnClickSceneVisibilityBtn() {
    sceneVisible = !sceneVisible;
    Renderers::SetForceRenderingOffInPowerTesting(Renderers::RendererTag::Scene, !sceneVisible);
    ShowText(sceneLabel, sceneVisible ? "隐藏场景" : "显示场景");
}

void WebGLPowerProfile::OnClickEffectVisibilityBtn() {
    effectVisible = !effectVisible;
    Renderers::SetForceRenderingOffInPowerTesting(Renderers::RendererTag::Effect, !effectVisible);
    ShowText(effectLabel, effectVisible ? "隐藏特效" : "显示特效");
}

void WebGLPowerProfile::OnClickRoleVisibilityBtn() {
    roleVisible = !roleVisible;
    Renderers::SetForceRenderingOffInPowerTesting(Renderers::RendererTag::Actor, !roleVisible);
    ShowText(roleLabel, roleVisible ? "隐藏角色" : "显示角色");
}

void WebGLPowerProfile::OnClickUIVisibilityBtn() {
    uiVisible = !uiVisible;
    MainCamerCullUIs::SetAllForceRenderingOff(!uiVisible);
    ShowText(uiLabel, uiVisible ? "隐藏UI" : "显示UI");
}

void WebGLPowerProfile::OnClickPixelRationBtn() {
    Step(pixelRatioScale, pixelRatioScaleDir, 0.1f);
    const float pixelRatio = pixelRatioScale * defaultPixelRatio;
    WebGLProfiles::SetPixelRatio(pixelRatio);
    ShowText(pixelRatioLabel, Format("PixelRatio {0:0.0}", pixelRatio));
}

void WebGLPowerProfile::OnClickCameraScaleBtn() {
    Step(cameraScale, cameraScaleDir, 0.05f);
    Cameras::SetMainCameraScale(cameraScale);
    ShowText(cameraScaleLabel, Format("CameraScale {0:0.00}", cameraScale));
}

void WebGLPowerProfile::OnClickOverrideMaterialBtn() {
    Ref<Material> opaque, transparent;
    if (!isUseOverrideMaterial) {
        opaque = LoadMaterial("unlitopaquemat.mat");
        transparent = LoadMaterial("unlittransparentmat.mat");
        if (!opaque || !transparent) return;
    }
    isUseOverrideMaterial = !isUseOverrideMaterial;
    RenderPipelineUtil::SetOverrideMaterial(opaque, transparent);
    ShowText(overrideMaterialLabel, isUseOverrideMaterial ? "恢复Material" : "替换Material");
}

void WebGLPowerProfile::OnClickOverdrawMaterialBtn() {
    Ref<Material> material;
    if (!isUseOverdrawMaterial && !(material = LoadMaterial("overdrawtmat.mat"))) return;
    isUseOverdrawMaterial = !isUseOverdrawMaterial;
    RenderPipelineUtil::SetOverdrawMaterial(material);
    ShowText(overdrawMaterialLabel, isUseOverdrawMaterial ? "结束Overdraw" : "开启Overdraw");
}

void WebGLPowerProfile::OnClickLuaGCBtn() {
    isLuaGC = !isLuaGC;
    WebGLProfiles::SetLuaGCState(isLuaGC);
    ShowText(luaGCLabel, isLuaGC ? "暂停LuaGC" : "恢复LuaGC");
}

void WebGLPowerProfile::OnClickLoadBtn() {
    isLoading = !isLoading;
    ShowText(loadLabel, isLoading ? "停止加载" : "开始加载");
}

// ---- Downloads ---------------------------------------------------------------------------------------------------

void WebGLPowerProfile::OnClickDownloadBtn() {
    isDownloading = !isDownloading;
    ShowText(downloadLabel, isDownloading ? "停止下载" : "开始下载");
    if (!isDownloading) return;
    // Requests under way from the last time still count in `downloadingCount`.
    downloadIndex = 0;
    totalDownloadCount = 0;
    totalDownloadSize = 0;
    downloadABNameList.clear();
    for (const auto& [name, bundle] : WebGLAssetBundleManifest::abMd5Dic) downloadABNameList.push_back(name);
}

void WebGLPowerProfile::InternalDownloadAb() {
    // The loop has its own limit, because bundles that are already loaded answer at once and never fill `downloadingCount`.
    for (int i = 0; i < mostDownloads && downloadingCount < mostDownloads && !downloadABNameList.empty(); ++i) {
        downloadIndex = (downloadIndex + 1) % downloadABNameList.size();
        ++downloadingCount;
        const std::string name = downloadABNameList[downloadIndex];
        WebGLLoadUtility::StealDownload(name, true, lifeline.Tie([this](const std::string& bundleName, bool /*isSucc*/) {
            ++totalDownloadCount;
            totalDownloadSize += WebGLAssetBundleManifest::TryGetABSize(bundleName);
            --downloadingCount;
        }),
                                        1);
    }
}

// ---- Measurements ------------------------------------------------------------------------------------------------

void WebGLPowerProfile::SetTestingState(TestingState state) {
    testingState = state;
    const char* label = state == TestingState::Testing      ? "停止并上报"
                        : state == TestingState::Uploading  ? "上报中"
                        : state == TestingState::UploadFail ? "继续上报"
                                                            : "开始Testing";
    ShowText(testingLabel, label);
}

void WebGLPowerProfile::OnClickTestingBtn() {
    if (testingState == TestingState::Uploading) return;
    if (testingState != TestingState::None) return StopAndRepot();
    recordList.push_back({.startTime = SRPTime::GetFrameTime(), .startTimeStr = LongTimeText()});
    SetTestingState(TestingState::Testing);
    WebGLProfiles::GetSystemBatteryAsync(
        lifeline.Tie([this, index = recordList.size() - 1](int level) { recordList[index].startPower = level; }));
}

void WebGLPowerProfile::StopAndRepot() {
    // Set at once, because the battery level may take a while and a second click must not end the measurement again.
    SetTestingState(TestingState::Uploading);
    Tell("正在上传，请稍候...");
    WebGLProfiles::GetSystemBatteryAsync(lifeline.Tie([this](int level) {
        RecordItem& record = recordList.back();
        record.endTime = SRPTime::GetFrameTime();
        record.endTimeStr = LongTimeText();
        record.endPower = level;
        record.desc = DescribeSwitches();
        Report(lifeline.Tie([this](bool isSucc, const std::string& /*info*/) {
            Tell(isSucc ? "上传成功" : "上传失败");
            SetTestingState(isSucc ? TestingState::None : TestingState::UploadFail);
        }));
    }));
}

std::string WebGLPowerProfile::DescribeSwitches() const {
    std::string text = Format("PixelRatio:{0:R}; ", WebGLProfiles::GetPixelRatio());
    if (!sceneVisible) text += "隐藏场景; ";
    if (!roleVisible) text += "隐藏角色; ";
    if (!effectVisible) text += "隐藏特效; ";
    if (!uiVisible) text += "隐藏UI; ";
    return text;
}

void WebGLPowerProfile::Report(const ReportComplete& callback) const {
    std::string text = "开始时间, 结束时间, 开始电量, 结束电量, 耗时(min), 耗电, 平均值, 描述,\n";
    for (const RecordItem& record : recordList) {
        const float minutes = (record.endTime - record.startTime) / 60;
        const std::int64_t change = record.endPower - record.startPower;
        text += Format("{0}, {1}, {2}, {3}, {4}, {5}, {6}, {7}\n", record.startTimeStr, record.endTimeStr, record.startPower,
                       record.endPower, static_cast<int>(minutes), change, static_cast<float>(change) / minutes, record.desc);
    }
    UploadReport("power.csv", text, "application/csv", callback);
}

}    // namespace client
