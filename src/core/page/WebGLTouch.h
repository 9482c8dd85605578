#pragma once

#include <string_view>
#include <vector>

#include "core/page/WebGLTouchInputOverride.h"
#include "engine/base/Callback.h"

namespace client {

/// Touches on hosts where a page reports them. The UI gets them through an input source of its own, and controls that read
/// raw touches through events.
class WebGLTouch {
public:
    struct WebTouchItem {
        int identifier;
        Vector2 position;    // in pixels, as the page sends it
    };
    using TouchEvent = Event<int, const Vector2&>;    // identifier, position

    static inline TouchEvent On_TouchStart, On_TouchDown, On_TouchUp, On_TouchCancel;

    static void Initialize();
    static void Dispose() {}
    static bool IsUseWebGLTouch();

    // A list of touches: "3,100,200,4,10,20" are two, at (100, 200) and (10, 20). One field that is no whole number makes
    // the whole message throw, and nothing of it arrives.
    static void OnWebTouchStart(std::string_view info);
    static void OnWebTouchMove(std::string_view info);
    static void OnWebTouchEnd(std::string_view info);
    static void OnWebTouchCancel(std::string_view info);
    static std::vector<WebTouchItem> GetWebTouchList(std::string_view text);

    static int GetTouchCount();
    /// `Stationary` for a touch that is not there.
    static TouchPhase GetTouchPhase(int index);

private:
    using Feed = void (WebGLTouchInputOverride::*)(int identifier, Vector2 position);
    static void Process(std::string_view info, Feed feed, const TouchEvent& event, bool isOver);

    static inline Ref<WebGLTouchInputOverride> wXTouchInputOverride;
};

}    // namespace client
