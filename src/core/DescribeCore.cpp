#include "core/DescribeCore.h"

#include "core/WebGLGameEngineEvent.h"
#include "core/lua/ClientUtil.h"
#include "core/lua/LuaConsole.h"
#include "core/lua/LuaSampleMarks.h"
#include "core/lua/ScriptTweens.h"
#include "core/page/JsToClient.h"
#include "core/page/WebGLTouchInputOverride.h"
#include "core/schedule/Scheduler.h"
#include "core/schedule/SdkScheduler.h"
#include "core/util/AssetID.h"
#include "core/util/GameLayers.h"
#include "core/util/MD5.h"
#include "core/util/RectExtensions.h"
#include "core/util/SelfRotate.h"
#include "core/util/Signal.h"
#include "core/util/StringUtil.h"
#include "core/util/TransformExtensions.h"
#include "core/util/WebGLSharedBuffers.h"

namespace client {

void DescribeCore() {
    AssetID::Describe();
    ClientUtil::Describe();
    GameLayers::Describe();
    JsToClient::Describe();
    LuaConsole::Describe();
    LuaFileWatcher::Describe();
    LuaSampleMarks::Describe();
    MD52::Describe();
    MD5::Describe();
    RectExtensions::Describe();
    SceneObjectExtensions::Describe();
    Scheduler::Describe();
    ScriptTweens::Describe();
    SdkScheduler::Describe();
    SelfRotate::Describe();
    SignalHandle::Describe();
    StringUtil::Describe();
    TransformExtensions::Describe();
    WebGLGameEngineEvent::Describe();
    WebGLSharedBuffers::Describe();
    WebGLTouchInputOverride::Describe();
}

}    // namespace client
