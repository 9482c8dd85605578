#pragma once

#include <string>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// The host that the client runs in.
enum class WebGLPlatType { Web, Weixin, Android, IOS, Windows, Editor, HwQuick, ByteGame, OPPO, VIVO, XIAOMI, MGC, Alipay };

/// The settings of this build of the client. The fields have the names that the setting file uses.
class WebGLPlatSetting final : public Object {
public:
    static void Describe();

    /// The settings in use. Without a setting file all fields have their defaults.
    static WebGLPlatSetting& Get();
    /// Reads the setting file again. False if it is missing or invalid.
    static bool Load();

    std::string GetInfo() const;

    std::string queryUrl;             // of the query server, if no channel SDK names one
    std::string auditKey;             // decodes the replies of the audit query server, which has the same key
    std::string overrideUpdateUrl;    // used instead of the query server's update URL
    std::string channelId = "dev";    // used if neither the query reply nor an SDK names one
    bool useShowfps = false;
    bool useLoginLog = false;
    WebGLPlatType platType = WebGLPlatType::Editor;
    bool needSDK = false;
    bool isDebug = false;
    std::string reportUrl;    // reports are uploaded here
    bool useProfile = false;
    bool autoLuaProfile = false;
    bool autoLuaMemProfile = false;
    bool isUseWebGL2 = false;
    bool isUseRGUI = false;           // read by the scripts
    bool isVerifyLuaPacks = true;     // scripts run only from packs with the MD5 that the manifest names
    float sceneAssetsTimeout = 30;    // seconds until a map is shown even if some of its first assets are missing
};

}    // namespace client
