#include "core/DescribeCore.h"

#include "core/AssetID.h"
#include "core/ClientUtil.h"
#include "core/GameLayers.h"
#include "core/GameRoot.h"
#include "core/JsToClient.h"
#include "core/LuaCall.h"
#include "core/LuaConsole.h"
#include "core/MD5.h"
#include "core/RectTransformExtensions.h"
#include "core/Scheduler.h"
#include "core/ScriptTweens.h"
#include "core/SdkScheduler.h"
#include "core/SelfRotate.h"
#include "core/Signal.h"
#include "core/StringUtil.h"
#include "core/TransformExtensions.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLTouchInputOverride.h"
#include "profiling/FPSSampler.h"
#include "ui/ClickSound.h"
#include "ui/UINameTable.h"

namespace client {

void DescribeCore() {
    AssetID::Describe();
    ClickSound::Describe();
    ClientUtil::Describe();
    FPSSampler::Describe();
    GameLayers::Describe();
    GameRoot::Describe();
    JsToClient::Describe();
    LuaCall::Describe();
    LuaConsole::Describe();
    LuaFileWatcher::Describe();
    MD52::Describe();
    MD5::Describe();
    RectTransformExtensions::Describe();
    SceneObjectExtensions::Describe();
    Scheduler::Describe();
    ScriptTweens::Describe();
    SdkScheduler::Describe();
    SelfRotate::Describe();
    SignalHandle::Describe();
    StringUtil::Describe();
    TransformExtensions::Describe();
    UINameTable::Describe();
    WebGLGameEngineEvent::Describe();
    WebGLTouchInputOverride::Describe();
}

}    // namespace client
