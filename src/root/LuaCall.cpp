#include "root/LuaCall.h"

#include "assets/delivery/ahead/WebGLStealDownload.h"
#include "assets/delivery/ahead/WebGLStealLoad.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/materials/MaterialPropertyBlocks.h"
#include "core/log/WebGLLogs.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/graphics/Text.h"
#include "scene/RSceneEngine.h"
#include "ui/order/ObjectNameMgr.h"

namespace client {

void LuaCall::Describe() {
    Description<LuaCall>("LuaCall")
        .Static("C2LuaGetSceneName", &C2LuaGetSceneName)
        .Static("SetGoName",
                [](SceneObject& object, int nameId) {
                    ObjectNameMgr::Instance().SetObjectName(object, StringPool::IdToLuaString(nameId));
                })
        .Static("SetTextStr", [](Text& text, int strId) { text.SetText(StringPool::IdToLuaString(strId)); })
        .Static("SetIsUseLuaLogLimit", &WebGLLogs::SetIsUseLuaLogLimit)
        .Static("IsStealLoadCollecting", [] { return false; })
        .Static("SetIsUseSharedPropertyBlock", [](bool value) { MaterialPropertyBlocks::isUseSharedProperytBlock = value; })
        .Static("SetLoadUpdateLoopInHighPriority", [](int count) { updateLoopInHighPriority = count; })
        .Static("SetSetalDownloadSettingId",
                [](int settingId) {
                    WebGLStealDownload::SetUseSttingId(settingId);
                    WebGLStealLoad::SetUseSttingId(settingId);
                })
        .Static("OpenShaderPrecisionOptimize", [](const lua::Reference& /*names*/) {})
        .Static("SetDonotDestroyGoAndAttach", &WebGLBaseRes::SetDonotDestroyGoAndAttach);
}

void LuaCall::Initialize(const lua::Function& getSceneName) {
    c2LuaGetSceneName = getSceneName;
    RSceneEngine::SetGetSceneNameAction(&C2LuaGetSceneName);
}

std::string LuaCall::C2LuaGetSceneName(int sceneId) { return c2LuaGetSceneName.CallOr(std::string(), sceneId); }

}    // namespace client
