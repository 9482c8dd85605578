#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "profiling/PanelProfile.h"

namespace client {

/// Has switches that turn off parts of the client, and measures how much battery the client then uses. The switches keep their
/// state when the panel closes.
class WebGLPowerProfile final : public PanelProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLPowerProfile;

    enum class TestingState { None, Testing, Uploading, UploadFail, UploadSucc };

    /// One measurement.
    struct RecordItem {
        std::string desc;                    // what was switched off at the end
        float startTime = 0, endTime = 0;    // frame time
        std::string startTimeStr, endTimeStr;
        std::int64_t startPower = 100, endPower = 0;
    };

    void Update() override;
    void OnGameStop() override;

    void OnClickSceneVisibilityBtn();
    void OnClickEffectVisibilityBtn();
    void OnClickRoleVisibilityBtn();
    void OnClickUIVisibilityBtn();
    void OnClickPixelRationBtn();
    void OnClickCameraScaleBtn();
    void OnClickOverrideMaterialBtn();
    void OnClickOverdrawMaterialBtn();
    void OnClickLuaGCBtn();
    void OnClickDownloadBtn();
    void OnClickLoadBtn();
    void OnClickTestingBtn();

private:
    void CreateView() override;
    void InternalDownloadAb();
    void SetTestingState(TestingState state);
    /// Ends the measurement and uploads all measurements.
    void StopAndRepot();
    void Report(const ReportComplete& callback) const;
    std::string DescribeSwitches() const;

    Ref<Text> sceneLabel, effectLabel, roleLabel, uiLabel, pixelRatioLabel, cameraScaleLabel, overrideMaterialLabel,
        overdrawMaterialLabel, luaGCLabel, downloadLabel, loadLabel, testingLabel;

    bool sceneVisible = true, effectVisible = true, roleVisible = true, uiVisible = true;
    float defaultPixelRatio = 0, pixelRatioScale = 1;
    int pixelRatioScaleDir = -1;
    float cameraScale = 1;
    int cameraScaleDir = -1;
    bool isUseOverrideMaterial = false, isUseOverdrawMaterial = false;
    bool isLuaGC = true;
    bool isLoading = false;

    bool isDownloading = false;
    std::vector<std::string> downloadABNameList;
    std::size_t downloadIndex = 0;    // the last requested bundle
    int downloadingCount = 0;         // requests under way
    int totalDownloadCount = 0;
    std::int64_t totalDownloadSize = 0;

    TestingState testingState = TestingState::None;
    std::vector<RecordItem> recordList;    // all of this run
};

}    // namespace client
