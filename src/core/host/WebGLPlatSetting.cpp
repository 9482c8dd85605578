#include "core/host/WebGLPlatSetting.h"

#include "engine/bridge/SettingFile.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

Ref<WebGLPlatSetting> settingInUse;

}    // namespace

void WebGLPlatSetting::Describe() {
    DescribeEnum<WebGLPlatType>("SrpEngine.WebGL.WebGLPlatType", {{"Web", WebGLPlatType::Web},
                                                                  {"Weixin", WebGLPlatType::Weixin},
                                                                  {"Android", WebGLPlatType::Android},
                                                                  {"IOS", WebGLPlatType::IOS},
                                                                  {"Windows", WebGLPlatType::Windows},
                                                                  {"Editor", WebGLPlatType::Editor},
                                                                  {"HwQuick", WebGLPlatType::HwQuick},
                                                                  {"ByteGame", WebGLPlatType::ByteGame},
                                                                  {"OPPO", WebGLPlatType::OPPO},
                                                                  {"VIVO", WebGLPlatType::VIVO},
                                                                  {"XIAOMI", WebGLPlatType::XIAOMI},
                                                                  {"MGC", WebGLPlatType::MGC},
                                                                  {"Alipay", WebGLPlatType::Alipay}});
    Description<WebGLPlatSetting>("SrpEngine.WebGL.WebGLPlatSetting")
        .Base<Object>()
        .Stored("queryUrl", &WebGLPlatSetting::queryUrl)
        .Stored("auditKey", &WebGLPlatSetting::auditKey)
        .Stored("overrideUpdateUrl", &WebGLPlatSetting::overrideUpdateUrl)
        .Field("channelId", &WebGLPlatSetting::channelId)
        .Stored("useShowfps", &WebGLPlatSetting::useShowfps)
        .Stored("useLoginLog", &WebGLPlatSetting::useLoginLog)
        .Stored("platType", &WebGLPlatSetting::platType)
        .Stored("needSDK", &WebGLPlatSetting::needSDK)
        .Stored("isDebug", &WebGLPlatSetting::isDebug)
        .Stored("reportUrl", &WebGLPlatSetting::reportUrl)
        .Field("useProfile", &WebGLPlatSetting::useProfile)
        .Stored("autoLuaProfile", &WebGLPlatSetting::autoLuaProfile)
        .Field("autoLuaMemProfile", &WebGLPlatSetting::autoLuaMemProfile)
        .Field("isUseWebGL2", &WebGLPlatSetting::isUseWebGL2)
        .Field("isUseRGUI", &WebGLPlatSetting::isUseRGUI)
        .Stored("isVerifyLuaPacks", &WebGLPlatSetting::isVerifyLuaPacks)
        .Stored("sceneAssetsTimeout", &WebGLPlatSetting::sceneAssetsTimeout);
}

WebGLPlatSetting& WebGLPlatSetting::Get() {
    if (!settingInUse && !Load()) settingInUse = MakeAsset<WebGLPlatSetting>();
    return *settingInUse;
}

bool WebGLPlatSetting::Load() {
    if (!SettingFile::IsLoaded()) return false;
    const Ref<WebGLPlatSetting> setting = MakeAsset<WebGLPlatSetting>();
    try {
        SettingFile::ReadPart("", *setting);
    } catch (const ContentError& error) {
        Log::Error(error.what());
        return false;
    }
    settingInUse = setting;
    return true;
}

std::string WebGLPlatSetting::GetInfo() const {
    return Format("querUrl={0}, channelId={1}, platType={2}, needSdk = {3}, isWebGL2 = {4}", queryUrl, channelId, platType,
                  needSDK, isUseWebGL2);
}

}    // namespace client
