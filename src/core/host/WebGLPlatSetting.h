#pragma once

#include <string>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// The host that the client runs in.
enum class WebGLPlatType { Web, Weixin, Android, IOS, Windows, Editor, HwQuick, ByteGame, OPPO, VIVO, XIAOMI, MGC, Alipay };

/// How this build of the client is set up: the fields of the setting file under their own names.
class WebGLPlatSetting final : public Object {
public:
    static void Describe();

    /// The one in use. Without a setting file all fields have their defaults.
    static WebGLPlatSetting& Get();
    /// Reads the setting file again; false when there is none or it is wrong.
    static bool Load();

    std::string GetInfo() const;

    std::string queryUrl;             // of the query server, when no channel SDK names one
    std::string auditKey;             // undoes the code of the audit query server, which has the same
    std::string overrideUpdateUrl;    // wins over the query server's update URL
    std::string channelId = "dev";    // of last resort
    bool useShowfps = false;
    bool useLoginLog = false;
    WebGLPlatType platType = WebGLPlatType::Editor;
    bool needSDK = false;
    bool isDebug = false;
    std::string reportUrl;    // where reports go
    bool useProfile = false;
    bool autoLuaProfile = false;
    bool autoLuaMemProfile = false;
    bool isUseWebGL2 = false;
    bool isUseRGUI = false;           // for the scripts
    bool isVerifyLuaPacks = true;     // scripts run only from packs with the MD5 that the manifest names
    float sceneAssetsTimeout = 30;    // seconds until a map shows, though what it begins with has not all come
};

}    // namespace client
