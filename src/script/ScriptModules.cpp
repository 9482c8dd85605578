/*
 * Holds the names that scripts can use, as tables of space-separated words, and resolves them to
 * described types and enumerations. `EntriesOf` does the work for both `ClassesOf` and
 * `CallbacksOf`: it cuts a list into words, applies renames and looks up each path.
 * `LuaBinder::Bind` registers the results in a Lua state, and `DelegateFactory::Register` collects
 * the callback types from them. Nothing is cached, so each call parses and looks up again.
 * `DescribeAll` has to run first, since one unresolved name ends the call with an exception.
 */
#include "script/ScriptModules.h"

#include <stdexcept>

namespace client {
namespace {

// Each row has a module path, its classes and enumerations, and its callback types; an empty path
// is the root. Adjacent literals are joined without a separator, so a piece that is followed by
// another must end with a space: without it, `GuideMask ` and `ClickManager` would become one
// unknown name and `EntriesOf` would throw. Rows with two empty lists, such as `Std.Collections`,
// still matter, because `LuaBinder` opens their path. Keeping rows with a common prefix together
// saves closing and reopening modules, but the lookup does not depend on their order.
constexpr ScriptModule modules[] = {
    {"",
     "LuaConsole ScriptLog Projectile ProjectileSingle DropdownEx ClientUtil MoveableObject CameraFollow GuideMask "
     "ClickManager ClickableObject ActorAttachment AttachObject FollowTarget CGController Fazhen UIJoystick FPSSampler "
     "GameLayers CameraShake ScreenAdaptive AssetID Scheduler UINameTable SignalHandle AccordionElement "
     "EventTriggerListener UIGrayscale MinimapCamera NodeTemplateList NodeTemplateElement SceneOptimizeMgr "
     "OverrideOrderGroupMgr LuaUInt64 EffectControl DeviceTool WebView PageView QualityConfig ChannelAgent "
     "ChannelUserInfo UIGradient AudioItem AudioSourcePool MD5 MD52 StringUtil UIDrag ListViewDelegate ListViewCell "
     "ListViewPageScroll ListViewPageScroll2 ListViewSimpleDelegate PageViewSimpleDelegate ListenTrigger GameRoot "
     "GridFindWay TouchGestures TouchGesture EditorResourceMgr UIEffect ActorRender UIOverrideOrder UI3DModel MeshSprite "
     "EmojiText UIGrey V9Grey RuntimeGUIMgr ShadowProjector CameraSnapshot UICameraSnapshotV9 UI3DShadow "
     "AnimatorCullingMode SafeAreaAdpater UIAttachName UIFollowTarget PostEffectHelperV9 FlyMove LightningMove ClimbMove "
     "BindBones Bones CGAttachCamera CameraForward AttachTransform ShowFPS OptimizeShaderKeywordAsset WebGLPlayerPrefs "
     "EncryptMgr PackagedFiles ReportMgr WebGLChannelAgent WebGLLoadUtility LoadPriority LoadResult WebGLPlatSetting "
     "WebGLDevice SRPEffect WebGLWXAudio WebGLWXAudioSetting AudioSourceItem WebGLWebAudio WebGLBundleCache "
     "WXKeyboardInput RawImageAttach ImageAttach WebGLSocketNetClient BaseNetClient ActorAnimController AssetLoadPools "
     "WebGLMemory SceneObjects SceneLoads StringPool WebGLGameEngineEvent LuaCall WebGLJSUtility DeviceInfo "
     "RenderTextures WXRewardedVideo RSceneEngine RSceneLoads UIFollowDistance WebGLHWQuickAudio WebGLByteGameAudio "
     "EmbedWebView ScriptTweens",
     ""},

    {"Engine",
     "RectTransform RectTransformUtility Canvas CanvasGroup Rectangle RectangleOffset Font TextMesh AnimatorStateInfo "
     "SettingsAsset=Object ShaderVariantCollection=ShaderVariants Log StoredSettings DeviceFacts ImmediateUI AssetBundle Sprite "
     "Component "
     "Transform Light Material Camera LineRenderer TextAsset WebForm Behaviour=Component ScriptComponent=Component "
     "SceneObject Texture Texture2D=Texture Shader Renderer LegacyWebRequest AudioClip ParticleSystem Animator "
     "AnimatorController SkinnedMeshRenderer AsyncOperation TrackedReference "
     "Application Physics Time Screen SleepTimeout Input RenderSettings Resources "
     "LogType TextAnchor RuntimePlatform PrimitiveShape SkinQuality TextureFormat CameraClearFlags=CameraClear KeyCode "
     "CoordinateSpace AnimationQueueMode RenderTextureFormat=TextureFormat",
     ""},
    {"Engine.RectTransform", "Edge", "DrivenProperties"},
    {"Engine.UI",
     "CanvasScaler Button Toggle ToggleGroup Text Image RawImage Outline ScrollView InputField Dropdown Slider "
     "LayoutRebuilder LayoutElement HorizontalLayoutGroup Shadow GraphicRaycaster RectMask2D Selectable MaskableGraphic "
     "Graphic HorizontalOrVerticalLayoutGroup LayoutGroup BaseMeshEffect",
     ""},
    {"Engine.UI.Button", "ClickEvent=Event", ""},
    {"Engine.UI.Toggle", "ToggleEvent=Event_bool", ""},
    {"Engine.UI.Image", "Type", ""},
    {"Engine.UI.ScrollView", "ScrollEvent=Event_Vector2", ""},
    {"Engine.UI.InputField", "SubmitEvent=Event_string ChangeEvent=Event_string", "ValidateInput"},
    {"Engine.UI.Dropdown", "Option DropdownEvent=Event_int", ""},
    {"Engine.UI.Slider", "SliderEvent=Event_float", ""},
    {"Engine.EventSystem",
     "PointerEventData BaseEventData AxisEventData UIBehaviour AbstractEventData EventTrigger BaseRaycaster", ""},
    {"Engine.Scenes", "SceneManager LoadMode Scene", ""},
    {"Engine.Audio", "AudioMixer", ""},
    {"Engine.Profiling", "Profiler", ""},
    {"Engine.Timelines", "TimelineDirector PlayState", ""},
    {"Engine.Web", "WebRequest DownloadHandler BundleDownloadHandler WebRequestOperation", ""},
    {"Engine.Web.WebRequest", "Result", ""},
    {"Engine.Events", "EventBase Event Event_bool Event_Vector2 Event_string Event_int Event_float",
     "EventCallback EventCallback_bool EventCallback_Vector2 EventCallback_string EventCallback_int EventCallback_float "
     "EventCallback_Engine_Scenes_Scene_Engine_Scenes_LoadMode EventCallback_Engine_Scenes_Scene "
     "EventCallback_Engine_Scenes_Scene_Engine_Scenes_Scene"},
    {"Engine.Canvas", "", "WillRender"},
    {"Engine.Font", "", "TextureRebuilt"},
    {"Engine.Camera", "", "CameraCallback"},
    {"Engine.Application", "", "AdvertisingIdentifierCallback LowMemoryCallback LogCallback"},
    {"Engine.AudioClip", "", "SampleReader PositionSetter"},

    {"Zolten", "CircleImage ListView LookTarget Singleton_OverrideOrderGroupMgr Singleton_RuntimeGUIMgr", ""},
    {"Zolten.EventTriggerListener", "", "PointerEventDelegate BaseEventDelegate AxisEventDelegate"},
    {"Zolten.ListView", "", "GetCellDelegate CellCountDelegate GetCellSizeDelegate RecycleCellDelegate"},
    {"MoveableObject", "AUTO_ROTATE_AXIS", ""},
    {"UIJoystick", "JoystickMode", ""},
    {"User", "UISpriteSwitch", ""},

    {"Std", "GarbageCollector Uri",
     "Callback Predicate_int Callback_int Comparison_int Function_int_int Callback_float Callback_string "
     "Callback_int_float_float Callback_string_Engine_AnimatorStateInfo Callback_bool_string "
     "Callback_Engine_SceneObject_int_bool Callback_Engine_UI_Text Callback_bool Callback_Engine_Font "
     "Callback_Engine_Timelines_TimelineDirector Callback_float_float Callback_bool_int "
     "Callback_Engine_Camera_Vector3_Quaternion Function_float_bool Callback_string_string "
     "Callback_Engine_AsyncOperation Callback_Engine_Texture Predicate_string Comparison_string Predicate_Engine_Sprite "
     "Callback_Engine_Sprite Comparison_Engine_Sprite Callback_Engine_SceneObject_int_int Callback_int_Engine_SceneObject "
     "Callback_strings Callback_bool_bytes Callback_bool_SrpEngine_WebGL_WebGLSharedBuffers_SharedBuffer "
     "Callback_Engine_AssetBundle_SrpEngine_WebGL_WebGLLoadUtility_LoadResult Callback_string_bool Callback_double "
     "Callback_int_Engine_Object Callback_Engine_SceneObject Function_bool "
     "Callback_Engine_PhysicsScene_Engine_ModifiableContactPairs"},
    {"Std.Collections", "", ""},
    {"Std.Collections.Generic", "List_string List_Engine_Sprite", ""},

    {"Scroller", "", ""},
    {"Scroller.Lists", "ListScroller ListCellView",
     "VisibilityChanged WillRecycle Scrolled Snapped ScrollingChanged TweeningChanged ScrollingEnded JumpedToCenter"},
    {"Scroller.Lists.ListScroller", "TweenType", ""},

    {"Gesture", "", ""},
    {"Gesture.Touch", "Finger", ""},
    {"Gesture.Touch.TouchGestures", "",
     "TouchCancel TwoFingerCancel TouchStart TouchDown TouchUp SimpleTap DoubleTap LongTapStart LongTap LongTapEnd "
     "DragStart Drag DragEnd SwipeStart Swipe SwipeEnd TwoFingerTouchStart TwoFingerTouchDown TwoFingerTouchUp "
     "TwoFingerSimpleTap TwoFingerDoubleTap TwoFingerLongTapStart TwoFingerLongTap TwoFingerLongTapEnd Twist TwistEnd "
     "Pinch PinchIn PinchOut PinchEnd TwoFingerDragStart TwoFingerDrag TwoFingerDragEnd TwoFingerSwipeStart "
     "TwoFingerSwipe TwoFingerSwipeEnd Ready OverUIElement UIElementTouchUp"},
    {"TouchGestures", "SwipeDirection", ""},

    {"Skeletal", "AnimationState TrackEntry", ""},
    {"Skeletal.Engine", "SkeletonGraphic", "UpdateBones GenerateMesh"},
    {"Skeletal.Engine.SkeletonGraphic", "", "Rendered"},
    {"Skeletal.AnimationState", "", "TrackEntryCallback TrackEntryEventCallback"},

    {"Scrolling", "Scroller ScrollViewBase_Scrolling_V9_Context CellBase_Scrolling_V9_Context", ""},
    {"Scrolling.V9", "ScrollView Context Cell CommonScrollView CommonCell", ""},
    {"gfx", "Billboard", ""},

    {"Tween", "", ""},
    {"Tween.Tweens", "TweenManager Tween Sequence Tweener LoopType PathMode PathType RotateMode",
     "TweenCallback EaseFunction TweenCallback_int"},
    {"Tween.Tweens.Core", "TweenerCore_float",
     "Setter_float Getter_float Getter_double Setter_double Getter_int Setter_int Getter_uint Setter_uint "
     "Getter_long Setter_long Getter_ulong Setter_ulong Getter_string Setter_string Getter_Vector2 Setter_Vector2 "
     "Getter_Vector3 Setter_Vector3 Getter_Vector4 Setter_Vector4 Getter_Quaternion Setter_Quaternion "
     "Getter_Color Setter_Color Getter_Engine_Rectangle Setter_Engine_Rectangle "
     "Getter_Engine_RectangleOffset Setter_Engine_RectangleOffset"},

    {"Game", "SceneObjectAttach", ""},
    {"JxSDK", "JxSDKManagerHandler", ""},
    {"WebGLWXAudio", "ClipItem", ""},
    {"WeChatHost", "ClientRect", ""},
    {"ClickManager", "", "ClickGroundDelegate"},
    {"UIDrag", "", "DropCallBackAction"},
    {"ListViewDelegate", "", "NumberOfCellsDelegate CellViewSizeDelegate CellViewDelegate"},
    {"ListViewCell", "", "RefreshCell"},
    {"ListViewSimpleDelegate", "", "NumberOfCellsDelegate CellSizeDelegate CellRefreshDelegate"},
    {"PageViewSimpleDelegate", "", "NumberOfCellsDelegate CellRefreshDelegate"},
    {"ListenTrigger", "", "TriggerEnterDelegate"},
    {"ScrollingEase", "", "EasingFunction"},
    {"WebGLSocketNetClient", "", "ReceiveMessageDelegate"},
    {"SrpEngine", "", ""},
    {"SrpEngine.WebGL", "", ""},
    {"SrpEngine.WebGL.BaseNetClient", "", "ReceiveDelegate DisconnectDelegate ConnectDelegate"},
    {"SrpEngine.WebGL.RSceneEngine", "", "GetSceneNameDelegate"},
};

// Enumerations of the engine are in the module of the classes that use them.
constexpr ScriptModule values[] = {
    {"", "Vector2 Vector3 Vector4 Quaternion Color Ray Bounds LayerMask LuaInt64 RtDimensionSize ColorRtForamt", ""},
    {"Engine",
     "AmbientMode FogMode FontStyle HorizontalWrapMode LightBaking LightType RenderMode ShadowMode TextAlignment "
     "TextureFilter TextureWrap TouchPhase VerticalWrapMode",
     ""},
    {"Engine.RectTransform", "Axis", ""},
    {"Engine.UI.AspectRatioFitter", "AspectMode", ""},
    {"Engine.UI.CanvasScaler", "ScaleMode ScreenMatchMode Unit", ""},
    {"Engine.UI.ContentSizeFitter", "FitMode", ""},
    {"Engine.UI.GridLayoutGroup", "Constraint Corner", ""},
    {"Engine.UI.Image", "FillMethod", ""},
    {"Engine.UI.InputField", "ContentType LineType", ""},
    {"Engine.UI.ScrollView", "MovementType", ""},
    {"Engine.UI.Selectable", "Transition", ""},
    {"Engine.UI.Slider", "Direction", ""},
    {"Engine.EventSystem", "MoveDirection", ""},
    {"Engine.EventSystem.PointerEventData", "InputButton", ""},
    {"SrpEngine.Modules", "AssetMaskFlag", ""},
    {"TouchGestures", "EventType", ""},
    {"Tween.Tweens", "Ease", ""},
    {"WebGLMemory", "MemoryTag", ""},
    {"gfx.Billboard", "Axis", ""},
    {"Zolten", "ColorModeEnum", ""},
    {"Zolten.UICurvedText", "CurveModeEnum", ""},
    {"UIGradient", "ColorModeEnum GradientDirectionEnum GradientModeEnum", ""},
    {"Zolten.UIImageMirror", "MirrorModeType", ""},
    {"Zolten.UIOverlayTexture", "TextureModeEnum", ""},
    {"Zolten.UISkew", "SkewMode", ""},
    {"VirticalText", "PosType", ""},
};

// `LuaBinder` passes these to `AddLazyClass` under their full name, such as `Engine.MeshRenderer`,
// instead of adding them with `AddClass`. It dereferences `type` without a check, so only classes
// may be listed here, not enumerations. It does not read the callback list of this row, so
// callbacks belong in `modules`.
constexpr ScriptModule lazyClasses = {"Engine", "MeshRenderer AnimationClip LegacyAnimationState", ""};

// Resolves one list of a row, in the order of its words. For the module `Engine.UI.Dropdown` and
// the words `Option DropdownEvent=Event_int` it returns two entries: `Option`, looked up as
// `Engine.UI.Dropdown.Option`, and `DropdownEvent`, looked up as `Engine.UI.Dropdown.Event_int`.
// An empty list gives an empty vector. Repeated words are not filtered out, so they give repeated
// entries.
std::vector<ScriptEntry> EntriesOf(std::string_view module, std::string_view words) {
    std::vector<ScriptEntry> entries;
    while (!words.empty()) {
        // For the last word `find` returns `npos`, and `substr` then takes all that is left.
        const std::string_view word = words.substr(0, words.find(' '));
        // Removes the word and the space after it: `LoadMode Scene` has 14 characters, 9 are
        // removed and `Scene` is left. The last word has no space after it, so without `min` this
        // would remove one character more than there is, which is undefined for a `string_view`.
        // Two spaces in a row would give an empty word, which is looked up like any other.
        words.remove_prefix(std::min(words.size(), word.size() + 1));
        // In `Texture2D=Texture` the left part is the name for scripts and the right part the
        // described name. Several script names can share one type this way, as `Behaviour` and
        // `ScriptComponent` both do with `Component`. Without `=`, both names are the whole word.
        const std::size_t equals = word.find('=');
        const std::string_view name = word.substr(0, equals);
        const std::string_view described = equals == std::string_view::npos ? name : word.substr(equals + 1);
        // The module path is also put before the right part of a rename, so `Texture2D=Texture` in
        // `Engine` is looked up as `Engine.Texture`. Root names get no leading dot.
        const std::string path = module.empty() ? std::string(described) : std::string(module) + "." + std::string(described);
        ScriptEntry entry{module, name, FindByPath<TypeInfo>(path)};
        // Enumerations are tried only when no type has the path, so a type wins and an entry never
        // has both pointers set. `LuaBinder` relies on this to add each class entry once, either
        // with `AddEnum` or with `AddClass`.
        if (!entry.type) entry.enumeration = FindByPath<EnumInfo>(path);
        // Stops at the first name that cannot be resolved, so an entry that is returned has a type
        // or an enumeration. The message contains the full path after renaming, which may differ
        // from the word in the table.
        if (!entry.type && !entry.enumeration)
            throw std::logic_error(path + " is not described, or the function that describes its folder is not called");
        // `module` and `name` are views into the string literals of the tables, which last as long
        // as the program, so they stay valid after `words` has been consumed.
        entries.push_back(entry);
    }
    return entries;
}

}    // namespace

// The span refers to the constant table itself, so callers may keep it.
std::span<const ScriptModule> ScriptModules() { return modules; }
// `LuaBinder` adds these after `ScriptModules`, in the same way. `DelegateFactory::Register` does
// not read them, so a callback type listed only here could be registered by name, but
// `CreateDelegate` would throw for it. All rows therefore have an empty callback list.
std::span<const ScriptModule> ScriptValues() { return values; }
const ScriptModule& LazyClasses() { return lazyClasses; }
// Classes and enumerations come mixed, so callers must check which pointer is set.
std::vector<ScriptEntry> ClassesOf(const ScriptModule& module) { return EntriesOf(module.path, module.classes); }
// Both `LuaBinder` and `DelegateFactory` dereference `type` without a check. `EntriesOf` would
// accept an enumeration here too and leave `type` null, so the callback lists may contain only
// names of types.
std::vector<ScriptEntry> CallbacksOf(const ScriptModule& module) { return EntriesOf(module.path, module.callbacks); }

}    // namespace client
