#include "script/StandardCallbacks.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/animation/StateBehaviour.h"
#include "engine/animation/TimelineDirector.h"
#include "engine/app/ScriptLibraries.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/Describe.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/Text.h"

namespace client {
namespace {

using String = const std::string&;

// A callback type without a tag is identified by its signature alone, so each signature has one name.
template <class Signature, class Tag = void>
void Name(const char* name) {
    lua::DescribeCallback<Callback<Signature, Tag>>(name);
}

void DescribeCallbacksOfStandardLibrary() {
    Name<void()>("Std.Callback");
    Name<bool(int)>("Std.Predicate_int");
    Name<void(int)>("Std.Callback_int");
    Name<int(int, int)>("Std.Comparison_int");
    Name<int(int)>("Std.Function_int_int");
    Name<void(float)>("Std.Callback_float");
    Name<void(String)>("Std.Callback_string");
    Name<void(int, float, float)>("Std.Callback_int_float_float");
    Name<void(String, AnimatorStateInfo)>("Std.Callback_string_Engine_AnimatorStateInfo");
    Name<void(bool, String)>("Std.Callback_bool_string");
    Name<void(SceneObject*, int, bool)>("Std.Callback_Engine_SceneObject_int_bool");
    Name<void(Text*)>("Std.Callback_Engine_UI_Text");
    Name<void(bool)>("Std.Callback_bool");
    Name<void(Font*)>("Std.Callback_Engine_Font");
    Name<void(TimelineDirector*)>("Std.Callback_Engine_Timelines_TimelineDirector");
    Name<void(float, float)>("Std.Callback_float_float");
    Name<void(bool, int)>("Std.Callback_bool_int");
    Name<void(Camera*, Vector3, Quaternion)>("Std.Callback_Engine_Camera_Vector3_Quaternion");
    Name<bool(float)>("Std.Function_float_bool");
    Name<void(String, String)>("Std.Callback_string_string");
    Name<void(std::shared_ptr<AsyncOperation>)>("Std.Callback_Engine_AsyncOperation");
    Name<void(Texture*)>("Std.Callback_Engine_Texture");
    Name<bool(String)>("Std.Predicate_string");
    Name<int(String, String)>("Std.Comparison_string");
    Name<bool(Sprite*)>("Std.Predicate_Engine_Sprite");
    Name<void(Sprite*)>("Std.Callback_Engine_Sprite");
    Name<int(Sprite*, Sprite*)>("Std.Comparison_Engine_Sprite");
    Name<void(SceneObject*, int, int)>("Std.Callback_Engine_SceneObject_int_int");
    Name<void(int, SceneObject*)>("Std.Callback_int_Engine_SceneObject");
    Name<void(std::vector<std::string>)>("Std.Callback_strings");
    Name<void(bool, std::string_view)>("Std.Callback_bool_bytes");
    Name<void(bool, WebGLSharedBuffers::SharedBufferRef)>("Std.Callback_bool_SrpEngine_WebGL_WebGLSharedBuffers_SharedBuffer");
    Name<void(AssetBundle*, LoadResult)>("Std.Callback_Engine_AssetBundle_SrpEngine_WebGL_WebGLLoadUtility_LoadResult");
    Name<void(String, bool)>("Std.Callback_string_bool");
    Name<void(double)>("Std.Callback_double");
    Name<void(int, Object*)>("Std.Callback_int_Engine_Object");
    Name<void(SceneObject*)>("Std.Callback_Engine_SceneObject");
    Name<bool()>("Std.Function_bool");
    Name<void(PhysicsScene, std::vector<ContactPair>)>("Std.Callback_Engine_PhysicsScene_Engine_ModifiableContactPairs");
}

void DescribeCallbacksOfEngine() {
    Name<void(), EventTag>("Engine.Events.EventCallback");
    Name<void(bool), EventTag>("Engine.Events.EventCallback_bool");
    Name<void(Vector2), EventTag>("Engine.Events.EventCallback_Vector2");
    Name<void(String), EventTag>("Engine.Events.EventCallback_string");
    Name<void(int), EventTag>("Engine.Events.EventCallback_int");
    Name<void(float), EventTag>("Engine.Events.EventCallback_float");
    Name<void(SceneRecord, SceneLoadMode), EventTag>("Engine.Events.EventCallback_Engine_Scenes_Scene_Engine_Scenes_LoadMode");
    Name<void(SceneRecord), EventTag>("Engine.Events.EventCallback_Engine_Scenes_Scene");
    Name<void(SceneRecord, SceneRecord), EventTag>("Engine.Events.EventCallback_Engine_Scenes_Scene_Engine_Scenes_Scene");

    Name<void(RectTransform*), struct DrivenPropertiesTag>("Engine.RectTransform.DrivenProperties");
    Name<void(), struct WillRenderTag>("Engine.Canvas.WillRender");
    Name<void(), struct TextureRebuiltTag>("Engine.Font.TextureRebuilt");
    Name<void(String, bool, String), struct AdvertisingIdentifierTag>("Engine.Application.AdvertisingIdentifierCallback");
    Name<void(), struct LowMemoryTag>("Engine.Application.LowMemoryCallback");
    Name<void(String, String, LogType), struct LogCallbackTag>("Engine.Application.LogCallback");
}

}    // namespace

void DescribeStandardCallbacks() {
    DescribeCallbacksOfStandardLibrary();
    DescribeCallbacksOfEngine();
}

}    // namespace client
