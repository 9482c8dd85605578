/*
 * Maps numeric ids to script objects of enumeration values. An id is split into key and value, the
 * key selects the `EnumInfo`, and `TakeEnum` gets the object through the Lua stack. Both maps are
 * built on first use and then kept, so the enumerations must be described before that; a name not
 * found then stays without a key.
 */
#include "script/EnumSettings.h"

#include "engine/base/Format.h"
#include "script/ScriptModules.h"

namespace client {
namespace {

// The position in this list gives the key: 10000 for the first, 20000 for the second. Scripts contain these numbers, so never
// reorder.
constexpr std::string_view enumerations[] = {
    "Engine.Scenes.LoadMode",
    "SrpEngine.WebGL.WebGLLoadUtility.LoadResult",
    "Engine.LogType",
    "Engine.RectTransform.Edge",
    "Engine.TextAnchor",
    "Engine.UI.CanvasScaler.ScaleMode",
    "Engine.UI.CanvasScaler.ScreenMatchMode",
    "Engine.UI.CanvasScaler.Unit",
    "Engine.UI.Image.Type",
    "Engine.UI.Slider.Direction",
    "Engine.RuntimePlatform",
    "Engine.EventSystem.PointerEventData.InputButton",
    "Engine.PrimitiveShape",
    "Engine.Timelines.PlayState",
    "Engine.TextAlignment",
    "MoveableObject.AUTO_ROTATE_AXIS",
    "UIJoystick.JoystickMode",
    "Scroller.Lists.ListScroller.TweenType",
    "TouchGestures.SwipeDirection",
    "TouchGestures.EventType",
    "Engine.Web.WebRequest.Result",
    "Engine.AnimatorCullingMode",
    "Billboard.Axis",
    "Tween.Tweens.LoopType",
    "Tween.Tweens.PathMode",
    "Tween.Tweens.PathType",
    "Tween.Tweens.RotateMode",
    "Tween.Tweens.Ease",
    "CameraClear",
    "Engine.SkinQuality",
    "SrpEngine.WebGL.WebGLLoadUtility.LoadPriority",
    "SrpEngine.Modules.AssetMaskFlag",
    "TextureFormat",
    "Engine.KeyCode",
    "Engine.CoordinateSpace",
    "Engine.AnimationQueueMode",
    "TextureFormat",    // for render textures, which have the same formats here
};

// The returned reference is made from the top of the stack before `guard` and `scope` are
// destroyed, because a return value is initialized before locals are destroyed.
lua::Reference TakeEnum(lua::State& state, const EnumInfo& type, int value) {
    lua_State* lua = state.GetCore().running;
    const lua::Scope scope(state.GetCore(), lua);
    const lua::StackGuard guard(lua);
    lua::PushEnum(state.GetCore(), lua, type, value);
    return lua::Reference(lua, -1);
}

}    // namespace

const std::map<int, const EnumInfo*>& EnumSettings::KeyToType() {
    static const auto keys = [] {
        std::map<int, const EnumInfo*> made;
        int key = 0;
        for (const std::string_view name : enumerations) {
            key += EnumValueInterval;
            // The key has already advanced here, so a name that is not found leaves a gap and the
            // keys after it stay the same.
            if (const EnumInfo* info = FindByPath<EnumInfo>(name)) made[key] = info;
        }
        return made;
    }();
    return keys;
}

const std::map<const EnumInfo*, int>& EnumSettings::TypeToKey() {
    static const auto types = [] {
        std::map<const EnumInfo*, int> made;
        // `emplace` keeps the first key of a type listed twice: `TextureFormat` has 330000 and
        // 370000 in `KeyToType`, but only 330000 here.
        for (const auto& [key, info] : KeyToType()) made.emplace(info, key);
        return made;
    }();
    return types;
}

lua::Reference EnumSettings::GetEnumObj(lua::State& state, int id) {
    // For id 30002 the value is 2 and the key 30000, `Engine.LogType`. Only values from 0 to 9999
    // can be encoded; a larger one would run into the next key.
    const int value = id % EnumValueInterval;
    const auto type = KeyToType().find(id - value);
    if (type == KeyToType().end()) throw std::out_of_range(Format("No enumeration has the key {0}", id - value));
    return TakeEnum(state, *type->second, value);
}

lua::Reference EnumSettings::GetEnumObj(lua::State& state, const EnumInfo& type, int value) {
    if (!TypeToKey().contains(&type)) Log::Error("无法获取枚举对应的key,请尝试重新导出Lua! {0}", type.name);
    return TakeEnum(state, type, value);
}

}    // namespace client
